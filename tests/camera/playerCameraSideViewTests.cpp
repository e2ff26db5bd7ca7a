#include "character/locomotion/playerController.h"
#include "tests/support/aimingCamera.h"
#include "tests/support/testScene.h"

/// A character at the origin that looks along the line, or along x, and the point that it aims at, one metre up.
class sideAndAboveTest : public testScene {
protected:
    sideAndAboveTest() {
        build(R"([ { "name": "rig", "aimingCamera": {
                "playerControllerSceneObject": "../body", "playerControllerManager": "../body", "pivotCameraTransform": "pivot", "mainCamera": "camera",
                "lockedMainCameraTransform": "../reference", "lockedCameraAxis": "../axis", "lockedCameraPosition": "../axis/camera", "lookCameraParent": "../look", "lookCameraPivot": "../look/pivot",
                "lookCameraDirection": "../look/pivot/point", "clampAimDirectionTransform": "../look/pivot/clamped", "lookDirectionTransform": "../look/pivot/origin" },
            "children": [ { "name": "pivot" }, { "name": "camera", "localPosition": [0, 10, 0], "camera": {} } ] },
            { "name": "reference" }, { "name": "axis", "children": [ { "name": "camera" } ] },
            { "name": "look", "children": [ { "name": "pivot", "localPosition": [0, 1, 0], "children": [ { "name": "point" }, { "name": "clamped" }, { "name": "origin" } ] } ] },
            { "name": "body", "playerController": { "enabled": false } },
            { "name": "sheet", "canvas": {}, "children": [ { "name": "cursor", "uiRect": {} } ] } ])");
        frames(2);
        rig = world().first<aimingCamera>();
        rig->currentLockedCameraAxisInfo = view;
        view->moveCameraCursorSpeed = 1;
    }

    void lookFromTheSide(bool alongX) {
        rig->using2_5ViewActive = true;
        rig->moveInXAxisOn2_5d = alongX;
        rig->playerControllerSceneObject->transform.setEulerAngles({0, alongX ? 90.f : 0.f, 0});
    }

    void lookFromAbove() {
        rig->useTopDownView = true;
        rig->playerControllerSceneObject->transform.setEulerAngles({0, 90, 0});
    }

    vector3 aim() { return rig->pointTargetPosition; }

    ref<aimingCamera> rig;
    const shared<cameraAxis> view = std::make_shared<cameraAxis>();
};

TEST_F(sideAndAboveTest, theHandMovesTheAimWithinTheLimits) {
    lookFromTheSide(true);
    rig->aimFromTheSide({});
    EXPECT_EQ(aim(), vector3(3, 1, 0));  // straight ahead
    rig->aimFromTheSide({-2, 1});
    EXPECT_EQ(aim(), vector3(1, 2, 0));
    rig->aimFromTheSide({-9, 9});
    EXPECT_EQ(aim(), vector3(-3, 4, 0));
    view->reverseMovementDirection = true;
    rig->aimFromTheSide({-1, 0});
    EXPECT_EQ(aim(), vector3(-2, 4, 0));

    rig->resetAfterAim();
    lookFromTheSide(false);
    view->reverseMovementDirection = false;
    rig->aimFromTheSide({-1, 0});
    EXPECT_EQ(aim(), vector3(0, 1, 2));
}

TEST_F(sideAndAboveTest, theAimStaysInItsCircle) {
    lookFromTheSide(true);
    view->useCircleCameraLimit2_5d = true;
    view->circleCameraLimit2_5d = 2;
    rig->aimFromTheSide({-2.5f, 0.1f});
    EXPECT_NEAR(distance(aim(), {0, 1, 0}), 2, 0.001f);  // on its rim
    view->moveReticleInFixedCircleRotation2_5d = false;
    rig->aimFromTheSide({-1, 0});
    EXPECT_LT(distance(aim(), {0, 1, 0}), 1.9f);
    rig->lockedCameraZoomMovingCameraValue = 4;
    view->scaleCircleCameraLimitWithDistanceToCamera2_5d = true;
    rig->aimFromTheSide({9, 0});
    EXPECT_NEAR(distance(aim(), {0, 1, 0}), 4, 0.001f);
    view->circleCameraLimitScaleClamp2_5d = {1, 3};
    rig->aimFromTheSide({9, 0});
    EXPECT_NEAR(distance(aim(), {0, 1, 0}), 3, 0.001f);
}

TEST_F(sideAndAboveTest, theAimSnapsToAFewDirections) {
    struct {
        int directions;
        vector2 hand, snapped;
    } const cases[] = {{2, {2, 2.9f}, {3, 0}}, {4, {2, 1}, {3, 0}}, {4, {1, 2}, {0, 3}}, {4, {1, -2}, {0, -3}}, {4, {0.1f, 1}, {3, 0}},
            {8, {2, 0.5f}, {3, 0}}, {8, {2, 2}, {3, 3}}, {8, {2, -2}, {3, -3}}, {8, {0.5f, 2}, {0, 3}}, {8, {-1, -2}, {0, -3}}};

    for (const bool alongX : {true, false})
        for (const auto& c : cases) {
            SCOPED_TRACE(toText(c.directions) + " directions, " + toText(c.hand.x) + ", " + toText(c.hand.y));
            lookFromTheSide(alongX);
            rig->clampAimDirections = true;
            rig->numberOfAimDirections = c.directions;
            rig->aimFromTheSide(c.hand - vector2{3, 0});
            EXPECT_EQ(aim(), alongX ? vector3(c.snapped.x, 1 + c.snapped.y, 0) : vector3(0, 1 + c.snapped.y, c.snapped.x));
            rig->resetAfterAim();
        }
}

/// The other way round up is still up.
TEST_F(sideAndAboveTest, whoLooksBackSnapsBack) {
    lookFromTheSide(true);
    rig->playerControllerSceneObject->transform.setEulerAngles({0, -90, 0});
    rig->clampAimDirections = true;
    rig->aimFromTheSide({1, 2});
    EXPECT_EQ(aim(), vector3(-3, 4, 0));
}

TEST_F(sideAndAboveTest, aTargetHoldsTheAimInThePlane) {
    const auto target = build(R"({ "name": "target", "localPosition": [2, 2, 5] })");
    rig->targetToLook = &target->transform;
    lookFromTheSide(true);
    rig->aimFromTheSide({1, 1});
    EXPECT_EQ(aim(), vector3(2, 2, 0));
    rig->resetAfterAim();
    rig->using2_5ViewActive = false;
    lookFromAbove();
    view->moveCameraLimitsYTopDown = {-9, 9};
    rig->aimFromAbove({1, 1});
    EXPECT_EQ(aim(), vector3(2, 1, 5));
}

TEST_F(sideAndAboveTest, fromAboveTheAimBeginsAheadAndMovesOverTheGround) {
    lookFromAbove();
    rig->aimFromAbove({});
    EXPECT_EQ(aim(), vector3(4, 1, 0));
    rig->aimFromAbove({-1, 2});
    EXPECT_EQ(aim(), vector3(3, 1, 2));
    view->reticleOffset = 0.5f;
    rig->aimFromAbove({9, 9});
    EXPECT_EQ(aim(), vector3(4, 0.5f, 3));
    rig->lockedCameraAxis->setLocalEulerAngles({0, 90, 0});  // the plane turns with the picture
    rig->aimFromAbove({});
    EXPECT_EQ(aim(), vector3(3, 0.5f, -4));
}

TEST_F(sideAndAboveTest, fromAboveTheAimBeginsInOneOfEightDirections) {
    lookFromAbove();
    view->use8DiagonalAim = true;

    struct {
        float yaw;
        vector2 place;
    } const cases[] = {{10, {0, 1.5f}}, {40, {2, 1.5f}}, {100, {2, 0}}, {-100, {-2, 0}}, {-150, {-2, -1.5f}}, {180, {0, -1.5f}}};

    for (const auto& c : cases) {
        rig->playerControllerSceneObject->transform.setEulerAngles({0, c.yaw, 0});
        rig->aimFromAbove({});
        EXPECT_EQ(aim(), vector3(c.place.x, 1, c.place.y)) << c.yaw;
        rig->resetAfterAim();
    }
}

/// Whoever is below the cursor is hit where one shoots at him; the character itself is not in its own way.
TEST_F(sideAndAboveTest, fromAboveOneAimsAtWhoeverIsBelowTheCursor) {
    lookFromAbove();
    const auto enemy = build(
            R"({ "name": "enemy", "localPosition": [4, 0, 0], "sphereCollider": {}, "health": { "placeToShoot": "chest" }, "children": [ { "name": "chest", "localPosition": [0, 0.3, 0] } ] })");
    build(R"({ "name": "hand", "sphereCollider": { "radius": 0.2 } })")->transform.setParent(&rig->playerControllerSceneObject->transform);
    rig->playerControllerSceneObject->transform.child(0)->setPosition({2, 5.5f, 0});
    frames(1);
    rig->aimFromAbove({});
    EXPECT_EQ(rig->currentTargetDetected, enemy);
    EXPECT_EQ(aim(), vector3(4, 0.3f, 0));
    rig->aimFromAbove({-3, 0});
    EXPECT_FALSE(rig->currentTargetToAim);
    EXPECT_EQ(aim(), vector3(1, 1, 0));
}

TEST_F(sideAndAboveTest, theViewLooksAheadOfWhoStandsOrWalks) {
    lookFromTheSide(true);
    view->useHorizontalOffsetOnFaceSide = view->useHorizontalOffsetOnFaceSideOnMoving = view->use2_5dVerticalOffsetOnMove = true;
    view->horizontalOffsetOnFaceSide = 1;
    view->horizontalOffsetOnFaceSideOnMoving = 3;
    view->horizontalOffsetOnFaceSideSpeed = 0.1f;
    const auto settled = [&] {
        vector3 ahead;
        for (int i = 0; i < 60; ++i) frames(1), ahead = rig->addLookAhead({});
        return ahead;
    };
    frames(1);
    EXPECT_LT(rig->addLookAhead({}).x, 0.5f);  // it glides there
    EXPECT_NEAR(settled().x, 1, 0.01f);
    rig->playerControllerSceneObject->transform.setEulerAngles({0, -90, 0});
    EXPECT_NEAR(settled().x, -1, 0.01f);
    rig->playerControllerManager->horizontalInput = -1;
    EXPECT_NEAR(settled().x, -3, 0.01f);
    rig->prepareFixedView();
    rig->using2_5ViewActive = false;
    EXPECT_EQ(rig->addLookAhead({}), vector3());
}

/// With a blade in hand and no target the mouse turns the picture, for as long as one strafes.
TEST_F(sideAndAboveTest, fromAboveTheMouseTurnsThePictureWhileOneStrafes) {
    lookFromAbove();
    rig->lockedMainCameraTransform->setEulerAngles({0, 40, 0});
    playerController& body = *rig->playerControllerManager;
    body.setPlayerUsingMeleeWeaponsState(true);
    for (const bool strafes : {true, false}) {
        body.strafeModeActive = strafes;
        rig->updateRigWithoutAim();
        EXPECT_EQ(rig->useMouseInputToRotateCameraHorizontally, strafes);
        EXPECT_NEAR(rig->object().transform.eulerAngles().y, strafes ? 40 : 90, 0.01f);
    }
}
