#pragma once
#include "platform/animation/animationClip.h"
#include <algorithm>
#include <cmath>

/// Hands on the calls of a clip that lie between two moments, forwards or backwards; what loops counts its rounds on.
template <class F> void callsBetween(const animationClip& clip, float before, float now, F&& take) {
    const float from = std::min(before, now), to = std::max(before, now), round = clip.loops() ? std::floor(from) : 0;
    for (const auto& c : clip.calls)
        for (int further = 0; further <= clip.loops(); ++further)
            if (const float at = c.at + round + static_cast<float>(further); at >= from && at < to) take(c);
}
