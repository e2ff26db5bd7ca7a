#pragma once
#include "platform/time/clock.h"
#include <algorithm>
#include <cmath>
#include <limits>

/// When the latest event of a regular series was due: the next counts from then, whatever the frame rate. Late by a whole interval: now.
inline double lastDueTime(double last, double interval) {
    const gameClock& clock = gameTime();
    const double overdue = std::min(clock.time - last - interval,
            static_cast<double>(std::max(frameTime(), clock.realFrameTime * clock.scale)));  // it may be asked in steps or in frames
    return clock.time - (overdue < interval ? overdue : 0);
}

/// A point in game time, as exact after hours as at the start. What never was lies back for ever.
class timestamp {
public:
    void setToNow() { time_ = gameTime().time; }

    /// For what comes again and again: once the interval is over, the next one counts from when it was due.
    void advanceToDueTime(double interval) {
        if (hasElapsed(interval)) time_ = isSet() ? lastDueTime(time_, interval) : gameTime().time;
    }

    void clear() { *this = {}; }

    bool isSet() const { return std::isfinite(time_); }

    double elapsed() const { return gameTime().time - time_; }  ///< Seconds since.

    bool hasElapsed(double seconds) const { return elapsed() > seconds; }  ///< More than that has passed.

private:
    double time_ = -std::numeric_limits<double>::infinity();
};
