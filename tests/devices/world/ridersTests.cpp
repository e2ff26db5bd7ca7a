#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/world/waypointPlatform.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/lineDrawer.h"
#include "tests/camera/viewTest.h"

class ridersTests : public viewTest {
protected:
    /// A deck that goes back and forth, with the player on it.
    void ride(bool firstPerson = false, const std::string& far = "5", const std::string& speed = "3") {
        makePlayer();
        if (firstPerson) hands.tap(keyCode::V);
        build(R"([ { "name": "from", "localPosition": [0, 1, 20] }, { "name": "to", "localPosition": [)" + far
                + R"(, 1, 20] }, { "name": "deck", "localPosition": [0, 1, 20], "rigidBody": { "isKinematic": true },
            "boxCollider": { "isTrigger": true, "size": [4, 2, 4], "center": [0, 1.1, 0] }, "waypointPlatform": { "wayPoints": ["scene:from", "scene:to"], "repeatWaypoints": true, "movementSpeed": )"
                + speed + R"( },
            "children": [ { "name": "button", "localPosition": [0, 1, 1.5], "sphereCollider": { "radius": 0.5, "isTrigger": true } }, { "name": "ground", "tag": "moving", "boxCollider": { "size": [4, 0.2, 4] } } ] } ])");
        deck = &world().find("deck")->transform;
        body().setPosition(deck->position() + vector3(0, 0.12f, 0));
        seconds(1.5f);
    }

    ref<transform> deck;
};

TEST_F(ridersTests, seeASteadyPicture) {
    for (const bool firstPerson : {false, true}) {
        SCOPED_TRACE(firstPerson);
        atAllRates([&] {
            ride(firstPerson);
            const vector3 place = deck->pointToLocal(eye().position());
            float worst = 0;
            for (int i = 0; i < 300; ++i) frames(1), worst = std::max(worst, distance(deck->pointToLocal(eye().position()), place));
            EXPECT_LT(worst, 0.02f);
        });
    }
}

/// A guard shot on a train slid off its end.
TEST_F(ridersTests, keepWhatComesLooseOnBoard) {
    const auto dies = [&] {
        body().object().get<health>()->killCharacter();
        return body().object().get<ragdollActivator>()->getRootMotion();
    };
    const auto looksOn = [&] {  // who died in first person
        hands.tap(keyCode::V), seconds(0.5f);
        dies(), seconds(0.5f);
        return ref<transform>(&eye());
    };
    const auto putsDown = [&] {
        const auto crate = build(R"({ "template": "playground/carrying/crate" })");
        body().object().get<grabObjects>()->grabPhysicalObjectExternally(crate), seconds(1);
        hands.tap(keyCode::E);
        return ref<transform>(&crate->transform);
    };
    const auto jumps = [&] {  // after a step to the button and back
        const vector3 place = body().localPosition();
        body().setLocalPosition(place + vector3(0, 0, 1)), seconds(0.2f);
        body().setLocalPosition(place), seconds(0.2f);
        hands.tap(keyCode::Space);
        return ref<transform>(&body());
    };
    const std::pair<const char*, std::function<ref<transform>()>> cases[] = {
            {"dies", dies}, {"looks on", looksOn}, {"puts a crate down", putsDown}, {"jumps", jumps}};
    for (const auto& [what, happens] : cases) {
        SCOPED_TRACE(what);
        ride(false, "90", "12");
        const auto thing = happens();
        const vector3 place = deck->pointToLocal(thing->position());
        seconds(2.5f);
        EXPECT_LT(std::fabs(deck->pointToLocal(thing->position()).x - place.x), 0.7f);
        world().clear(true);
    }
}

/// Killed as he leaps or lands, he saw the world from under its floor.
TEST_F(ridersTests, lookOnFromAboveTheGround) {
    for (const float inTheAir : {0.05f, 0.1f, 0.15f, 0.3f, 0.55f}) {
        SCOPED_TRACE(inTheAir);
        makePlayer();
        hands.tap(keyCode::V), seconds(0.5f);
        hands.tap(keyCode::Space), seconds(inTheAir);
        body().object().get<health>()->killCharacter(), seconds(3);
        EXPECT_NEAR(eye().position().y, 0.35f, 0.1f);
        world().clear(true);
    }
}

/// The zone of a button on board may reach ashore; who stood in it was dragged along the quay.
TEST_F(ridersTests, leaveWhoOnlyStandsBesideThem) {
    makePlayer();
    build(R"([ { "name": "to", "localPosition": [20, 0, 5] }, { "name": "ferry", "localPosition": [0, 0, 5], "rigidBody": { "isKinematic": true }, "boxCollider": { "isTrigger": true, "size": [4, 2, 4], "center": [0, 1.1, 0] },
        "waypointPlatform": { "wayPoints": ["scene:to"], "movementSpeed": 3 }, "children": [ { "name": "button", "localPosition": [0, 1, -2], "sphereCollider": { "radius": 2, "isTrigger": true } } ] } ])");
    const vector3 ashore = {0, 0, 1.5f};
    body().setPosition(ashore), seconds(2);
    EXPECT_LT(distance(body().position(), ashore), 0.1f);
}

/// From a train one threw metres past what one aimed at, ashore or on board.
TEST_F(ridersTests, throwWhereTheArcSays) {
    for (const bool aboard : {false, true}) {
        SCOPED_TRACE(aboard);
        ride(false, "120", "6");
        if (aboard)
            build(R"({ "boxCollider": { "size": [20, 0.2, 20] }, "children": [ { "localPosition": [0, 3, 9], "boxCollider": { "size": [20, 6, 0.4] } } ] })")
                    ->transform.setParent(deck, false);
        const auto seen = [&](vector3 place) { return aboard ? deck->pointToLocal(place) : place; };
        const auto ball = build(R"({ "template": "playground/carrying/ball" })");
        const auto arms = body().object().get<grabObjects>();
        arms->grabPhysicalObjectExternally(ball), seconds(1);
        hands.press(keyCode::E), seconds(1.2f);
        const vector3 end = seen(arms->throwArc->points.back());
        hands.release(keyCode::E);
        float nearest = 100;
        for (int i = 0; i < 100; ++i) frames(1), nearest = std::min(nearest, distance(seen(ball->transform.position()), end));
        EXPECT_LT(nearest, 0.8f);
        world().clear(true);
    }
}

/// He threw past it by as much as the train went on.
TEST_F(ridersTests, hitWhatTheyAimAtAshore) {
    ride(false, "400", "12");
    build(R"({ "localPosition": [0, 5, 32], "boxCollider": { "size": [900, 10, 0.4] } })");
    const auto ball = build(R"({ "template": "playground/carrying/ball" })");
    body().object().get<grabObjects>()->grabPhysicalObjectExternally(ball), seconds(1);
    hands.press(keyCode::E), seconds(1.2f);
    const float aim = eye().position().x;
    hands.release(keyCode::E);
    for (int i = 0; i < 150 && ball->transform.position().z < 31; ++i) frames(1);
    EXPECT_NEAR(ball->transform.position().x, aim, 1);
}

/// From a fast train it flew back past his head.
TEST_F(ridersTests, throwAheadWhatTheyThrowAhead) {
    ride(false, "400", "12");
    for (int i = 0; i < 200 && eye().forward().x < 0.9f; ++i) hands.moveMouse({10, 0}), frames(1);
    const auto ball = build(R"({ "template": "playground/carrying/ball" })");
    const auto arms = body().object().get<grabObjects>();
    arms->grabPhysicalObjectExternally(ball), seconds(1);
    hands.press(keyCode::E), seconds(0.8f);
    const vector3 end = arms->throwArc->points.back();
    hands.release(keyCode::E);
    float nearest = 100;
    for (int i = 0; i < 50; ++i) {
        frames(1), nearest = std::min(nearest, distance(ball->transform.position(), end));
        if (i == 25) EXPECT_GT(ball->transform.position().x, body().position().x + 1);
    }
    EXPECT_LT(nearest, 0.8f) << "it may land within half a second";
}

/// He and the view fell behind by half a metre, and caught up.
TEST_F(ridersTests, riseWhereTheyLie) {
    ride(false, "60");
    const auto limp = body().object().get<ragdollActivator>();
    limp->pushCharacterWithoutForce(), seconds(1.5f);
    const float place = deck->pointToLocal(limp->getRootMotion()->position()).x;
    float worst = 0;
    for (int i = 0; i < 150; ++i)
        frames(1), worst = std::max(worst, std::fabs(deck->pointToLocal(limp->getRootMotion()->position()).x - place));
    EXPECT_TRUE(limp->canMove);
    EXPECT_LT(worst, 0.15f);
}

TEST_F(ridersTests, jumpAndWalkOnItAsOnTheGround) {
    atAllRates([&] {
        ride();
        const vector3 place = deck->pointToLocal(body().position());
        hands.tap(keyCode::Space);
        seconds(0.25f);
        EXPECT_GT(deck->pointToLocal(body().position()).y, place.y + 0.3f);
        seconds(1.2f);
        EXPECT_LT(distance(deck->pointToLocal(body().position()), place), 0.1f);
        hold({keyCode::W}, 2);  // off it
        seconds(0.5f);
        EXPECT_NEAR(body().position().y, 0, 0.05f);
        EXPECT_FALSE(body().isSameOrBelow(deck) || body().object().get<playerController>()->isMovingOnPlatformActive());
    });
}
