#pragma once
#include "platform/scene/component.h"

/// What a melee weapon shoots besides: bolts from a staff, slashes from a sword. Its bearer has what fires them.
class meleeWeaponRangeAttacksSystem : public component {
public:
    struct rangeWeaponInfo {
        std::string Name;
        int rangeWeaponID = 0;
        std::vector<ref<transform>> projectilePosition;  ///< They begin there.
        bool useEventOnRangeWeapon = false;
        event<> eventOnRangeWeapon;  ///< With every shot.
    };

    std::vector<shared<rangeWeaponInfo>> rangeWeaponInfoList;
};
