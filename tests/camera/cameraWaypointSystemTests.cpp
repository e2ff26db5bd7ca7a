#include "camera/cameraWaypointSystem.h"
#include "camera/effects/cameraEffect.h"
#include "camera/effects/cameraEffectSystem.h"
#include "core/BezierSpline.h"
#include "platform/graphics/camera.h"
#include "tests/support/pictureTest.h"
#include "tests/support/testScene.h"

class film : public testScene {
protected:
    void makeFlight(const std::string& settings) {
        build(R"([ { "name": "eye" },
            { "name": "path", "cameraWaypointSystem": { "currentCameraTransform": "../eye", "movementSpeed": 2, "rotationSpeed": 5, "useEventOnEnd": true, "eventOnEnd": [ { "on": "../end", "call": "setActive", "with": true } ], )"
                + settings + R"( },
              "children": [ { "name": "a", "localPosition": [0, 0, 2], "localRotation": [0, 90, 0] }, { "name": "b", "localPosition": [4, 0, 2] }, { "name": "c", "localPosition": [4, 0, 6], "localRotation": [0, 45, 0] } ] },
            { "name": "end", "active": false }, { "name": "reached", "active": false } ])");
        path = world().find("path")->get<cameraWaypointSystem>();
        path->checkMovementRoutine(true);
    }

    transform& eye() { return world().find("eye")->transform; }

    bool isOver() { return world().find("end")->isActive(); }

    ref<cameraWaypointSystem> path;
};

TEST_F(film, aFlightGoesFromPlaceToPlaceWithItsWaitsAndEvents) {
    makeFlight(R"("waitTimeBetweenPoints": 1, "waypointList": [
        { "waypointTransform": "a", "rotateCameraToNextWaypoint": true }, { "waypointTransform": "b", "rotateCameraToNextWaypoint": true, "useEventOnPointReached": true, "eventOnPointReached": [ { "on": "../reached", "call": "setActive", "with": true } ] },
        { "waypointTransform": "c", "smoothTransitionToNextPoint": false } ])");
    seconds(0.9f);
    EXPECT_EQ(eye().position(), vector3());
    seconds(1.2f);  // a second of waiting, one of flying
    EXPECT_LT(distance(eye().position(), {0, 0, 2}), 0.02f);
    seconds(1.9f);
    EXPECT_GT(dot(eye().forward(), vector3::right), 0.95f);  // it looks where it goes
    EXPECT_FALSE(world().find("reached")->isActive());
    seconds(1.2f);
    EXPECT_TRUE(world().find("reached")->isActive());
    EXPECT_FALSE(isOver());
    seconds(1);
    EXPECT_TRUE(isOver());
    EXPECT_LT(distance(eye().position(), {4, 0, 6}), 0.001f);
    EXPECT_NEAR(eye().eulerAngles().y, 45, 0.1f);  // a jump without a look takes the place's own
}

TEST_F(film, oneThatIsStoppedByItsOwnEventStaysThere) {
    makeFlight(
            R"("waypointList": [ { "waypointTransform": "a", "smoothTransitionToNextPoint": false, "useEventOnPointReached": true, "eventOnPointReached": [ { "call": "stopMoveThroughWayPointsRoutine" } ] },
        { "waypointTransform": "b", "smoothTransitionToNextPoint": false } ])");
    seconds(1);
    EXPECT_EQ(eye().position(), vector3(0, 0, 2));
    EXPECT_FALSE(isOver());
}

TEST_F(film, alongACurveItTakesItsDurationTimesItsSpeed) {
    makeFlight(
            R"("useBezierCurve": true, "spline": ".", "bezierDuration": 2, "snapCameraToFirstSplinePoint": true, "waypointList": [ { "waypointTransform": "a" }, { "waypointTransform": "b" } ] },
        "BezierSpline": { "points": [[0, 0, 0], [1, 0, 0], [2, 0, 0], [3, 0, 0]], "modes": ["Free", "Free"])");
    seconds(3.8f);
    EXPECT_FALSE(isOver());
    seconds(0.3f);
    EXPECT_TRUE(isOver());
    EXPECT_NEAR(eye().position().x, 3, 0.05f);
}

/// The first place may be where the curve begins, as it may without one.
TEST_F(film, alongACurveItLooksAhead) {
    makeFlight(
            R"("useBezierCurve": true, "spline": ".", "bezierDuration": 1, "snapCameraToFirstSplinePoint": true, "waypointList": [ { "waypointTransform": "a", "rotateCameraToNextWaypoint": true }, { "waypointTransform": "b", "rotateCameraToNextWaypoint": true } ] },
        "BezierSpline": { "points": [[0, 0, 2], [1, 0, 2], [3, 0, 2], [4, 0, 2]], "modes": ["Free", "Free"])");
    seconds(1);
    EXPECT_GT(dot(eye().forward(), vector3::right), 0.8f);
}

/// The one that is marked as the main one stays on when the others go.
TEST_F(film, ofSeveralEffectsOneIsOn) {
    build(R"([ { "name": "eye", "camera": {}, "cameraEffectSystem": { "mainCamera": ".", "cameraEffectInfoList": [ { "Name": "A", "mainCameraEffect": "a" }, { "Name": "B", "mainCameraEffect": "b" }, { "Name": "C" } ] },
        "children": [ { "name": "a", "customCameraEffect": {} }, { "name": "b", "customCameraEffect": {} } ] } ])");
    const auto effects = world().find("eye")->get<cameraEffectSystem>();
    frames(1);
    EXPECT_FALSE(effects->isEnabled());
    effects->setMainCameraEffectByName("B");
    effects->setCameraEffectByName("A");
    EXPECT_EQ(effects->currentCameraEffect, world().find("eye/a")->get<cameraEffect>());
    effects->setCameraEffectActiveState(false);
    EXPECT_TRUE(effects->cameraEffectActive);
    EXPECT_EQ(effects->currentCameraEffect, world().find("eye/b")->get<cameraEffect>());
    effects->disableMainCameraEffectActiveState("B");
    EXPECT_FALSE(effects->isEnabled());
    effects->setNextCameraEffect();
    effects->setNextCameraEffect();
    EXPECT_EQ(effects->currentCameraEffectIndex, 0);
    effects->setCameraEffectByName("nobody");
    EXPECT_EQ(effects->currentCameraEffectIndex, 0);
}

/// Flights that a test starts itself.
class filmAgainTest : public testScene {
protected:
    void makeFlight(const std::string& settings) {
        build(R"([ { "name": "eye" }, { "name": "end", "active": false },
            { "name": "path", "cameraWaypointSystem": { "currentCameraTransform": "../eye", "movementSpeed": 2, "rotationSpeed": 5, "useEventOnEnd": true, "eventOnEnd": [ { "on": "../end", "call": "setActive", "with": true } ], )"
                + settings + R"( },
              "children": [ { "name": "a", "localPosition": [0, 0, 2] }, { "name": "b", "localPosition": [0, 0, 4] }, { "name": "aside", "localPosition": [9, 0, 4] } ] } ])");
        path = world().find("path")->get<cameraWaypointSystem>();
    }

    transform& eye() { return world().find("eye")->transform; }

    ref<cameraWaypointSystem> path;
};

TEST_F(filmAgainTest, aSecondShowIsLikeTheFirst) {
    makeFlight(
            R"("waypointList": [ { "waypointTransform": "a" }, { "waypointTransform": "b", "usePointToLook": true, "pointToLook": "aside" } ])");
    for (int show = 0; show < 2; ++show) {
        eye().setPose({}, {});
        path->checkMovementRoutine(true);
        seconds(0.8f);
        EXPECT_NEAR(eye().eulerAngles().y, 0, 0.1f) << show;
        seconds(2);
    }
}

/// 1 is the end of the curve.
TEST_F(filmAgainTest, whoSaysHowFarItIsMaySayThatItIsThere) {
    makeFlight(
            R"("useBezierCurve": true, "useExternalProgress": true, "spline": ".", "snapCameraToFirstSplinePoint": true, "waypointList": [ { "waypointTransform": "a" }, { "waypointTransform": "b" } ] },
        "BezierSpline": { "points": [[0, 0, 0], [1, 0, 0], [2, 0, 0], [3, 0, 0]], "modes": ["Free", "Free"])");
    float progress = 0;
    path->setExternalProgress([&] { return progress = std::min(progress + 0.1f, 1.f); });
    path->checkMovementRoutine(true);
    seconds(1);
    EXPECT_EQ(eye().position().x, 3);
    EXPECT_TRUE(world().find("end")->isActive());
}
