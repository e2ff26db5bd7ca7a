#pragma once
#include "platform/scene/component.h"

/// Fights with the melee weapon that a character has grabbed.
class grabbedObjectMeleeAttackSystem : public component {
public:
    bool carryingObject = false;               ///< The weapon is in hand.
    bool objectThrown = false;                 ///< It flies, and will come back.
    float lastTimeObjectThrown = 0, lastTimeObjectReturn = 0;   ///< In game time.
    ref<transform> currentGrabbedObjectTransform;

    void setGrabbedObjectClonedColliderEnabledState(bool state);

    void drawOrKeepMeleeWeapon();
    void drawOrKeepMeleeWeaponWithoutCheckingInputActive();
    std::string getCurrentMeleeWeaponName();
    bool setDamageTypeAndReactionInfo(const std::string& newBuffObjectName);   ///< False: no weapon in hand has it.
    bool isSecondaryAbilityActiveOnCurrentWeapon();
};
