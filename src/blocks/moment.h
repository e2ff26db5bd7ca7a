#pragma once
#include "platform/time/clock.h"

/// A point in game time, as exact after hours as at the start. One that was never set lies at the start of the program.
class moment {
public:
    void set() { at_ = gameTime().time; }                                   ///< Now.
    void forget() { at_ = 0; }
    double passed() const { return gameTime().time - at_; }                 ///< Seconds since.
    bool isOver(double seconds) const { return passed() > seconds; }        ///< More than that has passed.

private:
    double at_ = 0;
};
