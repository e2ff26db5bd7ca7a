#include "camera/externalCameraShakeSystem.h"
#include "camera/headBob.h"
#include "character/locomotion/playerControllerHeld.h"
#include "damage/breaking/explosiveBarrel.h"
#include "tests/camera/viewTest.h"
#include "tests/support/witness.h"
#include "weapons/manager/weaponShotShakeInfo.h"

class headBobTest : public viewTest {
protected:
    headBob& bob() const { return *rig->headBobManager; }

    /// The farthest that the camera is moved and turned within a time.
    struct sway {
        float way = 0, turn = 0;
    };

    sway swayIn(float time) {
        sway most;
        for (int i = 0; i < time * 50; ++i) {
            play(0.02f);
            most.way = std::max(most.way, length(eye().localPosition()));
            most.turn = std::max(most.turn, angleBetween(eye().localRotation(), {}));
        }
        return most;
    }

    float tilt() const { return angleBetween(eye().localRotation(), {}); }

    void shoot() {
        weaponShotShakeInfo shot;
        shot.shotForce = 40;
        shot.shakeSmooth = 20;
        shot.shakeDuration = 0.08f;
        shot.shakeRotation = {2, 1, 1};
        bob().setShotShakeState(shot);
    }

    /// As ladders do.
    void climb() {
        rig->playerControllerManager->hold(playerController::held::headBob, rig);
        bob().stopAllHeadbobMovements();
    }
};

TEST_F(headBobTest, swaysWithTheStepsInFirstPersonOnly) {
    makePlayer();
    hands.press(keyCode::W);
    play(0.5f);
    EXPECT_EQ(bob().currentState, "Walking");
    EXPECT_LT(swayIn(1).way, 0.001f);
    hands.tap(keyCode::V);
    play(1);
    const sway walking = swayIn(1);
    EXPECT_GT(walking.way, 0.015f);
    EXPECT_LT(walking.way, 0.08f);
    hands.release(keyCode::W);
    play(1.5f);
    EXPECT_LT(swayIn(0.5f).way, 0.002f);
    play(7);  // who stands still for long begins to breathe
    EXPECT_EQ(bob().currentState, "Dynamic Idle");
    EXPECT_GT(swayIn(4).way, 0.004f);
}

/// Who looks round slowly does not stand idle, however short the frames are.
TEST_F(headBobTest, aSlowLookRoundIsNoIdleness) {
    atAllRates([&] {
        makePlayer();
        hands.tap(keyCode::V);
        for (float time = 0; time < 8; time += frameTime()) {
            hands.moveMouse({150 * frameTime(), 0});
            frames(1);
        }
        EXPECT_EQ(bob().currentState, "Static Idle");
    });
}

TEST_F(headBobTest, aJumpTiltsTheViewAndTheLandingDipsIt) {
    makePlayer();
    hands.tap(keyCode::V);
    play(1);
    hands.tap(keyCode::Space);
    play(0.1f);
    EXPECT_LT(angleBetween(eye().forward(), rig->getCameraTransform()->forward()), 0.1f) << "the cross lies where he shoots";
    EXPECT_GT(swayIn(2.4f).turn, 2);
    play(1);
    EXPECT_FALSE(bob().headBobPaused);
    EXPECT_LT(angleBetween(eye().localRotation(), {}), 0.1f);

    bob().headBobEnabled = false;
    eye().setLocalPosition({0, 0.2f, 0});
    bob().stopBobTransform();
    bob().jumpStarted();
    play(1);
    EXPECT_EQ(eye().localPosition().y, 0.2f);
    EXPECT_LT(angleBetween(eye().localRotation(), {}), 0.1f);
}

TEST_F(headBobTest, aShakeHoldsOffOtherStatesAndEnds) {
    makePlayer();
    bob().setExternalShakeStateByName("Explosion", 1);
    hands.press(keyCode::W);
    const sway most = swayIn(0.5f);
    EXPECT_GT(most.turn, 0.5f);
    EXPECT_LT(most.way, 0.001f);  // in third person the rig decides where the camera is
    EXPECT_EQ(bob().currentState, "External Shake");
    play(1);
    EXPECT_EQ(bob().currentState, "Walking");
    EXPECT_LT(angleBetween(eye().localRotation(), {}), 0.1f);

    expectLog("WARNING: the shake type called Nothing wasn't found");
    bob().setExternalShakeStateByName("Nothing", 1);
    EXPECT_FALSE(bob().externalShakingActive);
}

TEST_F(headBobTest, anExplosionShakesAsLongAtAnyFrameRate) {
    std::vector<float> lasted;
    atAllRates([&] {
        makePlayer();
        bob().setExternalShakeStateByName("Explosion", 1);
        lasted.push_back(0);
        for (; bob().externalShakingActive && lasted.back() < 5; lasted.back() += frameTime()) frames(1);
    });
    EXPECT_GT(lasted[0], 0.5f);
    EXPECT_NEAR(lasted[1], lasted[0], 0.05f);
    EXPECT_NEAR(lasted[2], lasted[0], 0.05f);
}

TEST_F(headBobTest, aShakeRepeatsAndTellsEachTime) {
    makePlayer();
    const auto shake = std::make_shared<externalShakeInfo>();
    shake->shakeRotation = {1, 1, 1};
    shake->shakeRotationSpeed = {30, 30, 30};
    shake->shakeRotationSmooth = 10;
    shake->shakeDuration = 0.5f;
    shake->repeatShake = true;
    shake->numberOfRepeats = 2;
    shake->delayBetweenRepeats = 0.3f;
    std::string running;
    bob().setExternalShakeState(shake);
    for (int i = 0; i < 150; ++i) {
        if (running.empty() || (running.back() == '1') != bob().externalShakingActive) running += bob().externalShakingActive ? '1' : '0';
        play(0.02f);
    }
    EXPECT_EQ(running, "101010");
}

/// A shot shakes in third person only by turning, and its place in the picture stays.
TEST_F(headBobTest, aShotShakes) {
    makePlayer();
    weaponShotShakeInfo shot;
    shot.shotForce = 40;
    shot.shakeSmooth = 20;
    shot.shakeDuration = 0.2f;
    shot.shakePosition = {0.1f, 0.1f, 0};
    shot.shakeRotation = {2, 1, 1};
    bob().setShotShakeState(shot);
    const sway most = swayIn(0.2f);
    EXPECT_GT(most.turn, 0.5f);
    EXPECT_LT(most.way, 0.001f);
}

TEST_F(headBobTest, anExplosionShakesTheLessTheFartherAway) {
    makePlayer(R"({ "name": "bomb", "localPosition": [0, 0, 3], "externalCameraShakeSystem":
        { "externalShakeName": "Explosion", "shakeUsingDistance": true, "minDistanceToShake": 10, "layer": "all" } }, )");
    const auto bomb = world().find("bomb")->get<externalCameraShakeSystem>();
    bomb->setCameraShake();
    EXPECT_NEAR(bomb->distancePercentage, 0.7f, 0.02f);
    const float near = swayIn(0.3f).turn;
    play(2);
    bomb->object().transform.setPosition({0, 0, 7.5f});
    bomb->setCameraShake();
    const float far = swayIn(0.3f).turn;
    EXPECT_GT(far, 0);
    EXPECT_LT(far, near * 0.6f);
    play(2);
    bomb->object().transform.setPosition({0, 0, 30});
    bomb->setCameraShake();
    EXPECT_FALSE(bob().externalShakingActive);
}

TEST_F(headBobTest, aShakeFindsPlayersByItself) {
    makePlayer(R"({ "name": "bomb", "externalCameraShakeSystem": { "externalShakeName": "Explosion", "minDistanceToShake": 10 } }, )");
    world().find("bomb")->get<externalCameraShakeSystem>()->setCameraShake();
    EXPECT_TRUE(bob().externalShakingActive);
}

/// An action without a player of its own shakes whoever was shaken before, and so does all that follows.
TEST_F(headBobTest, anActionShakesWhoeverWasShakenBefore) {
    makePlayer(
            R"({ "name": "bomb", "externalCameraShakeSystem": { "externalShakeName": "Explosion", "minDistanceToShake": 10, "layer": "all",
        "shakeTriggeredByActionList": [ { "actionName": "Blast", "shakeName": "Explosion" } ] } }, )");
    const auto bomb = world().find("bomb")->get<externalCameraShakeSystem>();
    for (const bool byAction : {false, true, false}) {
        byAction ? bomb->setCameraShakeByAction("Blast") : bomb->setCameraShake();
        EXPECT_TRUE(bob().externalShakingActive) << byAction;
        play(3);
    }
}

TEST_F(headBobTest, aButtonShakesThePlayerWhoPressedIt) {
    const std::string player =
            R"("playerComponentsManager": { "mainHeadBob": "." }, "headBob": { "headBobEnabled": true, "externalShakeEnabled": true, "externalForceStateName": "Shake",
        "bobStatesList": [ { "Name": "Shake" } ], "externalShakeInfoList": [ { "name": "Bump", "useDamageShakeInThirdPerson": true, "thirdPersonDamageShake": { "shakeDuration": 0.5 } } ] } }, )";
    build(R"([ { "name": "one", )" + player + R"({ "name": "two", )" + player
            + R"({ "name": "button", "externalCameraShakeSystem": { "setPlayerManually": true, "externalShakeName": "Bump" } } ])");
    play(1.5f);
    const auto button = world().find("button")->get<externalCameraShakeSystem>();
    for (const char* who : {"one", "two"}) {
        button->setCurrentPlayer(world().find(who));
        button->setCameraShake();
        EXPECT_TRUE(world().find(who)->get<headBob>()->externalShakingActive) << who;
        play(1);
    }
    button->currentPlayer = world().find("one"), button->headBobManager = {};  // as scene data tell it
    button->setCameraShakeByName("Bump");
    EXPECT_TRUE(world().find("one")->get<headBob>()->externalShakingActive);
}

TEST_F(headBobTest, aShotKicksTheLookOnceAndNoiseLetsItDrift) {
    makePlayer();
    const float before = heading();
    rig->setShotCameraNoise({1, 0.5f});
    play(0.5f);
    EXPECT_NEAR(deltaAngle(before, heading()), 5, 0.2f);

    const auto drunk = std::make_shared<playerCamera::cameraNoiseState>();
    drunk->Name = "Drunk";
    drunk->noiseAmount = {4, 4};
    drunk->noiseSpeed = {4, 4};
    drunk->roughness = 1;
    rig->cameraNoiseStateList = {drunk};
    rig->setCameraNoiseState("Drunk");
    float most = 0;
    for (int i = 0; i < 200; ++i) {
        play(0.02f);
        most = std::max(most, std::fabs(deltaAngle(before + 5, heading())));
    }
    EXPECT_GT(most, 1);
    rig->disableCameraNoiseState();
    const float still = heading();
    play(1);
    EXPECT_NEAR(heading(), still, 0.01f);
}

/// In third person, at the pace of a pistol.
TEST_F(headBobTest, everyShotShakes) {
    makePlayer();
    for (int shot = 1; shot <= 5; ++shot) {
        shoot();
        EXPECT_GT(swayIn(0.16f).turn, 0.3f) << shot;
    }
}

TEST_F(headBobTest, theViewIsLevelWhenWhatMovedItIsOver) {
    const struct {
        const char* what;
        std::function<void()> begin, end;
    } cases[] = {{"a long fall ends in a run",
                         [&] {
                             hands.press(keyCode::W);
                             rig->startShakeCamera();
                             rig->accelerateShake(true);
                             play(1.1f);
                         },
                         [&] { rig->stopShakeCamera(); }},
            {"another view in a jump, with steps that only shift it",
                    [&] {
                        for (const auto& s : bob().bobStatesList)
                            s->bobTransformStyle = headBob::bobTransformType::onlyPosition, s->enableBobIn = headBob::viewTypes::both;
                        hands.tap(keyCode::V);
                        play(1);
                        hands.tap(keyCode::Space);
                        play(0.4f);
                    },
                    [&] { hands.tap(keyCode::V); }},
            {"an explosion at the foot of a ladder",
                    [&] {
                        bob().setExternalShakeStateByName("Explosion", 1);
                        play(0.1f);
                    },
                    [&] { climb(); }}};

    for (const auto& c : cases) {
        makePlayer();
        c.begin();
        const float before = tilt();
        c.end();
        play(1);
        EXPECT_LT(tilt(), 0.1f) << c.what << ", from " << before;
        hands.release(keyCode::W);
        world().clear(true);
    }
}

TEST_F(headBobTest, shotsDuringAQuakeDontBeginItAnew) {
    makePlayer(
            R"({ "name": "note", "witness": {} }, { "name": "quake", "externalCameraShakeSystem": { "externalShakeName": "Heavy Step", "minDistanceToShake": 50, "layer": "all",
        "useShakeEvent": true, "eventAtStart": [ { "on": "../note", "call": "witness.hear", "with": "starts" } ], "eventAtEnd": [ { "on": "../note", "call": "witness.hear", "with": "ends" } ] } }, )");
    world().find("quake")->get<externalCameraShakeSystem>()->setCameraShake();
    for (int i = 0; i < 3; ++i) {
        play(0.06f);
        shoot();
    }
    play(1);
    EXPECT_EQ(world().find("note")->get<witness>()->take(), "starts ends");
}

TEST_F(headBobTest, aShakeIsAsStrongAsThePlayerIsNear) {
    makePlayer(
            R"({ "name": "bomb", "localPosition": [0, 1, 9], "externalCameraShakeSystem": { "externalShakeName": "Explosion", "shakeUsingDistance": true, "minDistanceToShake": 10 } }, )");
    const auto bomb = world().find("bomb");
    const auto shakeIn = [&] {
        bomb->get<externalCameraShakeSystem>()->setCameraShake();
        return swayIn(0.5f).turn;
    };
    const float alone = shakeIn();
    play(2);
    build(R"({ "name": "crate", "localPosition": [0, 1, 9.5], "boxCollider": {} })");
    EXPECT_LT(shakeIn(), alone * 1.5f + 0.01f);
    play(2);
    bomb->transform.setPosition({0, 1, 50});
    world().find("crate")->transform.setPosition({0, 1, 50});
    EXPECT_LT(shakeIn(), 0.01f);
}

TEST_F(headBobTest, anExplosionIsFelt) {
    makePlayer(R"({ "name": "barrel", "template": "playground/harm/barrel", "localPosition": [0, 0.5, 6] }, )");
    world().find("barrel")->get<explosiveBarrel>()->explodeBarrel();
    EXPECT_GT(swayIn(0.5f).turn, 0.2f);
}
