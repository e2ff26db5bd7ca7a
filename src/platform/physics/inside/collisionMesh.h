#pragma once
#include "platform/physics/inside/bullet.h"
#include "platform/scene/ref.h"
#include <BulletCollision/CollisionShapes/btTriangleInfoMap.h>
#include <vector>

class mesh;

/// The triangles of a mesh as collisions need them: made once, shared by all colliders of any size.
class collisionMesh {
public:
    collisionMesh(std::vector<vector3> vertices, std::vector<int> triangles);  ///< Three numbers a triangle, its front clockwise.
    static shared<const collisionMesh> of(const mesh&);

    const std::vector<vector3> vertices;
    const std::vector<int> triangles;
    btBvhTriangleMeshShape* bulletShape() const;  ///< Null when there is no triangle.
    const std::vector<btVector3>& hull() const;   ///< The corners of the tightest convex shape around it, some dozens at most.

private:
    mutable btTriangleIndexVertexArray meshInterface_;
    mutable btTriangleInfoMap edgeInfo_;
    mutable std::unique_ptr<btBvhTriangleMeshShape> bulletShape_;
    mutable std::vector<btVector3> hull_;
};
