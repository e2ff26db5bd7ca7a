#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/overrideElementControlSystem.h"
#include "core/playerSphereModeSystem.h"
#include "core/remoteEventSystem.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "input/overrideInputManager.h"
#include "platform/physics/rigidBody.h"
#include "tests/camera/viewTest.h"
#include "tests/support/hurtable.h"
#include "tests/support/witness.h"

/// A player who turns into a ball.
class sphereMode : public viewTest {
protected:
    void roll(std::string_view surroundings = "") {
        makePlayer(surroundings);
        mode = body().object().get<playerSphereModeSystem>();
        mode->toggleSphereModeActiveState();
        play(1);
    }

    ref<sceneObject> ball() const { return mode->currentVehicleInfo->currentVehicleObject; }

    vector3 place() const { return ball()->transform.position(); }

    bool isSeen() const { return mode->playerManager->characterMeshSceneObject->isActive(); }

    ref<playerSphereModeSystem> mode;
};

TEST_F(sphereMode, rollsAwayAndStandsUpThere) {
    vector3 first;
    atAllRates([&] {
        roll();
        ASSERT_TRUE(mode->usingSphereMode && mode->mainOverrideElementControlSystem->usingOverride && !isSeen());
        EXPECT_NEAR(place().y, 0.5f, 0.02f);
        hands.press(keyCode::W);
        play(2);
        hands.release(keyCode::W);
        EXPECT_NEAR(place().z, first == vector3() ? place().z : first.z, 0.7f);
        first = place();
        EXPECT_GT(first.z, 10);
        EXPECT_LT(distance(eye().position(), place()), 5);

        const auto known = ball();
        mode->sphereModeEnabled = false;  // nobody has to stay one
        mode->toggleSphereModeActiveState();
        play(2);
        mode->sphereModeEnabled = true;
        EXPECT_TRUE(isSeen() && !known->isActive() && !mode->usingSphereMode && !mode->playerManager->isSphereModeActive());
        EXPECT_TRUE(mode->playerManager->playerOnGround && mode->playerManager->canMove);
        EXPECT_NEAR(body().position().z, first.z, 2);
        EXPECT_EQ(body().object().get<health>()->healthAmount, 100);

        mode->toggleSphereModeActiveState();
        mode->toggleSphereModeActiveState();  // not while it changes
        play(1);
        EXPECT_TRUE(mode->usingSphereMode && ball() == known);
        hands.tap(keyCode::E);
        play(1);
        EXPECT_TRUE(!mode->usingSphereMode && !known->isActive());
    });
}

TEST_F(sphereMode, rollsUphillAndThroughAPipe) {
    std::string pipe = R"({ "name": "slope", "localPosition": [0, 0, 20], "meshRenderer": { "mesh": "ramp 8 4 8" }, "meshCollider": {} },
        { "name": "roof", "localPosition": [0, 2, 34], "boxCollider": { "size": [8, 4, 20] } }, )";
    for (int side = 0; side < 12; ++side) {
        const float angle = static_cast<float>(side) * 30, turn = angle * degreesToRadians;
        pipe += R"({ "name": "side", "localPosition": [)" + toText(std::cos(turn) * 1.3f, 3) + ", "
                + toText(1.2f + std::sin(turn) * 1.3f, 3) + R"(, 9], "localRotation": [0, 0, )" + toText(angle)
                + R"(], "boxCollider": { "size": [0.2, 0.75, 8] } }, )";
    }
    atAllRates([&] {
        roll(pipe);
        hands.press(keyCode::W);
        hands.press(keyCode::D);
        play(0.3f);
        hands.release(keyCode::D);  // against the side of the pipe
        play(0.9f);
        EXPECT_TRUE(isClearOfWalls() && isInPicture(place()));
        play(3);
        hands.release(keyCode::W);
        EXPECT_TRUE(place().y > 4.4f && place().z > 26);
    });
}

TEST_F(sphereMode, endsCrouchedWhereOnlyABallFits) {
    roll(R"({ "name": "roof", "localPosition": [0, 1.7, 18], "boxCollider": { "size": [6, 1, 30] } }, )");
    hold({keyCode::W}, 1.5f);
    mode->toggleSphereModeActiveState();
    play(2);
    const float from = body().position().z;
    ASSERT_GT(from, 5);
    hold({keyCode::W}, 1);
    EXPECT_GT(body().position().z, from + 1);
}

TEST_F(sphereMode, endsWithWhoeverRolls) {
    const struct {
        const char* what;
        std::function<void()> ends;
        float lasts = 2;
    } cases[] = {
            {"a fall",
                    [&] {
                        body().object().get<ragdollActivator>()->pushCharacter({0, 0, 3});
                    },
                    5},
            {"a thing it rolls into", [&] { ball()->get<remoteEventSystem>()->callRemoteEvent("Leave Sphere"); }},
            {"the ball is gone", [&] { world().destroyNow(ball()); }},
            {"another body comes",
                    [&] {
                        body().object().parent()->setActive(false);
                        EXPECT_FALSE(ball()->isActive());
                        body().object().parent()->setActive(true);
                    }},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        roll();
        c.ends();
        play(c.lasts);
        EXPECT_TRUE(isSeen() && !mode->usingSphereMode && mode->playerManager->canMove && mode->playerManager->playerOnGround
                && mode->playerManager->isMainColliderEnabled());
        EXPECT_FALSE(ball() && ball()->isActive());
        mode->toggleSphereModeActiveState();
        play(1);
        EXPECT_TRUE(mode->usingSphereMode && ball()->isActive());
        world().clear(true);
    }
}

TEST_F(sphereMode, whateverComesBetweenLeavesNoBallBehind) {
    const struct {
        const char* what;
        std::function<void()> comes;
    } cases[] = {
            {"another body",
                    [&] {
                        body().object().parent()->setActive(false);
                        EXPECT_FALSE(ball()->isActive());
                        body().object().parent()->setActive(true);
                    }},
            {"another shape", [&] { mode->setCurrentVehicleInfo("Egg"); }},
            {"the game leads him", [&] { body().object().broadcast("setUsedByAIState", true); }},
            {"a fall",
                    [&] {
                        body().object().get<ragdollActivator>()->pushCharacter({0, 0, 3});
                    }},
    };

    for (const float after : {0.f, 0.04f, 1.f})
        for (const auto& c : cases) {
            SCOPED_TRACE(c.what + (" after " + toText(after)));
            makePlayer();
            mode = body().object().get<playerSphereModeSystem>();
            mode->vehicleInfoList.push_back(std::make_shared<playerSphereModeSystem::vehicleInfo>(*mode->vehicleInfoList[0]));
            mode->vehicleInfoList[1]->Name = "Egg";
            mode->toggleSphereModeActiveState();
            play(after);
            const auto first = ball();
            c.comes();
            play(5);
            EXPECT_TRUE(!first->isActive() && !mode->usingSphereMode && !mode->playerManager->isSphereModeActive());
            EXPECT_TRUE(isSeen() && mode->playerManager->canMove && mode->playerManager->playerOnGround
                    && mode->playerManager->isMainColliderEnabled() && isInPicture(head()));
            world().clear(true);
        }
}

TEST_F(sphereMode, whoFallsMeanwhileStaysAboveTheFloor) {
    atAllRates([&] {
        makePlayer();
        mode = body().object().get<playerSphereModeSystem>();
        mode->mainOverrideElementControlSystem->backCameraSpeed = 0.5f;
        body().setPosition({0, 12, 0});
        while (body().position().y > 1.2f) frames(1);
        mode->toggleSphereModeActiveState();
        play(0.2f);
        mode->toggleSphereModeActiveState();  // while the camera is on its way
        play(2);
        EXPECT_NEAR(body().position().y, 0, 0.1f);
    });
}

TEST_F(sphereMode, whoSatOnABenchStandsWhereTheBallLies) {
    makePlayer(R"({ "template": "playground/acts/bench", "localPosition": [0, 0, 1], "localRotation": [0, 180, 0] }, )");
    mode = body().object().get<playerSphereModeSystem>();
    play(0.3f);
    hands.tap(keyCode::E);
    play(4);
    ASSERT_TRUE(mode->playerManager->actionActive);
    mode->toggleSphereModeActiveState();
    play(1);
    hands.press(keyCode::S);
    play(1);
    hands.release(keyCode::S);
    mode->toggleSphereModeActiveState();
    play(2);
    EXPECT_TRUE(!mode->playerManager->actionActive && mode->playerManager->canMove && mode->playerManager->playerOnGround);
}

TEST_F(sphereMode, eachChoiceIsTold) {
    makePlayer(R"({ "name": "listener", "witness": {} }, )");
    mode = body().object().get<playerSphereModeSystem>();
    const auto heard = world().find("listener")->get<witness>();
    mode->vehicleInfoList[0]->useEventOnVehicleInfoState = true;
    mode->vehicleInfoList[0]->eventOnVehicleInfoState.bind(heard, "hearNothing");
    for (int times = 0; times < 2; ++times) {
        mode->setCurrentVehicleInfo("Sphere");
        mode->toggleSphereModeActiveState();
        play(1);
        mode->setCurrentVehicleInfo("Sphere");
        EXPECT_TRUE(mode->usingSphereMode);
        EXPECT_EQ(heard->take(), "-");
        mode->toggleSphereModeActiveState();
        play(2);
    }
}

TEST_F(sphereMode, aBallThatIsGivenAwayStaysInTheWorld) {
    roll();
    const auto first = ball();
    first->get<overrideInputManager>()->removeNewTemporalObjectFromOverrideControlSystem(first);
    hands.press(keyCode::W);
    play(1);
    hands.release(keyCode::W);
    mode->toggleSphereModeActiveState();
    play(3);
    EXPECT_TRUE(isSeen() && mode->playerManager->playerOnGround);
    mode->toggleSphereModeActiveState();
    play(1);
    EXPECT_TRUE(mode->usingSphereMode && first && first->isActive() && ball() != first);
}

TEST_F(sphereMode, rollsOnTheWallOnWhichOneStands) {
    makePlayer(R"({ "name": "wall", "localPosition": [0, 20, 10.5], "boxCollider": { "size": [60, 60, 1] } }, )");
    mode = body().object().get<playerSphereModeSystem>();
    const auto gravity = body().object().get<gravitySystem>();
    body().setPosition({0, 15, 9});
    gravity->setNormal(vector3::back);
    play(2);
    ASSERT_TRUE(mode->playerManager->playerOnGround);
    mode->toggleSphereModeActiveState();
    play(1);
    const vector3 from = place();
    hands.press(keyCode::W);
    play(1);
    EXPECT_NEAR(place().z, 9.5f, 0.05f);
    EXPECT_GT(distance(from, place()), 3);
    hands.release(keyCode::W);
    mode->toggleSphereModeActiveState();
    play(2);
    EXPECT_TRUE(mode->playerManager->playerOnGround && body().up().z < -0.99f);
}

TEST_F(sphereMode, hurtsWhatItRunsInto) {
    roll(R"({ "name": "barrel", "localPosition": [0, 1, 12], "boxCollider": { "size": [4, 2, 1] }, "hurtable": {} }, )");
    hands.press(keyCode::W);
    play(3);
    const auto barrel = world().find("barrel")->get<hurtable>();
    EXPECT_TRUE(barrel->hits >= 1 && barrel->last.damageAmount > 12 && barrel->last.attacker == ball());
}

TEST_F(sphereMode, jumpsDashesAndBrakes) {
    atAllRates([&] {
        roll();
        const auto speed = [&] { return ball()->get<rigidBody>()->velocity(); };
        const auto highest = [&] {
            hands.tap(keyCode::Space);
            play(0.2f);
            hands.tap(keyCode::Space);  // not in the air
            float top = 0;
            for (int i = 0; i < 60; ++i) frames(1), top = std::max(top, place().y);
            play(1);
            return top;
        };
        EXPECT_NEAR(highest(), 2.6f, 0.2f);

        hands.tap(keyCode::Q);
        play(0.1f);
        const float dashed = speed().z;
        EXPECT_GT(dashed, 6);
        hands.tap(keyCode::Q);  // too soon
        play(0.1f);
        EXPECT_LT(speed().z, dashed);
        hands.press(keyCode::C);
        play(1);
        EXPECT_LT(length(speed()), 0.2f);
        hands.release(keyCode::C);
    });
}

TEST_F(sphereMode, jumpsAsHighInSlowMotion) {
    roll();
    slowDown(0.25f);
    hands.tap(keyCode::Space);
    float top = 0;
    for (int i = 0; i < 200; ++i) frames(1), top = std::max(top, place().y);
    slowDown(1);
    EXPECT_NEAR(top, 2.6f, 0.2f);
}
