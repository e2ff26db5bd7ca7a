#include "blocks/overlapTracker.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/queries.h"
#include "platform/physics/sphereCollider.h"

/// Reused by each call.
static std::span<const ref<collider>> overlapping(const ref<collider>& zone, layerMask layers) {
    const transform& zoneTransform = zone->object().transform;
    const transform::worldPose& pose = zoneTransform.pose();
    const vector3 scale{length(pose.xAxis), length(pose.yAxis), length(pose.zAxis)};
    const auto* ball = dynamic_cast<const sphereCollider*>(zone.get());
    const auto* box = dynamic_cast<const boxCollider*>(zone.get());
    if (!ball && !box) return {};
    static std::vector<ref<collider>> found(64);
    const auto overlap = [&]() -> std::size_t {
        if (ball)
            return overlapSphere(zoneTransform.pointToWorld(ball->center), ball->radius * std::max({scale.x, scale.y, scale.z}), found,
                    layers);
        const vector3 size = box->size;
        return overlapBox(zoneTransform.pointToWorld(box->center), vector3{size.x * scale.x, size.y * scale.y, size.z * scale.z} / 2, found,
                pose.orientation, layers);
    };
    std::size_t count = overlap();
    for (; count == found.size(); count = overlap()) found.resize(count * 2);  // there may be more
    return std::span(found).first(count);
}

overlapTracker::changes overlapTracker::update(const ref<collider>& zone, layerMask layers) {
    changes r;
    std::vector<entry>& found = scratch_;
    found.clear();
    if (zone && zone->object().isActiveInScene()) {
        for (const auto& other : overlapping(zone, layers))
            if (!other->isTrigger) found.push_back({other, other->activationId()});
    }
    for (const entry& e : inside_) {
        const auto foundAgain =
                std::find_if(found.begin(), found.end(), [&](const entry& s) { return s.otherCollider == e.otherCollider; });
        if (foundAgain != found.end() || !e.otherCollider) continue;
        if (!e.otherCollider->activationId() && e.otherCollider->object().isActiveInScene())
            found.push_back(e);  // switched off where it stood
        else r.exited.push_back(e.otherCollider);
    }
    for (const entry& s : found) {
        const bool wasInside = std::any_of(inside_.begin(), inside_.end(),
                [&](const entry& e) { return e.otherCollider == s.otherCollider && e.activationId == s.activationId; });
        if (!wasInside) r.entered.push_back(s.otherCollider);
    }
    std::swap(inside_, scratch_);
    return r;
}
