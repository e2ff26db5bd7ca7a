#pragma once
#include "platform/scene/component.h"

/// Fists and feet.
class closeCombatSystem : public component {
public:
    void enableOrDisableTriggers(bool state); ///< What its blows hit with.
};
