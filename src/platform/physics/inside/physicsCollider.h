#pragma once
#include "platform/physics/inside/colliderPair.h"
#include "platform/physics/inside/colliderShape.h"

class physicsBody;
enum class neededBy;

/// A collider that is switched on, as the physics has it: its shape with its place in the world.
class physicsCollider : public pooled<physicsCollider> {
public:
    explicit physicsCollider(collider& c) : owner(c), object(c.object()) { poseInBody.setIdentity(); }

    ~physicsCollider() {
        expects(!attachedBody && pairs.empty(), "no body and no pair knows a collider that goes");
        expects(!proxy && !rayLeaf && !isDirty, "a collider that goes stands in no tree and in no list");
    }

    // What each step reads lies together.
    collider& owner;
    sceneObject& object;                  ///< The owner's.
    physicsBody* attachedBody = nullptr;  ///< Of what it is a part; null for a trigger that stands alone.
    btBroadphaseProxy* proxy = nullptr;   ///< Its place in the tree.
    std::vector<colliderPair*> pairs;     ///< In no order.
    int colliderIndex = 0;                ///< Its place among all.
    bool actsAsTrigger = false, wasEverFlushed = false, shapeDirty = true, isInDynamicBody = false, isNavigationGround = false,
         isNavigationObstacle = false, navigationObstacleDirty = true, isDirty = false, isOverlapCheckQueued = false,
         isBeyondWorldLimit = false;

    colliderShape geometry{colliderShape::kinds::box};
    std::unique_ptr<btCollisionShape> bulletShape;    ///< Null: it touches nothing.
    btTransform pose;                                 ///< Of the shape, in the world.
    convex convexShape = convex::ball({0, 0, 0}, 0);  ///< The same for queries, if it is convex.
    btTransform poseInBody;                           ///< `pose` in the frame of its body's object.
    physicsBody* nearestBody = nullptr;               ///< The nearest one at its object or above, as long as …
    unsigned cachedHierarchyVersion = 0;              ///< … nothing in the scene hangs elsewhere.
    btDbvtNode* rayLeaf = nullptr;                    ///< Its place in the tree of what rays see.
    physicsCollider* nextOnObject = nullptr;
    unsigned serial = 0;         ///< Who came earlier has less.
    bounds navigationBounds;     ///< Its box as navigation last heard of it, while `isNavigationGround`.
    unsigned lastMovedStep = 0;  ///< The physics step before which it was moved last.
    neededBy neededFirstBy{};    ///< While listed: see `dirtyColliders`.

    bounds box() const;  ///< Around it, in the world; it must have a shape.

    bool isConvex() const { return geometry.isConvex(); }

    /// How far a ray goes until it meets the outside of it, at most `maxDistance`; less than 0 is a miss.
    float castRay(const btVector3& worldFrom, const btVector3& worldDirection, float maxDistance, btVector3& normal) const;
    /// The same for something swept. `touchesAtStart` is not said of hollow meshes.
    float castShape(const convex& swept, const btVector3& worldDirection, float maxDistance, gap& hit, bool& touchesAtStart) const;
    bool touches(const convex&) const;
    bool touches(const physicsCollider&) const;
    void addTriangles(const btVector3& regionLow, const btVector3& regionHigh,
            std::vector<vector3>& out) const;           ///< At least those within that box.
    btVector3 closestPoint(const btVector3& to) const;  ///< On it or in it.
};
