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
        inner->lastForwardDirection = inner->cameraPivotForward();
        inner->lastRightDirection = mainCameraTransform ? mainCameraTransform->right() : inner->playerTransformRight;
    }
    ignoreCameraDirectionOnMovement = state;
}
void playerController::overrideMainCameraTransformDirection(ref<transform> newCameraDirection, bool overrideState) {
    inner->overrideMainCameraTransform = newCameraDirection;
    inner->overrideMainCameraTransformActive = overrideState;
}
bool playerController::hasToLookInCameraDirection() const {
    const bool looksAhead = inner->strafes() || (lookInCameraDirectionIfLookingAtTarget && isPlayerLookingAtTarget());
    return looksAhead && inner->lookInCameraDirectionOnFreeFireActive && playerOnGround;
}
bool playerController::hasToLookInCameraDirectionOnFreeFire() const {
    return (!usingFreeFireMode && !checkToKeepWeaponAfterAimingWeaponFromShooting) || lookInCameraDirectionOnFreeFire || inner->isOnLockedRelativeMovement();
}
bool playerController::isLookingInCameraDirection() const {
    return (isPlayerAiming() && hasToLookInCameraDirectionOnFreeFire()) || inner->lookInCameraDirectionActive || firstPersonActive;
}
void playerController::updateStrafeModeActiveState() {
    strafeModeActive = playerOnGround && (inner->lookInCameraDirectionActive || (playerIsAiming && inner->lookInCameraDirectionOnFreeFireActive));
}
bool playerController::inside::wantsCameraFacing() const {
    if (his.actionActive && !his.actionActiveWithMovement) return false;    // it faces what it does
    if (his.playerOnGround) return (his.isPlayerAiming() && lookInCameraDirectionOnFreeFireActive) || his.lookInCameraDirection || lookInCameraDirectionActive;
    return his.isPlayerAiming() && !his.usingFreeFireMode && !isWeightless();
}

void playerController::inside::updateTurnAndForwardAmount() {
    const vector3 local = his.playerTransform->directionToLocal(his.currentMoveInput);
    const vector3 wanted = his.playerTransform->directionToLocal(his.obstacleToAvoidMovementFound ? his.moveInput : his.currentMoveInput);
    turnAmount = wanted == vector3::zero ? 0 : std::atan2(wanted.x, wanted.z);
    if (his.lockedCameraActive && his.isPlayerMovingOn2_5dWorld()) updateTurnOn2_5dWorld();
    if (overrideTurnAmountActive) turnAmount = clamp(overrideTurnAmount, -1, 1);  // the whole body turns, not only its animation
    forwardAmount = clamp(local.z, -his.walkSpeed, his.walkSpeed);
    if (his.checkQuickMovementTurn180DegreesOnRun) checkQuickTurn(local);
}
/// A character seen from the side goes on turning until it faces one of the two ways.
void playerController::inside::updateTurnOn2_5dWorld() {
    if (his.horizontalInput > 0) rotatingPlayerIn2_5dToRight = true, rotatingPlayerIn2_5dToRLeft = false;
    if (his.horizontalInput < 0) rotatingPlayerIn2_5dToRLeft = true, rotatingPlayerIn2_5dToRight = false;
    if (std::fabs(his.horizontalInput) == 1) rotatingPlayerIn2_5dToRight = rotatingPlayerIn2_5dToRLeft = false;
    else if ((rotatingPlayerIn2_5dToRight || rotatingPlayerIn2_5dToRLeft) && currentLockedCameraTransform) {
        const vector3 side = currentLockedCameraTransform->right() * (rotatingPlayerIn2_5dToRight ? 1.f : -1.f);
        const float angle = signedAngle(playerTransformForward, side, playerTransformUp);
        if (std::fabs(angle) > 5) turnAmount = angle * degreesToRadians;
        else turnAmount = 0, rotatingPlayerIn2_5dToRight = rotatingPlayerIn2_5dToRLeft = false;
    }
    if ((his.isPlayerAiming() && his.horizontalInput != 0) || !his.isSteered()) turnAmount = 0, rotatingPlayerIn2_5dToRight = rotatingPlayerIn2_5dToRLeft = false;
    if (his.crouchVerticalInput2_5dEnabled && (his.crouching ? his.verticalInput > 0.5f : his.verticalInput < -0.5f)) his.crouch();     // a stick held across is never quite level
    if (isWeightless()) movingVertically = his.isPlayerUsingVerticalInput();
}

// Toward the camera

void playerController::inside::updateFacing() {
    if (his.wallRunningActive) return his.updateWallRunningState();
    if (!his.usingAnimator || his.firstPersonActive) {
        if (!his.characterRotatingToSurface && his.playerCameraTransform) his.playerTransform->setRotation(his.playerCameraTransform->rotation());
        return;
    }
    if (wantsCameraFacing()) turnTowardCamera();
    if (!isWeightless() || his.playerOnGround) return;
    if (his.characterRotatingToSurface || !his.playerCameraTransform) return;
    const rotation to = his.playerCameraTransform->rotation();
    if (his.isPlayerAiming()) his.playerTransform->setRotation(to);
    else if (!his.lockedCameraActive) his.playerTransform->setRotation(lerp(his.playerTransform->rotation(), to, his.zeroGravityLookCameraSpeed * currentFixedUpdateDeltaTime));
}
/// Toward whom he has locked on to: his camera looks past the shoulder, and at arm's length far beside the foe.
static vector3 wayToLocked(const playerController& who) {
    const bool looksHimself = who.isPlayerAiming() || who.isPlayerOnFirstPerson() || who.isLockedCameraStateActive() || who.usedByAI;
    const auto target = !looksHimself && who.isPlayerLookingAtTarget() ? who.getCurrentTargetToLook() : nullptr;
    const transform& own = who.object().transform;
    const vector3 way = target ? projectOnPlane(target->position() - own.position(), own.up()) : vector3();
    return length(way) > 0.3f ? normalized(way) : vector3();
}
void playerController::inside::turnTowardCamera() {
    const float step = currentFixedUpdateDeltaTime;
    const vector3 locked = wayToLocked(his), forward = locked == vector3::zero ? cameraPivotForward() : locked;
    const vector3 flat = normalized(projectOnPlane(forward, playerTransformUp));
    const rotation from = his.playerTransform->rotation(), to = flat == vector3::zero ? from : rotation::looking(flat, playerTransformUp);
    rotation turned = lerp(from, to, his.aimTurnSpeed * step);
    const bool waitsForKeys = strafesOnlyWhenMoving();
    const bool allowed = !his.ignoreCameraDirectionOnStrafeMovement && (!waitsForKeys || his.isPlayerUsingInput() || his.isPlayerAiming());
    if (angleBetween(forward, playerTransformForward) < std::fabs(his.thresholdAngleDifference)) turnAmount = moveToward(turnAmount, 0, step * 2);
    else if (allowed) {
        turned = lerp(from, to, his.autoTurnSpeed * step);
        const vector3 local = his.playerTransform->directionToLocal(flat);
        turnAmount += std::atan2(local.x, local.z) * radiansToDegrees * 0.01f * 6;
    }
    if (his.rotateDirectlyTowardCameraOnStrafe) turnAmount = 0;
    if (allowed) his.playerTransform->setRotation(turned);
}

/// The body turns a little more than its animation does, so that it answers quickly.
void playerController::inside::addExtraRotation() {
    if (!his.usingAnimator || his.firstPersonActive || his.wallRunningActive || his.addExtraRotationPaused) return;
    if (wantsCameraFacing() || quickTurn.begun.wasEver()) return;
    if (his.actionActive && !his.canMove && !overrideTurnAmountActive) return;  // a walk that dies away turns no blow off its foe
    if (his.usedByAI && his.lookInCameraDirection && his.actionActive) return;  // who steps back and strikes would turn his back to his foe
    if (!his.lockedCameraActive && (isWeightless() || his.flyModeActive) && !his.playerOnGround) return;  // these face the way of the view
    float rate = lerp(his.stationaryTurnSpeed, his.movingTurnSpeed, forwardAmount);
    if (his.lockedCameraActive && his.useTankControls) rate *= his.horizontalInput * his.tankModeRotationSpeed;
    else if (!his.lockedCameraActive && his.isPlayerAiming() && !his.useTurnSpeedOnAim) rate = 0;
    else rate *= turnAmount;
    const float yaw = rate * currentFixedUpdateDeltaTime * 1.5f;
    if (std::fabs(yaw) > 0.001f) his.playerTransform->turn({0, yaw, 0});
}

// Turning back at speed

void playerController::inside::checkQuickTurn(vector3 localInput) {
    const bool facesElsewhere = his.isPlayerAiming() || his.firstPersonActive || his.strafeModeActive || his.isTankModeActive();    // than where it goes
    if (facesElsewhere || !his.playerOnGround || his.actionActive || now() < his.lastTimeActionActive + 1) { quickTurn = {}; return; }
    if (quickTurn.begun.wasEver()) {
        const bool letGo = !his.playerInput || his.playerInput->getPlayerRawMovementAxisWithoutCheckingEnabled() == vector2{};
        if (quickTurn.begun.isOver(quickTurn.duration * (letGo ? 0.5f : 1))) {
            quickTurn = {};
            if (his.showDebugPrint) logInformation("resume player", &his);
        } else if (quickTurn.extraRotation && !(his.currentMoveInput == vector3::zero))
            his.playerTransform->setRotation(lerp(his.playerTransform->rotation(), rotation::looking(his.currentMoveInput, playerTransformUp),
                his.quickTurnMovementRotationSpeed * currentFixedUpdateDeltaTime));
        return;
    }
    if (!his.isPlayerUsingInput()) {
        if (quickTurn.pushed.wasEver() && !his.isPlayerMoving(0.1f)) {
            quickTurn = {};
            if (his.showDebugPrint) logInformation("Resetting check", &his);
        }
        return;
    }
    if (!quickTurn.pushed.wasEver()) {
        if (!his.isPlayerMoving(0.95f)) return;
        quickTurn.pushed.set();
        if (his.showDebugPrint) logInformation("Starting to check", &his);
    }
    const float angle = std::atan2(localInput.x, localInput.z);
    if (!quickTurn.pushed.isOver(his.minDelayToActivateQuickMovementTurn180OnRun) || std::fabs(angle) <= 2) return;  // aside he goes by himself

    quickTurn = {};
    quickTurn.begun.set();
    int kind = 1;
    if (his.walkSpeed < 1) kind = 0, quickTurn.duration = his.quickTurnMovementDurationWalking;
    else if (his.running) kind = 2, quickTurn.duration = his.quickTurnMovementDurationRunning;
    else quickTurn.duration = his.quickTurnMovementDurationSprinting, quickTurn.extraRotation = true;
    his.animator->setInteger(his.quickTurnDirectionIDSpeedName, kind);
    his.animator->setTrigger(angle > 0 ? his.quickTurnRightDirectionName : his.quickTurnLeftDirectionName);
    if (his.showDebugPrint) logInformation("quick change of direction", &his);
}

// On request

static routine rotateTowardDirection(playerController& his, ref<transform> directionTransform, float minRotationAngle, float minRotationAmount, float maxRotationAmount) {
    using enum playerController::held;
    his.hold({movement, rootMotion, movingAct, acting}, &his);
    constexpr float longest = 10;  // one that cannot finish must not hold the character for ever
    for (const float started = now(); directionTransform && now() < started + longest;) {
        const float angle = signedAngle(his.playerTransform->forward(), directionTransform->forward(), his.playerTransform->up());
        if (std::fabs(angle) <= minRotationAngle) break;
        const float turn = clamp(angle * degreesToRadians, -maxRotationAmount, maxRotationAmount);
        his.setOverrideTurnAmount(signOf(angle) * std::max(std::fabs(turn), minRotationAmount), true);
        co_await nextFrame();
    }
    his.setOverrideTurnAmount(0, false);
    co_await nextFrame();
    his.stopRotateCharacterTowardDirectionRoutine();
}
void playerController::rotateCharacterTowardDirection(ref<transform> directionTransform, float minRotationAngle, float minRotationAmount, float maxRotationAmount) {
    if (inner->rotateCharacterRoutine.running()) stopRotateCharacterTowardDirectionRoutine();
    inner->rotateCharacterRoutine = rotateTowardDirection(*this, directionTransform, minRotationAngle, minRotationAmount, maxRotationAmount);
}
void playerController::stopRotateCharacterTowardDirectionRoutine() {
    inner->rotateCharacterRoutine.stop();
    setOverrideTurnAmount(0, false);
    letGoAll(this);
}
