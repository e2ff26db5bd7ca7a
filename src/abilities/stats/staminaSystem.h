#pragma once
#include "platform/scene/component.h"

/// What a character runs, jumps and fights on.
class staminaSystem : public component {
public:
    void getStamina(float amount);
    float getStaminaAmountToLimit();          ///< Room that no pickup on its way has been promised.
    void addAuxStaminaAmount(float amount);
    void activeStaminaStateWithCustomAmount(const std::string& staminaName, float customAmountToUse, float newDelayAfterUse);
};
