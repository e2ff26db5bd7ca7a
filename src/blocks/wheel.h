#pragma once
#include "platform/scene/sceneObject.h"
#include "platform/ui/uiRect.h"
#include <limits>
#include <memory>
#include <vector>

// Wheels of choices: an arrow in the middle follows the pointer, the whole leans that way, and the place nearest to the arrow's tip is meant.

/// Turns the arrow toward a point, counted from the middle of the screen. Answers the angle in radians; up is 0.
inline float turnArrow(const ref<transform>& arrow, vector2 point) {
    const auto rect = arrow->object().get<uiRect>();
    const vector2 way = point - (rect ? rect->anchoredPosition() : vector2());
    const float angle = std::atan2(way.y, way.x) - pi / 2;
    arrow->setLocalRotation(rotation::fromEuler({0, 0, angle * radiansToDegrees}));
    return angle;
}
/// How far a wheel leans by now, -1..1 each way; `share` of the way that is left goes in this frame.
inline vector2 leanToward(vector2 now, vector2 target, float share) {
    return lerp(now, {clamp(target.x, -1, 1), clamp(target.y, -1, 1)}, clamp(share, 0, 1));
}
inline rotation leaning(vector2 lean, vector2 most) { return rotation::fromEuler({lean.y * most.y, -lean.x * most.x, 0}); }

/// Of those in use; the first one of several at the same distance. `placeOf(slot)` says where one lies.
template <class T, class F> std::shared_ptr<T> nearestInUse(const std::vector<std::shared_ptr<T>>& slots, bool T::*inUse, vector3 tip, F placeOf) {
    std::shared_ptr<T> nearest;
    float least = std::numeric_limits<float>::infinity();
    for (const auto& slot : slots) {
        if (!((*slot).*inUse)) continue;
        if (const float away = distance(placeOf(*slot), tip); away < least) least = away, nearest = slot;
    }
    return nearest;
}
