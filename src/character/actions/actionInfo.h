#pragma once
#include "core/eventParameters.h"
#include "platform/animation/animator.h"
#include "platform/scene/component.h"

/// A key of the character that rests while it acts.
struct inputToPauseOnActionIfo {
    std::string inputName;
    bool previousActiveState = false;  ///< It was on before.
};

/// One step of an action: an animation, and all that the character does, leaves alone or is spared around it.
struct actionInfo {
    /// Something that happens at its time in a step.
    struct eventInfo {
        float delayToActivate = 0;  ///< Seconds from the start, or from the event before.
        event<> eventToUse;
        bool useRemoteEvent = false;
        std::string remoteEventName;  ///< One of the character's own.
        bool eventTriggered = false;
        bool sendCurrentPlayerOnEvent = false;
        eventParameters::eventToCallWithSceneObject eventToSendCurrentPlayer;
        bool callThisEventIfActionStopped = false;  ///< Also when the action is cut short: what must be put back.
    };

    std::string Name;

    // The animation: a state by name, or the one that the controller chooses by this number
    bool useActionName = false;
    std::string actionName;
    bool useActionID = false;
    int actionID = 0;
    bool removeActionIDValueImmediately = false;      ///< 0.1 seconds later.
    float animationDuration = 0, animationSpeed = 1;  ///< Seconds at speed 1, and the speed that it has in the animator.
    float delayToPlayAnimation = 0;
    bool ignoreAnimationTransitionCheck = false;
    bool disableAnyStateConfiguredWithExitTime = false;

    // How it begins
    bool useInteractionButtonToActivateAnimation = true;
    bool animationTriggeredByExternalEvent = false;
    bool checkIfPlayerOnGround = true;
    bool checkPlayerToNotCrouch = false, checkIfPlayerCanGetUpFromCrouch = false;
    bool checkConditionsToStartActionOnUpdate = false;  ///< It waits until these hold.
    bool playerMovingToStartAction = false;
    bool checkUseMinAngleToActivateAction = false;  ///< NPCs must face it, too.

    // How it ends
    bool resumePlayerAfterAction = false;
    bool increaseActionIndexAfterComplete = false;
    bool waitForNextPlayerInteractionButtonPress = false;
    bool stayInState = false;
    bool resetActionIndexAfterComplete = false;
    bool destroyActionOnEnd = false, removeActionOnEnd = false;
    bool jumpCanResumePlayer = false;
    bool stopActionIfPlayerIsOnAir = false;
    float delayToStopActionIfPlayerIsOnAir = 0;
    bool useEventIfActionStopped = false;
    event<> eventIfActionStopped;

    // What rests meanwhile
    bool pausePlayerActionsInput = false;
    bool pausePlayerMovementInput = true;
    bool resetPlayerMovementInput = false, resetPlayerMovementInputSmoothly = false, removePlayerMovementInputValues = false;
    bool allowDownVelocityDuringAction = false;
    bool pauseInteractionButton = false;
    bool pauseInputListDuringActionActive = false, ignorePauseInputListDuringAction = false;
    bool pauseCustomInputListDuringActionActive = false;
    std::vector<shared<inputToPauseOnActionIfo>> customInputToPauseOnActionInfoList;
    bool pausePlayerCameraRotationInput = false, pausePlayerCameraActionsInput = false;
    bool pausePlayerCameraViewChange = true, pausePlayerCameraMouseWheel = true;
    bool disableHeadBob = true, pauseHeadBob = true;
    bool ignoreCameraDirectionOnMovement = false, ignoreCameraDirectionOnStrafeMovement = false;
    bool pauseStrafeState = false;
    bool disablePlayerGravity = false, disablePlayerOnGroundState = false;
    bool disablePlayerCollider = false;  ///< It passes through things.
    bool disablePlayerColliderComponent = false, enablePlayerColliderComponentOnActionEnd = false;
    bool changePlayerColliderScale = false;
    bool disableIKOnHands = true, disableIKOnFeet = true;
    bool setNoFrictionOnCollider = true, forceRootMotionDuringAction = true;
    bool actionCanHappenOnAir = false;
    bool disableHUDOnAction = false;
    bool pauseActivationOfOtherCustomActions = false;
    bool pauseAIOnActionStart = false, resumeAIOnActionEnd = false, assignPartnerOnActionEnd = false;
    bool setInvincibilityStateActive = false;
    float invincibilityStateDuration = 0;
    bool checkEventsOnTemporalInvincibilityActive = false;

    // The camera
    bool useNewCameraStateOnActionStart = false;
    std::string newCameraStateNameOnActionStart;
    bool setPreviousCameraStateOnActionEnd = false;
    bool useNewCameraStateOnActionEnd = false;
    std::string newCameraStateNameOnActionEnd;

    // Where the body goes
    bool useMovementInput = false;    ///< The stick goes into the animation.
    bool actionUsesMovement = false;  ///< The legs go on carrying it.
    bool adjustRotationDuringMovement = false;
    bool usePlayerWalkTarget = false;
    bool useWalkAtTheEndOfAction = false;  ///< Afterwards, not before.
    ref<transform> playerWalkTarget;
    float maxWalkSpeed = 1;
    bool activateDynamicObstacleDetection = false;
    bool setPlayerFacingDirection = false;
    ref<transform> playerFacingDirectionTransform;
    float maxRotationAmount = 1, minRotationAmount = 0.3f;
    float minRotationAngle = 5;  ///< Degrees; nearer is near enough.
    bool adjustFacingDirectionBasedOnPlayerPosition = false;
    ref<transform> facingDirectionPositionTransform;
    bool adjustRotationAtOnce = false;
    bool usePositionToAdjustPlayer = false;
    ref<transform> positionToAdjustPlayer;
    float adjustPlayerPositionSpeed = 0;  ///< Metres a second; 0 is at once.

    // A part of the body meets a place while the animation plays
    bool adjustPlayerPositionRotationDuring = false;
    matchedPart mainAvatarTarget = matchedPart::root;
    ref<transform> matchTargetTransform;
    vector3 matchTargetPositionWeightMask;
    float matchTargetRotationWeightMask = 0;
    bool matchPlayerRotation = false;
    float matchPlayerRotationSpeed = 0;
    ref<transform> playerTargetTransform;
    float matchStartValue = 0, matchEndValue = 0;  ///< 0 to 1 of the animation.
    bool useRaycastToAdjustMatchTransform = false, useRaycastToAdjustTargetTransform = false;
    layerMask layerForRaycast{1};

    // A thing in the hand
    bool setObjectParent = false;
    bodyBone boneParent = bodyBone::hips;
    ref<transform> objectToSetParent;
    ref<transform> bonePositionReference;
    float waitTimeToParentObject = 0, setObjectParentSpeed = 0;

    // Weapons, crouching, what is carried
    bool keepWeaponsDuringAction = false, drawWeaponsAfterAction = false;
    bool disableIKWeaponsDuringAction = false;
    bool stopAimOnFireWeapons = false, stopShootOnFireWeapons = false;
    bool getUpIfPlayerCrouching = true, crouchOnActionEnd = false, setPreviousCrouchStateOnActionEnd = false;
    bool dropGrabbedObjectsOnAction = true, dropOnlyIfNotGrabbedPhysically = true, dropIfGrabbedPhysicallyWithIK = true;
    bool keepGrabbedObjectOnActionIfNotDropped = false;
    bool keepMeleeWeaponGrabbed = false, drawMeleeWeaponGrabbedOnActionEnd = false;

    // What else happens
    bool setActionState = false;  ///< One of the character's action states, at the start and at the end.
    std::string actionStateName;
    bool actionStateToConfigure = false;
    bool useEventInfoList = false;
    bool useAccumulativeDelay = false;  ///< One event after the other, not all from one start.
    std::vector<shared<eventInfo>> eventInfoList;
};
