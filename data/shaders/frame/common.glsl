// What all shaders of one camera's picture share. Laid out as `sceneUniforms` in src/platform/graphics/inside/sceneUniforms.h.
struct lamp {
    vec4 place;        // w: how far it reaches
    vec4 light;        // w: cosine of half its opening; below -1 it shines all around
    vec4 way;
};
layout(std140) uniform scenery {
    mat4 toClip;
    mat4 toShadow;
    vec4 eye;          // w: seconds since the start, for what moves by itself
    vec4 eyeRight, eyeUp, eyeForward;   // right and up as long as the picture's half size at a distance of 1
    vec4 sunWay;       // toward the sun; w: how dark its shadows are
    vec4 sunLight;
    vec4 skyAbove, skyHorizon, ground;
    vec4 haze;         // w: where it begins
    vec4 measures;     // picture size in pixels; one by the haze's depth; number of lamps
    lamp lamps[16];
};
