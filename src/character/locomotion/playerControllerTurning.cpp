// Turning the body: toward the way it moves, toward the camera, and on request.
#include "character/locomotion/playerControllerHeld.h"
#include "input/playerInputManager.h"
#include "platform/log.h"

void playerController::setOverrideTurnAmount(float newTurnAmount, bool newOverrideTurnAmountActiveState) {
    overrideTurnAmount = newTurnAmount;
    overrideTurnAmountActive = newOverrideTurnAmountActiveState;
}
void playerController::setIgnoreCameraDirectionOnMovementState(bool state) {
    if (state) {
        lastForwardDirection = cameraPivotForward();
        lastRightDirection = mainCameraTransform ? mainCameraTransform->right() : playerTransformRight;
    }
    ignoreCameraDirectionOnMovement = state;
}
void playerController::overrideMainCameraTransformDirection(ref<transform> newCameraDirection, bool overrideState) {
    overrideMainCameraTransform = newCameraDirection;
    overrideMainCameraTransformActive = overrideState;
}
bool playerController::hasToLookInCameraDirection() const {
    const bool looksAhead = strafes() || (lookInCameraDirectionIfLookingAtTarget && isPlayerLookingAtTarget());
    return looksAhead && lookInCameraDirectionOnFreeFireActive && playerOnGround;
}
bool playerController::hasToLookInCameraDirectionOnFreeFire() const {
    return (!usingFreeFireMode && !checkToKeepWeaponAfterAimingWeaponFromShooting) || lookInCameraDirectionOnFreeFire || isOnLockedRelativeMovement();
}
bool playerController::isLookingInCameraDirection() const {
    return (isPlayerAiming() && hasToLookInCameraDirectionOnFreeFire()) || lookInCameraDirectionActive || firstPersonActive;
}
void playerController::updateStrafeModeActiveState() {
    strafeModeActive = playerOnGround && (lookInCameraDirectionActive || (playerIsAiming && lookInCameraDirectionOnFreeFireActive));
}
bool playerController::wantsCameraFacing() const {
    if (actionActive && !actionActiveWithMovement) return false;   // it faces what it does
    if (playerOnGround) return (isPlayerAiming() && lookInCameraDirectionOnFreeFireActive) || lookInCameraDirection || lookInCameraDirectionActive;
    return isPlayerAiming() && !usingFreeFireMode && !isWeightless();
}

void playerController::updateTurnAndForwardAmount() {
    const vector3 local = playerTransform->directionToLocal(currentMoveInput);
    const vector3 wanted = playerTransform->directionToLocal(obstacleToAvoidMovementFound ? moveInput : currentMoveInput);
    turnAmount = wanted == vector3::zero ? 0 : std::atan2(wanted.x, wanted.z);
    if (lockedCameraActive && isPlayerMovingOn2_5dWorld()) updateTurnOn2_5dWorld();
    if (overrideTurnAmountActive) turnAmount = clamp(overrideTurnAmount, -1, 1);  // the whole body turns, not only its animation
    forwardAmount = clamp(local.z, -walkSpeed, walkSpeed);
    if (checkQuickMovementTurn180DegreesOnRun) checkQuickTurn(local);
}
/// A character seen from the side goes on turning until it faces one of the two ways.
void playerController::updateTurnOn2_5dWorld() {
    if (horizontalInput > 0) rotatingPlayerIn2_5dToRight = true, rotatingPlayerIn2_5dToRLeft = false;
    if (horizontalInput < 0) rotatingPlayerIn2_5dToRLeft = true, rotatingPlayerIn2_5dToRight = false;
    if (std::fabs(horizontalInput) == 1) rotatingPlayerIn2_5dToRight = rotatingPlayerIn2_5dToRLeft = false;
    else if ((rotatingPlayerIn2_5dToRight || rotatingPlayerIn2_5dToRLeft) && currentLockedCameraTransform) {
        const vector3 side = currentLockedCameraTransform->right() * (rotatingPlayerIn2_5dToRight ? 1.f : -1.f);
        const float angle = signedAngle(playerTransformForward, side, playerTransformUp);
        if (std::fabs(angle) > 5) turnAmount = angle * degreesToRadians;
        else turnAmount = 0, rotatingPlayerIn2_5dToRight = rotatingPlayerIn2_5dToRLeft = false;
    }
    if ((isPlayerAiming() && horizontalInput != 0) || !isSteered(*this)) turnAmount = 0, rotatingPlayerIn2_5dToRight = rotatingPlayerIn2_5dToRLeft = false;
    if (crouchVerticalInput2_5dEnabled && (crouching ? verticalInput > 0.5f : verticalInput < -0.5f)) crouch();    // a stick held across is never quite level
    if (isWeightless()) movingVertically = isPlayerUsingVerticalInput();
}

// Toward the camera

void playerController::updateFacing() {
    if (wallRunningActive) return updateWallRunningState();
    if (!usingAnimator) {
        if (!characterRotatingToSurface && playerCameraTransform) playerTransform->setRotation(playerCameraTransform->rotation());
        return;
    }
    if (wantsCameraFacing()) turnTowardCamera();
    if (!isWeightless() || firstPersonActive || playerOnGround) return;
    if (characterRotatingToSurface || !playerCameraTransform) return;
    const rotation to = playerCameraTransform->rotation();
    if (isPlayerAiming()) playerTransform->setRotation(to);
    else if (isPlayerMovingOn3dWorld()) playerTransform->setRotation(lerp(playerTransform->rotation(), to, zeroGravityLookCameraSpeed * currentFixedUpdateDeltaTime));
}
/// Whom he has locked on to: his camera looks past the shoulder, and at arm's length far beside the foe.
static vector3 wayToLocked(const playerController& who) {
    const bool looksHimself = who.isPlayerAiming() || who.isPlayerOnFirstPerson() || who.isLockedCameraStateActive() || who.usedByAI;
    const auto target = !looksHimself && who.isPlayerLookingAtTarget() ? who.getCurrentTargetToLook() : nullptr;
    const transform& own = who.object().transform;
    const vector3 way = target ? projectOnPlane(target->position() - own.position(), own.up()) : vector3();
    return length(way) > 0.3f ? normalized(way) : vector3();
}
void playerController::turnTowardCamera() {
    const float step = currentFixedUpdateDeltaTime;
    const vector3 locked = wayToLocked(*this), forward = locked == vector3::zero ? cameraPivotForward() : locked;
    const vector3 flat = normalized(projectOnPlane(forward, playerTransformUp));
    const rotation from = playerTransform->rotation(), to = flat == vector3::zero ? from : rotation::looking(flat, playerTransformUp);
    rotation turned = lerp(from, to, aimTurnSpeed * step);
    const bool waitsForKeys = strafesOnlyWhenMoving();
    const bool allowed = !ignoreCameraDirectionOnStrafeMovement && (!waitsForKeys || isPlayerUsingInput() || isPlayerAiming());
    if (angleBetween(forward, playerTransformForward) < std::fabs(thresholdAngleDifference)) turnAmount = moveToward(turnAmount, 0, step * 2);
    else if (allowed) {
        turned = lerp(from, to, autoTurnSpeed * step);
        const vector3 local = playerTransform->directionToLocal(flat);
        turnAmount += std::atan2(local.x, local.z) * radiansToDegrees * 0.01f * 6;
    }
    if (rotateDirectlyTowardCameraOnStrafe) turnAmount = 0;
    if (allowed) playerTransform->setRotation(turned);
}

/// The body turns a little more than its animation does, so that it answers quickly.
void playerController::addExtraRotation() {
    if (!usingAnimator || wallRunningActive || addExtraRotationPaused) return;
    if (wantsCameraFacing() || quickTurn.turning) return;
    if (actionActive && !canMove && !overrideTurnAmountActive) return;     // a walk that dies away turns no blow off its foe
    if (usedByAI && lookInCameraDirection && actionActive) return;    // who steps back and strikes would turn his back to his foe
    if (isPlayerMovingOn3dWorld() && (isWeightless() || flyModeActive) && !playerOnGround) return;     // these face the way of the view
    float rate = lerp(stationaryTurnSpeed, movingTurnSpeed, forwardAmount);
    if (lockedCameraActive && useTankControls) rate *= horizontalInput * tankModeRotationSpeed;
    else if (!lockedCameraActive && isPlayerAiming() && !useTurnSpeedOnAim) rate = 0;
    else rate *= turnAmount;
    const float yaw = rate * currentFixedUpdateDeltaTime * 1.5f;
    if (std::fabs(yaw) > 0.001f) playerTransform->turn({0, yaw, 0});
}

// Turning back at speed

void playerController::checkQuickTurn(vector3 localInput) {
    const float time = now();
    const bool facesElsewhere = isPlayerAiming() || firstPersonActive || strafeModeActive || isTankModeActive();      // than where it goes
    if (facesElsewhere || !playerOnGround || actionActive || time < lastTimeActionActive + 1) { quickTurn = {}; return; }
    if (quickTurn.turning) {
        const bool letGo = !playerInput || playerInput->getPlayerRawMovementAxisWithoutCheckingEnabled() == vector2{};
        if (time > quickTurn.started + quickTurn.duration || (letGo && time > quickTurn.started + quickTurn.duration / 2)) {
            quickTurn = {};
            if (showDebugPrint) logInformation("resume player", this);
        } else if (quickTurn.extraRotation && !(currentMoveInput == vector3::zero))
            playerTransform->setRotation(lerp(playerTransform->rotation(), rotation::looking(currentMoveInput, playerTransformUp), quickTurnMovementRotationSpeed * currentFixedUpdateDeltaTime));
        return;
    }
    if (!isPlayerUsingInput()) {
        if (quickTurn.checking && !isPlayerMoving(0.1f)) {
            quickTurn = {};
            if (showDebugPrint) logInformation("Resetting check", this);
        }
        return;
    }
    if (!quickTurn.checking) {
        if (!isPlayerMoving(0.95f)) return;
        quickTurn.checking = true;
        quickTurn.inputSince = time;
        if (showDebugPrint) logInformation("Starting to check", this);
    }
    const float angle = std::atan2(localInput.x, localInput.z);
    if (time <= quickTurn.inputSince + minDelayToActivateQuickMovementTurn180OnRun || std::fabs(angle) <= 2) return;  // aside he goes by himself

    quickTurn = {0, time, 0, false, true, false};
    int kind = 1;
    if (walkSpeed < 1) kind = 0, quickTurn.duration = quickTurnMovementDurationWalking;
    else if (running) kind = 2, quickTurn.duration = quickTurnMovementDurationRunning;
    else quickTurn.duration = quickTurnMovementDurationSprinting, quickTurn.extraRotation = true;
    animator->setInteger(quickTurnDirectionIDSpeedName, kind);
    animator->setTrigger(angle > 0 ? quickTurnRightDirectionName : quickTurnLeftDirectionName);
    if (showDebugPrint) logInformation("quick change of direction", this);
}

// On request

void playerController::rotateCharacterTowardDirection(ref<transform> directionTransform, float minRotationAngle, float minRotationAmount, float maxRotationAmount) {
    if (rotateCharacterRoutine.running()) stopRotateCharacterTowardDirectionRoutine();
    rotateCharacterRoutine = rotateTowardDirection(directionTransform, minRotationAngle, minRotationAmount, maxRotationAmount);
}
routine playerController::rotateTowardDirection(ref<transform> directionTransform, float minRotationAngle, float minRotationAmount, float maxRotationAmount) {
    hold({held::movement, held::rootMotion, held::movingAct, held::acting}, this);
    constexpr float longest = 10;  // one that cannot finish must not hold the character for ever
    for (const float started = now(); directionTransform && now() < started + longest;) {
        const float angle = signedAngle(playerTransform->forward(), directionTransform->forward(), playerTransform->up());
        if (std::fabs(angle) <= minRotationAngle) break;
        const float turn = clamp(angle * degreesToRadians, -maxRotationAmount, maxRotationAmount);
        setOverrideTurnAmount(signOf(angle) * std::max(std::fabs(turn), minRotationAmount), true);
        co_await nextFrame();
    }
    setOverrideTurnAmount(0, false);
    co_await nextFrame();
    stopRotateCharacterTowardDirectionRoutine();
}
void playerController::stopRotateCharacterTowardDirectionRoutine() {
    rotateCharacterRoutine.stop();
    setOverrideTurnAmount(0, false);
    letGoAll(this);
}
