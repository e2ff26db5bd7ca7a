/*
 * Evaluates a curve through keys sorted by time: a cubic between neighbours, and flat before the
 * first and after the last.
 */
#include "platform/math/curve.h"
#include <algorithm>

float curve::at(float time) const {
    if (keys.empty()) return 0;
    // The first key strictly later than `time`: below, a.time <= time < b.time, so span is not
    // zero even when keys share a time.
    const auto next = std::upper_bound(keys.begin(), keys.end(), time, [](float t, const key& k) { return t < k.time; });
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;
    const key &a = next[-1], &b = *next;
    const float span = b.time - a.time, t = (time - a.time) / span, t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * span * a.outSlope + (3 * t2 - 2 * t3) * b.value
            + (t3 - t2) * span * b.inSlope;
}

curve curve::line(float fromTime, float fromValue, float toTime, float toValue) {
    // At equal times `at` makes a step: fromValue before, toValue from then on.
    const float slope = toTime == fromTime ? 0 : (toValue - fromValue) / (toTime - fromTime);
    return {{{fromTime, fromValue, slope, slope}, {toTime, toValue, slope, slope}}};
}
