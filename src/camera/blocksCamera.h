#pragma once
#include "platform/physics/collider.h"
#include "platform/physics/rayHit.h"
#include "platform/physics/rigidBody.h"

/// Whether a camera stays in front of it. Small loose things don't count, such as limbs and dropped weapons: the camera would
/// jump to the ground. Nor does a car that rolls over the player who lies there: the camera would end up inside him.
inline bool blocksCamera(const rayHit& hit, bool isPlayerDowned = false) {
    if (!hit.body || hit.body->isKinematic) return true;
    return length(hit.collider->box().halfSize) > 0.7f && !(isPlayerDowned && length(hit.body->velocity()) > 1);
}
