#pragma once
#include "platform/scene/component.h"

/// Lets a collider pass through its own ones.
class ignoreCollisionSystem : public component {
public:
    ref<collider> mainCollider;
    bool useColliderList = false;
    std::vector<ref<collider>> colliderList;

    void activateIgnoreCollision(ref<collider> objectToIgnore);
};
