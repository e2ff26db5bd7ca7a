#include "camera/setTransparentSurfaces.h"
#include "character/locomotion/playerController.h"
#include "tests/camera/fixedViewTest.h"

/// Cut after cut, in first and third person: each frame shows the one place or the other.
TEST_F(fixedViewTest, aCutShowsNothingBetweenTwoPlaces) {
    for (const bool firstPerson : {false, true})
        atAllRates([&] {
            makePlayer();
            if (firstPerson) rig->changeCameraToThirdOrFirstView(true);
            play(1);
            const axis first = makeView({}, {0, 3, -8}, 10), second = makeView({}, {9, 4, 0}, 20, 270), out = makeView({}, {});
            const float free = distance(eye().position(), head());
            for (const auto& view : {first, second, first}) {
                lock(view);
                for (int i = 0; i < 5; ++i) {
                    frames(1);
                    EXPECT_TRUE(isAt(view)) << i;
                }
            }
            leave(out);
            for (int i = 0; i < 5; ++i) {
                frames(1);
                EXPECT_NEAR(distance(eye().position(), head()), free, 0.05f) << firstPerson << i;
            }
            EXPECT_EQ(rig->firstPersonActive, firstPerson);
        });
}

/// Wherever it is, it goes on from there: into a view, to the next one halfway, out and in again.
TEST_F(fixedViewTest, aGlideBeginsWhereThePictureIs) {
    for (const bool firstPerson : {false, true})
        for (const float rate : {30.f, 60.f, 144.f}) {
            playAt(rate);
            SCOPED_TRACE(toText(rate) + (firstPerson ? " first" : " third"));
            makePlayer();
            if (firstPerson) rig->changeCameraToThirdOrFirstView(true);
            play(1);
            const axis first = makeView({}, {0, 3, -8}, 10), second = makeView({}, {9, 4, 0}, 20, 270), out = makeView({}, {});
            for (const auto& v : {first, second, out}) v->smoothCameraTransition = true, v->cameraTransitionSpeed = 2;
            const float most = 60 / rate;  // twelve metres in half a second
            EXPECT_LT(greatestStep(0.3f, rate, [&] { lock(first); }), most);
            EXPECT_LT(greatestStep(0.7f, rate, [&] { lock(second); }), most);
            EXPECT_TRUE(isAt(second));
            EXPECT_LT(greatestStep(0.7f, rate, [&] { lock(first); }), most);
            EXPECT_TRUE(isAt(first));
            EXPECT_LT(greatestStep(0.2f, rate, [&] { leave(out); }), most);
            EXPECT_LT(greatestStep(0.2f, rate, [&] { lock(second); }), most);
            EXPECT_LT(greatestStep(1, rate, [&] { leave(out); }), most);
            EXPECT_EQ(eye().parent(), rig->mainCameraTransform);
            EXPECT_LT(length(eye().localPosition()), 0.05f);
            EXPECT_EQ(rig->firstPersonActive, firstPerson);
            world().clear(true);
        }
}

/// A cut ends a glide that is under way.
TEST_F(fixedViewTest, aCutEndsAGlide) {
    atAllRates([&] {
        makePlayer();
        const axis first = makeView({}, {0, 3, -8}, 10), second = makeView({}, {9, 4, 0}, 20, 270);
        first->smoothCameraTransition = true;
        first->cameraTransitionSpeed = 1;
        lock(first);
        play(0.3f);
        lock(second);
        frames(1);
        EXPECT_TRUE(isAt(second));
        leave(first);
        play(0.3f);
        lock(second);
        frames(1);
        EXPECT_TRUE(isAt(second));
        play(1);
        EXPECT_TRUE(isAt(second));
    });
}

/// In first person, zoomed in and crouching: whoever turns back halfway is as he was, and may stand up on the way.
TEST_F(fixedViewTest, whoLeavesIsAsHeWas) {
    for (const bool glides : {false, true})
        for (const bool standsUp : {false, true})
            atAllRates([&] {
                makePlayer();
                rig->playerControllerManager->crouch();
                rig->changeCameraToThirdOrFirstView(true);
                play(1.5f);
                const float wide = rig->mainCamera->fieldOfView, speed = rig->firstPersonHorizontalRotationSpeed;
                const vector3 place = eye().position();
                rig->setZoom(true);
                play(0.5f);
                const axis view = makeView({}, {0, 3, -8}, 10), out = makeView({}, {});
                view->useDifferentCameraFov = true;
                view->fovValue = 30;
                view->smoothCameraTransition = out->smoothCameraTransition = glides;
                view->cameraTransitionSpeed = out->cameraTransitionSpeed = 2;
                lock(view);
                play(0.3f);
                leave(out);
                if (standsUp) rig->playerControllerManager->crouch();
                play(2);
                EXPECT_TRUE(rig->firstPersonActive);
                EXPECT_NEAR(rig->mainCamera->fieldOfView, wide, 0.1f);
                EXPECT_EQ(rig->firstPersonHorizontalRotationSpeed, speed);
                EXPECT_NEAR(eye().position().y - place.y, standsUp ? 0.78f : 0, 0.1f);
                EXPECT_TRUE(rig->isCameraTypeFree());
                EXPECT_TRUE(rig->cameraCanBeUsedActive());
            });
}

/// Ladders are climbed in first person, but a fixed view shows it from outside.
TEST_F(fixedViewTest, whoPausesOnALadderStaysInThePicture) {
    makePlayer();
    lock(makeView({}, {0, 3, -8}, 10));
    rig->changeCameraToThirdOrFirstView(true);
    for (int i = 0; i < 2; ++i) hands.tap(keyCode::Escape), play(0.5f);
    EXPECT_TRUE(rig->playerControllerManager->characterMeshSceneObject->isActive());
}

/// The stick means the old way until it is let go, however often the picture changes meanwhile, also to his own and back.
TEST_F(fixedViewTest, whoRunsOnKeepsHisWay) {
    atAllRates([&] {
        makePlayer();
        const axis left = makeView({}, {-9, 4, 0}, 20, 90), right = makeView({}, {9, 4, 0}, 20, 270);
        const auto way = [&] {
            const vector3 from = body().position();
            play(0.3f);
            return normalized(body().position() - from);
        };
        hands.press(keyCode::W);
        play(0.3f);
        for (const auto& view : {left, right, left, right}) {
            if (view == right) {
                leave(left);
                EXPECT_GT(way().z, 0.98f);
            }
            lock(view);
            EXPECT_GT(way().z, 0.98f);
        }
        hands.release(keyCode::W);
        play(0.5f);
        hands.press(keyCode::W);
        play(0.5f);
        EXPECT_LT(way().x, -0.98f);
        hands.release(keyCode::W);
        play(0.1f);
    });
}

/// A free look round ends with the zone; the key then does what it does outside, also on the way out.
TEST_F(fixedViewTest, aLookRoundEndsWithTheZone) {
    atAllRates([&] {
        makePlayer();
        const axis view = makeView({}, {0, 3, -8}, 10), out = makeView({}, {});
        view->canChangeCameraToFreeViewByInput = out->canChangeCameraToFreeViewByInput = true;
        out->smoothCameraTransition = true;
        out->cameraTransitionSpeed = 2;
        lock(view);
        play(0.1f);
        rig->inputChangeCameraView();
        play(0.1f);
        EXPECT_TRUE(rig->isCameraTypeFree());
        rig->inputChangeCameraView();
        play(0.1f);
        EXPECT_TRUE(isAt(view));
        rig->inputChangeCameraView();
        leave(out);
        leave(out);
        rig->inputChangeCameraView();
        play(0.5f);
        EXPECT_TRUE(rig->isCameraTypeFree());
        EXPECT_TRUE(rig->firstPersonActive);
        lock(view);
        play(0.1f);
        leave(out);
        play(0.1f);
        rig->inputChangeCameraView();
        play(1);
        EXPECT_FALSE(rig->firstPersonActive);
        lock(view);
        play(0.1f);
        EXPECT_TRUE(isAt(view));
    });
}

TEST_F(fixedViewTest, aKeyThatIsLetGoOutsideTurnsNothingInside) {
    atAllRates([&] {
        makePlayer();
        const axis view = makeView({}, {0, 3, -8}, 10), out = makeView({}, {});
        view->canRotateCameraHorizontally = true;
        view->horizontalCameraRotationSpeed = 60;
        lock(view);
        hands.press(keyCode::X);
        play(1);
        EXPECT_NEAR(std::fabs(heading()), 60, 3);
        leave(out);
        play(0.1f);
        hands.release(keyCode::X);
        play(0.1f);
        lock(view);
        play(0.3f);
        EXPECT_TRUE(isAt(view));
    });
}

/// A zone takes the picture from a vehicle, and from nobody else.
TEST_F(fixedViewTest, onlyAVehicleGivesThePictureToAView) {
    for (const bool driving : {false, true}) {
        makePlayer(R"({ "name": "other", "localPosition": [0, 5, 5] }, )");
        const axis view = makeView({}, {0, 3, -8}, 10);
        const ref<transform> other = &world().findByName("other")->transform;
        rig->lendCamera(other, other, driving);
        rig->setDrivingState(driving);
        lock(view);
        play(0.1f);
        EXPECT_EQ(isAt(view), driving);
        if (rig->returnCamera(other)) eye().setLocalPose({}, {});
        play(0.1f);
        EXPECT_TRUE(isAt(view));
        world().clear(true);
    }
}

/// On a lift, or on a rail of its own, the camera goes along without a delay.
TEST_F(fixedViewTest, aViewRidesAlong) {
    atAllRates([&] {
        makePlayer(R"({ "name": "lift" }, )");
        const axis view = makeView({}, {0, 3, -8}, 10), riding = makeView({}, {0, 3, -8}, 10);
        const auto lift = world().findByName("lift");
        view->followPlayerPosition = view->followPlayerPositionSmoothly = true;
        view->followPlayerPositionSpeed = 1;
        rig->setPlayerAndCameraParent(&lift->transform);
        lock(view);
        frames(1);
        const float before = eye().position().y - body().position().y;
        lift->transform.move({0, 2, 0});
        frames(1);
        EXPECT_NEAR(eye().position().y - body().position().y, before, 0.02f);
        rig->setPlayerAndCameraParent(nullptr);

        riding->followFixedCameraPosition = true;
        lock(riding);
        riding->axis->move({1, 2, 3});
        frames(1);
        EXPECT_TRUE(isAt(riding));
    });
}

/// Who comes back to a character on a fixed view sees that one, as he left it.
TEST_F(fixedViewTest, aCharacterKeepsItsViewWhileAnotherPlays) {
    makePlayer(R"({ "name": "other", "playerController": {} }, )");
    const axis view = makeView({}, {0, 3, -8}, 10);
    view->smoothCameraTransition = true;
    view->cameraTransitionSpeed = 1;
    lock(view);
    play(0.3f);
    rig->enableAICamera();
    const auto player = world().find("player");
    player->setActive(false);
    play(0.1f);
    player->setActive(true);
    rig->setPreviousCharacterControl(world().find("other"), {10, 3, -4}, {}, true);
    rig->setNewCharacterAlwaysInPreviousCharacterView = true;
    rig->disableAICamera();
    play(2);
    EXPECT_TRUE(isAt(view));
    EXPECT_FALSE(rig->firstPersonActive);
    EXPECT_EQ(rig->currentStateName, rig->defaultLockedCameraStateName);
}

/// The cursor stays on whom one was locked on to before.
TEST_F(fixedViewTest, aLockGoesAlongIntoAViewFromAbove) {
    makePlayer();
    play(0.1f);
    rig->setLookAtTargetState(true, &build(R"({ "name": "foe", "localPosition": [0, 101, 5] })")->transform);
    ASSERT_TRUE(rig->targetToLook && !rig->lookingAtFixedTarget);
    const axis view = makeView({}, {0, 10, 0}, 90);
    view->useTopDownView = true;
    lock(view);
    EXPECT_TRUE(rig->targetToLook && rig->lookingAtFixedTarget);
    leave(makeView({}, {}));
    EXPECT_FALSE(rig->targetToLook || rig->lookingAtFixedTarget);
}

/// Whoever jumps, runs or is made to zoom there has the same picture afterwards.
TEST_F(fixedViewTest, aViewKeepsItsOwnWidth) {
    struct {
        const char* name;
        std::function<void()> act;
    } const cases[] = {{"jump", [&] { hands.tap(keyCode::Space); }},
            {"run",
                    [&] {
                        for (const keyCode k : {keyCode::W, keyCode::LeftShift}) hands.press(k);
                        play(0.5f);
                        for (const keyCode k : {keyCode::W, keyCode::LeftShift}) hands.release(k);
                    }},
            {"zoom from a trigger", [&] { rig->setZoomStateDuration(false, 0.2f, true); }}};

    makePlayer();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const axis view = makeView({}, {0, 4, -8}, 20);
        view->useDifferentCameraFov = true;
        view->fovValue = 40;
        lock(view);
        play(0.5f);
        c.act();
        play(1.5f);
        EXPECT_EQ(rig->mainCamera->fieldOfView, 40);
    }
}

/// Its zoom, too, if it names none: no picture is 0 degrees wide.
TEST_F(fixedViewTest, aViewWithoutAWidthHasTheFreeOne) {
    makePlayer();
    const float usual = rig->mainCamera->fieldOfView;
    const axis view = makeView({}, {0, 4, -8}, 20);
    view->canUseZoom = view->useDifferentCameraFov = true;
    lock(view);
    play(0.5f);
    EXPECT_EQ(rig->mainCamera->fieldOfView, usual);
    rig->inputZoom();
    play(1);
    EXPECT_GT(rig->mainCamera->fieldOfView, 5);
    EXPECT_LT(rig->mainCamera->fieldOfView, usual);
}

/// The key that leads out of a fixed view for a look round leads back, wherever one has gone meanwhile.
TEST_F(fixedViewTest, aLookRoundEndsInAnyView) {
    makePlayer();
    const axis first = makeView({}, {0, 4, -8}, 20), second = makeView({}, {8, 4, 0}, 20, 270);
    first->canChangeCameraToFreeViewByInput = true;
    lock(first);
    rig->inputChangeCameraView();
    play(0.2f);
    EXPECT_TRUE(rig->isCameraTypeFree());
    lock(second);
    rig->inputChangeCameraView();
    play(0.2f);
    EXPECT_TRUE(isAt(second));
}

/// A player who sleeps gets his view, too.
TEST_F(fixedViewTest, aSleeperWakesUpOnHisView) {
    makePlayer();
    const axis view = makeView({}, {0, 4, -8}, 20);
    view->smoothCameraTransition = true;
    view->cameraTransitionSpeed = 2;
    rig->object().setActive(false);
    lock(view);
    rig->object().setActive(true);
    play(1);
    EXPECT_TRUE(isAt(view));
}

/// A bow is still drawn when he comes out.
TEST_F(fixedViewTest, whoAimsOnTheWayOutHasHisOwnEyesAgain) {
    makePlayer();
    rig->changeCameraToThirdOrFirstView(true);
    play(0.5f);
    lock(makeView({}, {0, 4, -8}, 20));
    rig->playerControllerManager->enableOrDisableAiminig(true);
    leave(makeView({}, {}));
    rig->playerControllerManager->enableOrDisableAiminig(false);
    play(0.5f);
    EXPECT_TRUE(rig->firstPersonActive);
}

/// What the level changes for good while a fixed view is in use stays so.
TEST_F(fixedViewTest, changesOutliveTheView) {
    makePlayer();
    const axis view = makeView({}, {0, 4, -8}, 20);
    view->useTransparetSurfaceSystem = true;
    lock(view);
    rig->setTransparentSurfacesManager->setCheckSurfaceActiveState(false);
    leave(makeView({}, {}));
    EXPECT_FALSE(rig->setTransparentSurfacesManager->checkSurfaceActive);

    rig->setLookAtTargetEnabledStateDuration(true, 0.2f, false);
    rig->setLookAtTargetSpeedValue(9);
    play(0.4f);
    EXPECT_EQ(rig->lookAtTargetSpeed, 9);
}

/// Whatever has turned the camera: the level, above or below the axis, or the player's hand.
TEST_F(fixedViewTest, keysAndHandGoByThePicture) {
    enum { axisTurned, cameraTurned, turnedByHand };

    for (const int how : {axisTurned, cameraTurned, turnedByHand}) {
        SCOPED_TRACE(how);
        makePlayer();
        const axis view = makeView({}, {-6, 3, 0}, 0, how == axisTurned ? 90 : 0);
        if (how == cameraTurned) view->cameraPosition->setLocalEulerAngles({0, 90, 0});
        view->cameraCanRotate = how == turnedByHand;
        lock(view);
        play(0.1f);
        for (int i = 0; how == turnedByHand && i < 20; ++i) hands.moveMouse({20, 0}), frames(1);
        EXPECT_NEAR(heading(), 90, 1);
        hands.press(keyCode::W), play(0.7f), hands.release(keyCode::W);
        EXPECT_LT(angleBetween(body().position(), vector3::right), 20);

        view->cameraCanRotate = false;
        view->canMoveCamera = true;
        view->moveCameraSpeed = 0.1f;
        const vector3 before = eye().position();
        for (int i = 0; i < 10; ++i) hands.moveMouse({20, 0}), frames(1);
        EXPECT_LT(angleBetween(eye().position() - before, eye().right()), 20);
        world().clear(true);
    }
}
