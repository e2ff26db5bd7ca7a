#pragma once
#include "platform/physics/rigidBody.h"

/// A push that is given once. One that lasts a step counts as in a step of ordinary length: in slow motion, whose steps are
/// shorter, a jump is as high as ever.
inline vector3 asKnock(vector3 push, forceMode& mode) {
    if (mode != forceMode::force && mode != forceMode::acceleration) return push;
    mode = mode == forceMode::force ? forceMode::impulse : forceMode::velocityChange;
    return push * 0.02f;
}
inline void pushOnce(rigidBody& body, vector3 push, forceMode mode = forceMode::force) {
    const vector3 knock = asKnock(push, mode);
    body.addForce(knock, mode);
}
