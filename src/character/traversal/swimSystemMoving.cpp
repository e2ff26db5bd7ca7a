// Each step in the water: where it goes, what pushes it there, and how that looks.
#include "character/locomotion/playerControllerHeld.h"
#include "blocks/forceModes.h"
#include "character/traversal/moveInput3d.h"
#include "character/traversal/swimSystem.h"
#include "input/playerInputManager.h"

/// By his own mind, by clicks or by the scene: no key says where he goes.
static bool isLed(const playerController& c) { return c.isCharacterUsedByAI() || c.isPlayerNavMeshEnabled(); }

void swimSystem::updateSwimActiveState() {
    playerController& c = *mainPlayerController;
    if (c.isCharacterUsedByAI()) isUpPressed = false;
    if (c.isCharacterUsedByAI() && currentlyDiving) enableOrDisableSwimState(phase::rising);    // no AI stays under water
    if (c.isCharacterUsedByAI() && !overridingMovementToSurfaceActive) stopVerticalAndTurbo();  // an AI never releases a key
    const vector2 movement = updateMovementInput();
    updateDepthPhase();
    const bool isPushingForward = isLed(c) || c.isLockedCameraStateActive() ? length(c.moveInput) > 0.5f : c.verticalInput > 0.5f;
    const bool wantsOut = isPushingForward && (isUpPressed || isLed(c));  // he came up with the key still held
    const bool mayClimb = canJumpWhenSwimmingOnSurface && onlyClimbOnCloseSurfaces;
    if (currentlyOnSurface && wantsOut && mayClimb && tryClimbOut()) return;
    playerIsMoving = c.isPlayerMoving(0.1f);
    const bool aims = !c.firstPersonActive && c.isPlayerAiming();
    c.setTurnAndForwardAnimatorValuesPausedState(aims);
    updateCurrentStateIDValue();

    const vector3 up = playerTransform->up();
    vector3 force = updateBuoyancy();
    if (playerIsMoving || movingUp || movingDown) {
        force += swimDirection(movement) * (swimForce * (aims ? swimSpeedOnAimMultiplier : 1));
        if (movingUp) force += up * swimMoveUpSpeed;
        if (movingDown) force -= up * swimMoveDownSpeed;
        force = withLengthAtMost(force * (turboActive ? swimTurboSpeed : 1), maxSwimVelocity);
    }
    mainRigidbody->addForce(force - c.currentVelocity * waterFriction, ignoringMass(useForceMode ? swimForceMode : forceMode::force));
}

vector2 swimSystem::updateMovementInput() {
    const bool hasInput = playerInput && !(playerInput->getRealMovementAxisInputAnyType() == vector2());
    if (overridingMovementToSurfaceActive && cancelReturnToSurfaceIfInputPressed && !isUpPressed && hasInput) {
        logDebug("cancel movement to surface");
        enableOrDisableVerticalMovementUp(false);
        setDivingState(true);
    }
    if (!movingUp && !movingDown) return {mainPlayerController->horizontalInput, mainPlayerController->verticalInput};
    setInputOverride({0, lookingInCameraDirection ? 1.f : -1.f});  // the way it faces
    return {};
}

/// Who cannot move, since he steers something else or reads a menu, has no stick to push.
void swimSystem::setInputOverride(vector2 stick) {
    const bool overrides = !(stick == vector2()) && mainPlayerController->canPlayerMove();
    if (playerInput && (isInputOverridden || overrides)) playerInput->overrideInputValues(stick, overrides);
    isInputOverridden = overrides;
}

/// Not in the first second: who has fallen in passes the surface on his way down.
/// Whoever drifts up until the camera is above the water has surfaced, too.
void swimSystem::updateDepthPhase() {
    const bool isDeep = currentDistanceToSurface > 3, drifts = currentlyDiving && !movingUp && !movingDown;
    if (currentlyOnSurface && isDeep) setDivingState(true);
    if (drifts && !isDeep && !cameraBelowWater && dot(mainRigidbody->velocity(), playerTransform->up()) > 0.1f) setDivingState(false);
    if (!movingUp || currentDistanceToSurface >= minDistanceForSwimSurface
            || (overridingMovementToSurfaceActive && !lastTimeSwimActive.hasElapsed(1)))
        return;
    logDebug("close to surface reached");
    enableOrDisableVerticalMovementUp(false);
    setDivingState(false);
    if (isDownPressed) inputMoveDown(true);
}

/// A diver goes where the camera looks, a swimmer stays level. Under a locked camera both go as on the ground.
vector3 swimSystem::swimDirection(vector2 movement) const {
    const playerController& c = *mainPlayerController;
    if (isLed(c) || !mainCameraTransform) return c.currentMoveInput;
    const transform& view = currentlyDiving ? *mainCameraTransform : *playerCameraTransform;
    const float forwardMultiplier = currentlyDiving ? diveVerticalSpeedMultiplier : swimVerticalSpeedMultiplier,
                sideMultiplier = currentlyDiving ? diveHorizontalSpeedMultiplier : swimHorizontalSpeedMultiplier;
    if (c.isLockedCameraStateActive())
        return movement == vector2() ? vector3()
                                     : withLengthAtMost((currentlyDiving ? moveInput3d(c) : c.currentMoveInput) * forwardMultiplier, 1);
    return withLengthAtMost(view.forward() * (movement.y * forwardMultiplier) + view.right() * (movement.x * sideMultiplier), 1);
}

/// Keeps a swimmer at his depth.
vector3 swimSystem::updateBuoyancy() {
    if (!currentlyOnSurface) return {};
    const vector3 up = playerTransform->up();
    if (brakesAfterEntry && !lastTimeSwimActive.hasElapsed(1)) {
        mainPlayerController->setCurrentVelocityValue(moveToward(mainPlayerController->currentVelocity, {}, 10 * frameTime()));
        return {};
    }
    if (currentDistanceToSurface < autoAdjustDistanceToSwimSurface) return -up * autoAdjustDistanceToSwimSurfaceSpeed;
    const bool isTooDeep = currentDistanceToSurface > autoAdjustDistanceToSwimSurface + 0.2f && lastTimeSwimActive.hasElapsed(3);
    return isTooDeep ? up * autoAdjustDistanceToSwimSurfaceSpeed : vector3();
}

void swimSystem::updateCurrentStateIDValue() {
    int id = 0;
    if (currentlyDiving) id = currentDiveStateID();
    else if (currentlyOnSurface) id = movingUp ? movingUpStateID : swimStateID;
    else if (overridingMovementToSurfaceActive) id = -1;
    swimSystemActive ? mainPlayerController->holdWithValue(playerController::held::idleID, this, id)
                     : mainPlayerController->letGo(playerController::held::idleID, this);
}

int swimSystem::currentDiveStateID() const {
    if (movingUp) return movingUpStateID;
    if (movingDown) return movingDownStateID;
    const playerController& c = *mainPlayerController;
    if (!playerIsMoving || c.firstPersonActive || c.isPlayerAiming() || !mainCameraTransform) return diveStateID;
    const float pitch = signedAngle(playerCameraTransform->forward(), mainCameraTransform->forward(), playerCameraTransform->right());
    return pitch > 45 ? movingDownStateID : pitch < -45 ? movingUpStateID : diveStateID;
}
