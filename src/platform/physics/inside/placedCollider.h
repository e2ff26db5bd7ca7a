#pragma once
#include "platform/physics/inside/colliderShape.h"

class solid;

/// A collider that is switched on, as the physics has it: its shape with its place in the world.
class placedCollider {
public:
    explicit placedCollider(collider& c) : owner(c) { inBody.setIdentity(); }

    collider& owner;
    colliderShape form{colliderShape::kinds::box};
    std::unique_ptr<btCollisionShape> shape;  ///< Null when it is of a mesh that has none.
    btTransform pose;                         ///< Of the shape, in the world.
    btTransform inBody;                       ///< The same in the frame of its body's object.
    solid* part = nullptr;                    ///< Of what it is a part; null for a trigger that stands alone.
    btBroadphaseProxy* leaf = nullptr;        ///< Its place in the tree.
    placedCollider* nextOnObject = nullptr;
    int number = 0;                           ///< Its place among all.
    unsigned order = 0;                       ///< Who came earlier has less.
    unsigned movedIn = 0;                     ///< The physics step before which it was moved last.
    bool isTrigger = false, settled = false, shapeStale = true, inDynamic = false, listed = false;

    bool isConvex() const { return shape->isConvex(); }
    const btConvexShape& convex() const { return static_cast<const btConvexShape&>(*shape); }
    /// How far a ray goes until it meets the outside of it, at most `longest`; less than 0 is a miss.
    float meets(const btVector3& from, const btVector3& way, float longest, btVector3& normal) const;
    /// The same for a convex shape that is moved without turning. `touching`: it did so from the start.
    float meets(const btConvexShape& thrown, const btTransform& from, const btVector3& way, float longest, btVector3& normal, btVector3& point, bool& touching) const;
    bool holds(const btVector3& point) const;
    bool touches(const btConvexShape&, const btTransform&) const;
    bool touches(const placedCollider&) const;
    btVector3 closestPoint(const btVector3& to) const;        ///< On it or in it.
};
