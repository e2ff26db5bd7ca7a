#pragma once
#include "platform/math/math.h"
#include <algorithm>

struct curvePoint {
    float time, value;
};

/// Monotone cubic Hermite interpolation between keys in order of time, 0 to 1: the slope at a key is the harmonic mean of those beside it.
/// `key(i)` gives the i-th point. A loop goes round; anything else rests at both ends.
template <class F>
float monotoneCubicAt(int count, F key, float t, bool loops) {
    if (count == 0) return 0;
    const auto extendedKey = [&](int i) -> curvePoint {
        const int loopOffset = !loops ? 0 : i < 0 ? -1 : i / count;
        const curvePoint k = key(clamp(i - loopOffset * count, 0, count - 1));
        return {k.time + static_cast<float>(loops ? loopOffset : i < 0 ? -1 : i >= count ? 1 : 0), k.value};
    };
    int nextIndex = 0;
    while (nextIndex < count && key(nextIndex).time <= t) ++nextIndex;
    const curvePoint before = extendedKey(nextIndex - 2), a = extendedKey(nextIndex - 1), b = extendedKey(nextIndex),
                     later = extendedKey(nextIndex + 1);
    const auto slope = [](curvePoint p, curvePoint q, curvePoint r) {  // a key above or below both its neighbours is a turning point
        const float in = (q.value - p.value) / std::max(q.time - p.time, 1e-4f),
                    out = (r.value - q.value) / std::max(r.time - q.time, 1e-4f);
        return in * out <= 0 ? 0 : 2 * in * out / (in + out);
    };
    const float span = std::max(b.time - a.time, 1e-4f), x = clamp01((t - a.time) / span), x2 = x * x, x3 = x2 * x;
    return a.value * (2 * x3 - 3 * x2 + 1) + b.value * (3 * x2 - 2 * x3)
            + span * (slope(before, a, b) * (x3 - 2 * x2 + x) + slope(a, b, later) * (x3 - x2));
}
