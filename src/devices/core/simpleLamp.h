#pragma once
#include "platform/scene/component.h"

class soundClip;
class soundSource;

/// Goes on and off once it has a bulb.
class simpleLamp : public component {
public:
    ref<sceneObject> lampLight;
    bool hasLamp = false;
    ref<soundClip> switchSound;
    ref<soundSource> audioSource;

    void lampPlaced() { hasLamp = true; }

    void activateDevice();
};
