#pragma once
#include "inventory/objectOnInventory.h"
#include "inventory/otherObjectsOnInventory.h"

class ammoPickup;
class playerStatsSystem;
class weaponAttachmentPickup;
class weaponPickup;

/// A firearm in the inventory; on the ground it remembers what was in the magazine.
class weaponOnInventory : public objectOnInventory {
public:
    ref<weaponPickup> mainWeaponPickup;
    std::string weaponName;
    int remainingAmmo = -1;  ///< As its `inventoryInfo` tells when it is dropped; -1 before.

    void eventOnDropObject(ref<sceneObject> currentPlayer) override;
};

class ammoOnInventory : public objectOnInventory {
public:
    ref<ammoPickup> mainAmmoPickup;
    std::string ammoName;

    void activateCombineObjectActionOnInventory(ref<sceneObject> currentPlayer, shared<inventoryInfo> inventoryInfoToUse) override;
};

class weaponAttachmentOnInventory : public objectOnInventory {
public:
    ref<weaponAttachmentPickup> mainWeaponAttachmentPickup;
    std::string attachmentName;

    void activateCombineObjectActionOnInventory(ref<sceneObject> currentPlayer, shared<inventoryInfo> inventoryInfoToUse) override;
};

/// Pays each shot of a weapon with a stat of its carrier.
class weaponAmmoUsingPlayerStat : public component {
public:
    ref<playerStatsSystem> mainPlayerStatsSystem;
    std::string statToUseName;
    float amountToUsePerShoot = 0;

    void useWeaponAmmo();
};

// For tools: give the pickup of a new thing its name
class weaponInventoryTemplateCreationSystem : public inventoryTemplateCreationSystem {
public:
    void createInventoryTemplateObject() override;
};

class ammoInventoryTemplateCreationSystem : public inventoryTemplateCreationSystem {
public:
    void createInventoryTemplateObject() override;
};

class weaponAttachmentInventoryTemplateCreationSystem : public inventoryTemplateCreationSystem {
public:
    void createInventoryTemplateObject() override;
};
