#pragma once
#include "platform/scene/ref.h"
#include "platform/time/clock.h"
#include <vector>

class sceneObject;

/// A projectile or a blade is used again and again: each of its launches has a number of its own, so that it hurts once
/// each time, and again the next time.
unsigned launchNumber(const ref<sceneObject>&);  ///< 0 until its first.
void forgetPastHits(const ref<sceneObject>&);    ///< Gives it the next one.

/// One launch meets several colliders of a thing, but hurts it once. True if this launch is in the list already; if not, it is
/// added, for so many seconds.
template <class hitRecord>
bool isRepeatedHit(std::vector<hitRecord>& list, const ref<sceneObject>& projectile, double memorySeconds = 0.3) {
    if (!projectile) return false;
    const double time = gameTime().time;
    if (!list.empty() && time - list.front().time > memorySeconds)
        std::erase_if(list, [=](const hitRecord& m) { return time - m.time > memorySeconds; });
    const unsigned launch = launchNumber(projectile);
    for (const hitRecord& m : list)
        if (m.launchNumber == launch && m.projectile == projectile) return true;
    list.push_back({projectile, launch, time});
    return false;
}
