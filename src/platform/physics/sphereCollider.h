#pragma once
#include "platform/physics/collider.h"

/// Under an uneven scale it stays round and takes the largest.
class sphereCollider : public collider {
public:
    setting<vector3> center;
    setting<float> radius = 0.5f;

    void setCenter(vector3);
    void setRadius(float);

private:
    void fillShape(colliderShape&) const override;
};
