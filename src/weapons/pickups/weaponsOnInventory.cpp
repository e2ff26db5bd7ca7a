#include "weapons/pickups/weaponsOnInventory.h"
#include "abilities/stats/playerStatsSystem.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "input/playerInputManager.h"
#include "inventory/inventoryInfo.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryObject.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/pickups/weaponPickups.h"

using components = playerComponentsManager;
using sharedItem = shared<inventoryInfo>;

void weaponOnInventory::eventOnDropObject(ref<sceneObject>) {
    if (mainWeaponPickup) weaponName = mainWeaponPickup->weaponName;
    if (mainInventoryObject) remainingAmmo = mainInventoryObject->completeInfo()->projectilesInMagazine;
}

// Combined with a weapon in the inventory, be that equipped or not

/// All weapons of a kind share one rig, which holds the contents of the one in use. During `work` it holds those of this weapon.
template <class F>
static void withContentsInRig(inventoryInfo& weapon, F&& work) {
    const ref<weaponObjectInfo> rig = weapon.mainWeaponObjectInfo;
    if (weapon.isEquiped || !rig) return work();
    inventoryInfo savedContents;
    rig->writeWeaponState(savedContents);
    rig->readWeaponState(weapon);
    work();
    rig->writeWeaponState(weapon);
    rig->readWeaponState(savedContents);
}

static sharedItem weaponToCombine(const inventoryManager& inventory) {
    for (const auto& item : {inventory.getCurrentFirstObjectToCombine(), inventory.getCurrentSecondObjectToCombine()})
        if (item && item->isFireWeapon()) return item;
    return nullptr;
}

void ammoOnInventory::activateCombineObjectActionOnInventory(ref<sceneObject> currentPlayer, sharedItem inventoryInfoToUse) {
    const auto inventory = partOf(currentPlayer, &components::mainInventoryManager);
    const auto weapons = partOf(currentPlayer, &components::mainPlayerWeaponsManager);
    if (!inventory || !weapons) return;
    if (mainAmmoPickup) ammoName = mainAmmoPickup->ammoName;
    const sharedItem weapon = weaponToCombine(*inventory), ammoItem = inventoryInfoToUse;
    const auto gun = weapons->getWeaponSystemByName(ammoName);
    if (!weapon || !gun || !weapon->mainWeaponObjectInfo || weapon->mainWeaponObjectInfo->getWeaponAmmoName() != ammoItem->Name) {
        logInformation("Weapon selected doesn't use the ammo of the " + ammoName);
        return inventory->setCombineObjectsWithNewBehaviorResult(0, false);
    }
    int amount = ammoItem->storeTotalAmountPerUnit ? ammoItem->amount : ammoItem->amountPerUnit;
    bool isMagazineFull = false;
    logInformation("ammo selected for the weapon " + ammoName);
    logInformation("amount available " + toText(amount));
    withContentsInRig(*weapon, [&] {
        if (weapons->hasAmmoLimit(ammoName))
            amount = weapons->hasMaximumAmmoAmount(ammoName) ? 0 : applyDamage::getPlayerWeaponAmmoAmountToPick(weapons, ammoName, amount);
        if (gun->isUseRemainAmmoFromInventoryActive()) {
            const int space = std::max(gun->getAmmoAmountToRefillMagazine(), 0);
            logInformation("magazine free space " + toText(space));
            isMagazineFull = space < 1;
            amount = std::min(amount, space);
        }
        if (amount < 1) return;
        weapons->setWeaponRemainAmmoFromInventory(gun);
        weapons->AddAmmo(amount, ammoName);
    });
    inventory->setCombineObjectsWithNewBehaviorResult(amount, amount > 0 || isMagazineFull);
}

void weaponAttachmentOnInventory::activateCombineObjectActionOnInventory(ref<sceneObject> currentPlayer, sharedItem) {
    const auto inventory = partOf(currentPlayer, &components::mainInventoryManager);
    const auto weapons = partOf(currentPlayer, &components::mainPlayerWeaponsManager);
    if (!inventory || !weapons) return;
    if (mainWeaponAttachmentPickup) attachmentName = mainWeaponAttachmentPickup->attachmentName;
    bool wasAdded = false, weaponHasOne = false;
    const sharedItem weapon = weaponToCombine(*inventory);
    if (weapon) {
        const auto rig = weapons->getIKWeaponSystem(weapon->Name);
        const auto attachments = rig ? rig->getWeaponAttachmentSystem() : nullptr;
        withContentsInRig(*weapon, [&] {
            wasAdded = weapons->pickupAttachment(weapon->Name, attachmentName);
            weaponHasOne = !wasAdded && attachments && attachments->hasAttachment(attachmentName);
        });
        if (!wasAdded) weapons->showCantPickAttacmentMessage(attachmentName);
    }
    inventory->setCombineObjectsWithNewBehaviorResult(1, wasAdded);
    if (!weaponHasOne) return;
    const std::string key = inventory->playerInput ? inventory->playerInput->keyLabel("Attachments") : std::string();
    inventory->showObjectMessage("The " + weapon->Name + " has one already" + (key.empty() || key == "None" ? "" : ": " + key + " fits it"),
            inventory->usedObjectMessageTime);
}

void weaponAmmoUsingPlayerStat::useWeaponAmmo() {
    if (mainPlayerStatsSystem) mainPlayerStatsSystem->usePlayerStat(statToUseName, amountToUsePerShoot);
}

// For tools

void weaponInventoryTemplateCreationSystem::createInventoryTemplateObject() {
    if (const auto pickup = object().get<weaponPickup>()) pickup->setWeaponName(itemName());
}

void ammoInventoryTemplateCreationSystem::createInventoryTemplateObject() {
    if (const auto pickup = object().get<ammoPickup>()) pickup->setAmmoName(replaceAll(itemName(), " Ammo", ""));
}

void weaponAttachmentInventoryTemplateCreationSystem::createInventoryTemplateObject() {
    if (const auto pickup = object().get<weaponAttachmentPickup>()) pickup->setAttachmentName(itemName());
}
