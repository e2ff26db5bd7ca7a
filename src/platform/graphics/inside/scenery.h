#pragma once
#include "platform/math/matrix.h"

/// What all shaders of one camera's picture share; the same layout as in data/shaders/frame/common.glsl.
struct scenery {
    struct four { float x = 0, y = 0, z = 0, w = 0; };
    struct lamp { four place, light, way; };
    static constexpr int mostLamps = 16;
    matrix4 toClip, toShadow;
    four eye, eyeRight, eyeUp, eyeForward;
    four sunWay, sunLight;
    four skyAbove, skyHorizon, ground;
    four haze, measures;
    lamp lamps[mostLamps];
};
inline scenery::four toFour(vector3 v, float w = 0) { return {v.x, v.y, v.z, w}; }
inline scenery::four toFour(color c, float w) { return {c.r, c.g, c.b, w}; }
