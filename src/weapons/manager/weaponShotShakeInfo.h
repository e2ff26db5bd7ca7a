#pragma once
#include "platform/math/math.h"

/// How a shot shakes the view of who fires.
struct weaponShotShakeInfo {
    float shotForce = 0;  ///< The speed of the shake.
    float shakeSmooth = 0, shakeDuration = 0;
    vector3 shakePosition, shakeRotation;  ///< Metres (in first person), degrees.
};
