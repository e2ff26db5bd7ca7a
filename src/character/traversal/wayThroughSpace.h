#pragma once
#include "character/locomotion/playerController.h"

/// Where the keys lead who flies or dives before a camera of the level: as on the ground, and seen from the side up on the picture is up.
inline vector3 wayThroughSpace(const playerController& who) {
    const vector3 up = who.object().transform.up() * (who.isPlayerMovingOn2_5dWorld() ? who.verticalInput : 0);
    return withLengthAtMost(who.currentMoveInput + up, 1);
}
