// Turning the body: toward the way it moves, toward the camera, and on request.
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "input/playerInputManager.h"
#include "platform/log.h"

void playerController::setOverrideTurnAmount(float newTurnAmount, bool newOverrideTurnAmountActiveState) {
    overrideTurnAmount_ = newTurnAmount;
    overrideTurnAmountActive_ = newOverrideTurnAmountActiveState;
}
void playerController::setIgnoreCameraDirectionOnMovementState(bool state) {
    if (state) {
        lastForwardDirection_ = cameraPivotForward();
        lastRightDirection_ = mainCameraTransform ? mainCameraTransform->right() : playerTransformRight_;
    }
    ignoreCameraDirectionOnMovement = state;
}
void playerController::overrideMainCameraTransformDirection(ref<transform> newCameraDirection, bool overrideState) {
    overrideMainCameraTransform_ = newCameraDirection;
    overrideMainCameraTransformActive_ = overrideState;
}
bool playerController::hasToLookInCameraDirection() const {
    return (lookAlwaysInCameraDirection || (lookInCameraDirectionIfLookingAtTarget && isPlayerLookingAtTarget())) && lookInCameraDirectionOnFreeFireActive_ && playerOnGround;
}
bool playerController::hasToLookInCameraDirectionOnFreeFire() const {
    return (!usingFreeFireMode && !checkToKeepWeaponAfterAimingWeaponFromShooting) || lookInCameraDirectionOnFreeFire || isOnLockedRelativeMovement();
}
bool playerController::isLookingInCameraDirection() const {
    return (isPlayerAiming() && hasToLookInCameraDirectionOnFreeFire()) || lookInCameraDirectionActive_ || firstPersonActive;
}
void playerController::updateStrafeModeActiveState() {
    strafeModeActive = playerOnGround && (lookInCameraDirectionActive_ || (playerIsAiming && lookInCameraDirectionOnFreeFireActive_));
}
bool playerController::wantsCameraFacing() const {
    return playerOnGround && ((isPlayerAiming() && lookInCameraDirectionOnFreeFireActive_) || lookInCameraDirection || lookInCameraDirectionActive_);
}

void playerController::updateTurnAndForwardAmount() {
    const vector3 local = playerTransform->directionToLocal(currentMoveInput);
    turnAmount_ = currentMoveInput == vector3::zero ? 0 : std::atan2(local.x, local.z);
    if (lockedCameraActive && isPlayerMovingOn2_5dWorld()) updateTurnOn2_5dWorld();
    if (overrideTurnAmountActive_) turnAmount_ = clamp(overrideTurnAmount_, -1, 1);  // the whole body turns, not only its animation
    forwardAmount_ = clamp(local.z, -walkSpeed, walkSpeed);
    if (checkQuickMovementTurn180DegreesOnRun) checkQuickTurn(local);
}
/// A character seen from the side goes on turning until it faces one of the two ways.
void playerController::updateTurnOn2_5dWorld() {
    if (horizontalInput > 0) rotatingPlayerIn2_5dToRight_ = true, rotatingPlayerIn2_5dToRLeft_ = false;
    if (horizontalInput < 0) rotatingPlayerIn2_5dToRLeft_ = true, rotatingPlayerIn2_5dToRight_ = false;
    if (std::fabs(horizontalInput) == 1) rotatingPlayerIn2_5dToRight_ = rotatingPlayerIn2_5dToRLeft_ = false;
    else if ((rotatingPlayerIn2_5dToRight_ || rotatingPlayerIn2_5dToRLeft_) && currentLockedCameraTransform_) {
        const vector3 side = currentLockedCameraTransform_->right() * (rotatingPlayerIn2_5dToRight_ ? 1.f : -1.f);
        const float angle = signedAngle(playerTransformForward_, side, playerTransformUp_);
        if (std::fabs(angle) > 5) turnAmount_ = angle * degreesToRadians;
        else turnAmount_ = 0, rotatingPlayerIn2_5dToRight_ = rotatingPlayerIn2_5dToRLeft_ = false;
    }
    if ((isPlayerAiming() && horizontalInput != 0) || !canMove || moveIputPaused) turnAmount_ = 0, rotatingPlayerIn2_5dToRight_ = rotatingPlayerIn2_5dToRLeft_ = false;
    if (crouchVerticalInput2_5dEnabled && ((verticalInput < 0 && !crouching) || (verticalInput > 0 && crouching))) crouch();
    if (isWeightless()) movingVertically_ = isPlayerUsingVerticalInput();
}

// Toward the camera

void playerController::updateFacing() {
    if (wallRunningActive) return updateWallRunningState();
    if (!usingAnimator) {
        if (!characterRotatingToSurface && playerCameraTransform) playerTransform->setRotation(playerCameraTransform->rotation());
        return;
    }
    const bool inAirWhileAiming = isPlayerAiming() && !usingFreeFireMode && !playerOnGround && !isWeightless();
    if (wantsCameraFacing() || inAirWhileAiming) turnTowardCamera();
    if (!isWeightless() || firstPersonActive || playerOnGround || characterRotatingToSurface || !playerCameraTransform) return;
    const rotation to = playerCameraTransform->rotation();
    if (isPlayerAiming()) playerTransform->setRotation(to);
    else if (isPlayerMovingOn3dWorld()) playerTransform->setRotation(lerp(playerTransform->rotation(), to, zeroGravityLookCameraSpeed * currentFixedUpdateDeltaTime_));
}
void playerController::turnTowardCamera() {
    const float step = currentFixedUpdateDeltaTime_;
    const vector3 forward = cameraPivotForward(), flat = normalized(projectOnPlane(forward, playerTransformUp_));
    const rotation from = playerTransform->rotation(), to = flat == vector3::zero ? from : rotation::looking(flat, playerTransformUp_);
    rotation turned = lerp(from, to, aimTurnSpeed * step);
    const bool allowed = !ignoreCameraDirectionOnStrafeMovement && (!(lookAlwaysInCameraDirection && lookOnlyIfMoving) || isPlayerUsingInput() || isPlayerAiming());
    if (angleBetween(forward, playerTransformForward_) < std::fabs(thresholdAngleDifference)) turnAmount_ = moveToward(turnAmount_, 0, step * 2);
    else if (allowed) {
        turned = lerp(from, to, autoTurnSpeed * step);
        const vector3 local = playerTransform->directionToLocal(flat);
        turnAmount_ += std::atan2(local.x, local.z) * radiansToDegrees * 0.01f * 6;
    }
    if (rotateDirectlyTowardCameraOnStrafe) turnAmount_ = 0;
    if (allowed) playerTransform->setRotation(turned);
}

/// The body turns a little more than its animation does, so that it answers quickly.
void playerController::addExtraRotation() {
    if (!usingAnimator || wallRunningActive || addExtraRotationPaused || wantsCameraFacing() || quickTurn_.turning) return;
    if (isPlayerMovingOn3dWorld() && isWeightless() && !playerOnGround) return;
    float rate = lerp(stationaryTurnSpeed, movingTurnSpeed, forwardAmount_);
    if (lockedCameraActive && useTankControls) rate *= horizontalInput * tankModeRotationSpeed;
    else if (!lockedCameraActive && isPlayerAiming() && !useTurnSpeedOnAim) rate = 0;
    else rate *= turnAmount_;
    const float yaw = rate * currentFixedUpdateDeltaTime_ * 1.5f;
    if (std::fabs(yaw) > 0.001f) playerTransform->turn({0, yaw, 0});
}

// Turning back at speed

void playerController::checkQuickTurn(vector3 localInput) {
    const float time = now();
    if (isPlayerAiming() || firstPersonActive || !playerOnGround || actionActive || time < lastTimeActionActive + 1) { quickTurn_ = {}; return; }
    if (quickTurn_.turning) {
        const bool letGo = !playerInput || playerInput->getPlayerRawMovementAxisWithoutCheckingEnabled() == vector2{};
        if (time > quickTurn_.started + quickTurn_.duration || (letGo && time > quickTurn_.started + quickTurn_.duration / 2)) {
            quickTurn_ = {};
            if (showDebugPrint) logInformation("resume player", this);
        } else if (quickTurn_.extraRotation && !(currentMoveInput == vector3::zero))
            playerTransform->setRotation(lerp(playerTransform->rotation(), rotation::looking(currentMoveInput, playerTransformUp_), quickTurnMovementRotationSpeed * currentFixedUpdateDeltaTime_));
        return;
    }
    if (!isPlayerUsingInput()) {
        if (quickTurn_.checking && !isPlayerMoving(0.1f)) {
            quickTurn_ = {};
            if (showDebugPrint) logInformation("Resetting check", this);
        }
        return;
    }
    if (!quickTurn_.checking) {
        if (!isPlayerMoving(0.95f)) return;
        quickTurn_.checking = true;
        quickTurn_.inputSince = time;
        if (showDebugPrint) logInformation("Starting to check", this);
    }
    const float angle = std::atan2(localInput.x, localInput.z);
    if (time <= quickTurn_.inputSince + minDelayToActivateQuickMovementTurn180OnRun || std::fabs(angle) <= 0.95f) return;

    quickTurn_ = {0, time, 0, false, true, false};
    int kind = 1;
    if (walkSpeed < 1) kind = 0, quickTurn_.duration = quickTurnMovementDurationWalking;
    else if (running) kind = 2, quickTurn_.duration = quickTurnMovementDurationRunning;
    else quickTurn_.duration = quickTurnMovementDurationSprinting, quickTurn_.extraRotation = true;
    animator->setInteger(quickTurnDirectionIDSpeedName, kind);
    animator->setTrigger(angle > 0 ? quickTurnRightDirectionName : quickTurnLeftDirectionName);
    if (showDebugPrint) logInformation("quick change of direction", this);
}

// On request

void playerController::rotateCharacterTowardDirection(ref<transform> directionTransform, float minRotationAngle, float minRotationAmount, float maxRotationAmount) {
    if (rotateCharacterRoutine_.running()) stopRotateCharacterTowardDirectionRoutine();
    rotateCharacterRoutine_ = rotateTowardDirection(directionTransform, minRotationAngle, minRotationAmount, maxRotationAmount);
}
routine playerController::rotateTowardDirection(ref<transform> directionTransform, float minRotationAngle, float minRotationAmount, float maxRotationAmount) {
    actionActiveWithMovement = applyRootMotionAlwaysActive = actionActive = true;
    setCanMoveState(false);
    resetPlayerControllerInput();
    resetOtherInputFields();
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
    rotateCharacterRoutine_.stop();
    setOverrideTurnAmount(0, false);
    actionActiveWithMovement = applyRootMotionAlwaysActive = actionActive = false;
    lastTimeActionActive = now();
    setCanMoveState(true);
}
