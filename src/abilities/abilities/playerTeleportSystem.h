#pragma once
#include "abilities/abilities/abilityInfo.h"
#include "abilities/lastingPower.h"
#include "blocks/timestamp.h"

class gravitySystem;
class playerCamera;
class playerController;
class timeBullet;
struct rayHit;

/// Held, it shows where one looks; let go, it carries the character there in a straight flight. Who aims in the air hangs
/// still. Thrown blades fetch their owner by the same flight.
class playerTeleportSystem : public abilityInfo, public lastingPower {
public:
    bool teleportingEnabled = false;
    layerMask teleportLayerMask{1};
    float maxDistanceToTeleport = 100;
    bool useTeleportIfSurfaceNotFound = true;
    float maxDistanceToTeleportAir = 10;  ///< So far ahead, when there is nothing.
    float holdButtonTimeToActivateTeleport = 0.4f;
    bool stopTeleportIfMoving = false, addForceIfTeleportStops = false;
    float forceIfTeleportStops = 0;
    bool canTeleportOnZeroGravity = false, teleportInstantlyToPosition = false;
    bool useSmoothCameraFollowStateOnTeleport = true;
    float smoothCameraFollowDuration = 3;
    float teleportSpeed = 10;
    bool rotateTowardTeleportPosition = false;
    float teleportRotationSpeed = 5, minAngleToRotateTowardTeleportDirection = 15;
    bool useBulletTimeOnTeleport = false;
    float bulletTimeScaleOnTeleport = 0.5f;
    bool useTeleportMark = false;
    bool changeCameraFovOnTeleport = false;
    float cameraFovOnTeleport = 0, cameraFovOnTeleportSpeed = 0;
    bool useActionSystemOnTeleport = true;
    std::string actionNameUsedOnTeleport = "Teleport Pose";
    bool useEventsOnStartTeleport = false, useEventsOnEndTeleport = false;
    event<> eventsOnStartTeleport, eventsOnEndTeleport;
    ref<sceneObject> teleportMark;
    ref<sceneObject> nowhereMark;  ///< In its place, where letting go would do nothing.
    ref<transform> playerControllerTransform, mainCameraTransform;
    ref<gravitySystem> mainGravitySystem;
    ref<playerController> mainPlayerController;
    ref<timeBullet> mainTimeBullet;
    ref<playerCamera> mainPlayerCamera;

    bool searchingForTeleport = false;   ///< The key is held …
    bool teleportCanBeExecuted = false;  ///< … and for long enough: it aims.
    bool teleportSurfaceFound = false;
    bool teleportInProcess = false;  ///< The flight.
    vector3 currentTeleportPosition, currentTeleportPositionNormal{0, 1, 0};
    bool currentUseActionSystemOnTeleportValue = false;

    void updateAbilityState() override;
    void disableAbility() override;
    void enableAbility() override;

    void deactivateAbility() override { letGo(); }

    void useAbilityPressDown() override;
    void useAbilityPressUp() override;

    bool ownsCurrentAction() const override { return teleportInProcess && currentUseActionSystemOnTeleportValue; }

    void holdTeleport();
    void releaseTeleport();
    void teleportPlayer(ref<transform> objectToMove, vector3 teleportPosition, bool checkPositionAngle, bool changeFov, float newFovValue,
            float fovChangeSpeed, float speed, bool rotatePlayerTowardPosition, bool teleportInstantlyToPositionValue,
            bool useActionSystemOnTeleportValue, bool useSmoothCameraFollowStateOnTeleportValue, float smoothCameraFollowDurationValue);

    void resumeIfTeleportActive() {
        if (teleportInProcess) endFlight();
    }

    void stopTeleporting();

    void stopTeleportInProcess() {
        if (teleportInProcess || searchingForTeleport) letGo();
    }

    void setTeleportEndState();
    void setPlayerControlState(bool state);  ///< False: it takes control and holds the body still.
    void checkEventOnTeleport(bool state);

    void setTeleportingEnabledState(bool state) { teleportingEnabled = state; }

    bool isTeleportInProcess() const { return teleportInProcess; }

    bool isSearchingForTeleport() const { return searchingForTeleport; }

    bool getTeleportCanBeExecutedState() const { return teleportCanBeExecuted; }

    void letGo() override;

    bool movesBody() const override { return true; }

protected:
    void start() override;

private:
    struct flight {
        ref<transform> object;
        vector3 target;
        float speed;
        bool turnsToTarget, isInstant;
    };

    bool isForbidden() const;
    bool hasMovementInput() const;
    void beginAim();
    void endAim();
    void aim();
    void showMarks(vector3 position) const;
    void hideMarks() const;
    void endFlight();
    vector3 withHeadroom(vector3 position) const;
    vector3 besideSurface(const rayHit& surface) const;
    void turnTowardTarget(const flight&, float turnFraction) const;
    routine fly(flight course);
    routineSlot teleportRoutine;
    timestamp lastTimeTeleportButtonPressed;
    bool hasTakenControl = false, wasTeleportingEnabled = false;
};
