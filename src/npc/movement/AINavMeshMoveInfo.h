#pragma once
#include "platform/math/math.h"

/// The movement input for a character's controller, from an NPC or a click.
struct AINavMeshMoveInfo {
    vector3 moveInput;  ///< In the world, at most 1 long.
    bool crouchInput = false, jumpInput = false, lookAtTarget = false;
    bool strafeModeActive = false, AIEnableInputMovementOnStrafe = false;
};
