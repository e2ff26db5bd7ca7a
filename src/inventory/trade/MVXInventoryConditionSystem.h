#pragma once
#include "core/MVXConditionInfo.h"

/// Asks whether a character carries something: a key, three gems, no weapon in hand.
class MVXInventoryConditionSystem : public MVXConditionInfo {
public:
    struct inventoryConditionInfo {
        std::string inventoryObjectName;
        int inventoryAmount = 0;           ///< 0: none is needed; but if there is one …
        bool inventoryIsEquipped = false;  ///< … it must be equipped.
    };

    std::vector<shared<inventoryConditionInfo>> inventoryConditionInfoList;
    bool checkIfInventoryIsEmpty = false, checkIfAnyWeaponIsEquipped = false, anyWeaponMustBeEquipped = false;

    void checkIfConditionComplete() override;
};
