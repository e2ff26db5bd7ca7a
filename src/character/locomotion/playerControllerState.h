#pragma once
#include "platform/scene/component.h"

class externalControllerBehavior;

/// What a character is doing now. Everybody may read it; the controller alone writes it, others ask it to or hold it. What
/// nobody else needs stands private in the controller.
struct playerControllerState {
    enum class lockedPlayerMovementMode { world3d, world2_5d };
    enum class footStepState { None, Air_Landing, Running, Run_Crouching, Crouching, Walking, Jumping };
    enum class headbobState { None, Jump_Start, Jump_End, Air, Run_Crouching, Running, Crouching, Walking, Dynamic_Idle, Static_Idle };

    // Input of this step
    vector2 axisValues, rawAxisValues;             ///< Smoothed and raw.
    float horizontalInput = 0, verticalInput = 0;  ///< The axes after the permission checks.
    vector3 moveInput, currentMoveInput;           ///< In the world, before and after the check for obstacles.
    bool playerUsingInput = false, isMoving = false, inputCanBeUsed = false, moveIputPaused = false;

    // Ground
    bool playerOnGround = false;
    ref<sceneObject> currentSurfaceBelowPlayer;
    bool checkOnGroungPaused = false, checkOnGroundStatePaused = false, checkOnGroundStatePausedFFOrZG = false;
    bool physicMaterialAssigmentPaused = false;
    bool movingOnPlatformActive = false;
    float lastTimeGround = 0, lastTimeAir = 0;
    float distanceToGround = 0, hitAngle = 0;

    // Velocity and gravity
    vector3 currentVelocity;  ///< Written to the body at the end of the step.
    vector3 velocityChange;
    vector3 characterVelocity;       ///< Of the last animation pass.
    vector3 currentNormal{0, 1, 0};  ///< The character's up, as its gravity sets it.
    bool gravityForcePaused = false, pauseAllPlayerDownForces = false;
    bool zeroGravityModeOn = false, freeFloatingModeOn = false;
    bool gravityPowerActive = false, choosingGravityDirection = false, characterRotatingToSurface = false;

    // Jump and fall
    bool jump = false;       ///< A jump is under way.
    bool jumpInput = false;  ///< One was asked for and waits for the ground.
    bool doubleJump = false, slowingFall = false, slowFallExternallyActive = false;
    int jumpsAmount = 0;  ///< In the air, since the last landing.
    float lastJumpTime = 0, lastDoubleJumpTime = 0, lastTimeFalling = 0;
    bool checkFallStatePaused = false;

    // Modes
    bool running = false, crouching = false, crouchSlidingActive = false;
    bool roseToAim = false;  ///< From a crouch, to which he returns afterwards.
    bool strafeModeActive = false, lookInCameraDirection = false;
    bool playerIsAiming = false, aimingInThirdPerson = false, aimingInFirstPerson = false, usingFreeFireMode = false;
    bool firstPersonActive = false;
    bool wallRunningActive = false, wallRunnigEnabled = false, ladderFound = false;
    bool flyModeActive = false, swimModeActive = false, jetPackEquiped = false, usingJetpack = false, sphereModeActive = false;
    bool lockedCameraActive = false, useTankControls = false, useRelativeMovementToLockedCamera = false;
    lockedPlayerMovementMode lockedPlayerMovement = lockedPlayerMovementMode::world3d;

    // Who controls it, and what keeps it busy
    bool canMove = true;
    bool canRagdollMove = true;  ///< It is no ragdoll.
    bool isDead = false;
    bool usedByAI = false, playerNavMeshEnabled = false, characterControlOverrideActive = false;
    bool actionActive = false, actionActiveWithMovement = false, actionCanHappenOnAir = false, allowDownVelocityDuringAction = false;
    float lastTimeActionActive = 0;
    bool changeScriptStateAfterFinishActionState = false;
    bool usingDevice = false, usingSubMenu = false, playerMenuActive = false, gamePaused = false;
    bool driving = false, drivingRemotely = false, overridingElement = false;
    ref<sceneObject> currentVehicle, currentTemporaVehicle;
    std::string currentVehicleName;
    bool actionToGetOnVehicleActive = false, actionToGetOffFromVehicleActive = false;
    bool ignoreExternalActionsActiveState = false, usingAbilityActive = false;
    bool stealthModeActive = false, visibleToAI = true;
    bool playerUsingMeleeWeapons = false, checkToKeepWeaponAfterAimingWeaponFromShooting = false;
    int playerID = 0;  ///< Its place among the player characters.
    bool playerSetAsChildOfParent = false;
    bool headScaleChanged = false, headBobPaused = false, updateHeadbobState = true;
    float lastTimeMoved = 0;
    bool addExtraRotationPaused = false;
    bool obstacleToAvoidMovementFound = false;

    // Animator
    bool applyRootMotionAlwaysActive = false, applyAnimatorVelocityWithoutMoving = false;
    bool overrideAnimationSpeedActive = false, useFirstPersonPhysicsInThirdPersonActive = false;
    bool usingAnimator = true;
    int playerStatusID = 0, currentIdleID = 0, currentStrafeID = 0, currentCrouchID = 0, currentAirID = 0;
    int currentAirSpeed = 1;  ///< 2 with turbo.
    int currentShieldActive = 0;
    int regularAirboneID = -1, regularAirID = 0;  ///< The first gives way to the second while aiming.
    bool jumpLegExternallyActiveState = false, turnAndForwardAnimatorValuesPaused = false;
    bool playerOnGroundAnimatorStateOnOverrideOnGround = true, playerOnGroundAnimatorStateOnOverrideOnGroundWithTime = true;

    ref<externalControllerBehavior> currentExternalControllerBehavior;
    float originalHeight = 0, currentHeight = 0;  ///< Of the capsule, standing and now.
};
