#pragma once
#include "platform/scene/component.h"

class weaponObjectInfo;

/// The melee weapons that a character owns.
class meleeWeaponsGrabbedManager : public component {
public:
    ref<weaponObjectInfo> getWeaponGrabbedByName(const std::string& weaponName);
};
