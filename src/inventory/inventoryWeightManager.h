#pragma once
#include "platform/scene/component.h"

/// How much a character can carry.
class inventoryWeightManager : public component {
public:
    void increaseInventoryBagWeight(float newValue);
};
