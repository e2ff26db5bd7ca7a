#pragma once
#include "platform/scene/component.h"

/// Lets others' colliders through its own.
class ignoreCollisionSystem : public component {
public:
    ref<collider> mainCollider;
    bool useColliderList = false;
    std::vector<ref<collider>> colliderList;

    void activateIgnoreCollision(ref<collider> objectToIgnore);
};
