#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerController.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/input/scriptedInput.h"
#include "tests/support/testScene.h"

/// The stalls of the playground where one does something with one's hands, played by a player's keys.
class acts : public testScene {
protected:
    scriptedInput hands;

    /// Somebody walks up to a stall until it offers what it has.
    void walkUpTo(vector3 from, float heading) {
        build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "name": "acts", "template": "playground/acts" }, { "template": "input/actions" } ])");
        build(R"({ "name": "player", "template": "character" })")->transform.setPose(from, rotation::fromEuler({0, heading, 0}));
        seconds(0.5f);
        walkUntilOffered();
    }

    void walkUntilOffered() {
        hands.press(keyCode::W);
        for (int i = 0; i < 300 && !does().actionFound; ++i) frames(1);
        hands.release(keyCode::W);
        seconds(0.5f);
        ASSERT_TRUE(does().actionFound);
        EXPECT_FALSE(does().actionActive);
    }

    void turnRound() { hands.press(keyCode::S), seconds(0.3f), hands.release(keyCode::S), seconds(0.5f); }

    void use() { hands.tap(keyCode::E), frames(3); }

    template <class F>
    void useToTheEnd(F meanwhile) {
        use();
        EXPECT_TRUE(does().actionActive);
        for (int i = 0; i < 1500 && does().actionActive; ++i) frames(1), meanwhile();
        EXPECT_FALSE(does().actionActive);
    }

    /// It is itself again: it stands, and goes where the keys say.
    void walkAway(keyCode key) {
        seconds(0.5f);
        EXPECT_TRUE(body().get<playerController>()->isPlayerOnGround());
        EXPECT_NEAR(hips().y, 0.96f, 0.05f);
        const vector3 before = place();
        hands.press(key);
        seconds(1);
        hands.release(key);
        seconds(0.5f);
        EXPECT_GT(distance(place(), before), 1);
    }

    static sceneObject& body() { return *world().find("player/body"); }

    static playerActionSystem& does() { return *body().get<playerActionSystem>(); }

    static vector3 place() { return body().transform.position(); }

    static vector3 placeOf(const char* thing) { return world().find(std::string("acts/") + thing)->transform.position(); }

    static vector3 hips() { return body().transform.find("gravityCenter/COM/model/hips")->position(); }

    static vector3 rightHand() {
        return body()
                .transform.find("gravityCenter/COM/model/hips/spine/chest/rightShoulder/rightUpperArm/rightLowerArm/rightHand")
                ->position();
    }
};

TEST_F(acts, whoSitsDownGetsUpAgain) {
    atAllRates([&] {
        walkUpTo({6.3f, 0.05f, -3}, 180);
        use();
        seconds(4);
        for (const keyCode key : {keyCode::W, keyCode::F}) hands.press(key), seconds(0.3f), hands.release(key);
        seconds(0.5f);
        EXPECT_TRUE(does().waitingForNextPlayerInput);
        const vector3 fromSeat = hips() - placeOf("bench/seat");
        EXPECT_LT(distance(fromSeat, {0, 0.15f, 0}), 0.08f);
        useToTheEnd([] {});
        walkAway(keyCode::S);
        turnRound();
        walkUntilOffered();
        use();  // the scene may end while somebody sits
        seconds(4);
        EXPECT_TRUE(does().waitingForNextPlayerInput);
    });
}

/// Both keys in one frame: the ground is still under his feet.
TEST_F(acts, whoFloatsUpDoesNotSitDown) {
    walkUpTo({6.3f, 0.05f, -3}, 180);
    const ref<sceneObject> him = &body();  // who floats hangs below nobody
    hands.tap(keyCode::E), hands.tap(keyCode::F), seconds(2);
    hands.tap(keyCode::H), seconds(2);  // down again
    const vector3 before = him->transform.position();
    hands.press(keyCode::S), seconds(1);
    EXPECT_GT(distance(him->transform.position(), before), 1);
}

TEST_F(acts, theFlagFollowsTheLever) {
    atAllRates([&] {
        walkUpTo({3, 0.05f, -2.5f}, 180);
        const float low = placeOf("lever/flag").y;
        for (const float height : {low + 3.1f, low}) {
            float farthest = 0;  // the hand from the knob, while that is down
            useToTheEnd([&] {
                const vector3 knob = placeOf("lever/handle/knob");
                if (knob.y < 1.2f) farthest = std::max(farthest, distance(rightHand(), knob));
            });
            EXPECT_GT(farthest, 0);
            EXPECT_LT(farthest, 0.12f);
            seconds(2);
            EXPECT_NEAR(placeOf("lever/flag").y, height, 0.05f);
        }
        walkAway(keyCode::S);
    });
}

TEST_F(acts, theBoxIsVaultedFromBothSides) {
    atAllRates([&] {
        walkUpTo({1.6f, 0.05f, -5.2f}, 270);
        const vector3 box = placeOf("vault");
        for (const float side : {-1.f, 1.f}) {
            bool leant = false;  // on its top
            useToTheEnd([&] {
                const vector3 hand = rightHand() - box;
                leant = leant || (std::fabs(hand.x) < 0.3f && hand.y > 0.42f && hand.y < 0.56f);
            });
            EXPECT_TRUE(leant);
            EXPECT_NEAR(place().x, box.x + side * 1.05f, 0.05f);
            EXPECT_NEAR(place().y, 0, 0.05f);
            if (side < 0) turnRound();
        }
        walkAway(keyCode::S);
    });
}

TEST_F(acts, theDoorOpensBothWaysAndFallsShut) {
    atAllRates([&] {
        walkUpTo({-3.5f, 0.05f, -5.1f}, 270);
        const vector3 frame = placeOf("door");
        const auto leaf = [&] { return signedAngle(vector3::back, world().find("acts/door/leaf")->transform.right(), vector3::up); };
        const float shut = leaf();
        for (const float side : {-1.f, 1.f}) {
            float open = 0;  // as one passes
            useToTheEnd([&] {
                if (std::fabs(place().x - frame.x) < 0.1f) open = std::fabs(leaf() - shut);
            });
            EXPECT_GT(open, 35);
            EXPECT_NEAR(place().x, frame.x + side * 1.6f, 0.05f);
            EXPECT_FALSE(does().actionFound);  // it still swings
            seconds(3.5f);
            EXPECT_NEAR(leaf(), shut, 0.5f);
            if (side < 0) turnRound();
        }
        walkAway(keyCode::S);
    });
}

TEST_F(acts, whoFallsOnTheWayOverTheBoxGoesOnAfterwards) {
    for (const float moment : {0.5f, 0.9f, 1.2f}) {
        walkUpTo({1.6f, 0.05f, -5.2f}, 270);
        use();
        seconds(moment);
        body().get<ragdollActivator>()->pushCharacterWithoutForce();
        frames(2);
        EXPECT_FALSE(does().actionActive);
        seconds(7);
        walkAway(place().x > placeOf("vault").x ? keyCode::S : keyCode::W);
        world().clear(true);
    }
}

TEST_F(acts, areSeenFromOutsideAlsoByWhoLooksThroughOwnEyes) {
    walkUpTo({6.3f, 0.05f, -3}, 180);
    const auto& person = *body().get<playerController>();
    hands.tap(keyCode::V);
    seconds(1);
    EXPECT_TRUE(person.isPlayerOnFirstPerson());
    use();
    seconds(4);
    EXPECT_FALSE(person.isPlayerOnFirstPerson());
    useToTheEnd([] {});
    seconds(1);
    EXPECT_TRUE(person.isPlayerOnFirstPerson());
}

TEST_F(acts, areLeftBehindByWhoIsSwitchedOffThereAndOnElsewhere) {
    walkUpTo({3, 0.05f, -2.5f}, 180);
    for (const vector3 where : {place(), vector3(-20, 0.05f, -20)}) {
        const bool isFar = distance(where, place()) > 1;
        body().setActive(false);
        body().transform.setPosition(where);
        body().setActive(true);
        seconds(0.5f);
        use();
        EXPECT_NE(does().actionActive, isFar);
        seconds(4);
    }
}
