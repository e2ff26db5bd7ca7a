#pragma once
#include "platform/math/math.h"

/// How a mover of an NPC, or a click on the ground, wants its character to move in the next step.
struct AINavMeshMoveInfo {
    vector3 moveInput;                        ///< In the world, at most 1 long.
    bool crouchInput = false, jumpInput = false, lookAtTarget = false;
    bool strafeModeActive = false, AIEnableInputMovementOnStrafe = false;
};
