#pragma once
#include "platform/math/math.h"
#include "platform/time/clock.h"

/// How far a look goes in this time: a mouse or a finger has gone its way already (`motion`, a part of `axis`); a stick and
/// whatever turns by itself give so much for each 0.02 seconds.
inline vector2 lookInput(vector2 axis, vector2 motion, float time) { return motion + (axis - motion) * (time / 0.02f); }
/// The frame's time for input: slow motion does not slow it, a pause stops it.
inline float inputFrameTime() { return frameTime() == 0 ? 0 : realFrameTime(); }
