#pragma once
#include "platform/scene/component.h"

/// What hits it once and lies on one of its layers passes through it from then on.
class ignoreCollisionHelper : public component {
public:
    bool collisionCheckEnabled = true;
    ref<collider> mainCollider;  ///< Its own object's when empty.
    layerMask layerToIgnore;

protected:
    void collisionEntered(const collision&) override;
};
