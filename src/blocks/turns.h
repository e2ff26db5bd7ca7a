#pragma once
#include "platform/time/clock.h"
#include <cmath>

/// For questions to the world that need not be asked each frame. Alike at any frame rate, and staggered: each newcomer
/// starts a golden part of the interval after the one before. A long frame makes it due once, not several times.
class turns {
public:
    explicit turns(float interval) : interval_(interval) {}

    bool mine() { return mine(interval_); }
    bool mine(float interval) {                              ///< With another interval until the next time.
        const double now = gameTime().time;
        if (now < next_) return false;
        next_ = next_ == 0 ? now + interval * share() : now - std::fmod(now - next_, interval) + interval;
        return true;
    }
    void now() { next_ = 0; }                                ///< The next question is asked, whenever it comes.
    static void spreadAnew() { last_ = 0; }                  ///< As in a game that has just begun.

private:
    static double share() { return last_ = std::fmod(last_ + 0.618033988749895, 1.0); }
    static inline double last_ = 0;
    float interval_;
    double next_ = 0;
};
