#pragma once
#include "blocks/timestamp.h"
#include "character/locomotion/externalControllerBehavior.h"
#include "platform/animation/bodyBone.h"
#include "platform/physics/rayHit.h"
#include "platform/physics/rigidBody.h"
#include "platform/time/routine.h"

class animator;
class camera;
class collider;
class gravitySystem;
class headBob;
class otherPowers;
class playerCamera;
class playerController;
class playerInputManager;
class playerWeaponsManager;
class uiRect;
class usingDevicesSystem;

/// Hangs a character on ledges: it finds them in the air (climbLedgeSystem.cpp), takes hold (…Grab.cpp), hangs, climbs up,
/// drops or jumps off (…Hang.cpp), and lets itself down over an edge that it stands at (…FromGround.cpp).
/// One of the four states below holds at a time; `setState` writes the flags.
class climbLedgeSystem : public externalControllerBehavior {
public:
    bool climbLedgeActive = false;
    layerMask layerMaskToCheck{1};

    // Finding a ledge in the air
    float climbLedgeRayForwardDistance = 1, climbLedgeRayDownDistance = 1;
    bool onlyGrabLedgeIfMovingForward = false;     ///< In fact the opposite: only without movement input.
    bool checkForLedgeZonesActive = true;          ///< Zones may change the way it looks for ledges.
    bool checkLedgeZoneDetectedByRaycast = false;  ///< So may a zone on the ledge itself.
    bool canGrabAnySurfaceOnAir = false;           ///< Any wall, with a key.
    bool useGrabSurfaceAmountLimit = false;
    int grabSurfaceAmountLimit = 0;  ///< Until it has been on the ground.

    // Taking hold
    float adjustToHoldOnLedgePositionSpeed = 3, adjustToHoldOnLedgeRotationSpeed = 10;
    vector3 holdOnLedgeOffset;  ///< To the right, up and forward, like the next two.
    vector3 climbLedgeTargetPositionOffsetThirdPerson, climdLedgeTargetPositionOffsetFirstPerson;
    std::string holdOnLedgeActionName = "Hold On Ledge", actionActiveAnimatorName = "Action Active", actionIDAnimatorName = "Action ID";
    bool keepWeaponsOnLedgeDetected = false, drawWeaponsAfterClimbLedgeIfPreviouslyCarried = false;

    // Climbing up, dropping, jumping off
    int climbLedgeActionID = 1;
    float matchStartValue = 0, matchEndValue = 0;  ///< When the hand meets the edge: 0 to 1 of the clip.
    vector3 matchMaskValue;
    float matchMaskRotationValue = 0;
    float handOffset = 0.2f;
    float timeToClimbLedgeThirdPerson = 2, timeToClimbLedgeFirstPerson = 1;
    float climbLedgeSpeedFirstPerson = 1;
    bool autoClimbInThirdPerson = false, autoClimbInFirstPerson = false;
    bool climbIfSurfaceFoundBelowPlayer = false;
    float raycastRadiusToCheckSurfaceBelowPlayer = 0;
    bool canJumpWhenHoldLedge = false;
    float jumpForceWhenHoldLedge = 10;
    forceMode jumpForceMode = forceMode::force;

    // Over the edge that it stands at
    bool checkForHangFromLedgeOnGround = false;
    float checkForHangFromLedgeOnGroundRaycastDistance = 0;
    bool onlyHangFromLedgeIfPlayerIsNotMoving = false;  ///< A short tap toward the edge does it.
    float timeToCancelHangFromLedgeIfNotFound = 3;
    bool canCancelHangFromLedge = false;
    bool useHangFromLedgeIcon = false, useFixedDeviceIconPosition = false;
    bool hasToLookAtLedgePositionOnFirstPerson = false, useMaxDistanceToCameraCenter = false;
    float maxDistanceToCameraCenter = 0;

    bool useEvents = false;
    event<> eventOnLedgeGrabbed, eventOnLedgeLose, eventOnLedgeClimbed, eventOnStartLedgeClimb, eventOnLedgeJump;

    // Its parts and surroundings; some may be missing
    ref<playerController> playerControllerManager;
    ref<playerInputManager> playerInput;
    ref<playerWeaponsManager> weaponsManager;
    ref<otherPowers> powersManager;
    ref<headBob> headBobManager;
    ref<gravitySystem> gravityManager;
    ref<::camera> mainCamera;
    ref<playerCamera> mainPlayerCamera;
    ref<rigidBody> mainRigidbody;
    ref<::animator> animator;
    ref<collider> MainCollider;
    ref<usingDevicesSystem> usingDevicesManager;
    ref<transform> playerTransform;
    ref<transform> climbLedgeRayPosition, climbLedgeRayDownPosition, hangFromLedgeOnGroundRaycastPosition;
    ref<transform> holdLedgeZone, climbLedgZone;  ///< Where it hangs, where it will stand; below it, but they stay in place.
    ref<sceneObject> hangFromLedgeIcon;
    ref<uiRect> hangFromLedgeIconRectTransform;

    // What it does now
    bool climbingLedge = false, grabbingSurface = false;             ///< It hangs on an edge; it holds a wall.
    bool activateClimbAction = false, canStartToClimbLedge = false;  ///< On its way up or down; up.
    bool canUseClimbLedge = false, avoidPlayerGrabLedge = false, climbLedgeActionPaused = false;
    bool ledgeZoneFound = false, canClimbCurrentLedgeZone = true, canCheckForHangFromLedgeOnGround = true,
         canGrabAnySurfaceOnAirActive = true;
    bool stopGrabLedge = false;  ///< The zone on that ledge forbids it.
    int currentGrabSurfaceAmount = 0;
    vector3 surfaceFoundNormal, surfaceToHangNormal;
    vector3 checkDownRaycastOffset;
    bool surfaceToHangOnGroundFound = false, movingTowardSurfaceToHang = false, previouslyMovingTowardSurfaceToHang = false;
    bool ledgeZoneCloseEnoughToScreenCenter = false;

    // Taking hold
    void activateGrabLedge();
    void inputGrabSurface();
    void setPlayerPauseState();
    void adjustHoldOnLedge();
    void stopAdjustHoldOnLedgeRoutine();
    void MatchTarget(vector3 matchPosition, rotation matchRotation, matchedPart avatarTarget, vector3 positionWeightMask,
            float rotationWeightMask, float normalizedStartTime, float normalizedEndTime);

    // Hanging
    void startClimbLedgeAction();
    void startLoseLedgeAction();
    void resumePlayer();  ///< The only way out, whatever ends it.
    void inputJumpOnHoldLedge();
    void loseAnyGrabbedSurface();
    void climbLedgeOnFirstPersonMovement();
    void stopClimbLedgeOnFirstPersonMovementRoutine();

    void setClimbLedgeActionPausedState(bool state) { climbLedgeActionPaused = state; }

    void setClimbLedgeActionPausedStateWithDuration(float pauseDuration);
    void stopSetClimbLedgeActionPausedStateWithDurationRoutine();

    // From the ground
    void stopHangFromLedge();
    void rotateTowardLedgeOnFirstPerson();
    void stopRotateTowardLedgeOnFirstPersonRoutine();
    void enableOrDisableHangFromLedgeIcon(bool state);

    void checkEventOnLedgeGrabbed();
    void checkEventOnLedgeLose();
    void checkEventOnLedgeClimbed();
    void checkEventOnStartLedgeClimb();
    void checkEventOnLedgeJump();

    void setClimbLedgeActiveState(bool state) { climbLedgeActive = state; }

    void setAvoidPlayerGrabLedgeValue(bool state);  ///< For zones; a timed pause goes on.

    void setCanClimbCurrentLedgeZoneState(bool state) { canClimbCurrentLedgeZone = state; }

    void setCanGrabAnySurfaceOnAirActiveState(bool state) { canGrabAnySurfaceOnAirActive = state; }

    void setCanGrabAnySurfaceOnAirState(bool state) { canGrabAnySurfaceOnAir = state; }

    void setCanCheckForHangFromLedgeOnGroundState(bool state) { canCheckForHangFromLedgeOnGround = state; }

    void setOnlyHangFromLedgeIfPlayerIsNotMovingValue(bool state) { onlyHangFromLedgeIfPlayerIsNotMoving = state; }

    void setOnlyHangFromLedgeIfPlayerIsNotMovingOriginalValue() {
        onlyHangFromLedgeIfPlayerIsNotMoving = originalOnlyHangFromLedgeIfPlayerIsNotMovingValue;
    }

    void setLedgeZoneFoundState(bool state) {
        if (checkForLedgeZonesActive) ledgeZoneFound = state;
    }

    void setNewRaycastDistance(float newRayForwardDistance, float newRayDownDistance, vector3 newDownRaycastOffset);
    void setOriginalRaycastDistance();

    bool isBehaviorActive() override { return climbingLedge || grabbingSurface; }

    void disableExternalControllerState() override;  ///< Lets go, without a drop.

protected:
    void start() override;
    void step() override;
    void frame() override;
    void switchedOff() override;
    void rootMotion(const rootMotionInfo&) override;  // the climb carries it up
    void ikPass() override;                           // hands on the edge, feet on the wall
    void beforeDrawing() override;                    // the hint over an edge

private:
    enum class phase { searching, hanging, climbingUp, holdingWall };
    void setState(phase);
    phase currentState = phase::searching;

    bool isAttached() const { return currentState != phase::searching; }

    // Finding
    bool canHang() const;
    bool isFreeToGrab() const;  // it neither hangs nor is busy
    float reachingSize() const;
    void tryGrabLedge();
    bool findWall(rayHit&, vector3 from, vector3 direction, float length) const;  // no loose thing
    bool checkLedgeZone(const ref<sceneObject>& surface);

    // Taking hold
    void grab(phase);
    void findHold(int maxSteps);
    void placeTopMarker();
    void anchorMarkers(sceneObject& surface);
    void parentToLedge();
    void updateMarkers();
    void holsterIfWanted();
    bool isLedgeLost() const;                           // the ledge was destroyed, switched off or broken loose
    bool hasReachedGround() const;                      // the ledge has sunk so far that its feet touch the floor
    bool findFloorAtFeet(vector3 feet, rayHit&) const;  // at most a metre above them
    routine adjustHoldOnLedgeRoutine();
    routineSlot holdOnLedgeRoutine;
    rotation playerTargetRotation;
    ref<collider> heldSurface;
    ref<transform> previousParent;

    struct {
        ref<transform> carrier, playerParent;
        vector3 holdPosition, topPosition;
        rotation holdRotation;
    } ledgeAnchor;  // the markers on the ledge, which may move

    bool carryingWeaponsPreviously = false;
    timestamp lastTimeHoldOnEdge, lastTimeLedgeChecked, lastTimClimbLedge;

    // Hanging
    void updateOnLedge();
    bool acceptsInput() const;
    float stickAngleTo(vector2 stick, vector3 direction) const;
    void handleHangingInput();
    bool climbsNearGround() const;
    bool canClimbUp() const;
    void matchClimbTarget();
    bool climbsByAnimation() const;
    float timeToClimb() const;
    void unparentFromLedge();
    bool isParentedToLedge = false;
    routine climbLedgeOnFirstPersonMovementRoutine();
    routine pauseGrabbing(float pauseDuration);
    routineSlot climbLedgeOnFirstPersonRoutine, climbLedgeActionPausedRoutine;
    bool zoneForbidsGrab = false;

    // Hands and feet
    // where a hand lies, in the frame of what it holds
    struct grip {
        bool found = false;
        vector3 edge;
        rotation orientation;
    };

    grip findGrip(bool isRight, const transform& surface) const;
    void placeHandOnEdge(bool isRight);
    void placeOnWall(ikGoal limb);
    std::array<grip, 2> grips;  // left, right

    // From the ground
    bool canSearchForEdge() const;
    void findEdgeToHangFrom();
    void updateLedgeIcon();
    void startWalkToEdge();
    void handleEdgeInput();
    void updateWalkToEdge();
    void turnThirdPersonView();
    void setInputOverride(vector2 stick);  // zero: the player's own counts again
    routine rotateTowardLedgeOnFirstPersonRoutine();
    routineSlot rotateToLedgeOnFirstPersonRoutine;

    struct {
        bool moveInputPressed = false, inAir = false, viewTurnStarted = false, isInputOverridden = false, pressedTowardEdge = false;
    } walkToEdge;

    timestamp lastTimeLedgeToHangFound, lastTimeVerticalInputPressed, lastTimeMovingTowardSurfaceToHang;
    ref<sceneObject> previousSurfaceFound;
    vector2 originalDeviceIconPosition;

    float originalClimbLedgeRayForwardDistance = 0, originalClimbLedgeRayDownDistance = 0;
    bool originalOnlyHangFromLedgeIfPlayerIsNotMovingValue = false;
    int actionActiveAnimatorID = 0, actionIDAnimatorID = 0;
    bool groundChecked = false;
};
