#pragma once
#include "platform/scene/sceneObject.h"
#include "platform/time/routine.h"

class capsuleCollider;
class hoverBoardController;

/// A rail for hoverboards, through a chain of points. Whoever touches it on a board rides to its end.
class hoverBoardWayPoints : public component {
public:
    struct wayPointsInfo {
        std::string Name;
        ref<transform> wayPoint;
        ref<transform> direction;  ///< Toward the next one; stretches the piece of rail.
        ref<capsuleCollider> trigger;
        ref<sceneObject> railMesh;
    };

    float movementSpeed = 0;                                                       ///< Metres a second.
    float extraRotation = 0;                                                       ///< Degrees that a board stands across it.
    float forceAtEnd = 0;                                                          ///< It leaves so much faster.
    bool modifyMovementSpeedEnabled = true;                                        ///< By the throttle:
    float maxMovementSpeed = 2, minMovementSpeed = 0.1f, modifyMovementSpeed = 5;  ///< So many times faster and slower; how soon.
    std::string vehicleTag = "vehicle";
    // As it is laid out
    /// Its height; how far pieces overlap, a share of their length; how near one touches it.
    float railsOffset = 0, extraScale = 0, triggerRadius = 0;
    std::vector<shared<wayPointsInfo>> wayPoints;  ///< Data may leave it empty: then all objects below, in their order.
    ref<sceneObject> wayPointElement;              ///< To copy for a new one.

    // State
    bool inside = false, moving = false;
    ref<sceneObject> currentVehicle;
    ref<hoverBoardController> currentHoverBoardController;
    float speedMultiplier = 1, currentMovementSpeed = 0;

    void pickOrReleaseVehicle(bool state, bool automatic);  ///< Automatic: at its end.

    // For tools
    void addNewWayPoint();
    void addNewWayPointAtIndex(int index);
    void removeWaypoint(int index);
    void renameAllWaypoints();

protected:
    void dataLoaded() override;
    void triggerEntered(ref<collider> c) override;
    void triggerLeft(ref<collider> c) override;
    void switchedOff() override;

private:
    static shared<wayPointsInfo> makeInfo(const ref<sceneObject>& point);
    void insertWayPoint(std::size_t index, vector3 position);
    void arrangeRail();
    int firstIndexAhead() const;
    routine moveThroughWayPoints();
    routineSlot rideRoutine;
};
