#pragma once
#include "platform/math/math.h"
#include "platform/time/clock.h"

/// The course of one move toward a target, asked once a frame: `value = lerp(value, target, way.share())`.
/// It gathers speed on the way and is there when its time has passed. Without time, or without speed, it arrives at once.
class glide {
public:
    explicit glide(float seconds) : seconds_(seconds) {}
    static glide atSpeed(float distance, float speed) { return glide(speed > 0 ? distance / speed : 0); }

    /// How much of the way that is left to go in this frame, up to all of it.
    float share() {
        passed_ += frameTime();
        return seconds_ > 0 ? clamp01(passed_ / seconds_) : 1;
    }
    /// It should have been there this long ago, so something keeps it from arriving.
    bool isLate(float grace = 1) const { return passed_ > seconds_ + grace; }

private:
    float seconds_, passed_ = 0;
};
