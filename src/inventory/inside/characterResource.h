#pragma once
#include "platform/scene/ref.h"

class sceneObject;

/// What can be filled up in a character, by a pickup or from the inventory.
struct characterResource {
    float (*reserveRefill)(ref<sceneObject> character, float offered);  ///< How much of it there is room for, which is reserved.
    void (*add)(float amount, ref<sceneObject> character);

    static const characterResource health, shield, energy, stamina, oxygen, jetpackFuel;
};
