#pragma once
#include "platform/time/clock.h"
#include "platform/time/routine.h"
#include <memory>
#include <vector>

/// Says of each mark when its `delayToActivate` has passed: counted from one start, or from the mark before it.
/// `due` answers whether the others are still wanted; `eventTriggered` tells which of those from one start have been.
template <class Mark, class Due> routine timedMarks(component&, std::vector<std::shared_ptr<Mark>> marks, bool oneAfterTheOther, Due due) {
    for (const auto& mark : marks) mark->eventTriggered = false;
    if (oneAfterTheOther) {
        for (std::size_t i = 0; i < marks.size(); ++i) {
            const float delay = marks[i]->delayToActivate;
            co_await seconds(delay);
            if (!due(*marks[i])) co_return;
        }
        co_return;
    }
    const double begin = gameTime().time;
    for (std::size_t passed = 0; passed < marks.size();) {
        co_await nextFrame();
        for (std::size_t i = 0; i < marks.size(); ++i) {
            if (marks[i]->eventTriggered || gameTime().time - begin <= marks[i]->delayToActivate) continue;
            marks[i]->eventTriggered = true;
            ++passed;
            if (!due(*marks[i])) co_return;
        }
    }
}
