#pragma once
#include "platform/math/math.h"
#include "platform/time/clock.h"

/// The course of one move toward a target, step by step: `value = lerp(value, target, easing.advance())`.
/// It gathers speed on the way and is there when its time has passed. Without time, or without speed, it arrives at once.
class glide {
public:
    explicit glide(float seconds) : seconds_(seconds) {}
    static glide atSpeed(float distance, float speed) { return glide(speed > 0 ? distance / speed : 0); }

    /// How much of the way that is left to go in this time, up to all of it; nothing while the game is paused.
    float share(float time = frameTime()) {
        const double before = left();
        passed_ += time;
        return passed_ >= seconds_ ? 1 : static_cast<float>(1 - std::exp(left() - before));
    }
    bool isOver() const { return passed_ >= seconds_; }
    /// It should have been there this long ago, so something keeps it from arriving.
    bool isLate(float grace = 1) const { return passed_ > seconds_ + grace; }

private:
    /// The logarithm of what is left of the way by now. Of 60 frames a second each goes `elapsed_ / seconds_` of what the
    /// one before has left; this is their sum without the frames, so that it gets as far at any rate.
    double left() const {
        constexpr double rate = 60;
        const double time = 1 - std::min((passed_ + 0.5 / rate) / seconds_, 1.0);
        return rate * seconds_ * (time > 0 ? time - 1 - time * std::log(time) : -1);
    }
    float seconds_, passed_ = 0;
};
