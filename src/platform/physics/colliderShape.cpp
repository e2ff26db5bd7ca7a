/*
 * Turns a collider and its scale into plain measures, and these into a Bullet shape, a convex at a
 * given pose, bounds and a volume. The constructor lets the collider fill in its measures and
 * scales them once, so the other methods use them as they are. Mesh points stay unscaled and get
 * the scale at each use.
 */
#include "platform/physics/inside/colliderShape.h"
#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/CollisionShapes/btHeightfieldTerrainShape.h>

static constexpr float minExtent = 1e-4f;  // a scale of 0 is legal

// Bullet keeps only a pointer to the edge map, so the map lives as long as the shape.
struct heightField : btHeightfieldTerrainShape {
    using btHeightfieldTerrainShape::btHeightfieldTerrainShape;
    btTriangleInfoMap edges;
};

colliderShape::colliderShape(const collider& c, vector3 s) : scale(s) {
    c.fillShape(*this);
    const vector3 positiveScale{std::fabs(s.x), std::fabs(s.y), std::fabs(s.z)};
    // A negative scale mirrors the center, but sizes must stay positive.
    center = scaled(center, s);
    halfSize = scaled(halfSize, positiveScale);
    if (kind == kinds::sphere) radius *= std::max({positiveScale.x, positiveScale.y, positiveScale.z});
    if (kind == kinds::capsule) {
        const vector3 axis = orientation * vector3::up;
        const float lengthScale = std::fabs(axis.x) > 0.5f ? positiveScale.x : std::fabs(axis.z) > 0.5f ? positiveScale.z : positiveScale.y;
        const float radiusScale = std::fabs(axis.x) > 0.5f ? std::max(positiveScale.y, positiveScale.z)
                : std::fabs(axis.z) > 0.5f                 ? std::max(positiveScale.x, positiveScale.y)
                                                           : std::max(positiveScale.x, positiveScale.z);
        // The whole half length is scaled, then the round end is taken off. Upright, with radius
        // and halfLength 0.5, a scale of (2, 3, 1) gives half 3, radius 1 and halfLength 2; (2,
        // 0.5, 1) gives half 0.5, so halfLength becomes 0 and a sphere of radius 1 remains.
        const float half = (halfLength + radius) * lengthScale;
        radius *= radiusScale;
        halfLength = std::max(0.f, half - radius);
    }
    radius = std::max(radius, minExtent);
    for (float* half : {&halfSize.x, &halfSize.y, &halfSize.z}) *half = std::max(*half, minExtent);
}

bool colliderShape::hasFiniteSize() const {
    const bounds b = localBounds();
    return length(center) + length(b.center) + length(b.halfSize) < worldLimit;
}

// Bullet divides by the scale of a scaled triangle mesh, so no part of it may be 0.
btVector3 colliderShape::nonZeroScale() const {
    btVector3 s = toBullet(scale);
    for (int i = 0; i < 3; ++i)
        if (std::fabs(s[i]) < minExtent) s[i] = minExtent;
    return s;
}

// Null when the size is too large, a mesh has no triangles or a terrain has fewer than two rows or
// columns. The caller has to apply center and orientation.
std::unique_ptr<btCollisionShape> colliderShape::build() const {
    std::unique_ptr<btCollisionShape> s;
    if (!hasFiniteSize()) return s;
    switch (kind) {
    case kinds::box: {
        const btVector3 half = toBullet(halfSize);
        s = std::make_unique<btBoxShape>(half);
        // Bullet takes the margin off the inside of a box, so it must stay below the thinnest
        // half: with 0.02 it is at most 0.01.
        s->setMargin(std::min(shapeMargin, half[half.minAxis()] * 0.5f));
        break;
    }
    case kinds::sphere: s = std::make_unique<btSphereShape>(radius); break;
    case kinds::capsule: s = std::make_unique<btCapsuleShape>(radius, 2 * halfLength); break;
    case kinds::mesh:
        if (!collisionMesh || collisionMesh->triangles.empty()) return nullptr;
        if (isConvexMesh) {
            const auto& points = collisionMesh->hull();
            auto hull = std::make_unique<btConvexHullShape>(&points[0].x(), static_cast<int>(points.size()));
            hull->setLocalScaling(nonZeroScale());
            hull->setMargin(shapeMargin);
            s = std::move(hull);
        } else {
            // This only points to the inner shape, which must outlive it.
            s = std::make_unique<btScaledBvhTriangleMeshShape>(collisionMesh->bulletShape(), nonZeroScale());
            s->setMargin(shapeMargin);
        }
        break;
    case kinds::terrain: {
        const int rows = columns > 1 ? static_cast<int>(heights->size()) / columns : 0;
        if (rows < 2) return nullptr;
        auto ground = std::make_unique<heightField>(columns, rows, heights->data(), 0.f, 1.f, 1, false);
        // Samples lie 1 apart before scaling: 5 columns over a halfSize.x of 10 have 4 gaps of 20
        // / 4 = 5. It must come before the edge info, which is made from the scaled triangles.
        ground->setLocalScaling({2 * halfSize.x / static_cast<float>(columns - 1), 2 * halfSize.y,
                2 * halfSize.z / static_cast<float>(rows - 1)});
        ground->setMargin(shapeMargin);
        ground->buildAccelerator();
        btGenerateInternalEdgeInfo(ground.get(), &ground->edges);
        s = std::move(ground);
        break;
    }
    }
    return s;
}

::convex colliderShape::convexAt(const btTransform& pose) const {
    const btVector3 halfAxis = pose.getBasis().getColumn(1) * halfLength, &middle = pose.getOrigin();
    switch (kind) {
    case kinds::sphere: return ::convex::ball(middle, radius);
    case kinds::capsule: return ::convex::capsule(middle - halfAxis, middle + halfAxis, radius);
    // The hull stands in even for a mesh that is not convex; collisionMesh must be set.
    case kinds::mesh:
        return ::convex::hull(pose, collisionMesh->hull().data(), static_cast<int>(collisionMesh->hull().size()), nonZeroScale());
    default: return ::convex::box(pose, toBullet(halfSize));
    }
}

bounds colliderShape::localBounds() const {
    switch (kind) {
    case kinds::sphere: return {{}, {radius, radius, radius}};
    case kinds::capsule: return {{}, {radius, radius + halfLength, radius}};
    case kinds::mesh: {
        if (!collisionMesh || collisionMesh->vertices.empty()) return {};
        // Starts at a vertex, as the origin may lie outside the mesh.
        bounds b{scaled(collisionMesh->vertices[0], scale), {}};
        for (vector3 c : collisionMesh->vertices) b.include(scaled(c, scale));
        return b;
    }
    default: return {{}, halfSize};
    }
}

float colliderShape::volume() const {
    if (kind == kinds::sphere) return 4.f / 3 * pi * radius * radius * radius;
    if (kind == kinds::capsule) return pi * radius * radius * (4.f / 3 * radius + 2 * halfLength);
    // A mesh or terrain counts as its box; the lower limit keeps a flat mesh above zero.
    const vector3 h = localBounds().halfSize;
    return std::max(8 * h.x * h.y * h.z, 1e-9f);
}
