#pragma once
#include "platform/math/math.h"
#include "platform/time/clock.h"

/// How far the look moves in this time. What a mouse or finger has moved (`mouseMotion`, a part of `combinedAxis`) counts as it is; the
/// rest, from sticks, is so much for each 0.02 seconds.
inline vector2 lookDeltaFor(vector2 combinedAxis, vector2 mouseMotion, float deltaTime) {
    return mouseMotion + (combinedAxis - mouseMotion) * (deltaTime / 0.02f);
}

/// The frame's time for input: slow motion does not slow it, a pause stops it.
inline float inputFrameTime() { return frameTime() == 0 ? 0 : realFrameTime(); }
