#pragma once
#include "platform/physics/collider.h"
#include "platform/physics/rayHit.h"
#include "platform/physics/rigidBody.h"

/// Whether a camera stays before it. Limbs of the fallen, dropped blades and rifles let it through, however they lie: a foe who
/// fell beside one threw the camera to the ground, and whoever was run over threw it onto the driver's neck.
/// So does the car that runs over him who lies there: until it had passed, the camera was inside of him.
inline bool keepsOff(const rayHit& hit, bool lies = false) {
    if (!hit.body || hit.body->isKinematic) return true;
    return length(hit.collider->box().halfSize) > 0.7f && !(lies && length(hit.body->velocity()) > 1);
}
