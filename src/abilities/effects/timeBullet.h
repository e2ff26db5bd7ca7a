#pragma once
#include "platform/scene/component.h"

/// Slow motion for the whole scene.
class timeBullet : public component {
public:
    void activateTimeBulletXSeconds(float timeBulletDuration, float timeScale);
    void setBulletTimeState(bool state, float timeScale);
};
