// Zero gravity, free floating, the air dash, forces from outside, and the marker where a fall will land.
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/inside/playerController.h"
#include "platform/physics/queries.h"

void playerController::setZeroGravityModeOnState(bool state) {
    zeroGravityModeOn = state;
    if (state && pushPlayerWhenZeroGravityModeIsEnabled) useJumpPlatform(playerTransform->up() * pushZeroGravityEnabledAmount, forceMode::impulse);
    inner->changeWeightlessState(state, "Zero Gravity Mode");
}
void playerController::setfreeFloatingModeOnState(bool state) {
    freeFloatingModeOn = state;
    if (state) useJumpPlatform(playerTransform->up() * pushFreeFloatingModeEnabledAmount, forceMode::force);
    if (playerCameraManager) playerCameraManager->changeCameraFov(false);
    inner->changeWeightlessState(state, "Free Floating Mode");
}
void playerController::inside::changeWeightlessState(bool state, const std::string& bodyState) {
    if (!state && his.movementSpeedIncreased) {
        his.changeZeroGravityMovementVelocity(false);
        his.changeFreeFloatingMovementVelocity(false);
    }
    if (!state) his.checkOnGroundStatePausedFFOrZG = false;
    else if (!his.playerOnGround) his.setCheckOnGrundStatePausedFFOrZGState(true);
    movingVertically = false;
    if (his.IKSystemManager) his.IKSystemManager->setIKBodyState(state, bodyState);
    his.setFootStepManagerState(state);
    his.checkOtherStatesOnAirID(state);
}

static bool canMoveVertically(const playerController& his) {
    return (his.zeroGravityModeOn && his.canMoveVerticallyOnZeroGravity) || (his.freeFloatingModeOn && his.canMoveVerticallyOnFreeFloating);
}
void playerController::inputSetMoveVerticallyState(bool state) {
    const bool floats = inner->isWeightless() && isPlayerMovingOn3dWorld();
    if (!state || (floats && inner->heedsActions() && canMoveVertically(*this))) inner->movingVertically = state;
}
void playerController::inputSetChangeZeroGravityMovementSpeeState(bool state) {
    if (state ? inner->heedsActions() && zeroGravityModeOn : inner->currentZeroGravitySpeedMultiplier != 1) changeZeroGravityMovementVelocity(state);
}
void playerController::inputSetChangeFreeFloatingMovementSpeeState(bool state) {
    if (state ? inner->heedsActions() && freeFloatingModeOn : inner->currentFreeFloatingSpeedMultiplier != 1) changeFreeFloatingMovementVelocity(state);
}
void playerController::changeZeroGravityMovementVelocity(bool value) {
    inner->currentZeroGravitySpeedMultiplier = value ? zeroGravitySpeedMultiplier : 1;
    if (playerCameraManager) playerCameraManager->changeCameraFov(value);
    movementSpeedIncreased = value;
}
void playerController::changeFreeFloatingMovementVelocity(bool value) {
    inner->currentFreeFloatingSpeedMultiplier = value ? freeFloatingSpeedMultiplier : 1;
    if (playerCameraManager) playerCameraManager->changeCameraFov(value);
    movementSpeedIncreased = value;
}

void playerController::inside::updateWeightlessVelocity() {
    vector3 input = his.currentMoveInput;
    if (movingVertically) {
        const float speed = his.zeroGravityModeOn ? his.zeroGravityModeVerticalSpeed : his.freeFloatingModeVerticalSpeed;
        const vector3 up = his.playerCameraTransform ? his.playerCameraTransform->up() : playerTransformUp;
        const bool also = (his.zeroGravityModeOn && his.canMoveVerticallyAndHorizontalZG) || (his.freeFloatingModeOn && his.canMoveVerticallyAndHorizontalFF);
        if (also) input += up * (his.verticalInput * speed);
        else input = (up * his.verticalInput + currentRightDirection * his.horizontalInput) * speed;
    }
    const float step = currentFixedUpdateDeltaTime;
    if (his.zeroGravityModeOn) his.currentVelocity = lerp(his.currentVelocity, input * (his.zeroGravityMovementSpeed * currentZeroGravitySpeedMultiplier), step * his.zeroGravityControlSpeed);
    else his.currentVelocity = lerp(his.currentVelocity, input * (his.freeFloatingMovementSpeed * currentFreeFloatingSpeedMultiplier), step * his.freeFloatingControlSpeed);
}

// Air dash

void playerController::inputAirDash() {
    if (!inner->heedsActions()) return;
    const bool isInAir = !playerOnGround && !gravityPowerActive, isHeldBack = usingAbilityActive || (gravityManager && gravityManager->searchingSurface);
    if (airDashEnabled && canMove && isInAir && !isHeldBack) doAirDash();
}
void playerController::doAirDash() {
    if (!airDashEnabled || characterRotatingToSurface || ignoreExternalActionsActiveState) return;
    if (useDashLimit && inner->currentNumberOfDash >= dashLimit) return;
    if (!inner->lastTimeDash.isOver(airDashColdDown)) return;
    if (resetGravityForceOnDash) mainRigidbody->setVelocity({});
    inner->dashWay = {};
    inner->pushAlongDash();
    inner->saidWay.ask(rawAxisValues);
    inner->lastTimeDash.set();
    if (pauseGravityForce) {
        inner->unpauseGravityForceActive = true;
        inner->lastTimeGravityForcePaused.set();
    }
    if (useDashLimit) ++inner->currentNumberOfDash;
    if (changeCameraFovOnDash && playerCameraManager)
        playerCameraManager->setMainCameraFovStartAndEnd(cameraFovOnDash, playerCameraManager->getOriginalCameraFov(), cameraFovOnDashSpeed);
    if (useEventsOnAirDash) firstPersonActive ? eventOnAirDashFirstPerson() : eventOnAirDashThirdPerson();
}

/// Where the stick points; what is left of a dash in another direction ends.
void playerController::inside::pushAlongDash() {
    readAxes();                                // the smoothed input is a step behind the hands, and small at first
    his.horizontalInput = his.rawAxisValues.x;
    his.verticalInput = his.rawAxisValues.y;
    chooseMoveVector();
    vector3 way = normalized(his.currentMoveInput);        // a thumb says where to, not how far
    if (way == vector3::zero) way = his.firstPersonActive ? cameraPivotForward() : his.playerTransform->forward();
    const bool begins = std::exchange(stepOfPush, gameTime().stepCount) == gameTime().stepCount;       // it moves him from the next step on
    const float left = begins ? his.airDashForce : clamp(dot(his.mainRigidbody->velocity(), dashWay), 0, his.airDashForce);        // a wall may have stopped him by now
    his.mainRigidbody->addForce(way * his.airDashForce - std::exchange(dashWay, way) * left, forceMode::velocityChange);
}

// Forces

void playerController::addExternalForce(vector3 forceDireciton) { mainRigidbody->addForce(forceDireciton, forceMode::velocityChange); }
void playerController::externalForce(vector3 direction) { inner->externalForceActive = true, inner->externalForceValue = direction; }
void playerController::setExternalForceOnAir(vector3 direction, float externalForceOnAirControl) {
    inner->externalForceOnAirActive = true;
    inner->externalForceOnAirValue = direction;
    inner->externalForceOnAirControlValue = externalForceOnAirControl;
}
void playerController::setRigidbodyVelocityToZero() {
    mainRigidbody->setVelocity({});
    inner->fallVelocity = {};
}
void playerController::setPlayerVelocityToZero() {
    setRigidbodyVelocityToZero();
    currentVelocity = velocityChange = {};
}
vector3 playerController::getCurrentNormal() const { return gravityManager ? gravityManager->getCurrentNormal() : currentNormal; }
ref<transform> playerController::getGravityCenter() const { return gravityManager ? gravityManager->getGravityCenter() : ref<transform>(); }

// Landing marker

void playerController::setUseLandMarkState(bool state) {
    useLandMark = state;
    if (!state && landMark) landMark->object().setActive(false);
}
void playerController::updateLandMark() {
    if (!landMark) return;
    vector3 from = playerTransform->position(), way = -playerTransform->up();
    float most = maxLandDistance;
    const auto look = [&](const ref<transform>& along) { if (along) from = along->position(), way = along->forward(); };
    if (gravityManager && gravityManager->powerActivated) look(mainCameraTransform);
    else if (zeroGravityModeOn && useGravityDirectionLandMark) {
        look(firstPersonActive ? mainCameraTransform : forwardSurfaceRayPosition);
        most = maxDistanceToAdjust;
    }
    rayHit hit;
    const bool falls = !playerOnGround && canMove && !flyModeActive && !swimModeActive;
    const bool shown = falls && findSolid(from, way, hit, most, layer) && hit.distance >= minDistanceShowLandMark;
    landMark->object().setActive(shown);
    if (!shown) return;
    landMark->setPose(hit.point + hit.normal * 0.08f, rotation::looking(cross(landMark->right(), hit.normal), hit.normal));
    if (landMark1) landMark1->turn({0, 100 * frameTime(), 0});
    if (landMark2) landMark2->turn({0, -100 * frameTime(), 0});
}
