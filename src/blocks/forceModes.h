#pragma once
#include "platform/physics/rigidBody.h"

/// Whether it acts through a whole physics step, rather than at once.
inline bool isContinuous(forceMode mode) { return mode == forceMode::force || mode == forceMode::acceleration; }

/// The same mode, but with every body pushed like one of a kilogram: for whoever moves by his own strength, and for settings
/// that count by the kilogram.
inline forceMode ignoringMass(forceMode mode) {
    return mode == forceMode::force ? forceMode::acceleration : mode == forceMode::impulse ? forceMode::velocityChange : mode;
}

/// Turns a push that lasts a step into one given at once, as strong as in a step of ordinary length: in slow motion, whose
/// steps are shorter, a jump is as high as ever.
inline vector3 convertToInstant(vector3 push, forceMode& mode) {
    if (!isContinuous(mode)) return push;
    mode = mode == forceMode::force ? forceMode::impulse : forceMode::velocityChange;
    return push * 0.02f;
}

inline void addForceAtOnce(rigidBody& body, vector3 push, forceMode mode = forceMode::force) {
    const vector3 impulse = convertToInstant(push, mode);
    body.addForce(impulse, mode);
}
