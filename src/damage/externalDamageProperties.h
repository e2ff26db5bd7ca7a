#pragma once
#include "platform/scene/component.h"

/// Tells a thing without health who shot it.
class externalDamageProperties : public component {
public:
    event<ref<sceneObject>> eventToSetDamageOwner;
    ref<sceneObject> currentDamageOwner;

    void setDamageOwner(ref<sceneObject> newOwner) {
        currentDamageOwner = newOwner;
        eventToSetDamageOwner(newOwner);
    }
};
