#include "devices/world/jumpPlatform.h"
#include "character/locomotion/playerControllerHeld.h"
#include "devices/world/ballisticFlight.h"
#include "platform/physics/rigidBody.h"
#include "tests/camera/viewTest.h"

class jumpPlatformTests : public viewTest {
protected:
    ref<jumpPlatform> makePad(const std::string& settings, vector3 target = {}) {
        const auto pad = build(
                R"({ "name": "pad", "localPosition": [0, 0, 6], "boxCollider": { "isTrigger": true, "size": [2, 1, 2], "center": [0, 0.5, 0] }, "jumpPlatform": { "targetPosition": "mark", )"
                + settings + R"( }, "children": [ { "name": "mark" } ] })");
        pad->transform.find("mark")->setPosition(target);
        seconds(0.1f);
        return pad->get<jumpPlatform>();
    }

    ref<sceneObject> makeCrate(vector3 place) {
        const auto crate = build(R"({ "name": "crate", "boxCollider": { "size": [0.4, 0.4, 0.4] }, "rigidBody": { "mass": 2 } })");
        crate->transform.setPosition(place);
        return crate;
    }

    playerController& walker() { return *body().object().get<playerController>(); }
};

TEST_F(jumpPlatformTests, itsArcTakesASecondForTwentyMetres) {
    const auto pad = makePad(R"("useParableLaunch": true)");
    const vector3 level = pad->getParableSpeed({}, {20, 0, 0}), higher = pad->getParableSpeed({}, {40, 10, 0});
    EXPECT_NEAR(level.x, 20, 0.001f);
    EXPECT_NEAR(level.y, 4.905f, 0.001f);
    EXPECT_NEAR(40 / higher.x, 2.0616f, 0.001f);
}

TEST_F(jumpPlatformTests, aCharacterLandsWhereItIsAimed) {
    for (const bool firstPerson : {false, true})
        for (const vector3 target : {vector3(0, 0, 26), {3, 3, 26}, {-18, 9, 40}}) {
            SCOPED_TRACE(testing::PrintToString(std::tuple(firstPerson, target.x, target.z)));
            atAllRates([&] {
                makePlayer(R"({ "name": "roof", "boxCollider": { "size": [5, 1, 5] } }, )");
                world().find("roof")->transform.setPosition(target + vector3(0, -0.5f, 0));
                if (firstPerson) hands.tap(keyCode::V), play(1);
                makePad(R"("jumpForce": 1, "useWithPlayer": true, "useParableLaunch": true)", target);
                body().setPosition({0, 0.05f, 6});
                seconds(distance(target, {0, 0, 6}) / 20 + 1);
                EXPECT_LT(distance(body().position(), target), 1)
                        << body().position().x << " " << body().position().y << " " << body().position().z;
                EXPECT_TRUE(walker().isPlayerOnGround() && walker().canPlayerMove());
            });
        }
}

TEST_F(jumpPlatformTests, whoIsStoppedOnHisWayFallsAndIsFree) {
    makePlayer(R"({ "name": "wall", "localPosition": [0, 5, 12], "boxCollider": { "size": [9, 10, 1] } }, )");
    makePad(R"("jumpForce": 1, "useWithPlayer": true, "useParableLaunch": true)", {0, 0, 26});
    body().setPosition({0, 0.05f, 6});
    seconds(2);
    EXPECT_LT(body().position().z, 11.6f);
    EXPECT_TRUE(walker().isPlayerOnGround() && walker().canPlayerMove());
    EXPECT_FALSE(walker().isHeld(playerController::held::gravity));
}

TEST_F(jumpPlatformTests, nobodyShootsUpFromAnEdgeThatHeGrazes) {
    for (const float mark : {4.f, 4.2f, 4.3f, 4.4f, 4.6f})
        atAllRates([&] {
            makePlayer(R"({ "name": "house", "localPosition": [0, 2, 14], "boxCollider": { "size": [4, 4, 4] } }, )");
            makePad(R"("jumpForce": 1, "useWithPlayer": true, "useParableLaunch": true)", {0, mark, 14});
            body().setPosition({0, 0.05f, 6});
            for (int i = 0; i < 20; ++i) {
                seconds(0.1f);
                ASSERT_LT(body().position().y, mark + 0.3f) << mark;
            }
        });
}

TEST_F(jumpPlatformTests, throwsWhoeverComesAsHigh) {
    const struct {
        const char* what;
        std::vector<keyCode> keys;
    } ways[] = {{"walks", {}}, {"jumps", {keyCode::Space}}, {"rolls", {keyCode::LeftControl}}};

    for (const auto& way : ways) {
        SCOPED_TRACE(way.what);
        makePlayer();
        makePad(R"("jumpForce": 12, "useWithPlayer": true)");
        body().setPosition({0, 0.05f, 2.5f});
        hands.press(keyCode::W), seconds(0.3f);
        hold(way.keys, 0.1f);
        float highest = 0;
        for (int i = 0; i < 20; ++i) seconds(0.1f), highest = std::max(highest, body().position().y);
        EXPECT_NEAR(highest, 10, 1);
        hands.release(keyCode::W);
        world().clear(true);
    }
}

TEST_F(jumpPlatformTests, aSlantingOneThrowsWhoFallsAsHighAsWhoWalks) {
    float highest[] = {0, 0};
    for (const bool falls : {false, true}) {
        makePlayer();
        makePad(R"("jumpForce": 12, "useWithPlayer": true)")->object().transform.setEulerAngles({30, 0, 0});
        body().setPosition(falls ? vector3(0, 3, 6) : vector3(0, 0.05f, 3.5f));
        if (!falls) hands.press(keyCode::W);
        seconds(0.9f);  // he is on his way up
        for (int i = 0; i < 15; ++i) seconds(0.1f), highest[falls] = std::max(highest[falls], body().position().y);
        hands.release(keyCode::W);
        world().clear(true);
    }
    EXPECT_NEAR(highest[true], highest[false], 1.2f);
}

TEST_F(jumpPlatformTests, throwsThingsOnceAStay) {
    makePlayer();
    makePad(R"("jumpForce": 10, "useWithAnyRigidbody": true)");
    const auto crate = makeCrate({0, 0.25f, 6}), other = makeCrate({0.7f, 0.25f, 6});
    frames(3);
    for (const auto& thing : {crate, other}) EXPECT_NEAR(thing->get<rigidBody>()->velocity().y, 5, 0.7f);
    seconds(1.2f);
    EXPECT_GT(crate->transform.position().y, 0.3f);  // down again, and up again
    world().destroy(other);
    seconds(5);
    EXPECT_GT(crate->get<rigidBody>()->velocity().y + crate->transform.position().y, -5);
}

TEST_F(jumpPlatformTests, aKeyPadLendsItsStrength) {
    makePlayer();
    const float own = walker().jumpPower;
    const auto pad = makePad(R"("jumpForce": 17, "useWithPlayer": true, "useKeyToJumpWithPlayer": true)");
    for (const bool goesOff : {false, true}) {
        body().setPosition({0, 0.05f, 6});
        seconds(0.2f);
        EXPECT_EQ(walker().jumpPower, 17);
        if (goesOff) pad->object().setActive(false);
        else body().setPosition({0, 0.05f, 0});
        seconds(0.2f);
        EXPECT_EQ(walker().jumpPower, own);
    }
}

TEST_F(jumpPlatformTests, throwsNobodyWhileItIsOff) {
    for (const char* off : {R"("platformEnabled": false)", R"("enabled": false)"}) {
        makePlayer();
        makePad(std::string(R"("jumpForce": 10, "useWithPlayer": true, )") + off);
        body().setPosition({0, 0.05f, 6}), seconds(0.3f);
        EXPECT_LT(body().position().y, 0.1f) << off;
        world().clear(true);
    }
}

TEST_F(jumpPlatformTests, throwsWhoStandsThereWhenItIsSwitchedOn) {
    makePlayer();
    const auto pad = makePad(R"("platformEnabled": false, "jumpForce": 10, "useWithPlayer": true)");
    body().setPosition({0, 0.05f, 6}), seconds(0.3f);
    pad->setPlatformEnabledState(true), seconds(0.3f);
    EXPECT_GT(body().position().y, 1);
}

TEST_F(jumpPlatformTests, whoRunsOnAKeyPadKeepsItsStrength) {
    makePlayer();
    makePad(R"("jumpForce": 17, "useWithPlayer": true, "useKeyToJumpWithPlayer": true)");
    body().setPosition({0, 0.05f, 6});
    seconds(0.2f);
    walker().setRunnningState(true);
    EXPECT_EQ(walker().jumpPower, 17);
    body().setPosition({0, 0.05f, 0});
    seconds(0.2f);
    EXPECT_EQ(walker().jumpPower, walker().sprintJumpPower);
}

TEST_F(jumpPlatformTests, whoStepsFromOneKeyPadOntoTheNextHasItsStrength) {
    makePlayer();
    makePad(R"("jumpForce": 17, "useWithPlayer": true, "useKeyToJumpWithPlayer": true)");
    makePad(R"("jumpForce": 12, "useWithPlayer": true, "useKeyToJumpWithPlayer": true)")->object().transform.setPosition({0, 0, 8});
    seconds(0.1f);
    for (const float z : {6.f, 7.f, 8.f}) body().setPosition({0, 0.05f, z}), seconds(0.2f);
    EXPECT_EQ(walker().jumpPower, 12);
}
