#pragma once
#include "inventory/objectOnInventory.h"

class grabPhysicalObjectSystem;
class meleeShieldPickup;
class meleeWeaponConsumablePickup;
class meleeWeaponPickup;

/// Raises or lowers a character's stats: food, potions.
class generalItemOnInventory : public objectOnInventory {
public:
    struct statInfo {
        std::string Name;
        float amountToAdd = 0;  ///< Once for each use, however many are used.
        bool useRemoteEvent = false;
        std::vector<std::string> remoteEventList;
    };

    std::vector<shared<statInfo>> statInfoList;

    void activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) override;
};

class meleeShieldOnInventory : public objectOnInventory {
public:
    ref<meleeShieldPickup> mainMeleeShieldPickup;  ///< Names the shield.

    void activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) override;
    bool setObjectEquippedStateOnInventory(ref<sceneObject> currentPlayer, bool state) override;
};

/// The inventory equips melee weapons by itself.
class meleeWeaponOnInventory : public objectOnInventory {
public:
    ref<meleeWeaponPickup> mainMeleeWeaponPickup;
};

/// Changes what the melee weapon in hand does for a while: oil, poison.
class meleeWeaponConsumableOnInventory : public objectOnInventory {
public:
    bool showDebugPrint = false;
    ref<meleeWeaponConsumablePickup> mainMeleeWeaponConsumablePickup;  ///< Names the effect.

    void activateUseObjectActionOnInventory(ref<sceneObject> currentPlayer, int amountToUse) override;
};

/// Taken into the hands as it leaves the inventory.
class carryPhysicallyObjectFromInventory : public objectOnInventory {
public:
    ref<grabPhysicalObjectSystem> mainGrabPhysicalObjectSystem;

    void carryPhysicalObjectFromInventory(ref<sceneObject> currentPlayer) override;
};

/// For tools: writes a new thing's name into its pickup.
class inventoryTemplateCreationSystem : public component {
public:
    virtual void createInventoryTemplateObject() {}

protected:
    std::string itemName() const;
};

class consumableInventoryTemplateCreationSystem : public inventoryTemplateCreationSystem {
public:
    void createInventoryTemplateObject() override;
};

class meleeShieldInventoryTemplateCreationSystem : public inventoryTemplateCreationSystem {
public:
    void createInventoryTemplateObject() override;
};

class meleeWeaponConsumableInventoryTemplateCreationSystem : public inventoryTemplateCreationSystem {
public:
    void createInventoryTemplateObject() override;
};

class meleeWeaponInventoryTemplateCreationSystem : public inventoryTemplateCreationSystem {
public:
    void createInventoryTemplateObject() override;
};
