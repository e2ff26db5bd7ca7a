#pragma once
#include "platform/scene/component.h"

/// Pulls an object its own way.
class artificialObjectGravity : public component {
public:
    void setUseCenterPointActiveState(bool state, ref<transform> newCenterPoint);
    void setGravityForceValue(bool setOriginal, float newValue);
};
