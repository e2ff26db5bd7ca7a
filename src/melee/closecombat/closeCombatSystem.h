#pragma once
#include "platform/scene/component.h"

/// Fists and feet.
class closeCombatSystem : public component {
public:
    bool currentPlayerMode = false;           ///< The character is in the mode for it.

    void enableOrDisableTriggers(bool state); ///< What its blows hit with.
};
