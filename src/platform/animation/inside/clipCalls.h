#pragma once
#include "platform/animation/animationClip.h"
#include <algorithm>
#include <cmath>

/// In one frame, whatever the speed: a division by almost nothing must not keep the game busy for ever.
inline constexpr float maxLoopsPerFrame = 100;

/// Hands on the calls of a clip that lie between two moments, in the order in which it passes them, forwards or
/// backwards; what loops counts its rounds on.
template <class F> void forEachCallBetween(const animationClip& clip, double before, double now, F&& handle) {
    if (clip.calls.empty()) return;
    const double from = std::min(before, now), to = std::max(before, now), firstLoop = clip.loops() ? std::floor(from) : 0;
    const int callCount = static_cast<int>(clip.calls.size()), totalCount = callCount * (clip.loops() ? static_cast<int>(std::floor(to) - firstLoop) + 1 : 1);
    for (int i = 0; i < totalCount; ++i) {
        const int k = now < before ? totalCount - 1 - i : i;
        const auto& c = clip.calls[k % callCount];
        if (const double at = c.at + firstLoop + k / callCount; at >= from && at < to) handle(c);
    }
}
