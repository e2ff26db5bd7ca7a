#pragma once
#include "platform/scene/ref.h"

class sceneObject;

/// What can be filled up in a character, by a pickup or from the pockets.
struct characterResource {
    float (*amountToPick)(ref<sceneObject> who, float offered);    ///< How much of it there is room for, which is then promised.
    void (*fill)(float amount, ref<sceneObject> who);

    static const characterResource health, shield, energy, stamina, oxygen, jetpackFuel;
};
