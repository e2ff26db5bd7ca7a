#pragma once
#include "platform/scene/component.h"

/// A character's money.
class currencySystem : public component {
public:
    void increaseTotalMoneyAmount(float extraValue);
};
