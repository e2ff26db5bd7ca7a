#include "character/traversal/flySystem.h"
#include "blocks/forceModes.h"
#include "blocks/easedMove.h"
#include "character/ik/IKSystem.h"
#include "character/traversal/moveInput3d.h"
#include "platform/physics/queries.h"

void flySystem::start() {
    if (std::exchange(flyModeActive, false)) enableOrDisableFlyingMode(true);
}

void flySystem::enableOrDisableFlyingMode(bool state) {
    if (flyModeActive == state || (state && !flyModeEnabled)) return;
    if (state) mainPlayerController->disableExternalControllers();  // off a ledge or a ladder, too
    flyModeActive = state;
    mainPlayerController->enableOrDisableFlyingMode(state);
    if (state) {
        installBehavior();
        beginAirMode(flyingID);
        resetCOMRoutine.stop();
    } else {
        uninstallBehavior();
        endAirMode(flyingID);
        resetCOMRotation();
    }
    if (useIKFlying && IKManager) IKManager->setIKBodyState(state, flyingModeName);
    if (turboActive) enableOrDisableTurbo(false);
    stopCameraShake();
    movingUp = movingDown = hasTakenOff = false;
    state ? eventOnStateEnabled() : eventOnStateDisabled();
}

/// Upright at once: no routine will do it.
void flySystem::switchedOff() {
    if (!flyModeActive && !resetCOMRoutine.running()) return;
    enableOrDisableFlyingMode(false);
    resetCOMRoutine.stop();
    if (COM) COM->setLocalRotation({});
}

// Keys

void flySystem::inputMoveUp(bool state) {
    if (state && !(flyModeActive && moveUpAndDownEnabled)) return;
    movingUp = state;
    if (state) movingDown = false;
}

void flySystem::inputMoveDown(bool state) {
    if (state && !(flyModeActive && moveUpAndDownEnabled)) return;
    movingDown = state;
    if (state) movingUp = false;
}

void flySystem::inputChangeTurboState(bool state) {
    if (state ? flyModeActive && turboEnabled : turboActive) enableOrDisableTurbo(state);
}

void flySystem::enableOrDisableTurbo(bool state) {
    turboActive = state;
    setTurboEffects(state, shakeCameraStateName);
}

// In flight

void flySystem::updateControllerBehavior() {
    if (!flyModeActive) return;
    const playerController& c = *mainPlayerController;
    const bool isLockedCamera = c.isLockedCameraStateActive();  // then he goes and turns as on the ground, not along the view
    const vector3 direction = isLockedCamera ? moveInput3d(c) * flyVerticalSpeedMultiplier
                                             : mainCameraTransform->forward() * (c.verticalInput * flyVerticalSpeedMultiplier)
                    + mainCameraTransform->right() * (c.horizontalInput * flyHorizontalSpeedMultiplier);
    playerIsMoving = c.isPlayerMoving(0.1f);
    if (!c.firstPersonActive && !c.characterRotatingToSurface) turnAndLean(playerIsMoving && !isLockedCamera ? direction : vector3{});

    currentAimSpeedMultipler = aimsInThirdPerson() ? flySpeedOnAimMultiplier : 1;
    totalForce = direction * (flyForce * currentAimSpeedMultipler);
    if (movingUp) totalForce += playerTransform->up() * flyMoveUpSpeed;
    if (movingDown) totalForce -= playerTransform->up() * flyMoveDownSpeed;
    playerIsMoving = playerIsMoving || movingUp || movingDown;
    if (endsOnLanding && hasLanded()) return enableOrDisableFlyingMode(false);
    if (!playerIsMoving) return mainRigidbody->addForce(mainRigidbody->velocity() * -airFriction, ignoringMass(flyForceMode));

    totalForce = withLengthAtMost(totalForce * (turboActive ? flyTurboSpeed : 1), maxFlyVelocity);
    velocityMagnitude = length(totalForce);
    mainRigidbody->addForce(totalForce, ignoringMass(useForceMode ? flyForceMode : forceMode::force));
}

/// Near the ground, and neither on the way up nor along it.
bool flySystem::hasLanded() {
    const vector3 up = playerTransform->up();
    const auto isGroundWithin = [&](float distanceBelow) {
        rayHit hit;
        return findSolid(playerTransform->position() + up * 0.5f, -up, hit, 0.5f + distanceBelow, mainPlayerController->layer);
    };
    if (!hasTakenOff) hasTakenOff = !isGroundWithin(1);
    return hasTakenOff && dot(totalForce, up) <= -0.5f * length(totalForce) && isGroundWithin(0.15f);
}

void flySystem::turnAndLean(vector3 direction) {
    const float lerpFactor = clamp01(frameTime() * flyRotationSpeedTowardCameraDirection);
    rotation lean;
    if (!(direction == vector3::zero)) {
        const transform& rig = *playerCameraTransform;
        const float pitch = signedAngle(rig.forward(), mainCameraTransform->forward(), rig.right()), maxPitch = turboActive ? 50 : 30;
        if (std::fabs(pitch) > 10 && !mainPlayerController->isPlayerAiming())
            lean = rotation::fromEuler(clamp(pitch, -maxPitch, maxPitch), 0, 0);
        playerTransform->setRotation(lerp(playerTransform->rotation(), rig.rotation(), lerpFactor));
    }
    if (!useIKFlying) COM->setLocalRotation(lerp(COM->localRotation(), lean, lerpFactor));
}

void flySystem::resetCOMRotation() {
    resetCOMRoutine.stop();
    if (COM) resetCOMRoutine = straightenBody();
}

routine flySystem::straightenBody() {
    for (easedMove ease(0.25f);;) {
        const float lerpFactor = ease.nextLerpFactor();
        COM->setLocalRotation(slerp(COM->localRotation(), {}, lerpFactor));
        if (lerpFactor >= 1) break;
        co_await nextFrame();
    }
}
