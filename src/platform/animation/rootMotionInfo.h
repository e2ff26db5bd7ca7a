#pragma once
#include "platform/math/math.h"

/// How far the animation moved its object in this frame. Each frame starts from the object's present pose;
/// without root motion nothing has moved, and the root's pose is the object's.
struct rootMotionInfo {
    vector3 deltaPosition;  ///< In the world, metres. Divide by frameTime() for a velocity.
    rotation deltaRotation;
    vector3 rootPosition;  ///< Where the object would be now, target matching included.
    rotation rootRotation;
};
