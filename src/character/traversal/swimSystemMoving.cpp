// Each step in the water: where it goes, what pushes it there, and how that looks.
#include "character/locomotion/playerControllerHeld.h"
#include "blocks/pushOnce.h"
#include "character/traversal/swimSystem.h"
#include "character/traversal/wayThroughSpace.h"
#include "input/playerInputManager.h"

void swimSystem::updateSwimActiveState() {
    playerController& c = *mainPlayerController;
    if (c.isCharacterUsedByAI()) upIsHeld = false;
    if (c.isCharacterUsedByAI() && currentlyDiving) enableOrDisableSwimState(phase::rising);       // he got up on the bottom
    if (c.isCharacterUsedByAI() && !overridingMovementToSurfaceActive) letGoOfKeys();    // their release never comes
    const vector2 movement = readMovement();
    watchSurface();
    const bool goesOn = c.isCharacterUsedByAI() || c.isLockedCameraStateActive() ? length(c.moveInput) > 0.5f : c.verticalInput > 0.5f;
    const bool wantsOut = goesOn && (upIsHeld || c.isCharacterUsedByAI());     // he came up with the key still held
    const bool mayClimb = canJumpWhenSwimmingOnSurface && onlyClimbOnCloseSurfaces;
    if (currentlyOnSurface && wantsOut && mayClimb && climbOut()) return;
    playerIsMoving = c.isPlayerMoving(0.1f);
    const bool aims = !c.firstPersonActive && c.isPlayerAiming();
    c.setTurnAndForwardAnimatorValuesPausedState(aims);
    updateCurrentStateIDValue();

    const vector3 up = playerTransform->up();
    vector3 force = surfaceForce();
    if (playerIsMoving || movingUp || movingDown) {
        force += directionOf(movement) * (swimForce * (aims ? swimSpeedOnAimMultiplier : 1));
        if (movingUp) force += up * swimMoveUpSpeed;
        if (movingDown) force -= up * swimMoveDownSpeed;
        force = withLengthAtMost(force * (turboActive ? swimTurboSpeed : 1), maxSwimVelocity);
    }
    mainRigidbody->addForce(force - c.currentVelocity * waterFriction, forEveryMass(useForceMode ? swimForceMode : forceMode::force));
}

vector2 swimSystem::readMovement() {
    const bool steers = playerInput && !(playerInput->getRealMovementAxisInputAnyType() == vector2());
    if (overridingMovementToSurfaceActive && cancelReturnToSurfaceIfInputPressed && !upIsHeld && steers) {
        trace("cancel movement to surface");
        enableOrDisableVerticalMovementUp(false);
        setDivingState(true);
    }
    if (!movingUp && !movingDown) return {mainPlayerController->horizontalInput, mainPlayerController->verticalInput};
    steer({0, lookingInCameraDirection ? 1.f : -1.f});                                   // the way it faces
    return {};
}
/// Who cannot move, since he steers something else or reads a menu, has no stick to push.
void swimSystem::steer(vector2 stick) {
    const bool steers = !(stick == vector2()) && mainPlayerController->canPlayerMove();
    if (playerInput && (steering || steers)) playerInput->overrideInputValues(stick, steers);
    steering = steers;
}

/// Not in the first second: who has fallen in passes the surface on his way down. Who rises until his picture is dry believes that he breathes, and lets go of the key.
void swimSystem::watchSurface() {
    const bool isDeep = currentDistanceToSurface > 3, drifts = currentlyDiving && !movingUp && !movingDown;
    if (currentlyOnSurface && isDeep) setDivingState(true);
    if (drifts && !isDeep && !cameraBelowWater && dot(mainRigidbody->velocity(), playerTransform->up()) > 0.1f) setDivingState(false);
    if (!movingUp || currentDistanceToSurface >= minDistanceForSwimSurface || (overridingMovementToSurfaceActive && !lastTimeSwimActive.isOver(1))) return;
    trace("close to surface reached");
    enableOrDisableVerticalMovementUp(false);
    setDivingState(false);
    if (downIsHeld) inputMoveDown(true);
}

/// A diver goes where the camera looks, a swimmer stays level. Seen by a camera of the level both go as on the ground, and ahead is wherever that leads.
vector3 swimSystem::directionOf(vector2 movement) const {
    const playerController& c = *mainPlayerController;
    if (c.isCharacterUsedByAI() || !mainCameraTransform) return c.currentMoveInput;
    const transform& view = currentlyDiving ? *mainCameraTransform : *playerCameraTransform;
    const float ahead = currentlyDiving ? diveVerticalSpeedMultiplier : swimVerticalSpeedMultiplier, aside = currentlyDiving ? diveHorizontalSpeedMultiplier : swimHorizontalSpeedMultiplier;
    if (c.isLockedCameraStateActive()) return movement == vector2() ? vector3() : withLengthAtMost((currentlyDiving ? wayThroughSpace(c) : c.currentMoveInput) * ahead, 1);
    return withLengthAtMost(view.forward() * (movement.y * ahead) + view.right() * (movement.x * aside), 1);
}

/// Holds it as deep as it floats.
vector3 swimSystem::surfaceForce() {
    if (!currentlyOnSurface) return {};
    const vector3 up = playerTransform->up();
    if (brakesOnSurface && !lastTimeSwimActive.isOver(1)) {
        mainPlayerController->setCurrentVelocityValue(moveToward(mainPlayerController->currentVelocity, {}, 10 * frameTime()));
        return {};
    }
    if (currentDistanceToSurface < autoAdjustDistanceToSwimSurface) return -up * autoAdjustDistanceToSwimSurfaceSpeed;
    const bool sunk = currentDistanceToSurface > autoAdjustDistanceToSwimSurface + 0.2f && lastTimeSwimActive.isOver(3);
    return sunk ? up * autoAdjustDistanceToSwimSurfaceSpeed : vector3();
}

void swimSystem::updateCurrentStateIDValue() {
    int id = 0;
    if (currentlyDiving) id = poseOfDive();
    else if (currentlyOnSurface) id = movingUp ? movingUpStateID : swimStateID;
    else if (overridingMovementToSurfaceActive) id = -1;
    swimSystemActive ? mainPlayerController->holdAt(playerController::held::idleID, this, id) : mainPlayerController->letGo(playerController::held::idleID, this);
}
int swimSystem::poseOfDive() const {
    if (movingUp) return movingUpStateID;
    if (movingDown) return movingDownStateID;
    const playerController& c = *mainPlayerController;
    if (!playerIsMoving || c.firstPersonActive || c.isPlayerAiming() || !mainCameraTransform) return diveStateID;
    const float down = signedAngle(playerCameraTransform->forward(), mainCameraTransform->forward(), playerCameraTransform->right());
    return down > 45 ? movingDownStateID : down < -45 ? movingUpStateID : diveStateID;
}
