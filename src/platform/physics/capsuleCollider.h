#pragma once
#include "platform/physics/collider.h"

/// A cylinder with round ends.
class capsuleCollider : public collider {
public:
    enum class axes { x, y, z };
    setting<vector3> center;
    setting<float> radius = 0.5f;
    setting<float> height = 2;     ///< With both ends; below two radii it is a sphere.
    setting<axes> axis = axes::y;  ///< Along which it is long.

    void setCenter(vector3);
    void setRadius(float);
    void setHeight(float);
    void setAxis(axes);

private:
    void fillShape(colliderShape&) const override;
};
