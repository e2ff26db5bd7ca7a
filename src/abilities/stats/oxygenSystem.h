#pragma once
#include "platform/scene/component.h"

/// A character's air.
class oxygenSystem : public component {
public:
    void getOxygen(float amount);
    void refillOxygen(float refillDelay);
    float getOxygenAmountToLimit();           ///< Room that no pickup on its way has been promised.
    void addAuxOxygenAmount(float amount);
};
