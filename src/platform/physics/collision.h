#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"
#include <vector>

class collider;
class rigidBody;
class sceneObject;

/// The normal leads from a collision's `other` to its `own`.
struct contactPoint {
    vector3 point, normal;
};

/// Two solid things touch. Both are told, each as seen from itself.
struct collision {
    ref<::collider> own, other;
    ref<sceneObject> otherObject;        ///< The other collider's own.
    ref<rigidBody> otherBody;            ///< Of the other; empty for what stands still.
    std::vector<contactPoint> contacts;  ///< Empty when they have parted.
    vector3 relativeVelocity;            ///< Of the other, seen from this one, before the impact.
    vector3 ownVelocity;                 ///< Of this one's body before the impact; its present one is after it.
};
