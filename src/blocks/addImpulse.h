#pragma once
#include "platform/physics/rigidBody.h"

/// Whether it counts for each physics step, by its length.
inline bool isContinuous(forceMode mode) { return mode == forceMode::force || mode == forceMode::acceleration; }
/// The mode in which a push does to every body what it does to one of a kilogram: for whoever moves by his own strength, and
/// for settings that count by the kilogram.
inline forceMode ignoringMass(forceMode mode) {
    return mode == forceMode::force ? forceMode::acceleration : mode == forceMode::impulse ? forceMode::velocityChange : mode;
}
/// A push that is given once. One that lasts a step counts as in a step of ordinary length: in slow motion, whose steps are
/// shorter, a jump is as high as ever.
inline vector3 convertToImpulse(vector3 push, forceMode& mode) {
    if (!isContinuous(mode)) return push;
    mode = mode == forceMode::force ? forceMode::impulse : forceMode::velocityChange;
    return push * 0.02f;
}
inline void addImpulse(rigidBody& body, vector3 push, forceMode mode = forceMode::force) {
    const vector3 impulse = convertToImpulse(push, mode);
    body.addForce(impulse, mode);
}
