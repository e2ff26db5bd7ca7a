#pragma once
#include "platform/math/shapes.h"
#include "platform/scene/transform.h"

/// Where one looks, for whoever aims: from the eye, but beginning level with the hand, so that what stands behind a character
/// seen from outside is not in the way.
inline ray aimRay(const transform& eye, vector3 hand) {
    const ray view{eye.position(), eye.forward()};
    return {view.at(std::max(dot(hand - view.origin, view.direction), 0.f)), view.direction};
}
