#pragma once
#include "platform/scene/component.h"

class renderer;

/// Fades an object out and removes it.
class fadeObject : public component {
public:
    float vanishSpeed = 0;                     ///< Alpha a second.
    ref<renderer> meshRenderer;                ///< The first one below its object when empty.
    bool sendObjectToPoolSystemToDisable = false;
    color originalColor;
    bool originalColorStored = false;

    void activeVanish(float newSpeed);         ///< 0 or less keeps the speed.

private:
    routine vanish();
    routineSlot vanishRoutine;
};
