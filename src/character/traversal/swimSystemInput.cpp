// The keys: up, down, faster; and from the surface out, by a jump or over an edge.
#include "character/locomotion/playerController.h"
#include "character/traversal/swimSystem.h"
#include "platform/physics/queries.h"

bool swimSystem::acceptsInput() const { return swimSystemActive && !walkingOnWater && !overridingMovementToSurfaceActive; }

void swimSystem::inputMoveDown(bool state) {
    isDownPressed = state;  // also while he comes up by himself
    if (!moveUpAndDownEnabled || !acceptsInput()) return;
    enableOrDisableVerticalMovementDown(state);
    if (state) setDivingState(true);
}

void swimSystem::inputChangeTurboState(bool state) {
    if (turboEnabled && acceptsInput()) enableOrDisableTurbo(state);
}

void swimSystem::inputMoveUp(bool state) {
    isUpPressed = state;  // also through the leap that it may be
    if (!moveUpAndDownEnabled || !acceptsInput()) return;
    const bool wantsToLeave = state && currentlyOnSurface && canJumpWhenSwimmingOnSurface;
    if (!wantsToLeave || (onlyClimbOnCloseSurfaces && (tryClimbOut() || !allowJumpOnSwimIfNoCloseSurfaceToClimbFound)))
        return enableOrDisableVerticalMovementUp(state);
    mainPlayerController->useJumpPlatform(playerTransform->up() * jumpForceOnSurface, forceMode::impulse);
}

void swimSystem::enableOrDisableTurbo(bool state) {
    turboActive = state;
    mainPlayerController->setCurrentAirSpeedValue(state ? 2 : 1);
}

void swimSystem::enableOrDisableVerticalMovementUp(bool state) { changeVerticalMovement(movingUp, state); }

void swimSystem::enableOrDisableVerticalMovementDown(bool state) { changeVerticalMovement(movingDown, state); }

void swimSystem::changeVerticalMovement(bool& movingFlag, bool state) {
    if (movingFlag == state) return;
    movingUp = movingDown = false;
    movingFlag = state;
    if (state)
        lookingInCameraDirection =
                !playerCameraTransform || angleBetween(playerTransform->forward(), playerCameraTransform->forward()) < 90;
    else setInputOverride({});
    updateCurrentStateIDValue();
}

void swimSystem::stopVerticalAndTurbo() {
    enableOrDisableVerticalMovementUp(false);
    enableOrDisableVerticalMovementDown(false);
    if (turboActive) enableOrDisableTurbo(false);
}

/// Up the wall ahead to its edge, where the action begins that climbs.
bool swimSystem::tryClimbOut() {
    const vector3 up = playerTransform->up(), ahead = playerTransform->forward(),
                  start = playerTransform->position() + up * (1.5f * sizeInWater());
    rayHit wall;
    if (!findSolid(start, ahead, wall, 0.5f * sizeInWater(), layerForGroundDetection)) {
        logDebug("surface to climb not detected");
        return false;
    }
    const float angle = std::fabs(signedAngle(up, wall.normal, playerTransform->right())), wallTilt = std::fabs(angle - 90);
    logDebug("angle with surface " + toText(angle) + " " + toText(wallTilt));
    if (wallTilt > maxAngleDifferenceOnSurfaceToClimb) return false;

    constexpr float step = 0.04f;
    int triesLeft = 100;
    rayHit next;
    // What stands further back, on the bank, is no part of it.
    for (vector3 from = start; triesLeft > 0 && findSolid(from, ahead, next, wall.distance + 0.4f, layerForGroundDetection);
            from += up * step, --triesLeft)
        wall = next;
    const vector3 top = wall.point + up * step;
    if (triesLeft == 0 || distance(top, start) > maxClimbSurfaceHeight) {
        logDebug("surface to climb detected too far away");
        return false;
    }
    logDebug("surface to climb detected");
    if (const auto& action = climbSurfaceActionSystemTransform) {
        action->setPose(top, rotation::looking(projectOnPlane(-wall.normal, up), up));
        action->object().setActive(true);
    }
    eventToActivateClimbSurfaceActionSystem(&mainPlayerController->object());
    return true;
}
