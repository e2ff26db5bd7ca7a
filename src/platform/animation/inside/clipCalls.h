#pragma once
#include "platform/animation/animationClip.h"
#include <algorithm>
#include <cmath>

/// However fast a clip plays: an absurd speed must not hang the game.
inline constexpr float maxLoopsPerFrame = 100;

/// Handles the calls (animation events) of a clip between two normalized times, in the order in which it passes them,
/// forwards or backwards. A looping clip's time goes on beyond 1.
template <class F>
void forEachCallBetween(const animationClip& clip, double before, double now, F&& handle) {
    if (clip.calls.empty()) return;
    const double from = std::min(before, now), to = std::max(before, now), firstLoop = clip.loops() ? std::floor(from) : 0;
    const int callCount = static_cast<int>(clip.calls.size()),
              totalCount = callCount * (clip.loops() ? static_cast<int>(std::floor(to) - firstLoop) + 1 : 1);
    for (int i = 0; i < totalCount; ++i) {
        const int k = now < before ? totalCount - 1 - i : i;
        const auto& c = clip.calls[k % callCount];
        if (const double at = c.at + firstLoop + k / callCount; at >= from && at < to) handle(c);
    }
}
