#pragma once
#include "platform/math/math.h"

/// A box along the world's axes.
struct bounds {
    vector3 center, halfSize;

    vector3 low() const { return center - halfSize; }

    vector3 high() const { return center + halfSize; }

    bool has(vector3 point) const;

    /// On it or in it.
    vector3 nearest(vector3 to) const {
        return {clamp(to.x, low().x, high().x), clamp(to.y, low().y, high().y), clamp(to.z, low().z, high().z)};
    }

    void include(vector3 point);
    void include(const bounds&);

    static bounds between(vector3 low, vector3 high) { return {(low + high) * 0.5f, (high - low) * 0.5f}; }
};

/// A line from a point in one direction.
struct ray {
    vector3 origin, direction = vector3::forward;

    vector3 at(float distance) const { return origin + direction * distance; }
};
