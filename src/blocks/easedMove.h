#pragma once
#include "platform/math/math.h"
#include "platform/time/clock.h"

/// The course of one move toward a target, step by step: `value = lerp(value, target, easing.nextLerpFactor())`.
/// It gathers speed on the way and is there when its time has passed. Without time, or without speed, it arrives at once.
class easedMove {
public:
    explicit easedMove(float seconds) : seconds_(seconds) {}

    static easedMove atSpeed(float distance, float speed) { return easedMove(speed > 0 ? distance / speed : 0); }

    /// How much of the way that is left to go in this time, up to all of it; nothing while the game is paused.
    float nextLerpFactor(float time = frameTime()) {
        const double logBefore = logRemaining();
        elapsed_ += time;
        return elapsed_ >= seconds_ ? 1 : static_cast<float>(1 - std::exp(logRemaining() - logBefore));
    }

    bool isOver() const { return elapsed_ >= seconds_; }

    /// It should have been there this long ago, so something keeps it from arriving.
    bool isOverdue(float grace = 1) const { return elapsed_ > seconds_ + grace; }

private:
    /// The logarithm of what is left of the way by now. Of 60 frames a second each goes `elapsed_ / seconds_` of what the
    /// one before has left; this is their sum without the frames, so that it gets as far at any rate.
    double logRemaining() const {
        constexpr double frameRate = 60;
        const double remaining = 1 - std::min((elapsed_ + 0.5 / frameRate) / seconds_, 1.0);
        return frameRate * seconds_ * (remaining > 0 ? remaining - 1 - remaining * std::log(remaining) : -1);
    }

    float seconds_, elapsed_ = 0;
};
