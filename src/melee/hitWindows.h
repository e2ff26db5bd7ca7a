#pragma once
#include "platform/time/clock.h"
#include "platform/time/routine.h"
#include <algorithm>
#include <vector>

/// Opens and closes the windows of a blow in which it hurts, each when its delay, times `delayScale` seconds, has passed.
/// `frameSpeed` runs in each frame and returns the playback speed, `onWindow` at each window and returns whether the blow goes on.
template <class Window, class FrameSpeed, class OnWindow>
routine runHitWindows(component&, std::vector<shared<Window>> windows, float delayScale, FrameSpeed frameSpeed, OnWindow onWindow) {
    for (const auto& window : windows) {
        window->delayTriggered = false;
        window->calculatedPercentageAttackDuration = window->delayToActiveTrigger * delayScale;
    }
    std::ranges::stable_sort(windows, {}, [](const auto& window) { return window->calculatedPercentageAttackDuration; });
    double elapsed = 0;
    std::uint64_t openedInStep = 0;
    float openedAt = -1;
    for (const auto& window : windows) {
        // Frames may be shorter than physics steps: what has begun to hurt does so for one step at least.
        const float delay = window->calculatedPercentageAttackDuration;
        const bool endsHurting = !window->activateDamageTrigger && openedAt >= 0 && openedAt < delay;
        while (elapsed <= delay || (endsHurting && gameTime().stepCount == openedInStep)) {
            co_await nextFrame();
            elapsed += frameTime() * frameSpeed();
        }
        if (window->activateDamageTrigger) openedAt = delay, openedInStep = gameTime().stepCount;
        window->delayTriggered = true;
        if (!onWindow(*window)) co_return;
    }
}
