#include "tests/camera/fixedViewTest.h"
#include "weapons/manager/playerWeaponsManager.h"

/// A weapon on the fixed views of a level, and on the way in and out.
class aimOnViewTest : public fixedViewTest {
protected:
    void makeArmedPlayer(bool aimAssist = false) {
        build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [200, 1, 200] } }, { "template": "input/actions" }, { "name": "player", "template": "armedPlayer", "localPosition": [0, 0.05, 0] } ])");
        rig = world().first<playerCamera>();
        arms = world().first<playerWeaponsManager>();
        arms->useAimAssistInThirdPerson = aimAssist;
        play(0.5f);
        arms->drawOrKeepWeapon(true);
        play(1.5f);
    }

    axis fromAbove() {
        const axis view = makeView({}, {0, 14, 0}, 90);
        view->useTopDownView = view->followPlayerPosition = true;
        return view;
    }

    axis fromTheSide() {
        const axis view = makeView({}, {0, 1.5f, -14});
        view->use2_5dView = view->moveInXAxisOn2_5d = view->followPlayerPosition = true;
        return view;
    }

    void aim() {
        hands.press(keyCode::Mouse1);
        play(1);
        ASSERT_TRUE(arms->aimingInThirdPerson);
    }

    void moveHand(vector2 way) {
        for (int i = 0; i < 20; ++i) {
            hands.moveMouse(way * 0.05f);
            play(0.04f);
        }
    }

    /// How far the weapon points past something, degrees.
    float aimsPast(vector3 point) const {
        return angleBetween(rig->mainCameraTransform->forward(), point - rig->pivotCameraTransform->position());
    }

    ref<playerWeaponsManager> arms;
};

/// Nobody goes on aiming who only shot from the hip while the picture changed.
TEST_F(aimOnViewTest, aShotAcrossTheBorderLeavesNoAim) {
    for (const bool out : {false, true}) {
        SCOPED_TRACE(out);
        makeArmedPlayer();
        if (out) lock(makeView({}, {0, 4, -8}, 20));
        play(0.5f);
        hands.press(keyCode::Mouse0);
        play(0.5f);
        out ? leave(makeView({}, {})) : lock(makeView({}, {0, 4, -8}, 20));
        play(0.3f);
        hands.release(keyCode::Mouse0);
        play(5);
        EXPECT_FALSE(arms->isAimingWeapons());
        world().clear(true);
    }
}

/// The key that would end the zoom aims now.
TEST_F(aimOnViewTest, anAimEndsTheZoom) {
    makeArmedPlayer();
    const axis view = makeView({}, {0, 4, -8}, 20);
    view->canUseZoom = true;
    view->zoomValue = 30;
    lock(view);
    rig->setZoom(true);
    play(0.5f);
    EXPECT_EQ(rig->mainCamera->fieldOfView, 30);
    aim();
    EXPECT_EQ(rig->mainCamera->fieldOfView, rig->getOriginalCameraFov());
    hands.release(keyCode::Mouse1);
}

/// The sights lie over what one aims at, wherever the camera stands.
TEST_F(aimOnViewTest, theSightsGoWithTheHand) {
    for (const bool above : {true, false}) {
        SCOPED_TRACE(above);
        makeArmedPlayer();
        lock(above ? fromAbove() : fromTheSide());
        play(0.3f);
        aim();
        moveHand({160, -160});
        EXPECT_TRUE(rig->currentLockedCameraCursor);
        EXPECT_LT(aimsPast(rig->pointTargetPosition), 8);  // from above he looks level
        hands.release(keyCode::Mouse1);
        world().clear(true);
    }
}

TEST_F(aimOnViewTest, aimAssistPointsAtItsTarget) {
    for (const bool above : {true, false}) {
        SCOPED_TRACE(above);
        makeArmedPlayer(true);
        lock(above ? fromAbove() : fromTheSide());
        play(0.3f);
        const auto enemy = build(R"({ "name": "enemy", "tag": "enemy", "health": { "objectIsCharacter": false } })");
        enemy->transform.setPosition(above ? vector3{3, 1.3f, 12} : vector3{10, 4, 0});
        aim();
        EXPECT_TRUE(rig->targetToLook);
        EXPECT_LT(aimsPast(enemy->transform.position()), 3);
        hands.release(keyCode::Mouse1);
        world().clear(true);
    }
}

/// What helped with an aim on the free view ends with that one.
TEST_F(aimOnViewTest, anEarlierAimDoesNotEndTheNextOne) {
    makeArmedPlayer(true);
    rig->timeToStopAimAssist = 2;
    aim();
    hands.release(keyCode::Mouse1);
    play(0.2f);
    lock(fromAbove());
    play(0.2f);
    aim();
    play(2);
    EXPECT_TRUE(arms->aimingInThirdPerson && rig->lookingAtPoint);
}

/// Who raises his weapon while the camera still glides back looks round with it.
TEST_F(aimOnViewTest, anAimOnTheWayOutIsFree) {
    makeArmedPlayer(true);
    const axis out = makeView({}, {});
    out->smoothCameraTransition = true;
    out->cameraTransitionSpeed = 1;
    lock(makeView({}, {0, 4, -8}, 20));
    play(0.3f);
    leave(out);
    play(0.2f);
    aim();
    play(0.5f);
    const float before = heading();
    moveHand({160, 0});
    EXPECT_GT(heading(), before + 10);
}

/// The next picture comes while the weapon is up: it points where it did.
TEST_F(aimOnViewTest, anAimGoesAlongFromViewToView) {
    makeArmedPlayer(true);
    const axis first = fromAbove(), second = fromAbove();
    first->showCameraCursorWhenNotAiming = second->showCameraCursorWhenNotAiming = true;
    lock(first);
    play(0.5f);
    aim();
    lock(second);
    play(0.5f);
    EXPECT_GT(distance(rig->pointTargetPosition, body().pointToWorld({0, 1.3f, 0})), 1);
}

/// Whether the view's pivot or its axis is turned to look at the line.
TEST_F(aimOnViewTest, fromTheSideOneAimsAlongTheLine) {
    for (const bool pivotTurned : {false, true}) {
        makeArmedPlayer();
        const axis view = pivotTurned ? makeView({}, {0, 1.5f, -14}) : makeView({}, {-14, 1.5f, 0}, 0, 90);
        if (pivotTurned) view->lockedCameraPivot->setEulerAngles({0, 90, 0});
        view->use2_5dView = view->followPlayerPosition = true;
        lock(view);
        play(0.5f);
        aim();
        EXPECT_NEAR(rig->pointTargetPosition.x, 0, 0.1f) << pivotTurned;
        EXPECT_NEAR(rig->pointTargetPosition.z, 3, 0.1f) << pivotTurned;
        moveHand({0, 300});
        EXPECT_GT(rig->pointTargetPosition.y, 2) << pivotTurned;
        rig->setLockedMainCameraTransformRotation(-vector3::forward);  // up is along the line now
        frames(2);
        EXPECT_NEAR(rig->pointTargetPosition.x, 0, 0.1f) << pivotTurned;
        EXPECT_LT(rig->pointTargetPosition.z, 0) << pivotTurned;
        rig->setNewCameraForwardPosition(-10);
        play(0.5f);
        EXPECT_NEAR(eye().position().x, -10, 0.1f) << pivotTurned;
        hands.release(keyCode::Mouse1);
        world().clear(true);
    }
}

/// Whichever part of the view looks down, or is turned to the side.
TEST_F(aimOnViewTest, fromAboveTheHandLeadsAcrossThePicture) {
    for (const auto& [axisTurned, cameraTurned] :
            {std::pair{vector3{0, 90, 0}, vector3{90, 0, 0}}, {vector3(), vector3{80, 90, 0}}, {vector3{90, 0, 0}, vector3()}}) {
        makeArmedPlayer();
        const axis view = fromAbove();
        view->axis->setLocalEulerAngles(axisTurned);
        view->cameraPosition->setLocalEulerAngles(cameraTurned);
        lock(view);
        play(0.5f);
        aim();
        const vector3 before = rig->pointTargetPosition;
        moveHand({300, 0});
        EXPECT_LT(angleBetween(rig->pointTargetPosition - before, eye().right()), 10) << toText(axisTurned.x);
        hands.release(keyCode::Mouse1);
        world().clear(true);
    }
}
