#include "platform/physics/inside/physicsCollider.h"
#include <BulletCollision/CollisionShapes/btHeightfieldTerrainShape.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

// Rays. All is in the shape's own frame, the normal too. Who starts within meets nothing.

static constexpr float miss = -1;

/// The slab test: within the box from the last plane entered to the first one left.
static float intersectBox(const btVector3& from, const btVector3& direction, const btVector3& half, btVector3& normal) {
    float in = -SIMD_INFINITY, out = SIMD_INFINITY;
    int entryAxis = 0;
    for (int i = 0; i < 3; ++i) {
        if (direction[i] == 0) {
            if (std::fabs(from[i]) > half[i]) return miss;
            continue;
        }
        const float a = (-half[i] - from[i]) / direction[i], b = (half[i] - from[i]) / direction[i], enter = std::min(a, b);
        if (enter > in) in = enter, entryAxis = i;
        out = std::min(out, std::max(a, b));
    }
    if (in < 0 || in > out) return miss;
    normal.setZero();
    normal[entryAxis] = direction[entryAxis] > 0 ? -1.f : 1.f;
    return in;
}

static float intersectSphere(const btVector3& from, const btVector3& direction, float radius, btVector3& normal) {
    const float chordMiddle = -from.dot(direction);
    if (chordMiddle < 0 || from.length2() < radius * radius) return miss;
    // from the nearest point: no digits are lost far away
    const float offsetSquared = (from + direction * chordMiddle).length2(), halfChordSquared = radius * radius - offsetSquared;
    if (halfChordSquared < 0) return miss;
    const float hitDistance = chordMiddle - std::sqrt(halfChordSquared);
    normal = (from + direction * hitDistance) / radius;
    return hitDistance;
}

static float intersectCapsule(const btVector3& from, const btVector3& direction, float radius, float halfLength, btVector3& normal) {
    const btVector3 end(0, from.y() < 0 ? -halfLength : halfLength, 0);
    const float axisDistanceSquared = std::fabs(from.y()) < halfLength ? from.x() * from.x() + from.z() * from.z() : (from - end).length2();
    if (axisDistanceSquared < radius * radius) return miss;
    float best = miss;
    const float horizontalSquared = direction.x() * direction.x() + direction.z() * direction.z();
    if (horizontalSquared > 1e-12f) {
        const float chordMiddle = -(from.x() * direction.x() + from.z() * direction.z()) / horizontalSquared;
        const btVector3 there = from + direction * chordMiddle;
        const float halfChordSquared = radius * radius - there.x() * there.x() - there.z() * there.z();
        if (halfChordSquared < 0) return miss;
        const float hitDistance = chordMiddle - std::sqrt(halfChordSquared / horizontalSquared),
                    height = from.y() + direction.y() * hitDistance;
        if (hitDistance >= 0 && std::fabs(height) <= halfLength) {
            normal = btVector3(from.x() + direction.x() * hitDistance, 0, from.z() + direction.z() * hitDistance) / radius;
            return hitDistance;
        }
    }
    for (const float h : {halfLength, -halfLength}) {
        btVector3 n;
        const float hitDistance = intersectSphere(from - btVector3(0, h, 0), direction, radius, n);
        if (hitDistance >= 0 && (best < 0 || hitDistance < best)) best = hitDistance, normal = n;
    }
    return best;
}

template <class Shape>
static float triangleHitFraction(Shape& shape, const btVector3& from, const btVector3& to, btVector3& normal) {
    struct nearestTriangle : btTriangleRaycastCallback {
        using btTriangleRaycastCallback::btTriangleRaycastCallback;
        btVector3 normal{0, 0, 0};

        btScalar reportHit(const btVector3& n, btScalar fraction, int, int) override {
            normal = n;
            return fraction;
        }
    } hit(from, to, btTriangleRaycastCallback::kF_FilterBackfaces);

    shape.performRaycast(&hit, from, to);
    normal = hit.normal;
    return normal.isZero() ? miss : static_cast<float>(hit.m_hitFraction);
}

float physicsCollider::castRay(const btVector3& worldFrom, const btVector3& worldDirection, float maxDistance, btVector3& normal) const {
    if (geometry.kind == colliderShape::kinds::mesh && isConvex()) {
        gap hit;
        bool touchesAtStart;
        const float hitDistance = castConvex(convex::ball(worldFrom, 0), worldDirection, maxDistance, convexShape, hit, touchesAtStart);
        normal = hit.normal;
        return hitDistance;
    }
    btVector3 from = pose.invXform(worldFrom);
    const btVector3 direction = worldDirection * pose.getBasis();
    float hitDistance = miss;
    switch (geometry.kind) {
    case colliderShape::kinds::box: hitDistance = intersectBox(from, direction, toBullet(geometry.halfSize), normal); break;
    case colliderShape::kinds::sphere: hitDistance = intersectSphere(from, direction, geometry.radius, normal); break;
    case colliderShape::kinds::capsule:
        hitDistance = intersectCapsule(from, direction, geometry.radius, geometry.halfLength, normal);
        break;
    default: {
        // Only the part of the ray near the shape, so that fractions of an endless one keep their digits.
        btVector3 low, high;
        bulletShape->getAabb(btTransform::getIdentity(), low, high);
        const btVector3 center = (low + high) * 0.5f, half = (high - low) * 0.5f + btVector3(0.01f, 0.01f, 0.01f), relative = from - center;
        float skipped = 0;
        const bool isInside =
                std::fabs(relative.x()) <= half.x() && std::fabs(relative.y()) <= half.y() && std::fabs(relative.z()) <= half.z();
        if (!isInside && (skipped = intersectBox(relative, direction, half, normal)) < 0) return miss;
        if (skipped > maxDistance) return miss;
        from += direction * skipped;
        const float length = std::min(maxDistance - skipped, 2 * half.length() + 0.01f);
        if (geometry.kind == colliderShape::kinds::terrain)
            hitDistance =
                    triangleHitFraction(static_cast<btHeightfieldTerrainShape&>(*bulletShape), from, from + direction * length, normal)
                    * length;
        else {  // the triangles are shared by meshes of any size
            const btVector3 scale = geometry.nonZeroScale();
            const btVector3 to = from + direction * length;
            hitDistance = triangleHitFraction(*static_cast<btScaledBvhTriangleMeshShape&>(*bulletShape).getChildShape(), from / scale,
                                  to / scale, normal)
                    * length;
            normal = (normal / scale).safeNormalize();
        }
        if (hitDistance >= 0) hitDistance += skipped;
    }
    }
    if (hitDistance < 0 || hitDistance > maxDistance) return miss;
    normal = pose.getBasis() * normal;
    return hitDistance;
}

// Everything that is not a ray

bounds physicsCollider::box() const {
    btVector3 low, high;
    bulletShape->getAabb(pose, low, high);
    return bounds::between(fromBullet(low), fromBullet(high));
}

/// Calls `visit(corners)` for the triangles of a hollow shape near a box in its own frame, until it answers true.
template <class F>
static void eachTriangle(const colliderShape& geometry, const btCollisionShape& shape, const btVector3& low, const btVector3& high,
        F&& visit) {
    struct : btTriangleCallback {
        F* visit;
        btVector3 scale{1, 1, 1};
        bool done = false;

        void processTriangle(btVector3* t, int, int) override {
            if (done) return;
            const btVector3 corners[] = {t[0] * scale, t[1] * scale, t[2] * scale};
            done = (*visit)(corners);
        }
    } each;

    each.visit = &visit;
    if (geometry.kind == colliderShape::kinds::terrain)
        return static_cast<const btConcaveShape&>(shape).processAllTriangles(&each, low, high);
    each.scale = geometry.nonZeroScale();  // the triangles are shared by meshes of any size
    btVector3 meshHigh = low / each.scale, otherCorner = high / each.scale, meshLow = meshHigh;
    meshLow.setMin(otherCorner);
    meshHigh.setMax(otherCorner);
    geometry.collisionMesh->bulletShape()->processAllTriangles(&each, meshLow, meshHigh);
}

float physicsCollider::castShape(const convex& swept, const btVector3& worldDirection, float maxDistance, gap& hit,
        bool& touchesAtStart) const {
    if (isConvex()) return castConvex(swept, worldDirection, maxDistance, convexShape, hit, touchesAtStart);
    const convex local = swept.inFrame(pose);
    const btVector3 direction = worldDirection * pose.getBasis();
    btVector3 low, high, shapeLow, shapeHigh;
    local.getAabb(low, high);
    bulletShape->getAabb(btTransform::getIdentity(), shapeLow, shapeHigh);
    const float length = std::min(maxDistance,
            ((shapeLow + shapeHigh - low - high).length() + (shapeHigh - shapeLow).length() + (high - low).length()) * 0.5f);
    const btVector3 path = direction * length;
    btVector3 sweptLow = low, sweptHigh = high;
    sweptLow.setMin(low + path);
    sweptHigh.setMax(high + path);
    float best = -1;
    touchesAtStart = false;
    eachTriangle(geometry, *bulletShape, sweptLow, sweptHigh, [&](const btVector3* corners) {
        if ((corners[1] - corners[0]).cross(corners[2] - corners[0]).dot(direction) >= 0) return false;  // from behind
        gap g;
        bool atStart;
        const float hitDistance = castConvex(local, direction, best < 0 ? length : best, convex::triangle(corners), g, atStart);
        if (hitDistance < 0 || (best >= 0 && hitDistance >= best)) return false;
        best = hitDistance;
        hit = g;
        return best == 0;
    });
    hit.normal = pose.getBasis() * hit.normal;
    hit.point = pose * hit.point;
    return best;
}

bool physicsCollider::touches(const convex& other) const {
    if (isConvex()) return convexShape.isBall() ? areTouching(convexShape, other) : areTouching(other, convexShape);
    const convex local = other.inFrame(pose);
    btVector3 low, high;
    bulletShape->getAabb(btTransform::getIdentity(), low, high);
    const btTransform boxPose(btQuaternion::getIdentity(), (low + high) * 0.5f);
    if (!areTouching(local, convex::box(boxPose, (high - low) * 0.5f))) return false;
    local.getAabb(low, high);
    bool touching = false;
    eachTriangle(geometry, *bulletShape, low, high,
            [&](const btVector3* corners) { return touching = areTouching(local, convex::triangle(corners)); });
    return touching;
}

bool physicsCollider::touches(const physicsCollider& o) const {
    if (o.isConvex()) return touches(o.convexShape);
    return isConvex() && o.touches(convexShape);  // two hollow meshes never notice each other
}

btVector3 physicsCollider::closestPoint(const btVector3& to) const {
    if (isConvex()) {
        const gap g = gapBetween(convex::ball(to, 0), convexShape);
        return g.width <= 0 ? to : g.point;
    }
    const convex local = convex::ball(pose.invXform(to), 0);
    float nearest = SIMD_INFINITY;
    btVector3 found = to;
    constexpr float everywhere = 1e9f;
    eachTriangle(geometry, *bulletShape, {-everywhere, -everywhere, -everywhere}, {everywhere, everywhere, everywhere},
            [&](const btVector3* corners) {
                const gap g = gapBetween(local, convex::triangle(corners));
                if (g.width < nearest) nearest = g.width, found = g.width <= 0 ? to : pose * g.point;
                return false;
            });
    return found;
}
