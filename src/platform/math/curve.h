#pragma once
#include <vector>

/// A cubic Hermite spline: a value over time through keys; beyond the ends the last value holds, without keys it is 0.
struct curve {
    struct key {
        float time = 0, value = 0;
        float inSlope = 0, outSlope = 0;  ///< Value per time unit on either side.
    };

    std::vector<key> keys;  ///< In order of time.
    float at(float time) const;
    static curve line(float fromTime, float fromValue, float toTime, float toValue);
};
