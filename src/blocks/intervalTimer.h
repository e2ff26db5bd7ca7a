#pragma once
#include "platform/time/clock.h"
#include <cmath>

/// For questions to the world that need not be asked each frame. Alike at any frame rate, and staggered: each newcomer
/// starts a golden part of the interval after the one before. A long frame makes it due once, not several times.
class intervalTimer {
public:
    explicit intervalTimer(float interval) : interval_(interval) {}

    bool restartIfDue() { return restartIfDue(interval_); }

    bool restartIfDue(float interval) {  ///< With another interval until the next time.
        const double now = gameTime().time;
        if (now < dueAt_) return false;
        dueAt_ = dueAt_ == 0 ? now + interval * nextStagger() : now - std::fmod(now - dueAt_, interval) + interval;
        return true;
    }

    void makeDue() { dueAt_ = 0; }

    static void resetStagger() { lastStagger_ = 0; }  ///< As in a game that has just begun.

private:
    static double nextStagger() { return lastStagger_ = std::fmod(lastStagger_ + 0.618033988749895, 1.0); }

    static inline double lastStagger_ = 0;
    float interval_;
    double dueAt_ = 0;
};
