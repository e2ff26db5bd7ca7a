#pragma once
#include "platform/scene/component.h"

/// Fights with the melee weapon that a character has grabbed.
class grabbedObjectMeleeAttackSystem : public component {
public:
    bool carryingObject = false;               ///< The weapon is in hand.

    void drawOrKeepMeleeWeapon();
    void drawOrKeepMeleeWeaponWithoutCheckingInputActive();
    std::string getCurrentMeleeWeaponName();
    bool isSecondaryAbilityActiveOnCurrentWeapon();
};
