/*
 * Declares the postures of a player controller and the working state that its functions share from
 * one call to the next. The owner keeps the settings and public flags, which the inline helpers
 * here read through a reference and combine into single answers, such as whether the animator
 * moves the body. The rest is grouped by task: input and camera directions, ground, jump and air,
 * weightlessness and pushes, animator, turning and posture. Values that are found anew in each
 * step sit in their own struct, apart from those that must last.
 */
#pragma once
#include "character/locomotion/directionGrace.h"
#include "character/locomotion/playerControllerHeld.h"

// uprightInAir: upright, but crouching until it lands
enum class playerController::posture : int { standing, crouching, sliding, slidingInAir, uprightInAir };

/// What the controller keeps for itself. Only its own sources read this, so that a change here builds little anew.
struct playerController::internals {
    explicit internals(playerController& of) : owner(of) {}

    // Bound once at construction, so this object serves one controller and must not be used after
    // it is gone. Const methods can still change the controller through it, since const does not
    // reach through a reference.
    playerController& owner;

    // What others hold, and what he wants or is allowed by himself
    void applyHolds(held what);
    void applyAllHolds();
    void updateBodyVisibility();

    // Everything that can be allowed starts out allowed, and the device and action flags start out
    // false.
    struct {  // by the plain setters
        bool movement = true, capsule = true, solidBody = true, headTracking = true, footsteps = true, bodyInOwnView = true, sprint = true;
        bool usingDevice = false, inAction = false, inMovingAction = false;
        float walkSpeed = 1, jumpPower = 0;
        int strafeID = 0, crouchID = 0, idleID = 0, playerStatusID = 0;
    } unheld;

    struct {
        bool footsteps = false, bodyShown = false, bodyHidden = false;
    } appliedHolds;  // as `applyHolds` left it

    bool characterMeshesCollected = false;
    bool acceptsActionInput() const;  // whether pressing a key counts; letting go always does: what was held must end
    bool wantsStrafeMode() const;
    bool strafesOnlyWhenMoving() const;
    bool facesRunDirection() const;  // who runs looks where it goes, also while strafing is on

    // How he moves now
    /// How much faster than in the slowed world his time runs. Speeds scale with it, accelerations with its square.
    float bulletTimeFactor() const { return owner.regularMovementOnBulletTime ? owner.getCurrentScaleTime() : 1; }

    // Both start at 0.02 s, a step at 50 a second. The second is the time step that damped
    // animator values advance by.
    float currentDeltaTime = 0.02f, currentFixedUpdateDeltaTime = 0.02f;
    // They start as the world's axes, so they are valid unit directions even before the body's own
    // have been read.
    vector3 playerTransformUp{0, 1, 0}, playerTransformForward{0, 0, 1}, playerTransformRight{1, 0, 0};
    float originalRadius = 0;
    float heightAboveFeet(vector3 point) const;  // above the feet, along the body

    // Having an animator is not enough: in first person, or in third person with first person
    // physics, this is false and the character counts as moving without one.
    bool movesWithAnimator() const {
        return owner.usingAnimator && !owner.firstPersonActive && !owner.useFirstPersonPhysicsInThirdPersonActive;
    }

    // Either mode is enough, so code that asks about gravity need not tell the two apart.
    bool isWeightless() const { return owner.zeroGravityModeOn || owner.freeFloatingModeOn; }

    // A locked camera alone does not make movement relative to it; the setting has to be on as
    // well.
    bool movesRelativeToLockedCamera() const { return owner.lockedCameraActive && owner.useRelativeMovementToLockedCamera; }

    bool isPulledByGravity() const;

    // Where he wants to go
    void readAxes();
    void chooseMoveVector();
    void readNavigationInput();
    bool acceptsNavigationInput() const;
    vector3 navMeshMoveInput;
    bool AIStrafeModeActive = false, AIEnableInputMovementOnStrafe = false;
    void chooseLockedCameraDirections();
    void chooseFreeCameraDirections();
    vector3 cameraRigForward() const;
    vector3 currentForwardDirection, currentRightDirection, lastForwardDirection, lastRightDirection, lockedCameraMoveInput;
    ref<transform> currentLockedCameraTransform, overrideMainCameraTransform;
    bool overrideMainCameraTransformActive = false, checkCameraDirectionFromLockedToFree = false, inputNotPressed = false;
    bool findObstacle(vector3 direction, vector3& wallNormal) const;
    bool checkIfStuck(vector3 direction);

    struct {
        vector3 position, direction;
        float stalledTime = 0;
    } stuckCheck;

    routineSlot resetInputRoutine;

    // Without an animator
    void moveOnGroundWithoutAnimator();
    void moveInAirWithoutAnimator();
    void chooseSpeedWithoutAnimator();
    void updateCrouchSlide();
    void approachVelocity(vector3 target);
    float noAnimatorCurrentMovementSpeed = 0, currentNoAnimatorSlidingCrouchSpeed = 0;

    // Ground
    void checkOnGround();

    // Adds the owner's layer mask to its findFloor. The radius comes last here but second there,
    // and as length and radius are both floats, swapping them compiles without a word. The default
    // radius of 0 means a ray instead of a ball.
    bool findFloor(vector3 from, vector3 direction, rayHit& hit, float length, float radius = 0) const {
        return owner.findFloor(from, radius, direction, hit, length, owner.layer);
    }

    bool probeGround(rayHit&) const;
    bool probeBothSides(rayHit&) const;
    bool probeGapEdges(rayHit&) const;
    void standOn(const rayHit&);
    void updateCrusher();
    void updateAdherence();
    // Takes the input by reference, so it can change what its caller goes on with;
    // updateStairAdherence() gets a copy and cannot.
    void updateSlopeAdherence(vector3& input);
    void updateStairAdherence(vector3 input, bool groundAhead, float probeLength);
    void readStairValues(vector3 from, float probeLength);
    void preventSliding();
    void followGround();
    bool isTooSteep(vector3 surfaceNormal) const;
    void clipMovement(vector3 surfaceNormal);
    // The exact 0 lets level ground be told by a plain comparison, without a tolerance.
    float slopeOf(vector3 normal) const;  // exactly 0 for level ground
    void updateAutoCrouch();
    void updateFrictionMaterial();

    // Nothing in here may be relied on in the next step. What has to last, such as
    // previouslyOnGround or lastHeightChangePosition, belongs outside.
    struct {                                                     // found anew in each step
        vector3 currentPlayerPosition, currentPlayerUp, rayPos;  // the feet; `rayPos`: 1 m above
        vector3 hitPoint, mainHitPoint;                          // where the body is pulled; the point below it
        float mainHitAngle = 0, currentGroundAdherence = 0;
        bool adhereToGround = false, slopeFound = false, movingOnSlopeUp = false, movingOnSlopeDown = false, stairsFound = false;
    } ground;

    // Kept apart from `ground`, so that what was read about a surface outlives the step in which
    // it was read.
    struct {
        ref<sceneObject> surface;
        float minStepHeight = 0, maxStepHeight = 0, adherence = 0;
        bool inUse = false;
    } stairValues;

    bool stairStepDetected = false, stairInclinationDetected = false, previouslyOnGround = false, highFrictionMaterialActive = false;
    vector3 lastHeightChangePosition;
    timestamp lastTimeHeightChanged;
    ref<collider> crushedBy;

    // Jump and air
    void updateWhileGrounded();
    // Changes nothing here: it works on a copy, and the caller has to use the velocity it returns.
    vector3 clampFallToGround(vector3 velocity) const;
    void startJumpIfReady();
    void extendJump();
    timestamp lastTimeJumpButtonHoldActive, lastTimeJumpBuffered;
    bool jumpButtonHoldActive = false;
    bool isJumpImmediate = false;
    void updateInAir();
    void updateAirVelocity();
    void jumpAgain();
    vector3 jumpVelocity() const;
    void leaveGround();
    void land();
    bool onGroundChecked = false;
    vector3 planarLandingVelocity, fallVelocity;  // the second: of the body before the ground stopped it
    void applyFallDamage();
    void updateSlowFallDelay();
    float waitTimeToSlowDown = 0;
    bool slowingFallInput = false, fallSlowedByKey = false;

    // Weightless, dashing, pushed
    void applyWeightlessState(bool state, const std::string& bodyStateName);
    void updateWeightlessVelocity();
    bool movingVertically = false;
    float currentZeroGravitySpeedMultiplier = 1, currentFreeFloatingSpeedMultiplier = 1;
    int currentNumberOfDash = 0;
    void applyDashImpulse();
    // Lets a dash change direction up to 0.15 s after its start, if the input has turned by more
    // than about 14 degrees (a dot product of at most 0.97), is at least 0.2 long, and was not let
    // go within the last 0.04 s.
    directionGrace dashDirectionGrace;
    std::uint64_t lastDashStep = 0;
    vector3 dashDirection;
    timestamp lastTimeDash, lastTimeGravityForcePaused;
    bool unpauseGravityForceActive = false;  // for a moment after a dash nothing pulls him down
    bool externalForceActive = false, externalForceOnAirActive = false;
    vector3 externalForceValue, externalForceOnAirValue, currentExtraCharacterVelocity;
    float externalForceOnAirControlValue = 0;

    // Animator
    // sent only when it changes
    struct flagParameter {
        int id = 0;
        // `value` alone could not tell "false was sent" from "nothing was sent yet", and a first
        // false would be taken for known.
        bool wasSent = false, value = false;
    };

    struct {
        // These numbers have no initial values of their own. The braces after `parameters` set
        // them to 0; without those they would be indeterminate until assigned.
        int forward, turn, horizontal, vertical, horizontalStrafe, verticalStrafe, jump, jumpLeg;
        int movementID, playerModeID, movementSpeed, playerStatusID, idleID, strafeID, crouchID, airID, airSpeed, shieldActive, inputAmount;
        flagParameter onGround, crouch, moving, strafeModeActive, movementInputActive, movementRelativeToCamera, lastTimeInputPressed,
                carryingWeapon, aimingModeActive;
    } parameters{};

    void resolveAnimatorParameters();
    void setParameter(flagParameter&, bool value);

    // Unlike the overload for flags, this one passes its value on at each call, changed or not.
    // Damping advances by the fixed step, so a damped value should be sent once per physics step.
    void setParameter(int parameter, float value, float dampingTime = 0) {
        owner.animator->setFloat(parameter, value, dampingTime, currentFixedUpdateDeltaTime);
    }

    void updateAnimator();
    void resetForwardAndTurn();
    void updateAnimatorTurn();
    void updateAnimatorFlags();
    void updateAnimatorAxes();
    void updateJumpParameter();
    void updateJumpLeg();
    void updateAnimatorSpeed();
    void updateAnimatorPoseIDs();
    // The previous speed starts at -1, outside the range of ordinary speeds, so that it cannot be
    // taken for one already set.
    float previousAnimatorSpeed = -1, currentMovementSpeed = 1, currentJumpLeg = 0, lastTimePlayerUserInput = 0;
    timestamp lastTimeInput, lastTimeCheckToKeepWeapon;
    bool tankModeActive = false, tankModeCurrentlyEnabled = false, scrollModeActive = false, regularAirboneIDActivePreviously = false;
    void moveInAnimationPass(const rootMotionInfo&);
    void keepFrameVelocity();
    vector3 frameVelocity;
    std::uint64_t lastStepFrame = 0;
    bool wantsRootMotion() const;  // wanted, and not suspended by a landing or strafing
    float movementSpeedWithoutRootMotion() const;
    float lerpNoRootMovementSpeed = 0;
    routineSlot changeAnimSpeedMultiplierRoutine;

    // Turning
    void updateTurnAndForwardAmount();
    float turnAmount = 0, forwardAmount = 0, overrideTurnAmount = 0;
    bool overrideTurnAmountActive = false;
    void handleInputOn2_5dWorld();
    bool rotatingPlayerIn2_5dToRight = false, rotatingPlayerIn2_5dToRLeft = false;
    void turnBodyWithCamera();
    void turnToCameraDirection();
    bool turnsWithCamera() const;
    void updateFacingFlags();
    bool lookInCameraDirectionActive = false, lookInCameraDirectionOnFreeFireActive = false;
    void turnToMoveDirection();
    void updateQuickTurn(vector3 localInput);

    struct {
        timestamp movingSince, startedAt;
        float duration = 0;
        bool rotatesBody = false;
    } quickTurn;

    void stayOn2_5dPlane();
    routineSlot rotateCharacterRoutine;

    // Crouch, speeds, footsteps and head bob
    void setPosture(posture);
    void finishAirPosture();

    // True for crouching, sliding and slidingInAir. uprightInAir is left out although it still
    // counts as crouching, because the body is upright until it lands. A posture added to the enum
    // counts as low unless it is excluded here too.
    bool isCapsuleLow() const { return currentPosture != posture::standing && currentPosture != posture::uprightInAir; }

    posture currentPosture = posture::standing;
    timestamp lastTimeCrouchSlidingActive;
    bool toggleWalkRunState = false, increaseWalkSpeedActive = false;
    float previousWalkSpeedValue = 1;
    void sendFootStepState(footStepState);
    footStepState currentFootStepState = footStepState::None;
    void sendHeadBobState(headbobState);
    void endSprintShake();
    bool setHeadbodStatesPaused = false;
    void noteMovementForDynamicIdle();
};
