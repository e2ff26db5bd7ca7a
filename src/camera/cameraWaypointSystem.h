#pragma once
#include "platform/scene/component.h"
#include <functional>

class BezierSpline;

/// Flies a camera, or anything else, from place to place or along a curve.
class cameraWaypointSystem : public component {
public:
    struct cameraWaypointInfo {
        std::string Name;
        ref<transform> waypointTransform;
        bool rotateCameraToNextWaypoint = false;  ///< It looks where it goes …
        bool usePointToLook = false;
        ref<transform> pointToLook;               ///< … or at this.
        bool smoothTransitionToNextPoint = true;  ///< Otherwise it is there at once.
        bool useCustomMovementSpeed = false;
        float movementSpeed = 0;
        bool useCustomRotationSpeed = false;
        float rotationSpeed = 0;
        float timeOnFixedPosition = 0;  ///< After a jump.
        bool useCustomWaitTimeBetweenPoint = false;
        float waitTimeBetweenPoints = 0;
        bool useEventOnPointReached = false;
        event<> eventOnPointReached;
    };

    ref<transform> currentCameraTransform;  ///< What flies.
    std::vector<shared<cameraWaypointInfo>> waypointList;
    float waitTimeBetweenPoints = 0;  ///< Before each of them.
    float movementSpeed = 0;          ///< Metres a second; on a curve the time is multiplied by it.
    float rotationSpeed = 0;          ///< The share of the way in a second.
    bool useEventOnEnd = false;
    event<> eventOnEnd;
    bool useBezierCurve = false;
    ref<BezierSpline> spline;  ///< One waypoint a curve, and one for its end.
    float bezierDuration = 10;
    bool useExternalProgress = false;           ///< Somebody else says how far it is.
    bool snapCameraToFirstSplinePoint = false;  ///< Otherwise the curve begins where the camera is.

    void setCurrentCameraTransform(ref<sceneObject> cameraSceneObject);

    void setExternalProgress(std::function<float()> progress) { externalProgress = std::move(progress); }

    void checkMovementRoutine(bool play);

    void stopMoveThroughWayPointsRoutine() { movementRoutine.stop(); }

    // For tools that build a path.
    void addNewWayPoint();
    void addNewWayPoint(int insertAtIndex);
    void renameAllWaypoints();
    void removeWaypoint(int index);
    void removeAllWaypoints();

private:
    routine moveThroughWayPoints();
    routine flyPointToPoint();
    routine flyAlongCurve();

    float waitTimeBefore(const cameraWaypointInfo& next) const {
        return next.useCustomWaitTimeBetweenPoint ? next.waitTimeBetweenPoints : waitTimeBetweenPoints;
    }

    void chooseSpeeds(const cameraWaypointInfo& next);
    void updateRotation(const cameraWaypointInfo& waypoint, vector3 goal, float deltaTime);
    ref<transform> makeWaypoint(const std::string& waypointName, vector3 localPosition);
    std::function<float()> externalProgress;
    float currentMovementSpeed = 0, currentRotationSpeed = 0;
    vector3 targetDirection;
    routineSlot movementRoutine;
};
