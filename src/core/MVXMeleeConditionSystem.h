#pragma once
#include "core/MVXConditionInfo.h"

/// The player holds a certain melee weapon, has it in hand, or uses its second ability.
class MVXMeleeConditionSystem : public MVXConditionInfo {
public:
    bool checkIfCarryinWeapon = false;
    std::string weaponCarriedName;
    bool checkIfWeaponOnHand = false;
    bool checkIfWeaponSecondaryAbilityActive = false;

    void checkIfConditionComplete() override;
};
