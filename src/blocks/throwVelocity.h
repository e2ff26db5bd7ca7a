#pragma once
#include "platform/physics/queries.h"

/// A thing thrown so lands at `to`, which takes a second for 20 metres.
inline vector3 throwVelocity(vector3 from, vector3 to, vector3 up) {
    const float time = std::max(distance(from, to) / 20, 0.001f);
    return (to - from) / time + up * (time * length(worldGravity()) / 2);
}
