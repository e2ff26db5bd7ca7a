#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"

class collider;
class rigidBody;
class sceneObject;

/// What a ray or a swept shape met.
struct rayHit {
    vector3 point, normal;
    float distance = 0;  ///< How far the ray, or the middle of the shape, went.
    ref<::collider> collider;
    ref<sceneObject> object;  ///< The collider's own, which may lie below its body's.
    ref<rigidBody> body;      ///< To which the collider belongs; empty for what stands still.
};
