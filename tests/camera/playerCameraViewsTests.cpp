#include "camera/headBob.h"
#include "camera/setCameraFOVValue.h"
#include "character/locomotion/playerController.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/physics/collider.h"
#include "tests/camera/viewTest.h"

class viewsTest : public viewTest {};

TEST_F(viewsTest, theHeldKeyNarrowsTheViewAndSlowsTheHand) {
    makePlayer();
    const float wide = rig->mainCamera->fieldOfView, speed = rig->thirdPersonHorizontalRotationSpeed;
    hands.press(keyCode::Mouse1);
    play(0.1f);
    EXPECT_LT(rig->mainCamera->fieldOfView, wide);
    EXPECT_TRUE(rig->isFOVChanging());
    play(1);
    EXPECT_EQ(rig->mainCamera->fieldOfView, rig->currentState->minFovValue);
    EXPECT_EQ(rig->thirdPersonHorizontalRotationSpeed, 2.5f);
    hands.release(keyCode::Mouse1);
    play(1);
    EXPECT_EQ(rig->mainCamera->fieldOfView, wide);
    EXPECT_EQ(rig->thirdPersonHorizontalRotationSpeed, speed);
    EXPECT_FALSE(rig->isFOVChanging());
    hands.tap(keyCode::Mouse1);
    play(1);
    EXPECT_EQ(rig->mainCamera->fieldOfView, wide) << "a short press leaves nothing behind";
}

TEST_F(viewsTest, noPictureJumpsWhenWhoFellGetsUp) {
    makePlayer();
    const auto falls = body().object().get<ragdollActivator>();
    falls->pushCharacter({0, 0, -3});
    for (int i = 0; i < 300; ++i) {
        const vector3 before = eye().position();
        frames(1);
        EXPECT_LT(distance(before, eye().position()), 0.5f) << i;
    }
    EXPECT_TRUE(falls->canMove);
}

/// Zoomed in, too, the other view has its own width and its own speed.
TEST_F(viewsTest, aChangeOfViewEndsTheZoom) {
    makePlayer();
    const float speed = rig->thirdPersonHorizontalRotationSpeed;
    hands.press(keyCode::Mouse1);
    play(1);
    hands.tap(keyCode::V);
    play(1.5f);
    EXPECT_FALSE(rig->isUsingZoom());
    EXPECT_EQ(rig->mainCamera->fieldOfView, 72);
    hands.tap(keyCode::V);
    play(0.5f);
    EXPECT_EQ(rig->thirdPersonHorizontalRotationSpeed, speed);
}

/// Whoever else has the camera sees the body, though it has not left the head by itself.
TEST_F(viewsTest, theBodyIsThereForWhoeverTakesTheCamera) {
    void (*const takes[])(playerCamera&) = {[](playerCamera& c) { c.pauseOrPlayCamera(false); },
            [](playerCamera& c) { c.cameraType = playerCamera::typeOfCamera::locked; }, [](playerCamera& c) { c.usedByAI = true; }};
    for (const auto take : takes) {
        makePlayer();
        const ref<sceneObject> flesh = rig->playerControllerManager->characterMeshSceneObject;
        rig->changeCameraToThirdOrFirstView(true);
        play(1.5f);
        EXPECT_FALSE(flesh->isActive());
        rig->changeCameraToThirdOrFirstView(false);
        take(*rig);
        play(0.1f);
        EXPECT_TRUE(flesh->isActive());
        world().clear(true);
    }
}

/// The wheel leads from far behind into the character's head, and out again.
TEST_F(viewsTest, theWheelChoosesTheDistance) {
    makePlayer();
    const float usual = rig->lerpState->camPositionOffset.z;
    for (int i = 0; i < 8; ++i) {
        hands.turnWheel(-1);
        play(0.04f);
    }
    EXPECT_NEAR(rig->lerpState->camPositionOffset.z, usual - 1, 0.001f);
    hands.turnWheel(1);
    play(0.04f);
    EXPECT_NEAR(rig->lerpState->camPositionOffset.z, usual, 0.001f);
    for (int i = 0; i < 20; ++i) {
        hands.turnWheel(1);
        play(0.04f);
    }
    play(1.5f);
    EXPECT_TRUE(rig->firstPersonActive && rig->isCameraPlacedInFirstPerson());
    hands.turnWheel(-1);
    play(1.5f);
    EXPECT_FALSE(rig->firstPersonActive);
    EXPECT_TRUE(isInPicture(head()));
}

/// Around a corner: the view rolls and moves to that side, less where a wall is, and comes back.
TEST_F(viewsTest, leansToEitherSide) {
    makePlayer();
    for (const bool right : {true, false}) {
        const vector3 before = rig->pivotCameraTransform->position();
        hands.press(right ? keyCode::X : keyCode::Z);
        play(1.5f);
        const float aside = dot(rig->pivotCameraTransform->position() - before, rig->object().transform.right());
        EXPECT_GT(right ? aside : -aside, 0.15f);
        EXPECT_NEAR(std::fabs(roll()), rig->currentState->maxLeanAngle, 1);
        hands.release(right ? keyCode::X : keyCode::Z);
        play(2);
        EXPECT_NEAR(roll(), 0, 0.1f);
        EXPECT_EQ(rig->pivotCameraTransform->parent(), &rig->object().transform);
    }
}

/// A key that is let go while nobody listens, or after the other one was pressed, ends its own lean and no other.
TEST_F(viewsTest, eachLeanEndsWithItsKey) {
    makePlayer();
    for (const bool leanOnly : {false, true}) {
        hands.press(keyCode::X);
        play(0.5f);
        leanOnly ? rig->enableOrDisableLeanInput(false) : rig->disableCameraActionsInput();
        hands.release(keyCode::X);
        play(0.1f);
        leanOnly ? rig->enableOrDisableLeanInput(true) : rig->enableCameraActionsInput();
        play(2);
        EXPECT_NEAR(roll(), 0, 0.5f) << leanOnly;
    }
    hands.press(keyCode::X);
    play(0.5f);
    const float right = roll();
    hands.press(keyCode::Z);
    play(0.1f);
    hands.release(keyCode::X);
    play(1);
    EXPECT_LT(roll() * right, -100);
}

/// Up to the limits of each state, whatever the hand does.
TEST_F(viewsTest, thePitchKeepsItsLimits) {
    makePlayer();
    for (const float way : {-1.f, 1.f}) {
        for (int i = 0; i < 30; ++i) {
            hands.moveMouse({0, 80 * way});
            play(0.02f);
        }
        EXPECT_NEAR(rig->lookAngle.y, way > 0 ? rig->currentState->yLimits.x : rig->currentState->yLimits.y, 0.01f);
        EXPECT_TRUE(isClearOfWalls());
    }
}

/// In the air the view may loop. Almost once round is a little upward, also when the limits return.
TEST_F(viewsTest, aLookOverTheTopStaysWhereItIs) {
    atAllRates([&] {
        makePlayer();
        for (const bool lands : {false, true}) {
            rig->horizontalCameraLimitActiveOnAir = false;
            rig->onGroundOrOnAir(false);
            rig->lookAngle.y = 340;
            play(0.05f);
            const vector3 view = eye().forward();
            if (lands) rig->onGroundOrOnAir(true);
            else rig->horizontalCameraLimitActiveOnAir = true;
            for (int i = 0; i < 20; ++i) {
                play(0.05f);
                EXPECT_LT(angleBetween(view, eye().forward()), 5) << lands;
            }
        }
    });
}

TEST_F(viewsTest, comesBackGentlyIntoTheLimitsOfALockedOnView) {
    atAllRates([&] {
        makePlayer();
        rig->lerpState->YLimitsOnLookAtTargetActive = {-20, 30};
        play(0.1f);
        rig->lookAtTargetSpeed = rig->lookCloserAtTargetSpeed = 0;  // only the limits turn it
        rig->setLookAtTargetState(true, &world().find("ground")->transform);
        rig->onGroundOrOnAir(false);
        rig->lookAngle.y = 60;
        rig->onGroundOrOnAir(true);
        play(0.05f);
        EXPECT_GT(rig->lookAngle.y, 40);
        play(0.2f);
        EXPECT_NEAR(rig->lookAngle.y, 30, 0.1f);
        rig->lookAngle.y = -75;  // and out of them into the usual ones
        rig->setLookAtTargetState(false, nullptr);
        play(0.05f);
        EXPECT_LT(rig->lookAngle.y, -57);
        play(0.2f);
        EXPECT_NEAR(rig->lookAngle.y, -55, 0.1f);
    });
}

TEST_F(viewsTest, aJumpByGamepadLeavesTheViewAlone) {
    hands.connectGamepad();
    makePlayer();
    play(1.5f);  // until it is noticed
    hands.setAxis("Mouse X1", 1);
    play(0.5f);
    hands.setAxis("Mouse X1", 0);
    play(0.3f);
    const float before = heading();
    hands.tap(keyCode::Joystick1Button0);
    play(0.2f);
    EXPECT_GT(body().position().y, 0.1f);
    play(1.5f);
    EXPECT_NEAR(heading(), before, 1);
}

TEST_F(viewsTest, aGameMayBeginInFirstPerson) {
    makePlayer("", R"({ "firstPersonActive": true })");
    EXPECT_TRUE(rig->isCameraPlacedInFirstPerson());
    EXPECT_LT(distance(eye().position(), head()), 0.2f);
    EXPECT_TRUE(rig->playerControllerManager->isPlayerOnFirstPerson());
    EXPECT_TRUE(rig->headBobManager->firstPersonMode);
    EXPECT_FALSE(rig->playerControllerManager->characterMeshSceneObject->isActive());
}

/// Where the view may not be changed, the wheel doesn't lead out of the head either: it would not lead back.
TEST_F(viewsTest, aGameMayStayInFirstPerson) {
    makePlayer();
    rig->changeCameraToThirdOrFirstView(true);
    rig->enableOrDisableChangeCameraView(false);
    hands.turnWheel(-1);
    play(1);
    EXPECT_TRUE(rig->firstPersonActive);
    EXPECT_TRUE(rig->isCameraPlacedInFirstPerson());
}

/// From one zone straight into the next, or an aim that is over at once: the last state counts, its width too.
TEST_F(viewsTest, theLastStateOfAFrameHasItsWidth) {
    makePlayer();
    for (const char* state : {"Third Person", "Aim Right"}) {
        rig->setCameraState(state);
        play(1);
        rig->setCameraState("First Person");
        rig->setCameraState(state);
        play(1);
        EXPECT_EQ(rig->mainCamera->fieldOfView, rig->currentState->initialFovValue) << state;
    }
}

/// Whoever lets go first or last, nobody's state stays behind; what is chosen meanwhile does.
TEST_F(viewsTest, theNewestHolderOfAStateCounts) {
    makePlayer();
    const ref<component> first = rig, second = rig->playerControllerManager;
    rig->hold("Aim Right", first);
    rig->hold("Move Away", second);
    EXPECT_EQ(rig->getCurrentStateName(), "Move Away");
    rig->letGo(first);
    EXPECT_EQ(rig->getCurrentStateName(), "Move Away");
    rig->letGo(second);
    EXPECT_EQ(rig->getCurrentStateName(), "Third Person");

    rig->hold("Aim Right", first);
    rig->hold("Move Away", second);
    rig->letGo(second);
    EXPECT_EQ(rig->getCurrentStateName(), "Aim Right");
    rig->setCameraState("Aim Left");
    rig->letGo(first);
    EXPECT_EQ(rig->getCurrentStateName(), "Aim Left");
}

TEST_F(viewsTest, aDestroyedHolderLeavesNoState) {
    makePlayer();
    const auto passer = build(R"({ "name": "passer", "localPosition": [5, 0, 0], "boxCollider": {} })");
    rig->hold("Aim Right", passer->get<collider>());
    world().destroyNow(passer);
    play(0.1f);
    EXPECT_EQ(rig->getCurrentStateName(), "Third Person");
}

/// Who hears of the end of a state may choose another one.
TEST_F(viewsTest, theEndOfAStateMayLeadToAnother) {
    makePlayer("",
            R"({ "useEventsOnCameraStateChange": true, "cameraStateEventInfoList": [ { "Name": "Aim Right", "eventOnCameraEnd": [ { "call": "setCameraState", "with": "Move Away" } ] } ] })");
    rig->activateAiming();
    play(0.5f);
    rig->deactivateAiming();
    EXPECT_EQ(rig->getCurrentStateName(), "Move Away");
}

/// Whoever looks up hard while landing sees the sky, not the world upside down.
TEST_F(viewsTest, aLandingDoesNotLetTheViewTipOver) {
    for (const float rate : {30.f, 60.f, 144.f}) {
        makePlayer();
        hands.tap(keyCode::Space);
        float highest = 0;
        for (int i = 0; i < rate * 1.5f; ++i) {
            hands.moveMouse({0, 1500 / rate});
            play(1 / rate, rate);
            highest = std::min(highest, rig->lookAngle.y);
        }
        EXPECT_NEAR(highest, rig->currentState->yLimits.x, 0.1f) << rate;
        world().clear(true);
    }
}

/// Whoever hid behind a crate saw nothing but the crate, and what he had looked at was no longer in the middle.
TEST_F(viewsTest, seesAsBeforeFromACrouch) {
    makePlayer(R"({ "localPosition": [0, 0.6, 1.1], "boxCollider": { "size": [3, 1.2, 0.6] } })");
    for (const float pitch : {-10.f, 0.f, 20.f}) {
        rig->setLookAngleValue({0, pitch}), play(0.5f);
        const vector3 far = eye().pointToWorld({0, 0, 8});
        for (int i = 0; i < 2; ++i) {
            hands.tap(keyCode::C), play(1);
            EXPECT_LT(angleBetween(eye().forward(), far - eye().position()), 0.6f) << pitch;
            EXPECT_TRUE(nothingHides(far)) << pitch;
        }
    }
}

/// Else it jumps to his neck.
TEST_F(viewsTest, creepsUnderRoofsAndTablesBehindHim) {
    for (const float low : {1.25f, 1.65f, 1.85f})
        for (const float depth : {5.f, 1.f}) {
            world().clear(true);
            makePlayer(R"({ "localPosition": [0, )" + toText(low + 0.2f, 2) + R"(, 5], "boxCollider": { "size": [3, 0.4, )"
                    + toText(depth, 0) + "] } }");
            hands.tap(keyCode::C), play(1);
            hands.press(keyCode::W);
            vector3 before = body().pointToLocal(eye().position());
            while (body().position().z < 12) {
                frames(1);
                const vector3 now = body().pointToLocal(eye().position());
                ASSERT_LT(distance(now, before), 0.5f) << low << " high, " << depth << " deep, at " << body().position().z;
                before = now;
            }
            hands.release(keyCode::W);
        }
}

/// From 1.65 to 1.95 metres it was half a metre behind him.
TEST_F(viewsTest, seesHimUnderEachCeilingThatMakesHimCrouch) {
    for (float height = 1.25f; height < 1.95f; height += 0.1f) {
        world().clear(true);
        makePlayer(R"({ "name": "roof", "localPosition": [0, )" + toText(height + 20.1f, 2)
                + R"(, 0], "boxCollider": { "size": [12, 0.2, 12] } })");
        hands.tap(keyCode::C), play(0.5f);
        world().find("roof")->transform.move({0, -20, 0}), play(1.5f);
        EXPECT_GT(distance(eye().position(), head()), 2) << height;
    }
}

/// With his back to a crate, too: the view came as near as his neck.
TEST_F(viewsTest, looksOverWhatHeHidesBehind) {
    makePlayer(R"({ "localPosition": [0, 0.55, -1], "boxCollider": { "size": [3, 1.1, 1] } })");
    hands.tap(keyCode::C), play(1.5f);
    EXPECT_GT(distance(eye().position(), head()), 3);
}

/// Crouching and aiming end a lean. The picture turns upright as evenly as when the key is let go.
TEST_F(viewsTest, aLeanEndsEvenly) {
    for (const bool aims : {false, true}) {
        makePlayer();
        hands.press(keyCode::X);
        play(1);
        aims ? rig->activateAiming() : hands.tap(keyCode::C);
        float last = roll(), jerk = 0;
        for (int i = 0; i < 50; ++i) {
            play(0.02f);
            jerk = std::max(jerk, std::fabs(roll() - last));
            last = roll();
        }
        EXPECT_LT(jerk, 4) << aims;
        EXPECT_NEAR(last, 0, 0.1f) << aims;
        hands.release(keyCode::X);
        play(0.1f);
        world().clear(true);
    }
}

TEST_F(viewsTest, theViewDoesNotTurnBackUnderAnAim) {
    makePlayer("",
            R"({ "useSmoothCameraRotation": true, "useSmoothCameraRotationThirdPerson": true, "resetCameraRotationAfterTime": true, "timeToResetCameraRotation": 1 })");
    rig->playerControllerManager->enableOrDisableAiminig(true);
    rig->activateAiming();
    hands.moveMouse({0, 150});
    play(0.9f);
    const float pitch = rig->lookAngle.y;
    ASSERT_LT(pitch, -20);
    play(3);
    EXPECT_NEAR(rig->lookAngle.y, pitch, 1);
}

TEST_F(viewsTest, aStateNeedNotSayHowWideItIs) {
    for (const char* widths : {"", R"(, "initialFovValue": 60)"}) {
        makePlayer("",
                std::string(
                        R"({ "playerCameraStates": { "+": [ { "Name": "Hall", "camPositionOffset": [0, 1, -8], "pivotPositionOffset": [0, 1.5, 0])")
                        + widths + " } ] } }");
        rig->setCameraState("Hall");
        play(2);
        EXPECT_EQ(rig->mainCamera->fieldOfView, 60) << widths;
        hands.press(keyCode::LeftShift);
        hands.press(keyCode::W);
        play(2);
        EXPECT_GE(rig->mainCamera->fieldOfView, 60) << widths << " at a run";
        hands.release(keyCode::W);
        hands.release(keyCode::LeftShift);
        world().clear(true);
    }
}

TEST_F(viewsTest, theFieldOfViewHasNoLimitsThatNobodyGave) {
    const auto eye = build(R"({ "name": "eye", "camera": { "fieldOfView": 60 }, "setCameraFOVValue": { "mainCamera": "." } })");
    eye->get<setCameraFOVValue>()->increaseFov();
    EXPECT_NEAR(eye->get<camera>()->fieldOfView, 60.4f, 0.01f);
}
