#pragma once
#include "platform/physics/collider.h"

/// What a collider is like, in the frame of its object.
class colliderShape {
public:
    enum class kinds { box, sphere, capsule, mesh, terrain };
    kinds kind = kinds::box;
    vector3 center;
    vector3 halfSize;                         ///< Of a box.
    float radius = 0, halfLength = 0;         ///< Of a capsule: from its middle to the middle of an end.
    int axis = 1;

    void read(const collider& c) { c.describe(*this); }
};
