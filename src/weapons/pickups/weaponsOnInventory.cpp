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

using parts = playerComponentsManager;
using piece = shared<inventoryInfo>;

void weaponOnInventory::eventOnDropObject(ref<sceneObject>) {
    if (mainWeaponPickup) weaponName = mainWeaponPickup->weaponName;
    if (mainInventoryObject) remainingAmmo = mainInventoryObject->record()->projectilesInMagazine;
}

// Combined with a weapon in the pockets, be that equipped or not

/// The rig stands for the one in use. For another one of its kind it is that for a moment.
template <class F> static void workOn(inventoryInfo& weapon, F&& work) {
    const ref<weaponObjectInfo> rig = weapon.mainWeaponObjectInfo;
    if (weapon.isEquiped || !rig) return work();
    inventoryInfo inUse;
    rig->pack(inUse);
    rig->unpack(weapon);
    work();
    rig->pack(weapon);
    rig->unpack(inUse);
}
static piece weaponOf(const inventoryManager& pockets) {
    for (const auto& it : {pockets.getCurrentFirstObjectToCombine(), pockets.getCurrentSecondObjectToCombine()}) if (it && it->isFireWeapon()) return it;
    return nullptr;
}

void ammoOnInventory::activateCombineObjectActionOnInventory(ref<sceneObject> currentPlayer, piece inventoryInfoToUse) {
    const auto pockets = partOf(currentPlayer, &parts::mainInventoryManager);
    const auto arms = partOf(currentPlayer, &parts::mainPlayerWeaponsManager);
    if (!pockets || !arms) return;
    if (mainAmmoPickup) ammoName = mainAmmoPickup->ammoName;
    const piece weapon = weaponOf(*pockets), rounds = inventoryInfoToUse;
    const auto gun = arms->getWeaponSystemByName(ammoName);
    if (!weapon || !gun || !weapon->mainWeaponObjectInfo || weapon->mainWeaponObjectInfo->getWeaponAmmoName() != rounds->Name) {
        logInformation("Weapon selected doesn't use the ammo of the " + ammoName);
        return pockets->setCombineObjectsWithNewBehaviorResult(0, false);
    }
    int amount = rounds->storeTotalAmountPerUnit ? rounds->amount : rounds->amountPerUnit;
    bool isFull = false;
    logInformation("ammo selected for the weapon " + ammoName);
    logInformation("amount available " + toText(amount));
    workOn(*weapon, [&] {
        if (arms->hasAmmoLimit(ammoName)) amount = arms->hasMaximumAmmoAmount(ammoName) ? 0 : applyDamage::getPlayerWeaponAmmoAmountToPick(arms, ammoName, amount);
        if (gun->isUseRemainAmmoFromInventoryActive()) {
            const int space = std::max(gun->getAmmoAmountToRefillMagazine(), 0);
            logInformation("magazine free space " + toText(space));
            isFull = space < 1;
            amount = std::min(amount, space);
        }
        if (amount < 1) return;
        arms->setWeaponRemainAmmoFromInventory(gun);
        arms->AddAmmo(amount, ammoName);
    });
    pockets->setCombineObjectsWithNewBehaviorResult(amount, amount > 0 || isFull);
}
void weaponAttachmentOnInventory::activateCombineObjectActionOnInventory(ref<sceneObject> currentPlayer, piece) {
    const auto pockets = partOf(currentPlayer, &parts::mainInventoryManager);
    const auto arms = partOf(currentPlayer, &parts::mainPlayerWeaponsManager);
    if (!pockets || !arms) return;
    if (mainWeaponAttachmentPickup) attachmentName = mainWeaponAttachmentPickup->attachmentName;
    bool fits = false, isThere = false;
    const piece weapon = weaponOf(*pockets);
    if (weapon) {
        const auto rig = arms->getIKWeaponSystem(weapon->Name);
        const auto fittings = rig ? rig->getWeaponAttachmentSystem() : nullptr;
        workOn(*weapon, [&] {
            fits = arms->pickupAttachment(weapon->Name, attachmentName);
            isThere = !fits && fittings && fittings->hasAttachment(attachmentName);
        });
        if (!fits) arms->showCantPickAttacmentMessage(attachmentName);
    }
    pockets->setCombineObjectsWithNewBehaviorResult(1, fits);
    if (!isThere) return;
    const std::string key = pockets->playerInput ? pockets->playerInput->keyToRead("Attachments") : std::string();
    pockets->showObjectMessage("The " + weapon->Name + " has one already" + (key.empty() || key == "None" ? "" : ": " + key + " fits it"), pockets->usedObjectMessageTime);
}

void weaponAmmoUsingPlayerStat::useWeaponAmmo() { if (mainPlayerStatsSystem) mainPlayerStatsSystem->usePlayerStat(statToUseName, amountToUsePerShoot); }

// For tools

void weaponInventoryTemplateCreationSystem::createInventoryTemplateObject() { if (const auto pickup = object().get<weaponPickup>()) pickup->setWeaponName(itsName()); }
void ammoInventoryTemplateCreationSystem::createInventoryTemplateObject() { if (const auto pickup = object().get<ammoPickup>()) pickup->setAmmoName(withWords(itsName(), " Ammo", "")); }
void weaponAttachmentInventoryTemplateCreationSystem::createInventoryTemplateObject() { if (const auto pickup = object().get<weaponAttachmentPickup>()) pickup->setAttachmentName(itsName()); }
