#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"
#include <string>

/// One camera shake: a wave of position and rotation.
struct externalShakeInfo {
    vector3 shakePosition;          ///< How far, in first person only.
    vector3 shakePositionSpeed;     ///< Radians a second.
    float shakePositionSmooth = 0;  ///< How closely the camera follows the wave.
    vector3 shakeRotation;          ///< Degrees.
    vector3 shakeRotationSpeed;
    float shakeRotationSmooth = 0;
    float shakeDuration = 0;
    bool decreaseShakeInTime = false;  ///< It fades, faster and faster.
    float decreaseShakeSpeed = 0;
    bool useDelayBeforeStartDecrease = false;
    float delayBeforeStartDecrease = 0;
    bool repeatShake = false;
    int numberOfRepeats = 0;
    float delayBetweenRepeats = 0;
    float externalShakeDelay = 0;  ///< Before its duration begins to count.
    bool useUnscaledTime = false;
};

/// A shake for either view.
struct shakePerView {
    bool sameValueBothViews = false;  ///< First person gets that of the third.
    bool useDamageShakeInThirdPerson = false;
    shared<externalShakeInfo> thirdPersonDamageShake;
    bool useDamageShakeInFirstPerson = false;
    shared<externalShakeInfo> firstPersonDamageShake;
};

struct externalShakeInfoListElement : shakePerView {
    std::string name;
};
