#pragma once
#include "platform/scene/component.h"

class playerWeaponSystem;

/// A firearm in a character's hands.
class IKWeaponSystem : public component {
public:
    bool weaponEnabled = false;               ///< The character has it.
    ref<playerWeaponSystem> weaponSystemManager;

    std::string getWeaponSystemName();
};
