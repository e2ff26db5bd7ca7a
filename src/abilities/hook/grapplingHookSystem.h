#pragma once
#include "abilities/lastingPower.h"
#include "blocks/timestamp.h"
#include "core/eventParameters.h"
#include "platform/physics/rayHit.h"
#include "platform/scene/component.h"

class animator;
class gravitySystem;
class objectToAttractWithGrapplingHook;
class playerCamera;
class playerController;

/// A hook on a rope. What it catches draws the character there, who steers on the way; or the thing comes to him, if it is made
/// for that. It holds until he is there, lets go, hangs still, or what it caught is gone.
class grapplingHookSystem : public component, public lastingPower {
public:
    bool grapplingHookEnabled = true;
    float maxRaycastDistance = 100;
    layerMask layerToCheckSurfaces{1};
    float minDistanceToAttract = 0.5f;  ///< From the chest.
    bool applySpeedOnHookStop = false;  ///< Letting go in flight keeps the speed.
    float extraSpeedOnHookStopMultiplier = 1;
    bool rotatePlayerTowardTargetDirection = false;
    float rotatePlayerSpeed = 0, minAngleDifferenceToRotatePlayer = 0;

    // Things that come to him
    bool attractObjectsEnabled = true;
    float regularAttractionForce = 0, increasedAttractionForce = 0;  ///< Speeds.
    float minDistanceToStopAttractObject = 0;
    bool addUpForceForAttraction = false;
    float upForceForAttraction = 0, addUpForceForAttractionDuration = 0;

    // He goes there
    float regularMovementSpeed = 6, increasedMovementSpeed = 0;
    float inputMovementMultiplier = 3;
    float airControlAmount = 20;             ///< How quickly he reaches that speed.
    bool useVerticalMovementOnHook = false;  ///< Forward is up, not along the rope.
    bool ignoreBackWardsMovementOnHook = false;
    bool addVerticalFallingSpeed = false;
    float verticalFallingSpeed = 0;

    bool checkIfObjectStuck = true;
    float timeToStopHookIfStuck = 2;    ///< Seconds in which the way must have become …
    float minDistanceToCheckStuck = 1;  ///< … more than so much shorter.

    bool changeCameraStateOnThirdPerson = false;
    std::string cameraStateNameOnGrapplingHookActivate, cameraStateNameOnGrapplingHookDeactivate;
    bool keepCameraStateActiveWhileOnAir = false;
    bool changeFovOnHookActive = false;
    float changeFovSpeed = 0, regulaFov = 0, increaseSpeedFov = 0;
    bool useCameraShake = false;
    std::string regularCameraShakeName, increaseCamaraShakeName;

    bool setAnimatorState = false;
    std::string hookStartActionName, hookEndActionName;
    int hookStartActionID = 0, hookEndActionID = 0;
    std::string actionActiveAnimatorName = "Action Active", actionIDAnimatorName = "Action ID";
    float minDistancePercentageToUseHookEndAction = 0.1f;  ///< Of the whole way.
    bool useAnimationToThrowHook = false;                  ///< In third person.
    std::string throwHookAnimationName;
    float throwHookAnimationDuration = 0;
    bool checkIfSurfaceDetectedBeforeAnimation = false;

    bool useEventsOnGrapplingHook = false;
    event<> eventOnGrapplingHookActivate, eventOnGrapplingHookDeactivate;
    eventParameters::eventToCallWithVector3 eventWithDirectionOnHookActive;
    bool useEventsOnChangeCameraView = false;
    event<> eventOnSetFirstPersonView, eventOnSetThirdPersonView;

    ref<transform> grapplingHookTipTransform;  ///< Hangs on what it caught.
    ref<transform> playerControllerTransform, mainCameraTransform;
    ref<playerController> mainPlayerController;
    ref<gravitySystem> mainGravitySystem;
    ref<playerCamera> mainPlayerCamera;
    ref<::animator> mainAnimator;

    bool grapplingHookActive = false, attractingObjectActive = false, throwAnimationInProcess = false;
    bool checkingToRemoveHookActive = false;  ///< The next request removes it.
    bool increaseSpeedActive = false;
    ref<transform> currentGrapplingHookTarget;  ///< Aimed at automatically.
    vector3 currentForceToApply, movementDirection;
    float currentDistance = 0, currentMovementSpeed = 0, initialDistanceToTarget = 0, angleToTargetDirection = 0;

    void inputThrowGrapplingHook();

    void inputRemoveGrapplingHook() {
        if (grapplingHookEnabled) removeGrapplingHook();
    }

    void inputIncreaseOrDecreaseMovementSpeed(bool state);

    void setGrapplingHookTarget(ref<transform> newTarget) { currentGrapplingHookTarget = newTarget; }

    void setGrapplingHookEnabledState(bool state);
    void removeGrapplingHook();  ///< The first call, the release of the throwing key, only prepares it.

    void setAttractObjectsEnabled(bool state) { attractObjectsEnabled = state; }

    void stopGrapplingHookRoutine() { hookRoutine.stop(); }

    void stopThrowHookAnimationRoutine();
    void letGo() override;

    bool movesBody() const override { return grapplingHookActive && !attractingObjectActive; }

protected:
    void start() override;
    void switchedOff() override;
    void removedFromScene() override;

private:
    bool canThrow() const;
    bool findHookPoint(rayHit&, vector3& direction) const;
    void throwHook();
    bool tryAttract(const ref<sceneObject>& hitObject);
    void removeHook();
    vector3 chestPosition() const;  // a metre above the feet
    routine throwAfterAnimation();
    routine runHook();
    void updateGrapplingHookState();
    void applyHookForces();
    void turnBodyToward(vector3 direction);
    void applyAttractionForces();
    void checkIfObjectIsMoving();
    void notifyIfViewChanged();
    void pauseOrResumePlayerState(bool state);
    void setCameraState(bool state);
    void restoreCameraState();
    void playHookAnimation(int id, const std::string& stateName);

    void callStateEvents(bool state) const {
        if (useEventsOnGrapplingHook) (state ? eventOnGrapplingHookActivate : eventOnGrapplingHookDeactivate)();
    }

    ref<sceneObject> caughtObject;
    ref<objectToAttractWithGrapplingHook> currentobjectToAttractWithGrapplingHook;
    vector3 pullForceToApply;
    timestamp lastTimeHookActive, lastTimeObjectMoving;
    float lastDistanceToObject = 0;
    bool closeToReachTargetChecked = false, attractionHookRemovedByDistance = false;
    bool checkinGrapplingHookCameraStateAfterDeactivate = false, previoslyFirstPersonActive = false;
    routineSlot hookRoutine, animationRoutine;
};
