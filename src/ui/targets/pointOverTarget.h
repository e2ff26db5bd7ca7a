#pragma once
#include "platform/math/math.h"

class transform;

/// A point near somebody. Characters take their up with them onto walls and ceilings; things may lie on their side, and
/// what is above them is the world's.
vector3 pointOverTarget(const transform& target, vector3 offset);
