/*
 * Appends a collider's surface to a list as world-space triangles, three points to each. Boxes and
 * round shapes are built from their measures, a convex mesh from its source triangles, and other
 * shapes by asking Bullet for what lies in a region. addTriangles chooses the way; what the list
 * held before stays in it.
 */
#include "platform/physics/inside/physicsCollider.h"

// A collider as triangles, for whoever needs its surface. Round ones get a few flat sides.

static void addBox(const btTransform& pose, const btVector3& half, std::vector<vector3>& out) {
    // Corners run around a face so that its normal points outward: for the first, (corner 2 -
    // corner 0) x (corner 3 - corner 0) leads to -z, the side it lies on.
    static constexpr int faces[6][4] = {
            {0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}};  // corner i: bit 0 x, bit 1 y, bit 2 z
    vector3 corners[8];
    for (int i = 0; i < 8; ++i)
        corners[i] = fromBullet(pose * btVector3(i & 1 ? half.x() : -half.x(), i & 2 ? half.y() : -half.y(), i & 4 ? half.z() : -half.z()));
    for (const auto& face : faces)
        for (const int i : {0, 1, 2, 0, 2, 3}) out.push_back(corners[face[i]]);
}

/// A ball, drawn out along y.
static void addCapsule(const btTransform& pose, float radius, float halfLength, std::vector<vector3>& out) {
    constexpr int sideCount = 10, ringCount = 6;
    const auto pointAt = [&](int ring, int side) {
        const float latitude = pi * (static_cast<float>(ring) / ringCount - 0.5f),
                    longitude = 2 * pi * static_cast<float>(side) / sideCount;
        // Rings 0 to 2 go down and 3 to 6 go up by halfLength, so the band between rings 2 and 3
        // becomes the straight wall.
        const float y = std::sin(latitude) * radius + (2 * ring < ringCount ? -halfLength : halfLength);
        return fromBullet(pose
                * btVector3(std::cos(latitude) * std::cos(longitude) * radius, y, std::cos(latitude) * std::sin(longitude) * radius));
    };
    for (int r = 0; r < ringCount; ++r)
        for (int s = 0; s < sideCount; ++s) {
            const vector3 a = pointAt(r, s), b = pointAt(r, s + 1), c = pointAt(r + 1, s), d = pointAt(r + 1, s + 1);
            for (const vector3 v : {a, c, b, b, c, d}) out.push_back(v);
        }
}

// The region narrows down just the last case; the other shapes give their whole surface wherever
// it lies.
void physicsCollider::addTriangles(const btVector3& regionLow, const btVector3& regionHigh, std::vector<vector3>& out) const {
    switch (geometry.kind) {
    case colliderShape::kinds::box: return addBox(pose, toBullet(geometry.halfSize), out);
    case colliderShape::kinds::sphere:
    case colliderShape::kinds::capsule: return addCapsule(pose, geometry.radius, geometry.halfLength, out);
    default: break;
    }
    if (isConvex()) {
        for (const int i : geometry.collisionMesh->triangles)
            out.push_back(fromBullet(pose * toBullet(scaled(geometry.collisionMesh->vertices[i], geometry.scale))));
        return;
    }

    struct : btTriangleCallback {
        const btTransform* pose;
        std::vector<vector3>* out;

        void processTriangle(btVector3* corners, int, int) override {
            for (int i = 0; i < 3; ++i) out->push_back(fromBullet(*pose * corners[i]));
        }
    } collector;

    collector.pose = &pose;
    collector.out = &out;
    btVector3 localLow, localHigh;
    // The region turned into local space is boxed in again and may grow, so triangles a little
    // outside it can come too.
    btTransformAabb(regionLow, regionHigh, 0, pose.inverse(), localLow, localHigh);
    static_cast<const btConcaveShape&>(*bulletShape).processAllTriangles(&collector, localLow, localHigh);
}
