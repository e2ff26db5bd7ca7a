/*
 * Answers rays, swept shapes and overlap tests against the colliders of the scene. Each query asks
 * physicsSystem for a flushed tree, lets it propose colliders by their boxes, and then tests the
 * exact shapes. Searches for the nearest shorten their reach with each hit, while lists are
 * gathered in static buffers, put in a fixed order and copied out. Those buffers are shared and
 * overwritten by the next query of their kind, so list queries must not run at the same time.
 * Input that is infinite or not a number finds nothing.
 */
#include "platform/physics/queries.h"
#include "platform/physics/inside/physicsSystem.h"

static const colliderTree& flushedTree(layerMask layers) { return physicsSystem::get().flushedTree(layers); }

static bool areFinite(vector3 from, vector3 direction) { return isFinite(from) && isFinite(direction); }

static bool isIn(layerMask layers, const physicsCollider& c) { return layers.has(c.object.layer()); }

static bool isAnything(const physicsCollider&) { return true; }

// Passes over triggers and whatever sits on or anywhere below an excluded transform, so excluding
// a figure's root leaves out all its parts.
static auto isSolidBut(exclusions excluded) {
    return [excluded](const physicsCollider& c) {
        return !c.actsAsTrigger
                && std::ranges::none_of(excluded, [&c](const ref<transform>& t) { return c.object.transform.isSameOrBelow(t); });
    };
}

static void fillHit(rayHit& hit, const physicsCollider& c, const btVector3& point, const btVector3& normal, float distance) {
    hit.point = fromBullet(point);
    hit.normal = fromBullet(normal);
    hit.distance = distance;
    hit.collider = &c.owner;
    hit.object = &c.object;
    // Null for a standalone collider, whose body has no owner. A trigger that belongs to a rigid
    // body does report it.
    hit.body = c.attachedBody ? c.attachedBody->owner : nullptr;
}

// Rays

/// The nearest of those that count for the caller.
template <class F>
static bool cast(vector3 from, vector3 direction, float length, layerMask layers, rayHit* hit, F&& accepts) {
    // On false, here as on a miss, the caller's hit is left as it was.
    if (!areFinite(from, direction)) return false;
    const btVector3 start = toBullet(from), unitDirection = toBullet(normalized(direction));
    btVector3 normal;
    const physicsCollider* hitCollider = nullptr;
    // What the visitor returns is how far the tree need still look. With a length of 10 and a hit
    // at 4 it returns 4, and a collider at 7 no longer counts. Returning maxDistance passes a
    // collider over.
    flushedTree(layers).eachAlongRay(layers, start, unitDirection, length, [&](const physicsCollider& c, float maxDistance) {
        btVector3 n;
        if (!isIn(layers, c)) return maxDistance;
        const float hitDistance = c.castRay(start, unitDirection, maxDistance, n);
        // A collider that is not accepted must not shorten the ray, or a trigger would hide the
        // wall behind it.
        if (hitDistance < 0 || !accepts(c)) return maxDistance;
        hitCollider = &c;
        normal = n;
        return length = hitDistance;
    });
    // By now length is the distance of the nearest hit, since the visitor overwrote it.
    if (hitCollider && hit) fillHit(*hit, *hitCollider, start + unitDirection * length, normal, length);
    return hitCollider;
}

// Triggers are hit like anything else; findSolid is the one that passes through them.
bool castRay(vector3 from, vector3 direction, rayHit& hit, float length, layerMask layers) {
    return cast(from, direction, length, layers, &hit, isAnything);
}

bool findSolid(vector3 from, vector3 direction, rayHit& hit, float length, layerMask layers, exclusions excluded) {
    return cast(from, direction, length, layers, &hit, isSolidBut(excluded));
}

bool castRay(vector3 from, vector3 direction, float length, layerMask layers) {
    return cast(from, direction, length, layers, nullptr, isAnything);
}

// The direction need not have length 1, as the cast normalizes it. The distance passed as length
// ends the ray at the second point.
bool castLine(vector3 from, vector3 to, rayHit& hit, layerMask layers) { return castRay(from, to - from, hit, distance(from, to), layers); }

bool castLine(vector3 from, vector3 to, layerMask layers) { return castRay(from, to - from, distance(from, to), layers); }

// Swept shapes

template <class F>
static void eachAlongSweep(const convex& swept, vector3 direction, float length, layerMask layers, F&& visit) {
    // The tree follows a ray from the middle of the shape's box and is given half the box's size
    // as padding, so it also proposes what only the edge of the sweep would meet.
    btVector3 low, high;
    swept.getAabb(low, high);
    const btVector3 center = (low + high) * 0.5f, unitDirection = toBullet(normalized(direction));
    // The middle also tells of a boundless shape: an infinite radius adds minus infinity to
    // infinity, which is not a number.
    if (!areFinite(fromBullet(center), direction)) return;
    flushedTree(layers).eachAlongRay(
            layers, center, unitDirection, length,
            [&](const physicsCollider& c, float maxDistance) {
                return isIn(layers, c) ? visit(c, unitDirection, maxDistance) : maxDistance;
            },
            (high - low) * 0.5f);
}

template <class F>
static bool cast(const convex& swept, vector3 direction, float length, layerMask layers, rayHit& hit, F&& accepts) {
    const physicsCollider* hitCollider = nullptr;
    gap nearestContact;
    eachAlongSweep(swept, direction, length, layers, [&](const physicsCollider& c, const btVector3& unitDirection, float maxDistance) {
        gap contact;
        // Needed for the call only. The nearest hit goes by the distance alone, while allOnSweep
        // uses this.
        bool touchesAtStart;
        const float hitDistance = c.castShape(swept, unitDirection, maxDistance, contact, touchesAtStart);
        if (hitDistance < 0 || !accepts(c)) return maxDistance;
        hitCollider = &c;
        nearestContact = contact;
        return length = hitDistance;
    });
    // The contact is kept from the visit, because unlike a ray's it need not lie on the line from
    // the middle.
    if (hitCollider) fillHit(hit, *hitCollider, nearestContact.point, nearestContact.normal, length);
    return hitCollider;
}

static convex ball(vector3 center, float radius) { return convex::ball(toBullet(center), radius); }

static convex capsule(vector3 end, vector3 otherEnd, float radius) { return convex::capsule(toBullet(end), toBullet(otherEnd), radius); }

static convex box(vector3 center, vector3 halfSize, rotation orientation) {
    return convex::box(btTransform(toBullet(orientation), toBullet(center)), toBullet(halfSize));
}

bool castSphere(vector3 from, float radius, vector3 direction, rayHit& hit, float length, layerMask layers) {
    return cast(ball(from, radius), direction, length, layers, hit, isAnything);
}

bool castCapsule(vector3 end, vector3 otherEnd, float radius, vector3 direction, rayHit& hit, float length, layerMask layers) {
    return cast(capsule(end, otherEnd, radius), direction, length, layers, hit, isAnything);
}

bool findSolid(vector3 from, float radius, vector3 direction, rayHit& hit, float length, layerMask layers, exclusions excluded) {
    return cast(ball(from, radius), direction, length, layers, hit, isSolidBut(excluded));
}

bool findSolid(vector3 end, vector3 otherEnd, float radius, vector3 direction, rayHit& hit, float length, layerMask layers,
        exclusions excluded) {
    return cast(capsule(end, otherEnd, radius), direction, length, layers, hit, isSolidBut(excluded));
}

// Lists. Their order never depends on how the tree has grown. What is found is gathered in one place that stays, so
// that nothing is allocated for a caller with room of his own.

static int copyInto(const auto& from, auto to) {
    // What does not fit is dropped without notice: seven found with room for four gives 4, so a
    // full result may not be complete. Hits on a ray or sweep come sorted, so the nearest are
    // kept.
    const std::size_t count = std::min(from.size(), to.size());
    std::copy_n(from.begin(), count, to.begin());
    return static_cast<int>(count);
}

// Keeps its memory between calls. What refers to it holds only until the next ray or sweep list.
static std::vector<rayHit> hits;

static const std::vector<rayHit>& sortHits() {
    std::sort(hits.begin(), hits.end(), [](const rayHit& a, const rayHit& b) {
        // Equal distances are decided by serial, so of two hits at 3 the collider added first
        // comes first. Without this the order would hang on the tree's layout.
        return a.distance != b.distance ? a.distance < b.distance
                                        : physicsSystem::serialOf(*a.collider) < physicsSystem::serialOf(*b.collider);
    });
    return hits;
}

static const std::vector<rayHit>& allOnRay(vector3 from, vector3 direction, float length, layerMask layers) {
    // Emptied before the input is checked, or bad input would return the hits of the last query.
    hits.clear();
    if (!areFinite(from, direction)) return hits;
    const btVector3 start = toBullet(from), unitDirection = toBullet(normalized(direction));
    flushedTree(layers).eachAlongRay(layers, start, unitDirection, length, [&](const physicsCollider& c, float maxDistance) {
        btVector3 normal;
        if (!isIn(layers, c)) return maxDistance;
        const float hitDistance = c.castRay(start, unitDirection, maxDistance, normal);
        // A start inside a convex shape may give no hit on its surface. A ball of radius 0 at the
        // start finds that case and enters it at distance 0, with a normal against the ray. The
        // search for the nearest has no such step.
        if (hitDistance >= 0) fillHit(hits.emplace_back(), c, start + unitDirection * hitDistance, normal, hitDistance);
        else if (c.isConvex() && c.touches(convex::ball(start, 0))) fillHit(hits.emplace_back(), c, start, -unitDirection, 0);
        // Stays the same even after a hit, so that what lies behind is found as well.
        return maxDistance;
    });
    return sortHits();
}

static const std::vector<rayHit>& allOnSweep(const convex& swept, vector3 direction, float length, layerMask layers) {
    hits.clear();
    eachAlongSweep(swept, direction, length, layers, [&](const physicsCollider& c, const btVector3& unitDirection, float maxDistance) {
        gap contact;
        bool touchesAtStart;
        const float hitDistance = c.castShape(swept, unitDirection, maxDistance, contact, touchesAtStart);
        // What the shape already touches comes in at distance 0 with the shape's middle as the
        // point. For shapes that are not convex this is asked separately, through touches.
        if (touchesAtStart || (!c.isConvex() && c.touches(swept))) fillHit(hits.emplace_back(), c, swept.middle(), -unitDirection, 0);
        else if (hitDistance >= 0) fillHit(hits.emplace_back(), c, contact.point, contact.normal, hitDistance);
        return maxDistance;
    });
    return sortHits();
}

// Returns a copy, which later queries leave alone.
std::vector<rayHit> castRayAll(vector3 from, vector3 direction, float length, layerMask layers) {
    return allOnRay(from, direction, length, layers);
}

int castRayAll(vector3 from, vector3 direction, std::span<rayHit> found, float length, layerMask layers) {
    return copyInto(allOnRay(from, direction, length, layers), found);
}

std::vector<rayHit> castSphereAll(vector3 from, float radius, vector3 direction, float length, layerMask layers) {
    return allOnSweep(ball(from, radius), direction, length, layers);
}

std::vector<rayHit> castCapsuleAll(vector3 end, vector3 otherEnd, float radius, vector3 direction, float length, layerMask layers) {
    return allOnSweep(capsule(end, otherEnd, radius), direction, length, layers);
}

template <class F>
static void eachOverlapping(const convex& shape, layerMask layers, F&& visit) {
    btVector3 low, high;
    shape.getAabb(low, high);
    // The sum is finite only if both corners are; opposite infinities give something that is not a
    // number.
    if (isFinite(fromBullet(low + high)))
        flushedTree(layers).eachInBox(layers, low, high, [&](physicsCollider& c) {
            // The tree goes by boxes, which may overlap where the shapes do not, so the exact test
            // decides.
            if (isIn(layers, c) && c.touches(shape)) visit(c);
        });
}

static const std::vector<ref<collider>>& allTouching(const convex& shape, layerMask layers) {
    // Both lists are static to keep their memory, and the reference returned holds only until the
    // next overlap query.
    static std::vector<physicsCollider*> touching;
    static std::vector<ref<collider>> colliders;
    touching.clear();
    eachOverlapping(shape, layers, [](physicsCollider& c) { touching.push_back(&c); });
    // Sorted by serial, the order in which colliders were added, while the pointers still give
    // access to it.
    std::sort(touching.begin(), touching.end(), [](auto* a, auto* b) { return a->serial < b->serial; });
    colliders.clear();
    for (physicsCollider* c : touching) colliders.push_back(&c->owner);
    return colliders;
}

std::vector<ref<collider>> overlapSphere(vector3 center, float radius, layerMask layers) {
    return allTouching(ball(center, radius), layers);
}

std::vector<ref<collider>> overlapBox(vector3 center, vector3 halfSize, rotation orientation, layerMask layers) {
    return allTouching(box(center, halfSize, orientation), layers);
}

std::vector<ref<collider>> overlapCapsule(vector3 end, vector3 otherEnd, float radius, layerMask layers) {
    return allTouching(capsule(end, otherEnd, radius), layers);
}

// The order is by age and not by distance, so when room runs short the colliders added first are
// kept.
int overlapSphere(vector3 center, float radius, std::span<ref<collider>> found, layerMask layers) {
    return copyInto(allTouching(ball(center, radius), layers), found);
}

int overlapBox(vector3 center, vector3 halfSize, std::span<ref<collider>> found, rotation orientation, layerMask layers) {
    return copyInto(allTouching(box(center, halfSize, orientation), layers), found);
}

int overlapCapsule(vector3 end, vector3 otherEnd, float radius, std::span<ref<collider>> found, layerMask layers) {
    return copyInto(allTouching(capsule(end, otherEnd, radius), layers), found);
}

// Triggers count as well, since only the layers are filtered.
bool isSphereOccupied(vector3 center, float radius, layerMask layers) {
    bool any = false;
    eachOverlapping(ball(center, radius), layers, [&any](const physicsCollider&) { any = true; });
    return any;
}

vector3 worldGravity() { return physicsSystem::get().gravity(); }

// A value that is not finite is ignored, and the gravity before it stays.
void setWorldGravity(vector3 g) { physicsSystem::get().setGravity(g); }
