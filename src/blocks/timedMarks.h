#pragma once
#include "platform/time/clock.h"
#include "platform/time/routine.h"
#include <algorithm>
#include <vector>

/// Says of each event when its `delayToActivate` has passed: counted from one start, or from the event before it.
/// `onDue` answers whether the others are still wanted; `eventTriggered` tells which of those from one start have been.
template <class Mark, class Due> routine timedMarks(component&, std::vector<shared<Mark>> marks, bool oneAfterTheOther, Due due) {
    for (const auto& mark : marks) mark->eventTriggered = false;
    const double begin = gameTime().time;
    if (oneAfterTheOther) {
        double at = begin;                     // not when the one before was heard: that lies up to a frame later
        for (std::size_t i = 0; i < marks.size(); ++i) {
            at += marks[i]->delayToActivate;
            co_await seconds(at - gameTime().time);
            if (!due(*marks[i])) co_return;
        }
        co_return;
    }
    std::stable_sort(marks.begin(), marks.end(), [](const auto& a, const auto& b) { return a->delayToActivate < b->delayToActivate; });  // several may be due in one frame
    while (!marks.empty()) {                   // those still to come; `eventTriggered` is also written by others who count the same events
        co_await nextFrame();
        for (const auto& mark : std::vector(marks)) {
            if (gameTime().time - begin <= mark->delayToActivate) continue;
            std::erase(marks, mark);
            mark->eventTriggered = true;
            if (!due(*mark)) co_return;
        }
    }
}
