#pragma once
#include "platform/scene/ref.h"
#include <string>
#include <vector>

struct persistanceWeaponAttachmentPlaceInfo;

// Firearms and melee weapons, as saved games hold them.

struct persistanceWeaponInfo {
    std::string Name;
    /// Its place among the character's firearms. Below 0 it is one in the inventory (-1 is the first thing there) or in
    /// the bank (from -1001 on), and tells only what sits on it and, as the current one, that it was in his hand.
    int index = 0;
    bool isWeaponEnabled = false, isCurrentWeapon = false;
    int remainingAmmo = 0;  ///< Reserve and magazine.
    bool weaponUsesAttachment = false;
    std::vector<shared<persistanceWeaponAttachmentPlaceInfo>> weaponAttachmentPlaceList;
};

struct persistanceWeaponListByPlayerInfo {
    int playerID = 0;
    std::vector<shared<persistanceWeaponInfo>> weaponList;
};

struct persistanceWeaponListBySaveSlotInfo {
    int saveNumber = 0;
    std::vector<shared<persistanceWeaponListByPlayerInfo>> playerWeaponList;
};

struct persistanceMeleeInfo {
    int weaponActiveIndex = 0;  ///< Its place among the character's templates; below 0, from -1 down, among those of his shields.
    bool isCurrentWeapon = false;
};

struct persistanceMeleeWeaponInfo {
    int playerID = 0;
    std::vector<shared<persistanceMeleeInfo>> meleeList;
};

struct persistanceMeleeWeaponListBySaveSlotInfo {
    int saveNumber = 0;
    std::vector<shared<persistanceMeleeWeaponInfo>> meleeWeaponList;
};
