#pragma once
#include "platform/time/clock.h"
#include <algorithm>

/// When a beat that was due comes: its measure counts on from then, whatever the frame rate.
inline double beat(double last, double measure) {
    const double time = gameTime().time;
    return time - std::min(time - last - measure, static_cast<double>(frameTime()));
}

/// A point in game time, as exact after hours as at the start. One that was never set lies at the start of the program.
class moment {
public:
    void set() { at_ = gameTime().time; }                                   ///< Now.
    void setToBeat(double measure) { at_ = beat(at_, measure); }            ///< For what comes again and again.
    void forget() { at_ = 0; }
    double passed() const { return gameTime().time - at_; }                 ///< Seconds since.
    bool isOver(double seconds) const { return passed() > seconds; }        ///< More than that has passed.

private:
    double at_ = 0;
};
