#pragma once
#include "blocks/timestamp.h"
#include "platform/math/math.h"

/// Grace period: the direction of a roll or an air dash may still change just after the key.
class directionGrace {
public:
    void start(vector2 direction) { startedAt_.setToNow(), direction_ = direction, inputLength_ = length(direction); }

    /// True once for each new direction. Letting go is none: neither the one of two keys that comes up last, nor a stick that springs back.
    bool pollNewDirection(vector2 direction) {
        const double elapsed = startedAt_.elapsed();
        if (elapsed <= 0 || elapsed > 0.15) return false;
        if (length(direction) > inputLength_) releasedAt_.clear(), inputLength_ = length(direction);
        // no thumb keeps quite still
        if (length(direction) < inputLength_ - 0.1f) releasedAt_.setToNow(), inputLength_ = length(direction);
        if (length(direction) < 0.2f || dot(normalized(direction), normalized(direction_)) > 0.97f || releasedAt_.elapsed() < 0.04)
            return false;
        direction_ = direction;
        return true;
    }

private:
    timestamp startedAt_, releasedAt_;
    vector2 direction_;
    float inputLength_ = 0;
};
