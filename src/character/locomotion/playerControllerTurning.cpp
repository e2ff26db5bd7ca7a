// Turning the body: toward the way it moves, toward the camera, and on request.
#include "character/locomotion/inside/playerController.h"
#include "input/playerInputManager.h"
#include "platform/log.h"

void playerController::setOverrideTurnAmount(float newTurnAmount, bool newOverrideTurnAmountActiveState) {
    inner->overrideTurnAmount = newTurnAmount;
    inner->overrideTurnAmountActive = newOverrideTurnAmountActiveState;
}

void playerController::setIgnoreCameraDirectionOnMovementState(bool state) {
    if (state) {
        inner->lastForwardDirection = inner->cameraRigForward();
        inner->lastRightDirection = mainCameraTransform ? mainCameraTransform->right() : inner->playerTransformRight;
    }
    ignoreCameraDirectionOnMovement = state;
}

void playerController::overrideMainCameraTransformDirection(ref<transform> newCameraDirection, bool overrideState) {
    inner->overrideMainCameraTransform = newCameraDirection;
    inner->overrideMainCameraTransformActive = overrideState;
}

bool playerController::hasToLookInCameraDirection() const {
    const bool wantsCameraDirection = inner->wantsStrafeMode() || (lookInCameraDirectionIfLookingAtTarget && isPlayerLookingAtTarget());
    return wantsCameraDirection && inner->lookInCameraDirectionOnFreeFireActive && playerOnGround;
}

bool playerController::hasToLookInCameraDirectionOnFreeFire() const {
    return (!usingFreeFireMode && !checkToKeepWeaponAfterAimingWeaponFromShooting) || lookInCameraDirectionOnFreeFire
            || inner->movesRelativeToLockedCamera();
}

bool playerController::isLookingInCameraDirection() const {
    return (isPlayerAiming() && hasToLookInCameraDirectionOnFreeFire()) || inner->lookInCameraDirectionActive || firstPersonActive;
}

void playerController::updateStrafeModeActiveState() {
    strafeModeActive =
            playerOnGround && (inner->lookInCameraDirectionActive || (playerIsAiming && inner->lookInCameraDirectionOnFreeFireActive));
}

bool playerController::internals::turnsWithCamera() const {
    if (owner.actionActive && !owner.actionActiveWithMovement) return false;  // it faces what it does
    if (owner.playerOnGround)
        return (owner.isPlayerAiming() && lookInCameraDirectionOnFreeFireActive) || owner.lookInCameraDirection
                || lookInCameraDirectionActive;
    return owner.isPlayerAiming() && !owner.usingFreeFireMode && !isWeightless();
}

void playerController::internals::updateTurnAndForwardAmount() {
    const vector3 localInput = owner.playerTransform->directionToLocal(owner.currentMoveInput);
    const vector3 turnDirection =
            owner.playerTransform->directionToLocal(owner.obstacleToAvoidMovementFound ? owner.moveInput : owner.currentMoveInput);
    turnAmount = turnDirection == vector3::zero ? 0 : std::atan2(turnDirection.x, turnDirection.z);
    if (owner.lockedCameraActive && owner.isPlayerMovingOn2_5dWorld()) handleInputOn2_5dWorld();
    if (overrideTurnAmountActive) turnAmount = clamp(overrideTurnAmount, -1, 1);  // the whole body turns, not only its animation
    forwardAmount = clamp(localInput.z, -owner.walkSpeed, owner.walkSpeed);
    if (owner.checkQuickMovementTurn180DegreesOnRun) updateQuickTurn(localInput);
}

/// A character seen from the side goes on turning until it faces one of the two ways.
void playerController::internals::handleInputOn2_5dWorld() {
    if (owner.horizontalInput > 0) rotatingPlayerIn2_5dToRight = true, rotatingPlayerIn2_5dToRLeft = false;
    if (owner.horizontalInput < 0) rotatingPlayerIn2_5dToRLeft = true, rotatingPlayerIn2_5dToRight = false;
    if (std::fabs(owner.horizontalInput) == 1) rotatingPlayerIn2_5dToRight = rotatingPlayerIn2_5dToRLeft = false;
    else if ((rotatingPlayerIn2_5dToRight || rotatingPlayerIn2_5dToRLeft) && currentLockedCameraTransform) {
        const vector3 side = currentLockedCameraTransform->right() * (rotatingPlayerIn2_5dToRight ? 1.f : -1.f);
        const float angle = signedAngle(playerTransformForward, side, playerTransformUp);
        if (std::fabs(angle) > 5) turnAmount = angle * degreesToRadians;
        else turnAmount = 0, rotatingPlayerIn2_5dToRight = rotatingPlayerIn2_5dToRLeft = false;
    }
    if ((owner.isPlayerAiming() && owner.horizontalInput != 0) || !owner.acceptsMoveInput())
        turnAmount = 0, rotatingPlayerIn2_5dToRight = rotatingPlayerIn2_5dToRLeft = false;
    if (owner.crouchVerticalInput2_5dEnabled && (owner.crouching ? owner.verticalInput > 0.5f : owner.verticalInput < -0.5f))
        owner.crouch();  // a stick held across is never quite level
    if (isWeightless()) movingVertically = owner.isPlayerUsingVerticalInput();
}

// Toward the camera

void playerController::internals::turnBodyWithCamera() {
    if (owner.wallRunningActive) return owner.updateWallRunningState();
    if (!owner.usingAnimator || owner.firstPersonActive) {
        if (!owner.characterRotatingToSurface && owner.playerCameraTransform)
            owner.playerTransform->setRotation(owner.playerCameraTransform->rotation());
        return;
    }
    if (turnsWithCamera()) turnToCameraDirection();
    if (!isWeightless() || owner.playerOnGround) return;
    if (owner.characterRotatingToSurface || !owner.playerCameraTransform) return;
    const rotation to = owner.playerCameraTransform->rotation();
    if (owner.isPlayerAiming()) owner.playerTransform->setRotation(to);
    else if (!owner.lockedCameraActive)
        owner.playerTransform->setRotation(lerp(owner.playerTransform->rotation(), to,
                owner.zeroGravityLookCameraSpeed * currentFixedUpdateDeltaTime));
}

/// Zero if there is none. The camera looks past the shoulder: at arm's length, far beside the foe.
static vector3 directionToLockedTarget(const playerController& character) {
    const bool ignoresTarget =
            character.isPlayerAiming() || character.isPlayerOnFirstPerson() || character.isLockedCameraStateActive() || character.usedByAI;
    const auto target = !ignoresTarget && character.isPlayerLookingAtTarget() ? character.getCurrentTargetToLook() : nullptr;
    const transform& body = character.object().transform;
    const vector3 direction = target ? projectOnPlane(target->position() - body.position(), body.up()) : vector3();
    return length(direction) > 0.3f ? normalized(direction) : vector3();
}

void playerController::internals::turnToCameraDirection() {
    const float deltaTime = currentFixedUpdateDeltaTime;
    const vector3 toLockedTarget = directionToLockedTarget(owner),
                  forward = toLockedTarget == vector3::zero ? cameraRigForward() : toLockedTarget;
    const vector3 flatDirection = normalized(projectOnPlane(forward, playerTransformUp));
    const rotation from = owner.playerTransform->rotation(),
                   to = flatDirection == vector3::zero ? from : rotation::looking(flatDirection, playerTransformUp);
    rotation newRotation = lerp(from, to, owner.aimTurnSpeed * deltaTime);
    const bool waitsForInput = strafesOnlyWhenMoving();
    const bool canTurn =
            !owner.ignoreCameraDirectionOnStrafeMovement && (!waitsForInput || owner.isPlayerUsingInput() || owner.isPlayerAiming());
    if (angleBetween(forward, playerTransformForward) < std::fabs(owner.thresholdAngleDifference))
        turnAmount = moveToward(turnAmount, 0, deltaTime * 2);
    else if (canTurn) {
        newRotation = lerp(from, to, owner.autoTurnSpeed * deltaTime);
        const vector3 local = owner.playerTransform->directionToLocal(flatDirection);
        turnAmount += std::atan2(local.x, local.z) * radiansToDegrees * 0.01f * 6;
    }
    if (owner.rotateDirectlyTowardCameraOnStrafe) turnAmount = 0;
    if (canTurn) owner.playerTransform->setRotation(newRotation);
}

/// The body turns a little more than its animation does, so that it answers quickly.
void playerController::internals::turnToMoveDirection() {
    if (!owner.usingAnimator || owner.firstPersonActive || owner.wallRunningActive || owner.addExtraRotationPaused) return;
    if (turnsWithCamera() || quickTurn.startedAt.isSet()) return;
    if (owner.actionActive && !owner.canMove && !overrideTurnAmountActive) return;  // a walk that dies away turns no blow off its foe
    // who steps back and strikes would turn his back to his foe
    if (owner.usedByAI && owner.lookInCameraDirection && owner.actionActive) return;
    // these face the way of the view
    if (!owner.lockedCameraActive && (isWeightless() || owner.flyModeActive) && !owner.playerOnGround) return;
    float rate = lerp(owner.stationaryTurnSpeed, owner.movingTurnSpeed, forwardAmount);
    if (owner.lockedCameraActive && owner.useTankControls) rate *= owner.horizontalInput * owner.tankModeRotationSpeed;
    else if (!owner.lockedCameraActive && owner.isPlayerAiming() && !owner.useTurnSpeedOnAim) rate = 0;
    else rate *= turnAmount;
    const float yaw = rate * currentFixedUpdateDeltaTime * 1.5f;
    if (std::fabs(yaw) > 0.001f) owner.playerTransform->turn({0, yaw, 0});
}

// Turning back at speed

void playerController::internals::updateQuickTurn(vector3 localInput) {
    // not where it goes
    const bool facesElsewhere = owner.isPlayerAiming() || owner.firstPersonActive || owner.strafeModeActive || owner.isTankModeActive();
    if (facesElsewhere || !owner.playerOnGround || owner.actionActive || now() < owner.lastTimeActionActive + 1) {
        quickTurn = {};
        return;
    }
    if (quickTurn.startedAt.isSet()) {
        const bool inputReleased = !owner.playerInput || owner.playerInput->getPlayerRawMovementAxisWithoutCheckingEnabled() == vector2{};
        if (quickTurn.startedAt.hasElapsed(quickTurn.duration * (inputReleased ? 0.5f : 1))) {
            quickTurn = {};
            if (owner.showDebugPrint) logInformation("resume player", &owner);
        } else if (quickTurn.rotatesBody && !(owner.currentMoveInput == vector3::zero))
            owner.playerTransform->setRotation(lerp(owner.playerTransform->rotation(),
                    rotation::looking(owner.currentMoveInput, playerTransformUp),
                    owner.quickTurnMovementRotationSpeed * currentFixedUpdateDeltaTime));
        return;
    }
    if (!owner.isPlayerUsingInput()) {
        if (quickTurn.movingSince.isSet() && !owner.isPlayerMoving(0.1f)) {
            quickTurn = {};
            if (owner.showDebugPrint) logInformation("Resetting check", &owner);
        }
        return;
    }
    if (!quickTurn.movingSince.isSet()) {
        if (!owner.isPlayerMoving(0.95f)) return;
        quickTurn.movingSince.setToNow();
        if (owner.showDebugPrint) logInformation("Starting to check", &owner);
    }
    const float angle = std::atan2(localInput.x, localInput.z);
    // a smaller turn needs none
    if (!quickTurn.movingSince.hasElapsed(owner.minDelayToActivateQuickMovementTurn180OnRun) || std::fabs(angle) <= 2) return;

    quickTurn = {};
    quickTurn.startedAt.setToNow();
    int speedId = 1;
    if (owner.walkSpeed < 1) speedId = 0, quickTurn.duration = owner.quickTurnMovementDurationWalking;
    else if (owner.running) speedId = 2, quickTurn.duration = owner.quickTurnMovementDurationRunning;
    else quickTurn.duration = owner.quickTurnMovementDurationSprinting, quickTurn.rotatesBody = true;
    owner.animator->setInteger(owner.quickTurnDirectionIDSpeedName, speedId);
    owner.animator->setTrigger(angle > 0 ? owner.quickTurnRightDirectionName : owner.quickTurnLeftDirectionName);
    if (owner.showDebugPrint) logInformation("quick change of direction", &owner);
}

// On request

static routine rotateTowardDirection(playerController& character, ref<transform> directionTransform, float minRotationAngle,
        float minRotationAmount, float maxRotationAmount) {
    using enum playerController::held;
    character.hold({movement, rootMotion, inMovingAction, inAction}, &character);
    constexpr float timeout = 10;  // one that cannot finish must not hold the character for ever
    for (const float started = now(); directionTransform && now() < started + timeout;) {
        const float angle =
                signedAngle(character.playerTransform->forward(), directionTransform->forward(), character.playerTransform->up());
        if (std::fabs(angle) <= minRotationAngle) break;
        const float turn = clamp(angle * degreesToRadians, -maxRotationAmount, maxRotationAmount);
        character.setOverrideTurnAmount(signOf(angle) * std::max(std::fabs(turn), minRotationAmount), true);
        co_await nextFrame();
    }
    character.setOverrideTurnAmount(0, false);
    co_await nextFrame();
    character.stopRotateCharacterTowardDirectionRoutine();
}

void playerController::rotateCharacterTowardDirection(ref<transform> directionTransform, float minRotationAngle, float minRotationAmount,
        float maxRotationAmount) {
    if (inner->rotateCharacterRoutine.running()) stopRotateCharacterTowardDirectionRoutine();
    inner->rotateCharacterRoutine =
            rotateTowardDirection(*this, directionTransform, minRotationAngle, minRotationAmount, maxRotationAmount);
}

void playerController::stopRotateCharacterTowardDirectionRoutine() {
    inner->rotateCharacterRoutine.stop();
    setOverrideTurnAmount(0, false);
    letGoAll(this);
}
