#pragma once
#include "platform/math/math.h"

/// Metres from the scene's middle along each axis. What lies beyond is a slip of the hand or has run away: nothing touches it.
constexpr float worldLimit = 1e7f;

// False for NaN.
inline bool isWithinWorldLimit(vector3 p) {
    return std::fabs(p.x) < worldLimit && std::fabs(p.y) < worldLimit && std::fabs(p.z) < worldLimit;
}
