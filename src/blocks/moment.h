#pragma once
#include "platform/time/clock.h"
#include <algorithm>
#include <cmath>
#include <limits>

/// When what comes at intervals was due: the next one counts from then, whatever the frame rate. Who is late by a whole one begins anew.
inline double beat(double last, double measure) {
    const gameClock& clock = gameTime();
    const double late = std::min(clock.time - last - measure, static_cast<double>(std::max(frameTime(), clock.realFrameTime * clock.scale)));  // steps and frames look
    return clock.time - (late < measure ? late : 0);
}

/// A point in game time, as exact after hours as at the start. What never was lies back for ever.
class moment {
public:
    void set() { at_ = gameTime().time; }                                   ///< Now.
    /// For what comes again and again: told each time that it is done. What else is done in the same interval changes nothing.
    void setToBeat(double measure) { if (isOver(measure)) at_ = wasEver() ? beat(at_, measure) : gameTime().time; }
    void forget() { *this = {}; }
    bool wasEver() const { return std::isfinite(at_); }
    double passed() const { return gameTime().time - at_; }                 ///< Seconds since.
    bool isOver(double seconds) const { return passed() > seconds; }        ///< More than that has passed.

private:
    double at_ = -std::numeric_limits<double>::infinity();
};
