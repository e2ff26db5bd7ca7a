#pragma once
#include "character/locomotion/lateWay.h"
#include "character/locomotion/playerControllerHeld.h"

enum class playerController::posture : int { standing, crouching, sliding, slidingInAir, gettingUp };  // the last: upright, but a crouch until it lands

/// What the controller keeps for itself. Only its own sources read this, so that a change here builds little anew.
struct playerController::inside {
    explicit inside(playerController& of) : his(of) {}
    playerController& his;

    // What others hold, and what he wants or is allowed by himself
    void apply(held what);
    void applyAll();
    void showOrHideHeldBody();
    struct {                                            // by the plain setters
        bool movement = true, capsule = true, solidBody = true, headTracking = true, footsteps = true, bodyShown = true, sprint = true;
        bool usingDevice = false, acting = false, movingAct = false;
        float walkSpeed = 1, jumpPower = 0;
        int strafeID = 0, crouchID = 0, idleID = 0, playerStatusID = 0;
    } askedFor;
    struct { bool footsteps = false, bodyShown = false, bodyHidden = false; } inForce;     // of what is held
    bool characterMeshesCollected = false;
    bool heedsActions() const;                          // whether pressing a key counts; letting go always does: what was held must end
    bool strafes() const;
    bool strafesOnlyWhenMoving() const;
    bool turnsToRun() const;                            // who runs looks where it goes, also while strafing is on

    // How he moves now
    /// How much faster than the slowed world he lives: so much faster he moves, and the square of it pulls him.
    float pace() const { return his.regularMovementOnBulletTime ? his.getCurrentScaleTime() : 1; }
    float currentDeltaTime = 0.02f, currentFixedUpdateDeltaTime = 0.02f;
    vector3 playerTransformUp{0, 1, 0}, playerTransformForward{0, 0, 1}, playerTransformRight{1, 0, 0};
    float originalRadius = 0;
    float heightOf(vector3 point) const;                // above the feet, along the body
    bool movesByAnimation() const { return his.usingAnimator && !his.firstPersonActive && !his.useFirstPersonPhysicsInThirdPersonActive; }
    bool isWeightless() const { return his.zeroGravityModeOn || his.freeFloatingModeOn; }
    bool isOnLockedRelativeMovement() const { return his.lockedCameraActive && his.useRelativeMovementToLockedCamera; }
    bool isCharacterPulledDown() const;

    // Where he wants to go
    void readAxes();
    void chooseMoveVector();
    void readNavigationInput();
    bool heedsMover() const;
    vector3 navMeshMoveInput;
    bool AIStrafeModeActive = false, AIEnableInputMovementOnStrafe = false;
    void chooseLockedCameraAxes();
    void chooseFreeCameraAxes();
    vector3 cameraPivotForward() const;
    vector3 currentForwardDirection, currentRightDirection, lastForwardDirection, lastRightDirection, lockedCameraMoveInput;
    ref<transform> currentLockedCameraTransform, overrideMainCameraTransform;
    bool overrideMainCameraTransformActive = false, checkCameraDirectionFromLockedToFree = false, inputNotPressed = false;
    bool findObstacle(vector3 way, vector3& wall) const;
    bool treadsOnTheSpot(vector3 way);
    struct { vector3 at, way; float time = 0; } treading;
    routineSlot resetInputRoutine;

    // Without an animator
    void moveOnGroundWithoutAnimator();
    void moveInAirWithoutAnimator();
    void chooseSpeedWithoutAnimator();
    void updateCrouchSlidingSpeed();
    void applyVelocityChange(vector3 target);
    float noAnimatorCurrentMovementSpeed = 0, currentNoAnimatorSlidingCrouchSpeed = 0;

    // Ground
    void checkOnGround();
    bool findFloor(vector3 from, vector3 way, rayHit& hit, float length, float radius = 0) const { return his.findFloor(from, radius, way, hit, length, his.layer); }
    bool probeGround(rayHit&) const;
    bool isBesideCrack(rayHit&) const;
    bool isWedged(rayHit&) const;
    void stepOnto(const rayHit&);
    void escapeFromCrush();
    void searchAdherence();
    void probeSlope(vector3& input);
    void probeStairs(vector3 input, bool groundAhead, float length);
    void readStairValues(vector3 from, float length);
    void holdStill();
    void followGround();
    bool isTooSteep(vector3 surfaceNormal) const;
    void keepOff(vector3 surfaceNormal);
    float slopeOf(vector3 normal) const;                // exactly 0 for level ground
    void checkAutoCrouch();
    void updateFrictionMaterial();
    struct {                                            // found anew in each step
        vector3 currentPlayerPosition, currentPlayerUp, rayPos;  // of the feet; one metre higher
        vector3 hitPoint, mainHitPoint;                 // where the body is pulled; the point below it
        float mainHitAngle = 0, currentGroundAdherence = 0;
        bool adhereToGround = false, slopeFound = false, movingOnSlopeUp = false, movingOnSlopeDown = false, stairsFound = false;
    } ground;
    struct { ref<sceneObject> surface; float min = 0, max = 0, adherence = 0; bool found = false; } stairValues;
    bool stairStepDetected = false, stairInclinationDetected = false, previouslyOnGround = false, highFrictionMaterialActive = false;
    vector3 fallenTo;
    moment lastTimeFell;
    ref<collider> crushedBy;

    // Jump and air
    void updateOnGround();
    vector3 endingOnGround(vector3 velocity) const;
    void startJumpIfReady();
    void updateHeldJump();
    moment lastTimeJumpButtonHoldActive, lastTimeJumpAskedInVain;
    bool jumpButtonHoldActive = false;
    bool thrown = false;                                // his jump waits for nothing
    void updateInAir();
    void updateAirVelocity();
    void jumpAgain();
    vector3 leap() const;                               // the velocity that it begins with
    void takeOff();
    void land();
    bool onGroundChecked = false;
    vector3 landingVelocity, fallVelocity;              // the second: of the body before the ground stopped it
    void checkFallDamage();
    void updateSlowFallWindow();
    float waitTimeToSlowDown = 0;
    bool slowingFallInput = false, fallSlowedByKey = false;

    // Weightless, dashing, pushed
    void changeWeightlessState(bool state, const std::string& bodyState);
    void updateWeightlessVelocity();
    bool movingVertically = false;
    float currentZeroGravitySpeedMultiplier = 1, currentFreeFloatingSpeedMultiplier = 1;
    int currentNumberOfDash = 0;
    void pushAlongDash();
    lateWay saidWay;
    std::uint64_t stepOfPush = 0;
    vector3 dashWay;
    moment lastTimeDash, lastTimeGravityForcePaused;
    bool unpauseGravityForceActive = false;             // for a moment after a dash nothing pulls him down
    bool externalForceActive = false, externalForceOnAirActive = false;
    vector3 externalForceValue, externalForceOnAirValue, currentExtraCharacterVelocity;
    float externalForceOnAirControlValue = 0;

    // Animator
    struct flagParameter { int id = 0; bool told = false, value = false; };     // sent only when it changes
    struct {
        int forward, turn, horizontal, vertical, horizontalStrafe, verticalStrafe, jump, jumpLeg;
        int movementID, playerModeID, movementSpeed, playerStatusID, idleID, strafeID, crouchID, airID, airSpeed, shieldActive, inputAmount;
        flagParameter onGround, crouch, moving, strafeModeActive, movementInputActive, movementRelativeToCamera, lastTimeInputPressed, carryingWeapon, aimingModeActive;
    } parameters{};
    void nameParameters();
    void tell(flagParameter&, bool value);
    void tell(int parameter, float value, float dampingTime = 0) { his.animator->setFloat(parameter, value, dampingTime, currentFixedUpdateDeltaTime); }
    void updateAnimator();
    void stopForwardAndTurn();
    void updateForwardAndTurn();
    void updateAnimatorFlags();
    void updateAnimatorAxes();
    void updateAnimatorInAir();
    void updateAnimatorLeg();
    void updateAnimatorSpeed();
    void updateAnimatorIdentifiers();
    float previousAnimatorSpeed = -1, currentMovementSpeed = 1, currentJumpLeg = 0, lastTimePlayerUserInput = 0;
    moment lastTimeInput, lastTimeCheckToKeepWeapon;
    bool tankModeActive = false, tankModeCurrentlyEnabled = false, scrollModeActive = false, regularAirboneIDActivePreviously = false;
    void moveByAnimation(const rootMotionInfo&);
    void keepStride();
    vector3 stride;
    std::uint64_t frameOfStride = 0;
    bool movedByRootMotion() const;                     // it is wanted, and neither a landing nor strafing rests it
    float movementSpeedWithoutRootMotion() const;
    float lerpNoRootMovementSpeed = 0;
    routineSlot changeAnimSpeedMultiplierRoutine;

    // Turning
    void updateTurnAndForwardAmount();
    float turnAmount = 0, forwardAmount = 0, overrideTurnAmount = 0;
    bool overrideTurnAmountActive = false;
    void updateTurnOn2_5dWorld();
    bool rotatingPlayerIn2_5dToRight = false, rotatingPlayerIn2_5dToRLeft = false;
    void updateFacing();
    void turnTowardCamera();
    bool wantsCameraFacing() const;
    void updateFacingFlags();
    bool lookInCameraDirectionActive = false, lookInCameraDirectionOnFreeFireActive = false;
    void addExtraRotation();
    void checkQuickTurn(vector3 localInput);
    struct { moment pushed, begun; float duration = 0; bool extraRotation = false; } quickTurn;
    void stayOn2_5dPlane();
    routineSlot rotateCharacterRoutine;

    // Crouch, speeds, footsteps and head bob
    void setPosture(posture);
    void settlePosture();
    bool isLow() const { return currentPosture != posture::standing && currentPosture != posture::gettingUp; }
    posture currentPosture = posture::standing;
    moment lastTimeCrouchSlidingActive;
    bool toggleWalkRunState = false, increaseWalkSpeedActive = false;
    float previousWalkSpeedValue = 1;
    void sendFootStepState(footStepState);
    footStepState currentFootStepState = footStepState::None;
    void sendHeadBobState(headbobState);
    void resumeHeadBobStates();
    bool setHeadbodStatesPaused = false;
    void noteMovementForDynamicIdle();
};
