#pragma once
#include "platform/physics/collider.h"
#include "platform/physics/rayHit.h"
#include "platform/physics/rigidBody.h"

/// Whether a camera stays before it. Limbs of the fallen, dropped blades and rifles let it through, however they lie: to
/// stay before them it would jump to the ground. So does a car on its way over him who lies there: before it, it would be in him.
inline bool blocksCamera(const rayHit& hit, bool isPlayerDowned = false) {
    if (!hit.body || hit.body->isKinematic) return true;
    return length(hit.collider->box().halfSize) > 0.7f && !(isPlayerDowned && length(hit.body->velocity()) > 1);
}
