#include "blocks/lookout.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/queries.h"
#include "platform/physics/sphereCollider.h"

/// Until the next call.
static std::span<const ref<collider>> inside(const ref<collider>& shape, layerMask layers) {
    const transform& place = shape->object().transform;
    const transform::worldPose& at = place.world();
    const vector3 scale{length(at.x), length(at.y), length(at.z)};
    const auto* ball = dynamic_cast<const sphereCollider*>(shape.get());
    const auto* box = dynamic_cast<const boxCollider*>(shape.get());
    if (!ball && !box) return {};
    static std::vector<ref<collider>> found(64);
    const auto look = [&]() -> std::size_t {
        if (ball) return overlapSphere(place.pointToWorld(ball->center), ball->radius * std::max({scale.x, scale.y, scale.z}), found, layers);
        const vector3 size = box->size;
        return overlapBox(place.pointToWorld(box->center), vector3{size.x * scale.x, size.y * scale.y, size.z * scale.z} / 2, found, at.turn, layers);
    };
    std::size_t count = look();
    for (; count == found.size(); count = look()) found.resize(count * 2);     // there may be more
    return std::span(found).first(count);
}
lookout::news lookout::look(const ref<collider>& shape, layerMask layers) {
    news r;
    std::vector<entry>& seen = seen_;
    seen.clear();
    if (shape && shape->object().isActiveInScene()) {
        for (const auto& who : inside(shape, layers)) if (!who->isTrigger) seen.push_back({who, who->placing()});
    }
    for (const entry& e : inside_) {
        const auto still = std::find_if(seen.begin(), seen.end(), [&](const entry& s) { return s.who == e.who; });
        if (still != seen.end() || !e.who) continue;
        if (!e.who->placing() && e.who->object().isActiveInScene()) seen.push_back(e);     // switched off where it stood
        else r.gone.push_back(e.who);
    }
    for (const entry& s : seen) {
        const bool known = std::any_of(inside_.begin(), inside_.end(), [&](const entry& e) { return e.who == s.who && e.placing == s.placing; });
        if (!known) r.come.push_back(s.who);
    }
    std::swap(inside_, seen_);
    return r;
}
