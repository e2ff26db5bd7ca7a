#pragma once
#include "platform/scene/component.h"

class frictionMaterial;

/// What designers set on a character's controller. Distances in metres, times in seconds, angles in degrees, speeds
/// a second. The controller keeps the first value of what is changed in play and restored.
struct playerControllerSettings {
    // Walking and turning
    float walkSpeed = 1;              ///< 0 to 1: how much of the stick counts. 0.5 is a walk, 1 a run.
    float stationaryTurnSpeed = 180;  ///< Extra turning while standing …
    float movingTurnSpeed = 200;      ///< … and at full forward speed.
    bool useTurnSpeedOnAim = true;
    float autoTurnSpeed = 2;  ///< Turning toward the camera beyond the threshold …
    float aimTurnSpeed = 10;  ///< … and within it.
    float thresholdAngleDifference = 5;
    bool increaseWalkSpeedEnabled = false;  ///< The walk and run switch is honoured.
    float increaseWalkSpeedValue = 1;       ///< `walkSpeed` while it is on.
    bool holdButtonToKeepIncreasedWalkSpeed = false;
    bool canUseSphereMode = false, canGetOnVehicles = false, canDrive = false;

    // Smoothing of what the animator is told
    float animatorForwardInputLerpSpeed = 0.1f, animatorTurnInputLerpSpeed = 0.1f;
    float inputHorizontalLerpSpeed = 0.03f, inputVerticalLerpSpeed = 0.03f;
    float inputStrafeHorizontalLerpSpeed = 0.3f, inputStrafeVerticalLerpSpeed = 0.3f;
    float inputTankControlsHorizontalLerpSpeed = 0.3f, inputTankControlsVerticalLerpSpeed = 0.3f;
    float inputTankControlsHorizontalStrafeLerpSpeed = 0.06f, inputTankControlsVerticalStrafeLerpSpeed = 0.06f;
    float strafeLerpSpeed = 0.1f;
    float playerStatusIDLerpSpeed = 0.1f;
    float minTimeToSetIdleOnStrafe = 0.5f;

    // Sprint
    bool canRunThirdPersonActive = true;
    bool sprintEnabled = true;    ///< Running is allowed at all.
    bool sprintCanBeUsed = true;  ///< A second permission, for other parts.
    bool changeCameraFovOnSprint = true;
    bool shakeCameraOnSprintThirdPerson = true;
    std::string sprintThirdPersonCameraShakeName = "Sprint Shake";
    bool useSecondarySprintValues = true;  ///< Running brings the values below.
    float sprintVelocity = 1;
    float sprintJumpPower = 15;
    float sprintAirSpeed = 20, sprintAirControl = 4;
    bool useEventOnSprint = false;
    event<> eventOnStartSprint, eventOnStopSprint;

    // Strafing: the body keeps facing where the camera looks
    bool lookAlwaysInCameraDirection = false;
    bool lookOnlyIfMoving = false;
    bool lookInCameraDirectionIfLookingAtTarget = false;
    bool disableLookAlwaysInCameraDirectionIfIncreaseWalkSpeedActive = false;
    bool disableStrafeModeExternallyIfIncreaseWalkSpeedActive = false;
    bool lookInCameraDirectionOnFreeFire = true;
    bool rotateDirectlyTowardCameraOnStrafe = false;  ///< Without a turning animation.
    float defaultStrafeWalkSpeed = 1, defaultStrafeRunSpeed = 2;
    bool ignoreCameraDirectionOnMovement = false;  ///< Keeps the axes it moved along when this was set.
    bool ignoreCameraDirectionOnStrafeMovement = false;
    bool deactivateRootMotionOnStrafeActiveOnLockedView = false;

    // Falls
    bool fallDamageEnabled = false;
    bool applyFallDamageEnabled = true;  ///< Off: only the event.
    float minPlayerVelocityToApplyDamageThirdPerson = 15, minPlayerVelocityToApplyDamageFirstPerson = 10;
    float maxTimeInAirBeforeGettingDamage = 4;
    float fallingDamageMultiplier = 0.2f;  ///< Damage = seconds in the air × landing speed × this.
    bool ignoreShieldOnFallDamage = false;
    int damageTypeIDOnFallDamage = -1;
    bool callEventOnFallDamage = false, callEventOnlyIfPlayerAlive = false;
    float minTimeOnAirToUseEvent = 0;
    event<> eventOnFallDamage;

    // Stairs
    bool checkForStairAdherenceSystem = false;            ///< Stairs may bring their own values.
    float stairsMaxValue = 0.25f, stairsMinValue = 0.2f;  ///< Heights that count as a step.
    float stairsGroundAdherence = 8, noAnimatorStairsGroundAdherence = 2;
    float maxStairsRayDistance = 0.5f;
    bool checkStairsWithInclination = false;
    float minStairInclination = -10, maxStairInclination = 10;

    // Ground
    layerMask layer{1};        ///< What one can stand on.
    float rayDistance = 1.3f;  ///< Of the probe that begins one metre above the feet.
    float regularGroundAdherence = 5;
    float slopesGroundAdherenceUp = 2, slopesGroundAdherenceDown = 4;
    float noAnimatorSlopesGroundAdherenceUp = 1, noAnimatorSlopesGroundAdherenceDown = 8;
    bool useMaxWalkSurfaceAngle = false;
    float maxWalkSurfaceAngle = 50;
    bool useMaxDistanceToCheckSurfaceAngle = false;
    float maxDistanceToCheckSurfaceAngle = 0.3f;
    float maxRayDistanceRange = 0.5f, maxSlopeRayDistance = 0.5f;
    bool useSphereRaycastForGroundDetection = false;
    float sphereCastRadius = 0.4f, maxDistanceSphereCast = 0.5f, sphereCastOffset = -0.5f;
    bool useCaspsuleCastForGroundDetection = false;
    float capsuleCastRadius = 0.4f, capsuleCastDistance = -0.1f, caspsuleCastOffset = 1;
    ref<frictionMaterial> zeroFrictionMaterial, highFrictionMaterial;

    // Animator and root motion
    int baseLayerIndex = 0;
    float moveSpeedMultiplier = 1, animSpeedMultiplier = 1;
    bool useRootMotionActive = true;  ///< The animation moves the body; off: the speeds below.
    float noRootLerpSpeed = 8;
    float noRootWalkMovementSpeed = 1.6f, noRootRunMovementSpeed = 4.5f, noRootSprintMovementSpeed = 7, noRootCrouchMovementSpeed = 1.4f;
    float noRootWalkStrafeMovementSpeed = 1.6f, noRootRunStrafeMovementSpeed = 4;
    bool disableRootMotionTemporalyOnLandThirdPerson = false;
    float waitToDisableRootMotionTemporalyOnLandThirdPerson = 0, durationDisableRootMotionTemporalyOnLandThirdPerson = 0;
    float runCycleLegOffset = 0.2f;
    bool usingAnimatorInFirstMode = false;  ///< The animator stays on in first person.

    // Moving without an animator, as in first person
    float noAnimatorSpeed = 1;
    float noAnimatorWalkMovementSpeed = 4, noAnimatorRunMovementSpeed = 7, noAnimatorCrouchMovementSpeed = 2;
    float noAnimatorRunCrouchMovementSpeed = 3, noAnimatorStrafeMovementSpeed = 3.5f;
    float noAnimatorWalkBackwardMovementSpeed = 3, noAnimatorRunBackwardMovementSpeed = 5, noAnimatorCrouchBackwardMovementSpeed = 1.5f;
    float noAnimatorRunCrouchBackwardMovementSpeed = 2.5f, noAnimatorStrafeBackwardMovementSpeed = 2.5f;
    bool noAnimatorCanRun = true, noAnimatorCanRunBackwards = false;
    float noAnimatorAirSpeed = 11;
    float noAnimatorMovementSpeedMultiplier = 1;
    float maxVelocityChange = 10;  ///< Of one step.
    float noAnimatorCrouchSlidingSpeed = 9, noAnimatorCrouchSlidingDuration = 1;
    float noAnimatorCrouchSlidingLerpSpeed = 2, noAnimatorCrouchSlidingLerpDelay = 0.5f;
    float noAnimatorCrouchSlidingOnAirSpeed = 11;
    bool useNoAnimatorCrouchSlidingDurationOnAir = false;
    float noAnimatorCrouchSlidingDurationOnAir = 1;

    // Air, gravity and jump
    float airSpeed = 6, airControl = 2;
    float gravityMultiplier = 2, gravityForce = -9.8f;
    float slowDownGravityMultiplier = 1;  ///< While a fall is slowed.
    bool enabledRegularJump = true, enabledDoubleJump = false;
    int maxNumberJumpsInAir = 1;
    float jumpPower = 12;
    bool holdJumpSlowDownFallEnabled = true;
    float readyToJumpTime = 0.25f, readyToDoubleJumpTime = 0.2f;
    bool forgivesHands = false;  ///< A jump asked for a little too soon waits.
    bool canJumpActive = true;
    bool addJumpForceWhileButtonPressed = false;
    float addJumpForceDuration = 0.3f, jumpForceAmontWhileButtonPressed = 10, minWaitToAddJumpForceAfterButtonPressed = 0.1f;
    bool useJumpForceOnAirJumpEnabled = false;
    bool getUpIfJumpOnCrouchInThirdPerson = true, getUpIfJumpOnCrouchInFirstPerson = true;

    // Air dash
    bool airDashEnabled = false;
    float airDashForce = 20, airDashColdDown = 0.5f;
    bool pauseGravityForce = false;
    float gravityForcePausedTime = 1;
    bool resetGravityForceOnDash = false;
    bool useDashLimit = false;
    int dashLimit = 0;
    bool changeCameraFovOnDash = false;
    float cameraFovOnDash = 75, cameraFovOnDashSpeed = 20;
    bool useEventsOnAirDash = false;
    event<> eventOnAirDashThirdPerson, eventOnAirDashFirstPerson;

    // Zero gravity: floating with inertia
    float zeroGravityMovementSpeed = 4, zeroGravityControlSpeed = 1, zeroGravityLookCameraSpeed = 4;
    bool useGravityDirectionLandMark = false;
    float maxDistanceToAdjust = 20;
    bool pauseCheckOnGroundStateZG = false, pushPlayerWhenZeroGravityModeIsEnabled = false;
    float pushZeroGravityEnabledAmount = 3;
    bool canMoveVerticallyOnZeroGravity = false, canMoveVerticallyAndHorizontalZG = false;
    float zeroGravitySpeedMultiplier = 1.4f, zeroGravityModeVerticalSpeed = 2;

    // Free floating: with its own speed and control
    float freeFloatingMovementSpeed = 5, freeFloatingControlSpeed = 3;
    bool pauseCheckOnGroundStateFF = false;
    bool canMoveVerticallyOnFreeFloating = false, canMoveVerticallyAndHorizontalFF = false;
    float pushFreeFloatingModeEnabledAmount = 50;
    float freeFloatingSpeedMultiplier = 1.4f, freeFloatingModeVerticalSpeed = 2;
    bool useMaxAngleToCheckOnGroundStateZGFF = false;
    float maxAngleToChekOnGroundStateZGFF = 45;

    // A marker where a fall will land
    bool useLandMark = false;
    float maxLandDistance = 30, minDistanceShowLandMark = 3;

    // Locked cameras
    float tankModeRotationSpeed = 1;
    bool canMoveWhileAimFirstPerson = true, canMoveWhileAimThirdPerson = true, canMoveWhileAimLockedCamera = true;
    bool crouchVerticalInput2_5dEnabled = false;

    // Crouch and slide
    bool useAutoCrouch = false;
    float raycastDistanceToAutoCrouch = 1;
    vector3 secondRaycastOffset;
    layerMask layerToCrouch{1};
    float capsuleHeightOnCrouch = 1;
    bool crouchSlidingEnabled = false, getUpAfterCrouchSlidingEnd = false;  ///< One slides in first person only.
    bool keepCrouchSlidingOnInclinatedSurface = false;
    float minInclinitaonSurfaceAngleToCrouchcSliding = 10;
    bool crouchSlidingOnAirEnabled = false;
    event<> eventOnCrouchSlidingStart, eventOnCrouchSlidingEnd;
    bool canCrouchWhenUsingWeaponsOnThirdPerson = true;

    // Turning back quickly while running
    bool checkQuickMovementTurn180DegreesOnRun = false;
    float minDelayToActivateQuickMovementTurn180OnRun = 2;
    float quickTurnMovementDurationWalking = 1, quickTurnMovementDurationRunning = 0.8f, quickTurnMovementDurationSprinting = 2.1f;
    float quickTurnMovementRotationSpeed = 2;

    // Low walls in front stop the walk
    bool useObstacleDetectionToAvoidMovement = false;
    float obstacleDetectionToAvoidMovementRaycastDistance = 0.5f, obstacleDetectionRaycastDistanceRightAndLeft = 0.1f;
    float obstacleDetectionRaycastHeightOffset = 0;
    layerMask obstacleDetectionToAvoidMovementLayermask{1};

    bool playerActionsInputEnabled = true;     ///< Jump, crouch and other inputs are honoured.
    bool regularMovementOnBulletTime = false;  ///< Moves at normal speed while the world is slowed.
    bool headTrackCanBeUsed = true;
    bool checkCharacterMeshIfGeneratedOnStart = false;
    bool showGizmo = false, showDebugPrint = false;
    color gizmoColor, gizmoLabelColor;
    float gizmoRadius = 0.1f;

    // What the animator calls its parameters
    std::string forwardAnimatorName = "Forward", turnAnimatorName = "Turn";
    std::string horizontalAnimatorName = "Horizontal", verticalAnimatorName = "Vertical";
    std::string horizontalStrafeAnimatorName = "Horizontal Strafe", verticalStrafeAnimatorName = "Vertical Strafe";
    std::string onGroundAnimatorName = "OnGround", crouchAnimatorName = "Crouch", movingAnimatorName = "Moving";
    std::string jumpAnimatorName = "Jump", jumpLegAnimatorName = "JumpLeg";
    std::string strafeModeActiveAnimatorName = "Strafe Mode Active", movementInputActiveAnimatorName = "Movement Input Active";
    std::string movementRelativeToCameraAnimatorName = "Movement Relative To Camera";
    std::string movementIDAnimatorName = "Movement ID", playerModeIDAnimatorName = "Player Mode ID",
                movementSpeedAnimatorName = "Movement Speed";
    std::string lastTimeInputPressedAnimatorName = "Last Time Input Pressed";
    std::string carryingWeaponAnimatorName = "Carrying Weapon", aimingModeActiveAnimatorName = "Aiming Mode Active";
    std::string playerStatusIDAnimatorName = "Player Status ID", idleIDAnimatorName = "Idle ID", strafeIDAnimatorName = "Strafe ID";
    std::string crouchIDAnimatorName = "Crouch ID", airIDAnimatorName = "Air ID", airSpeedAnimatorName = "Air Speed";
    std::string quickTurnRightDirectionName = "Quick Turn Right Direction", quickTurnLeftDirectionName = "Quick Turn Left Direction";
    std::string quickTurnDirectionIDSpeedName = "Quick Turn Direction ID";
    std::string shieldActiveAnimatorName = "Shield Active", inputAmountName = "Input Amount";
};
