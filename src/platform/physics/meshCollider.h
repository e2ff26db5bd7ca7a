#pragma once
#include "platform/physics/collider.h"

class mesh;

/// As the mesh is shaped. Only the front of a triangle is hit by rays.
class meshCollider : public collider {
public:
    setting<ref<::mesh>> mesh;     ///< None given: the one that its object shows.
    setting<bool> convex = false;  ///< Fills all hollows. What moves freely always does.

    void setMesh(ref<::mesh>);
    void setConvex(bool);

private:
    void fillShape(colliderShape&) const override;
};
