// Zero gravity, free floating, the air dash, forces from outside, and the marker where a fall will land.
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/ik/IKSystem.h"
#include "character/locomotion/inside/playerController.h"
#include "platform/physics/queries.h"

void playerController::setZeroGravityModeOnState(bool state) {
    zeroGravityModeOn = state;
    if (state && pushPlayerWhenZeroGravityModeIsEnabled)
        useJumpPlatform(playerTransform->up() * pushZeroGravityEnabledAmount, forceMode::impulse);
    inner->applyWeightlessState(state, "Zero Gravity Mode");
}

void playerController::setfreeFloatingModeOnState(bool state) {
    freeFloatingModeOn = state;
    if (state) useJumpPlatform(playerTransform->up() * pushFreeFloatingModeEnabledAmount, forceMode::force);
    if (playerCameraManager) playerCameraManager->changeCameraFov(false);
    inner->applyWeightlessState(state, "Free Floating Mode");
}

void playerController::internals::applyWeightlessState(bool state, const std::string& bodyStateName) {
    if (!state && owner.movementSpeedIncreased) {
        owner.changeZeroGravityMovementVelocity(false);
        owner.changeFreeFloatingMovementVelocity(false);
    }
    if (!state) owner.checkOnGroundStatePausedFFOrZG = false;
    else if (!owner.playerOnGround) owner.setCheckOnGrundStatePausedFFOrZGState(true);
    movingVertically = false;
    if (owner.IKSystemManager) owner.IKSystemManager->setIKBodyState(state, bodyStateName);
    owner.setFootStepManagerState(state);
    owner.checkOtherStatesOnAirID(state);
}

static bool canMoveVertically(const playerController& character) {
    return (character.zeroGravityModeOn && character.canMoveVerticallyOnZeroGravity)
            || (character.freeFloatingModeOn && character.canMoveVerticallyOnFreeFloating);
}

void playerController::inputSetMoveVerticallyState(bool state) {
    const bool isFloating = inner->isWeightless() && isPlayerMovingOn3dWorld();
    if (!state || (isFloating && inner->acceptsActionInput() && canMoveVertically(*this))) inner->movingVertically = state;
}

void playerController::inputSetChangeZeroGravityMovementSpeeState(bool state) {
    if (state ? inner->acceptsActionInput() && zeroGravityModeOn : inner->currentZeroGravitySpeedMultiplier != 1)
        changeZeroGravityMovementVelocity(state);
}

void playerController::inputSetChangeFreeFloatingMovementSpeeState(bool state) {
    if (state ? inner->acceptsActionInput() && freeFloatingModeOn : inner->currentFreeFloatingSpeedMultiplier != 1)
        changeFreeFloatingMovementVelocity(state);
}

void playerController::changeZeroGravityMovementVelocity(bool speedsUp) {
    inner->currentZeroGravitySpeedMultiplier = speedsUp ? zeroGravitySpeedMultiplier : 1;
    if (playerCameraManager) playerCameraManager->changeCameraFov(speedsUp);
    movementSpeedIncreased = speedsUp;
}

void playerController::changeFreeFloatingMovementVelocity(bool speedsUp) {
    inner->currentFreeFloatingSpeedMultiplier = speedsUp ? freeFloatingSpeedMultiplier : 1;
    if (playerCameraManager) playerCameraManager->changeCameraFov(speedsUp);
    movementSpeedIncreased = speedsUp;
}

void playerController::internals::updateWeightlessVelocity() {
    vector3 input = owner.currentMoveInput;
    if (movingVertically) {
        const float speed = owner.zeroGravityModeOn ? owner.zeroGravityModeVerticalSpeed : owner.freeFloatingModeVerticalSpeed;
        const vector3 up = owner.playerCameraTransform ? owner.playerCameraTransform->up() : playerTransformUp;
        const bool addsToInput = (owner.zeroGravityModeOn && owner.canMoveVerticallyAndHorizontalZG)
                || (owner.freeFloatingModeOn && owner.canMoveVerticallyAndHorizontalFF);
        if (addsToInput) input += up * (owner.verticalInput * speed);
        else input = (up * owner.verticalInput + currentRightDirection * owner.horizontalInput) * speed;
    }
    const float deltaTime = currentFixedUpdateDeltaTime;
    if (owner.zeroGravityModeOn)
        owner.currentVelocity = lerp(owner.currentVelocity, input * (owner.zeroGravityMovementSpeed * currentZeroGravitySpeedMultiplier),
                deltaTime * owner.zeroGravityControlSpeed);
    else
        owner.currentVelocity = lerp(owner.currentVelocity, input * (owner.freeFloatingMovementSpeed * currentFreeFloatingSpeedMultiplier),
                deltaTime * owner.freeFloatingControlSpeed);
}

// Air dash

void playerController::inputAirDash() {
    if (!inner->acceptsActionInput()) return;
    const bool isInAir = !playerOnGround && !gravityPowerActive,
               isBlocked = usingAbilityActive || (gravityManager && gravityManager->searchingSurface);
    if (airDashEnabled && canMove && isInAir && !isBlocked) doAirDash();
}

void playerController::doAirDash() {
    if (!airDashEnabled || characterRotatingToSurface || ignoreExternalActionsActiveState) return;
    if (useDashLimit && inner->currentNumberOfDash >= dashLimit) return;
    if (!inner->lastTimeDash.hasElapsed(airDashColdDown)) return;
    if (resetGravityForceOnDash) mainRigidbody->setVelocity({});
    inner->dashDirection = {};
    inner->applyDashImpulse();
    inner->dashDirectionGrace.start(rawAxisValues);
    inner->lastTimeDash.setToNow();
    if (pauseGravityForce) {
        inner->unpauseGravityForceActive = true;
        inner->lastTimeGravityForcePaused.setToNow();
    }
    if (useDashLimit) ++inner->currentNumberOfDash;
    if (changeCameraFovOnDash && playerCameraManager)
        playerCameraManager->setMainCameraFovStartAndEnd(cameraFovOnDash, playerCameraManager->getOriginalCameraFov(),
                cameraFovOnDashSpeed);
    if (useEventsOnAirDash) firstPersonActive ? eventOnAirDashFirstPerson() : eventOnAirDashThirdPerson();
}

/// Where the stick points; what is left of a dash in another direction ends.
void playerController::internals::applyDashImpulse() {
    readAxes();  // the smoothed input is a step behind the hands, and small at first
    owner.horizontalInput = owner.rawAxisValues.x;
    owner.verticalInput = owner.rawAxisValues.y;
    chooseMoveVector();
    vector3 direction = normalized(owner.currentMoveInput);  // a thumb says where to, not how far
    if (direction == vector3::zero) direction = owner.firstPersonActive ? cameraRigForward() : owner.playerTransform->forward();
    // one of this same step has not moved him yet
    const bool hasPendingImpulse = std::exchange(lastDashStep, gameTime().stepCount) == gameTime().stepCount;
    const float remainingSpeed = hasPendingImpulse
            ? owner.airDashForce
            : clamp(dot(owner.mainRigidbody->velocity(), dashDirection), 0, owner.airDashForce);  // a wall may have stopped him by now
    owner.mainRigidbody->addForce(direction * owner.airDashForce - std::exchange(dashDirection, direction) * remainingSpeed,
            forceMode::velocityChange);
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
    vector3 from = playerTransform->position(), direction = -playerTransform->up();
    float maxDistance = maxLandDistance;
    const auto setRayFrom = [&](const ref<transform>& origin) {
        if (origin) from = origin->position(), direction = origin->forward();
    };
    if (gravityManager && gravityManager->powerActivated) setRayFrom(mainCameraTransform);
    else if (zeroGravityModeOn && useGravityDirectionLandMark) {
        setRayFrom(firstPersonActive ? mainCameraTransform : forwardSurfaceRayPosition);
        maxDistance = maxDistanceToAdjust;
    }
    rayHit hit;
    const bool falls = !playerOnGround && canMove && !flyModeActive && !swimModeActive;
    const bool shown = falls && findSolid(from, direction, hit, maxDistance, layer) && hit.distance >= minDistanceShowLandMark;
    landMark->object().setActive(shown);
    if (!shown) return;
    landMark->setPose(hit.point + hit.normal * 0.08f, rotation::looking(cross(landMark->right(), hit.normal), hit.normal));
    if (landMark1) landMark1->turn({0, 100 * frameTime(), 0});
    if (landMark2) landMark2->turn({0, -100 * frameTime(), 0});
}
