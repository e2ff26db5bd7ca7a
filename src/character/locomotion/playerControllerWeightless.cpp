// Zero gravity, free floating, the air dash, forces from outside, and the marker where a fall will land.
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/playerController.h"
#include "platform/physics/queries.h"

void playerController::setZeroGravityModeOnState(bool state) {
    zeroGravityModeOn = state;
    if (state && pushPlayerWhenZeroGravityModeIsEnabled) useJumpPlatform(playerTransform->up() * pushZeroGravityEnabledAmount, forceMode::impulse);
    changeWeightlessState(state, "Zero Gravity Mode");
}
void playerController::setfreeFloatingModeOnState(bool state) {
    freeFloatingModeOn = state;
    if (state) useJumpPlatform(playerTransform->up() * pushFreeFloatingModeEnabledAmount, forceMode::force);
    if (playerCameraManager) playerCameraManager->changeCameraFov(false);
    changeWeightlessState(state, "Free Floating Mode");
}
void playerController::changeWeightlessState(bool state, const std::string& bodyState) {
    if (!state && movementSpeedIncreased) {
        changeZeroGravityMovementVelocity(false);
        changeFreeFloatingMovementVelocity(false);
    }
    if (!state) checkOnGroundStatePausedFFOrZG = false;
    else if (!playerOnGround) setCheckOnGrundStatePausedFFOrZGState(true);
    movingVertically = false;
    if (IKSystemManager) IKSystemManager->setIKBodyState(state, bodyState);
    setFootStepManagerState(state);
    checkOtherStatesOnAirID(state);
}

void playerController::inputSetMoveVerticallyState(bool state) {
    const bool floats = isWeightless() && isPlayerMovingOn3dWorld();
    if (!state || (floats && heedsActions() && canMoveVertically())) movingVertically = state;
}
void playerController::inputSetChangeZeroGravityMovementSpeeState(bool state) {
    if (state ? heedsActions() && zeroGravityModeOn : currentZeroGravitySpeedMultiplier != 1) changeZeroGravityMovementVelocity(state);
}
void playerController::inputSetChangeFreeFloatingMovementSpeeState(bool state) {
    if (state ? heedsActions() && freeFloatingModeOn : currentFreeFloatingSpeedMultiplier != 1) changeFreeFloatingMovementVelocity(state);
}
void playerController::changeZeroGravityMovementVelocity(bool value) {
    currentZeroGravitySpeedMultiplier = value ? zeroGravitySpeedMultiplier : 1;
    if (playerCameraManager) playerCameraManager->changeCameraFov(value);
    movementSpeedIncreased = value;
}
void playerController::changeFreeFloatingMovementVelocity(bool value) {
    currentFreeFloatingSpeedMultiplier = value ? freeFloatingSpeedMultiplier : 1;
    if (playerCameraManager) playerCameraManager->changeCameraFov(value);
    movementSpeedIncreased = value;
}

bool playerController::canMoveVertically() const {
    return (zeroGravityModeOn && canMoveVerticallyOnZeroGravity) || (freeFloatingModeOn && canMoveVerticallyOnFreeFloating);
}
void playerController::updateWeightlessVelocity() {
    vector3 input = currentMoveInput;
    if (movingVertically) {
        const float speed = zeroGravityModeOn ? zeroGravityModeVerticalSpeed : freeFloatingModeVerticalSpeed;
        const vector3 up = playerCameraTransform ? playerCameraTransform->up() : playerTransformUp;
        const vector3 right = mainCameraTransform ? mainCameraTransform->right() : playerTransformRight;
        const bool also = (zeroGravityModeOn && canMoveVerticallyAndHorizontalZG) || (freeFloatingModeOn && canMoveVerticallyAndHorizontalFF);
        if (also) input += up * (verticalInput * speed);
        else input = (up * verticalInput + right * horizontalInput) * speed;
    }
    const float step = currentFixedUpdateDeltaTime;
    if (zeroGravityModeOn) currentVelocity = lerp(currentVelocity, input * (zeroGravityMovementSpeed * currentZeroGravitySpeedMultiplier), step * zeroGravityControlSpeed);
    else currentVelocity = lerp(currentVelocity, input * (freeFloatingMovementSpeed * currentFreeFloatingSpeedMultiplier), step * freeFloatingControlSpeed);
}

// Air dash

void playerController::inputAirDash() {
    if (!heedsActions()) return;
    const bool isInAir = !playerOnGround && !gravityPowerActive, isHeldBack = usingAbilityActive || (gravityManager && gravityManager->searchingSurface);
    if (airDashEnabled && canMove && isInAir && !isHeldBack) doAirDash();
}
void playerController::doAirDash() {
    if (!airDashEnabled || characterRotatingToSurface || ignoreExternalActionsActiveState) return;
    if (useDashLimit && currentNumberOfDash >= dashLimit) return;
    if (!lastTimeDash.isOver(airDashColdDown)) return;
    readAxes();                                // the smoothed input is a step behind the hands, and small at first
    horizontalInput = rawAxisValues.x;
    verticalInput = rawAxisValues.y;
    chooseMoveVector();
    vector3 way = currentMoveInput;
    if (length(way) < 0.1f) way = firstPersonActive ? cameraPivotForward() : playerTransform->forward();
    if (resetGravityForceOnDash) mainRigidbody->setVelocity({});
    mainRigidbody->addForce(way * airDashForce, forceMode::velocityChange);
    lastTimeDash.set();
    if (pauseGravityForce) {
        unpauseGravityForceActive = true;
        lastTimeGravityForcePaused.set();
    }
    if (useDashLimit) ++currentNumberOfDash;
    if (changeCameraFovOnDash && playerCameraManager)
        playerCameraManager->setMainCameraFovStartAndEnd(cameraFovOnDash, playerCameraManager->getOriginalCameraFov(), cameraFovOnDashSpeed);
    if (useEventsOnAirDash) firstPersonActive ? eventOnAirDashFirstPerson() : eventOnAirDashThirdPerson();
}

// Forces

void playerController::addExternalForce(vector3 forceDireciton) { mainRigidbody->addForce(forceDireciton, forceMode::velocityChange); }
void playerController::externalForce(vector3 direction) { externalForceActive = true, externalForceValue = direction; }
void playerController::setExternalForceOnAir(vector3 direction, float externalForceOnAirControl) {
    externalForceOnAirActive = true;
    externalForceOnAirValue = direction;
    externalForceOnAirControlValue = externalForceOnAirControl;
}
void playerController::setRigidbodyVelocityToZero() {
    mainRigidbody->setVelocity({});
    fallVelocity = {};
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
