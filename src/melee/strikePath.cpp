/*
 * Sweeps the striking collider from its pose at the last physics step to the present one and
 * reports what it overlaps. follow() keeps the last pose between calls, cuts the way into parts
 * and tests one turned box for each. begin() must come before each blow, or the first sweep would
 * start where the last blow ended.
 */
#include "melee/strikePath.h"
#include "melee/hitCombat.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/queries.h"
#include "platform/physics/sphereCollider.h"

// Half extents in world units. Mirrored scales count as positive; a sphere takes its largest scale
// on all axes, so radius 0.5 at scale (1, 2, 1) gives 1 each way. Other shapes get 0.1.
static vector3 halfSizeOf(const collider& shape) {
    const vector3 scale = shape.object().transform.worldScale();
    if (const auto box = shape.object().get<boxCollider>()) return {std::fabs(box->size().x * scale.x) / 2, std::fabs(box->size().y * scale.y) / 2, std::fabs(box->size().z * scale.z) / 2};
    const auto sphere = shape.object().get<sphereCollider>();
    return vector3::one * (sphere ? sphere->radius() * std::max({std::fabs(scale.x), std::fabs(scale.y), std::fabs(scale.z)}) : 0.1f);
}
static vector3 middleOf(const collider& shape) {
    const auto box = shape.object().get<boxCollider>();
    const auto sphere = shape.object().get<sphereCollider>();
    return shape.object().transform.pointToWorld(box ? box->center() : sphere ? sphere->center() : vector3{});
}

void strikePath::follow(ref<hitCombat> striking) {
    const ref<collider> shape = striking ? striking->getMainCollider() : nullptr;
    if (!shape) return;
    // The new pose is stored before any early return below, so a trigger switched on in mid-blow
    // sweeps only from the step before.
    const vector3 from = std::exchange(position_, middleOf(*shape)), to = position_;
    const rotation before = std::exchange(turned_, shape->object().transform.rotation()), after = turned_;
    // The exchange stands first so that known_ is set even while the trigger is off. The first
    // call after begin() has no earlier pose and only records one.
    if (!std::exchange(known_, true) || !striking->currentlyEnabled) return;
    // A few boxes, each as wide as the way of its far end: no gaps, however fast it is.
    const vector3 half = halfSizeOf(*shape);
    const float turn = angleBetween(before, after);
    // Both must be small: a blade that turns on the spot still sweeps.
    if (turn < 1 && distance(from, to) < 0.01f) return;
    // A turn of 60 over a distance of 1 gives max(2.4, 2.5), hence 3 parts. Beyond 8 the boxes
    // grow longer instead of more numerous.
    const int parts = clamp(static_cast<int>(std::ceil(std::max(turn / 25, distance(from, to) / 0.4f))), 1, 8);
    for (int i = 0; i < parts; ++i) {
        const float middle = (static_cast<float>(i) + 0.5f) / static_cast<float>(parts);
        const rotation turned = slerp(before, after, middle);
        // Both are brought into the box's own axes, as its half size is. For a distance of 1.2 in
        // 3 parts, way is 0.2 to each side, so neighbouring boxes meet.
        const vector3 way = inverse(turned) * (to - from) * (0.5f / static_cast<float>(parts)), swing = inverse(turned) * (after * half - before * half) * (0.5f / static_cast<float>(parts));
        const vector3 wide{half.x + std::fabs(way.x) + std::fabs(swing.x), half.y + std::fabs(way.y) + std::fabs(swing.y), half.z + std::fabs(way.z) + std::fabs(swing.z)};
        for (const auto& met : overlapBox(lerp(from, to, middle), wide, turned, striking->layerMask))
            if (striking && met && met != shape) striking->checkTriggerInfo(met, true);
        // A hit may switch the trigger off or remove the striker, and then the remaining parts
        // must not strike.
        if (!striking || !striking->currentlyEnabled) return;
    }
}
