#pragma once
#include "character/locomotion/playerController.h"

/// Where the keys lead who flies or dives before a camera of the level: as on the ground, and seen from the side up on the picture is up.
inline vector3 moveInput3d(const playerController& character) {
    const vector3 up = character.object().transform.up() * (character.isPlayerMovingOn2_5dWorld() ? character.verticalInput : 0);
    return withLengthAtMost(character.currentMoveInput + up, 1);
}
