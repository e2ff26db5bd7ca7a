#pragma once
#include "blocks/occupants.h"
#include "devices/world/riderCarrier.h"
#include "platform/scene/component.h"
#include "platform/time/routine.h"

class deviceStringAction;

/// A kinematic body that travels from mark to mark: there and back, round and round, once, or when it is told. It takes
/// along who is in its trigger.
class waypointPlatform : public component, public riderCarrier {
public:
    struct eventOnWaypointInfo {
        std::string Name;
        int waypointToReach = 0;  ///< Counted along its pass, from 1.
        event<> eventOnWaypoint;
    };

    bool platformActive = true;        ///< Otherwise it never sets out.
    ref<transform> platformTransform;  ///< What moves; itself when empty.
    std::vector<ref<transform>> wayPoints;
    bool repeatWaypoints = false, moveInCircles = false;
    bool stopIfPlayerOutside = false;  ///< It moves only while a character is on it.
    float waitTimeBetweenPoints = 0;   ///< Before each, the first too.
    float movementSpeed = 0;           ///< Metres a second; it turns faster with it.
    bool movingForward = true;
    std::string playerTag = "Player", vehicleTag = "vehicle";
    bool useJustToMovePlatform = false;         ///< Takes nobody along, and goes only where it is told.
    std::vector<std::string> tagToCheckToMove;  ///< Other things that hang on it while they are there.
    std::vector<std::string> tagToCheckBelow;
    std::vector<ref<sceneObject>> objectsDetectedBelowList;
    bool mirrorPlatformMovement = false;             ///< Both say it, the one that leads and the one that follows.
    vector3 mirrorMovementDirection = vector3::one;  ///< Where this one goes when it mirrors another.
    ref<waypointPlatform> platformToMirror;          ///< Who follows this one.
    bool useEventOnWaypointReached = false;
    onlyWith(useEventOnWaypointReached) std::vector<shared<eventOnWaypointInfo>> eventOnWaypointReachedList;

    std::vector<ref<transform>> forwardPath, inversePath;
    std::vector<ref<transform>> currentPath;  ///< What is left of its pass.
    ref<transform> currentWaypoint;
    int currentPlatformIndex = 0;  ///< How many of its pass it has reached.
    bool activateMovementForward = false;
    ref<deviceStringAction> deviceStringActionManager;
    vector3 currentPlatformPosition;  ///< Where a mirrored way began.
    bool mirroringPlatformActive = false, settingPositionOnMirrorPlatflorm = false;
    float distanceToMirror = 0;

    void checkMovementRoutine(bool play);
    void activatePlatformMovement();

    void deactivatePlatformMovement() { checkMovementRoutine(false); }

    void stopPlatformMovement();
    void activetMovementByButton();  ///< There, and the next time back.
    void disablePlatform();          ///< For good, where it is.
    void setMirroringPlatformActiveState(bool state);
    void addObjectDetectedBelow(ref<sceneObject> objectToCheck);

    void removeObjectDetectedBelow(ref<sceneObject> objectToCheck) { std::erase(objectsDetectedBelowList, objectToCheck); }

    void setDeviceStringActionState(bool state);

protected:
    void created() override;
    void start() override;
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOn() override;
    void switchedOff() override;

private:
    struct cargoInfo {
        ref<transform> cargo, attachedParent;
    };

    std::vector<ref<transform>> remainingPath(const std::vector<ref<transform>>& path) const;
    void choosePath(bool isFirstPass);
    void handleRiderLeft(const ref<sceneObject>& rider);
    void releaseRiders();
    void releaseCargo(const cargoInfo&);
    bool tryReachWaypoint(float& spareTime);
    void handleWaypointReached();
    void storeMirrorStart();
    void moveMirrored(float distance);
    routine moveThroughWayPoints();
    routineSlot movement;
    bool isTravelling = false, hasMirrorStart = false;  // also while it is off
    std::vector<ref<transform>> requestedPath;
    std::vector<cargoInfo> cargoList;
    occupants ridersAboard;
};
