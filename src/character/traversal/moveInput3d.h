#pragma once
#include "character/locomotion/playerController.h"

/// The input for flying and diving under a locked camera: as on the ground, and in 2.5D up on the screen is up.
inline vector3 moveInput3d(const playerController& character) {
    const vector3 upInput = character.object().transform.up() * (character.isPlayerMovingOn2_5dWorld() ? character.verticalInput : 0);
    return withLengthAtMost(character.currentMoveInput + upInput, 1);
}
