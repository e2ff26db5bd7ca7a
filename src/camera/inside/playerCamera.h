#pragma once
#include "blocks/timestamp.h"
#include "camera/playerCamera.h"
#include <optional>
#include <tuple>

/// What the rig keeps for itself. Only its own sources read this, so that a change here builds little anew.
struct playerCamera::internals {
    explicit internals(playerCamera& of) : rig(of) {}

    playerCamera& rig;

    // States
    struct stateHolder {
        ref<component> holder;
        std::string stateName;
    };

    std::vector<stateHolder> stateHolders;
    std::string baseStateName;  // while somebody holds another one
    void enterState(const std::string& stateName);
    std::string unaimedStateName() const;
    void snapToState();

    bool isRigComplete() const { return rig.pivotCameraTransform && rig.mainCameraTransform && rig.currentState; }

    std::optional<bool> pendingAICamera;  // asked for before the rig stood

    struct {
        typeOfCamera cameraType = typeOfCamera::free;
        shared<cameraAxis> view;
    } pendingView;

    vector3 cameraInitialPosition, offsetInitialPosition;

    // Look: once a frame, when everything has moved
    void readLookInput();
    void setAutomaticInput();
    void addDeviceTilt();
    void addLookNoise(float deltaTime);
    vector2 lookDelta(float deltaTime) const;
    std::optional<vector2> currentYLimits() const;  // of the pitch
    void turnRig(float deltaTime);
    void turnRigSmoothly(float deltaTime);
    void turnRigWeightless(float deltaTime);

    bool isSmoothRotation() const {
        return rig.useSmoothCameraRotation
                && (rig.firstPersonActive ? rig.useSmoothCameraRotationFirstPerson : rig.useSmoothCameraRotationThirdPerson);
    }

    bool isWeightless() const { return rig.zeroGravityModeOn && !rig.onGround; }

    vector2 axisValues, playerLookAngle, shotCameraNoise;
    vector2 mouseMotion;  // the mouse's part of the input, a distance; a stick's is a speed
    bool resetingCameraActive = false, movingCameraState = false;
    bool lookHeld = false, usableUnlessHeld = true;
    float forwardRotationAngle = 0, tick = 0;
    std::tuple<float, float, float, float> originalRotationSpeeds;
    rotation currentCameraRotation, currentForwardRotation;
    vector3 lowPassValue;
    timestamp lastTimeInputUsedWhenLookInPlayerDirectionActive;

    // Following, walls, leaning
    vector3 measureTargetMovement();
    void followTarget(vector3 movement, float deltaTime);
    void updateStairLag(vector3 movement, float deltaTime);
    vector3 stopAtWalls(vector3 from, vector3 to);
    bool shouldStayLow(vector3 chest, vector3 usualPosition, vector3 backOffset);
    vector3 offsetNearWall(vector3 wantedOffset);
    float nearPlaneRadius() const;
    void updateLean(float deltaTime);
    ref<transform> lastFollowed, lastParent;  // what it followed in the last frame, on what, and where that was
    vector3 lastLocalTargetPosition, cameraVelocity;
    float stairLag = 0, riseSpeed = 0;  // how far the view is still below or above its height; the way up, metres a second
    // following the hips of who lies there; on the way back; on the way there
    bool smoothFollow = false, smoothReturn = false, smoothGo = false;
    bool leanActive = false, leanToRightActive = false, checkToRemoveMainCameraPivotFromLeanPivot = false;
    float originalSmoothCameraFollowSpeed = 0;

    // Views, zoom
    void updateBodyVisibility(bool isPlayerControlled);
    void toggleFreeView();

    float& cameraOffsetZ() { return rig.lerpState->camPositionOffset.z; }

    void enterMouseWheelState(float distance);
    void updateFieldOfView(float deltaTime);
    void zoomFixedView(bool zoomsIn);
    bool useCustomThirdPersonAimActive = false;
    bool bodyVisibilityPending = false;  // shown or hidden once the camera has left the head, or entered it
    int currentMouseWheelStateIndex = 0;
    float fieldOfViewTarget = 0, nextFieldOfViewTarget = 0, fieldOfViewSpeed = 0;

    // Lock-on
    enum class lockOnKind { none, target, point };  // set by `setLockOnState` alone; the flags follow

    // who is outlined and told; what is looked at
    struct lockTarget {
        ref<transform> object, aimPoint;
    };

    void lockOn(lockTarget);
    void setLockOnState(lockOnKind, const lockTarget&);
    void dropTarget();
    void switchToIdleCursor();
    bool showsIdleCursor() const;
    bool hasLockTimedOut() const;
    vector3 lockTargetPosition() const;
    vector3 shoulderPosition() const;  // where the camera will look from, but for its distance
    rotation rotationPastShoulder() const;
    lockTarget findClosestTargetInView();
    lockTarget findFixedViewTarget();
    lockTarget findTargetToward(vector2 drag);
    lockTarget findNearbyTarget();  // in the picture or not
    bool isThreatenedBy(const ref<transform>& target) const;
    static constexpr float meleeRange = 4;
    float distanceFromRig(const ref<transform>& target) const;
    bool canStrikePlayer(const ref<transform>& target) const;
    bool tryLockOnNearby();
    bool tryLookAt(const lockTarget&);
    std::vector<ref<transform>> targetsAround() const, targetsInView() const;
    static ref<transform> aimPointOf(const ref<transform>& target);
    ref<transform> preferredAimPointOf(const ref<transform>& target, float maxCenterDistance) const;
    bool isHidden(const ref<transform>& target, vector3 from, vector3 to) const;
    float distanceToScreenCenter(const ref<transform>& point) const;
    vector2 offsetFromScreenCenter(const ref<transform>& point) const;
    void checkIfSetOriginalShaderToPreviousObjectToGrabFound();
    void checkIfSetNewShaderToObjectToGrabFound(ref<sceneObject> objectToCheck);
    lockOnKind lockOnState = lockOnKind::none;
    timestamp lastTimeAimAsisst, lastTimeChangeCurrentTargetToLook, lastTimeDragged;

    // Fixed views: in and out
    void setViewPhase(viewPhase next);
    void enterFixedView(const shared<cameraAxis>& view);
    void leaveFixedView(const shared<cameraAxis>& exitView);
    void leaveFreeView();
    void faceAlong(const shared<cameraAxis>& exitView);
    void attachToVehicle();
    void placeFixedRig(const cameraAxis& view);
    void alignSideViewToGround();
    void applyViewSettings(const shared<cameraAxis>& view);  // what a view borrows of others; null gives all back

    struct loan {
        ref<component> borrower;
        ref<transform> parent;
        bool isVehicle;
    };

    std::vector<loan> loans;  // a vehicle first, the newest last
    ref<transform> defaultCameraParent() const;
    void attachCameraInPlace();
    void moveCameraToView(viewPhase next, bool smoothTransition);
    void detachCamera();
    void snapCameraToParent();
    void finishViewTransition();
    void attachFixedViewPivot();
    bool previouslyInFirstPerson = false, surfacesFadedInFreeView = false;
    ref<transform> carrier;  // what the character rides on

    // Fixed views: each frame
    void updateFixedView(float deltaTime);
    void turnFixedView(float angle);
    void resetViewOffsets();  // no turn, slide or zoom is left of the last view
    void alignMovementReferenceToGround();
    void updateMovementReference();
    void lookAtPlayer(float deltaTime);
    void turnByLook(vector2 lookDelta, float deltaTime);
    void slideByLook(vector2 lookDelta, float deltaTime);
    void orbitHorizontally(vector2 lookDelta, float deltaTime);
    void moveCloserOrFarther(float deltaTime);
    vector2 fixedViewLookDelta() const;
    vector2 aimDelta() const;  // the way of the cursor in this frame
    void aimWithCursor(vector2 lookDelta);
    void placeAimAhead();
    void handleTurnKey(bool holdingButton, bool toRight);
    void setRollDirection(float direction);
    void placeCursorOver(vector3 point);  // over a point of the world
    vector2 cursorScreenPosition() const;
    float lockedCameraRotationDirection = 0;
    float turnRemaining = 0;              // of a turn by a fixed amount, degrees
    vector2 currentLockedLoonAngle;       // to the side, up: how far the look has turned it
    vector2 currentLockedLimitLookAngle;  // up, to the side: toward the player
    vector3 currentLockedMoveCameraPosition;
    timestamp lastTimeLockedSpringRotation, lastTimeLockedSpringMovement;
    bool lockedCameraChanged = false, lockedCameraCanFollow = false, inputNotPressed = false;
    vector3 movementReferenceNormal = vector3::up;  // that the movement reference was turned onto
    vector3 groundNormal() const;
    static rotation rotationBetweenGrounds(vector3 from, vector3 to);  // for keys: on ceilings they lead as on floors

    // Fixed views: following
    struct FocusArea {
        FocusArea() = default;
        FocusArea(const bounds& body, float heightBoundTop, float widthBoundRight, float widthBoundLeft, float depthBoundFront,
                float depthBoundBackward);
        void update(const bounds& body);  // whoever touches a side pushes the box along
        vector3 centre, velocity;
        float left = 0, right = 0, top = 0, bottom = 0, front = 0, backward = 0;
    } focusArea;

    vector3 nearestRailPoint() const;
    vector3 fitTargetsInView(vector3 position);
    vector3 clampToCameraLimit(vector3 position) const;
    void alignViewToGround(vector3 normal);
    void finishCameraAxisMove();
    std::optional<vector3> cameraAxisGoal;  // where the axis is on its way to
    vector3 lockedCameraFollowPlayerPositionVelocity, newHorizontalPositionVelocity;
    float newVerticalPositionVelocity = 0;

    // From the side and from above
    void startAimFromTheSide(const cameraAxis& view);
    vector2 clampAimToLimits(vector2 position) const;
    void startAimFromAbove(const cameraAxis& view);
    void moveAimFromAbove(vector2 lookDelta, const cameraAxis& view);
    void placeCursorAndFindTarget(const cameraAxis& view);
    void bringAimOver(vector3 point);  // at its own height
    vector2 snappedAim() const;
    float scaledCircleRadius(float radius, bool scalesWithZoom, vector2 range) const;
    void alignRigToCharacter();  // who aims by the rig aims as the body stands
    void setAxisDepth(float newDepth);
    void applyCameraLimit();

    bool isViewWidthAlongX() const { return rig.moveInXAxisOn2_5d || rig.useTopDownView; }

    vector3 lineDirection() const { return rig.moveInXAxisOn2_5d ? vector3::right : vector3::forward; }  // that one walks on, from the side

    float viewPlaneDepth(vector3 position) const { return rig.moveInXAxisOn2_5d ? position.z : position.x; }

    // along the line, and up
    vector2 toViewPlane(vector3 position) const { return {rig.moveInXAxisOn2_5d ? position.x : position.z, position.y}; }

    vector3 fromViewPlane(vector2 position, float inDepth) const {
        return rig.moveInXAxisOn2_5d ? vector3{position.x, position.y, inDepth} : vector3{inDepth, position.y, position.x};
    }

    bool facesForwardOnLine(vector3 direction) const {
        return dot(direction, rig.moveInXAxisOn2_5d ? rig.lookCameraPivot->right() : rig.lookCameraPivot->forward()) > 0;
    }

    struct easedOffset {
        vector3 value, velocity;

        void easeTo(vector3 target, float smoothingTime) { value = smoothDamp(value, target, velocity, smoothingTime, frameTime()); }
    } horizontalOffsetOnSide, horizontalOffsetOnSideOnMoving, verticalOffsetOnMove;

    std::optional<float> pendingForwardPosition;  // asked for while there was no fixed view
    bool setLookDirection = false;                // the cursor has its place for this aim
    bool aimsAtNothing = false;                   // said once, not in each frame

    // What takes its time
    static routine setExtraRotationToCameraRoutine(playerCamera& rig);
    static routine adjustCameraToPreviousCharacterSmoothlyRoutine(playerCamera& rig);
    static routine activateUseSmoothCameraFollowStateDurationRoutine(playerCamera& rig, float duration);
    static routine setZoomStateDurationRoutine(playerCamera& rig, bool stateNow, float duration, bool nextState);
    static routine setLookAtTargetEnabledStateDurationRoutine(playerCamera& rig, bool stateNow, float duration, bool nextState);
    static routine lockedCameraMovementRoutine(playerCamera& rig, bool isBeingSetToLocked);
    static routine rotateLockedCameraFixedRotationAmount(playerCamera& rig, bool rotateToRight);
    static routine setLockedCameraAxisPositionOnGravityChangeRoutine(playerCamera& rig, vector3 newPosition);
    static routine movePlayerToDefaultHorizontalValue2_5dRoutine(playerCamera& rig);
    routineSlot extraRotationRoutine, adjustCameraCharacterSmoothlyRoutine, useSmoothCameraFollowRoutine, lockedCameraRoutine;
    routineSlot rotateLockedCameraFixedAmountRoutine, adjustLockedCameraAxisPositionOnGravityChangeRoutine, fixPlayerZPositionRoutine;
};
