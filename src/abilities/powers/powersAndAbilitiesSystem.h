#pragma once
#include "platform/scene/component.h"

/// A character's general powers, by name.
class powersAndAbilitiesSystem : public component {
public:
    void enableGeneralPower(const std::string& powerName);
};
