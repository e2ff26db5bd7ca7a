#pragma once
#include "platform/math/matrix.h"

/// What all shaders of one camera's picture share; data/shaders/frame/common.glsl has the same layout and says what each holds.
struct sceneUniforms {
    struct vec4 {
        float x = 0, y = 0, z = 0, w = 0;
    };

    struct lamp {
        vec4 place, light, way;
    };

    static constexpr int maxLamps = 16;
    matrix4 toClip, toShadow;
    vec4 eye, eyeRight, eyeUp, eyeForward;
    vec4 sunWay, sunLight;
    vec4 skyAbove, skyHorizon, ground;
    vec4 haze, measures;
    lamp lamps[maxLamps];
};

inline sceneUniforms::vec4 toVec4(vector3 v, float w = 0) { return {v.x, v.y, v.z, w}; }

inline sceneUniforms::vec4 toVec4(color c, float w) { return {c.r, c.g, c.b, w}; }
