#pragma once
#include "platform/time/clock.h"
#include "platform/time/routine.h"
#include <algorithm>
#include <vector>

/// Says of each event when its `delayToActivate` has passed: counted from one start, or from the event before it.
/// `callAndContinue` answers whether the others are still wanted; counted from one start, `eventTriggered` marks those called.
template <class TimedEvent, class Callback>
routine runTimedEvents(component&, std::vector<shared<TimedEvent>> events, bool areDelaysAccumulative, Callback callAndContinue) {
    for (const auto& timedEvent : events) timedEvent->eventTriggered = false;
    const double startTime = gameTime().time;
    if (areDelaysAccumulative) {
        double dueTime = startTime;  // not when the one before was heard: that lies up to a frame later
        for (std::size_t i = 0; i < events.size(); ++i) {
            dueTime += events[i]->delayToActivate;
            co_await seconds(dueTime - gameTime().time);
            if (!callAndContinue(*events[i])) co_return;
        }
        co_return;
    }
    // several may be due in one frame
    std::stable_sort(events.begin(), events.end(), [](const auto& a, const auto& b) { return a->delayToActivate < b->delayToActivate; });
    while (!events.empty()) {  // those still to come; `eventTriggered` is also written by others who count the same events
        co_await nextFrame();
        for (const auto& timedEvent : std::vector(events)) {
            if (gameTime().time - startTime <= timedEvent->delayToActivate) continue;
            std::erase(events, timedEvent);
            timedEvent->eventTriggered = true;
            if (!callAndContinue(*timedEvent)) co_return;
        }
    }
}
