#pragma once
#include "platform/math/worldLimit.h"
#include "platform/physics/collider.h"
#include "platform/physics/inside/collisionMesh.h"
#include "platform/physics/inside/convex.h"

/// The shape that a collider's settings describe, in the frame of its object and with the object's scale.
class colliderShape {
public:
    enum class kinds { box, sphere, capsule, mesh, terrain };
    kinds kind = kinds::box;
    vector3 center;
    rotation orientation;                         ///< A capsule is long along the y axis of its own frame.
    vector3 halfSize;                             ///< Of a box; of a terrain half its extent.
    float radius = 0, halfLength = 0;             ///< Of a capsule: from its middle to the middle of an end.
    shared<const ::collisionMesh> collisionMesh;  ///< Of a mesh; null when there is none.
    bool isConvexMesh = false;                    ///< Of a mesh.
    const std::vector<float>* heights = nullptr;
    int columns = 0;

    colliderShape(const collider&, vector3 scale);

    explicit colliderShape(kinds k) : kind(k) {}

    vector3 scale = vector3::one;
    btVector3 nonZeroScale() const;  ///< The same, never 0: flat things are very thin.
    bool hasFiniteSize() const;      ///< Its size is a number, and not boundless.
    /// Null when there is nothing to touch. Its origin is the `center`.
    std::unique_ptr<btCollisionShape> build() const;

    bool isConvex() const { return kind != kinds::terrain && (kind != kinds::mesh || isConvexMesh); }

    ::convex convexAt(const btTransform&) const;  ///< What queries meet there, if it is convex.
    bounds localBounds() const;                   ///< Around it, in its own frame.
    float volume() const;                         ///< Roughly: it only shares out a body's weight among its parts.
};
