#pragma once
#include "platform/physics/queries.h"

/// With this velocity a thing lands where it is wanted, 20 metres away in each second.
inline vector3 throwVelocity(vector3 from, vector3 to, vector3 up) {
    const float time = std::max(distance(from, to) / 20, 0.001f);
    return (to - from) / time + up * (time * length(worldGravity()) / 2);
}
