#pragma once
#include "platform/scene/component.h"

/// The health of a character or a thing.
class health : public component {
public:
    void checkIfEnabledStateCanChange(bool state);
};
