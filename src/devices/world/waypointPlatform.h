#pragma once
#include "blocks/occupants.h"
#include "devices/world/riders.h"
#include "platform/scene/component.h"
#include "platform/time/routine.h"

class deviceStringAction;

/// A kinematic body that travels from mark to mark: there and back, round and round, once, or when it is told. It takes
/// along who is in its trigger.
class waypointPlatform : public component, public riders {
public:
    struct eventOnWaypointInfo {
        std::string Name;
        int waypointToReach = 0;                       ///< The how-many-eth of its pass, from 1.
        event<> eventOnWaypoint;
    };

    bool platformActive = true;                        ///< Otherwise it never sets out.
    ref<transform> platformTransform;                  ///< What moves; itself when empty.
    std::vector<ref<transform>> wayPoints;
    bool repeatWaypoints = false, moveInCircles = false;
    bool stopIfPlayerOutside = false;                  ///< It moves only while a character is on it.
    float waitTimeBetweenPoints = 0;                   ///< Before each, the first too.
    float movementSpeed = 0;                           ///< Metres a second; it turns as much faster.
    bool movingForward = true;
    std::string playerTag = "Player", vehicleTag = "vehicle";
    bool useJustToMovePlatform = false;                ///< Takes nobody along, and goes only where it is told.
    std::vector<std::string> tagToCheckToMove;         ///< Other things that hang on it while they are there.
    std::vector<std::string> tagToCheckBelow;
    std::vector<ref<sceneObject>> objectsDetectedBelowList;
    bool mirrorPlatformMovement = false;               ///< Both say it, the one that leads and the one that follows.
    vector3 mirrorMovementDirection = vector3::one;    ///< Where this one goes when it mirrors another.
    ref<waypointPlatform> platformToMirror;            ///< Who follows this one.
    bool useEventOnWaypointReached = false;
    std::vector<shared<eventOnWaypointInfo>> eventOnWaypointReachedList;  onlyWith(useEventOnWaypointReached)

    std::vector<ref<transform>> forwardPath, inversePath;
    std::vector<ref<transform>> currentPath;           ///< What is left of its pass.
    ref<transform> currentWaypoint;
    int currentPlatformIndex = 0;                      ///< How many of its pass it has reached.
    bool activateMovementForward = false;
    ref<deviceStringAction> deviceStringActionManager;
    vector3 currentPlatformPosition;                   ///< Where a mirrored way began.
    bool mirroringPlatformActive = false, settingPositionOnMirrorPlatflorm = false;
    float distanceToMirror = 0;

    void checkMovementRoutine(bool play);
    void activatePlatformMovement();
    void deactivatePlatformMovement() { checkMovementRoutine(false); }
    void stopPlatformMovement();
    void activetMovementByButton();                    ///< There, and the next time back.
    void disablePlatform();                            ///< For good, where it is.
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
    struct load { ref<transform> thing, seat; };
    std::vector<ref<transform>> fromHere(const std::vector<ref<transform>>& path) const;
    void choosePass(bool isFirst);
    void leave(const ref<sceneObject>& who);
    void freeAll();
    void dropLoad(const load&);
    bool advance(float& time);
    void reach();
    void noteMirrorStart();
    void follow(float way);
    routine moveThroughWayPoints();
    routineSlot movement;
    bool travels = false, mirrorStartNoted = false;    // also while it is off
    std::vector<ref<transform>> wantedPass;
    std::vector<load> loads;
    occupants aboard;
};
