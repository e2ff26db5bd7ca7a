#pragma once
#include "platform/math/math.h"

/// Metres from the scene's middle along each axis. What lies beyond is a slip of the hand or has run away: nothing touches it.
constexpr float farthest = 1e7f;
inline bool isWithinReach(vector3 p) { return std::fabs(p.x) < farthest && std::fabs(p.y) < farthest && std::fabs(p.z) < farthest; }  // no number is not, either
