#include "weapons/pickups/weaponPickups.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "inventory/inventoryInfo.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/chestSystem.h"
#include "inventory/pickups/pickUpManager.h"
#include "inventory/pickups/pickUpObject.h"
#include "npc/brain/findObjectivesSystem.h"
#include "platform/scene/rules.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// Tells of firearms that nobody in the scene can take, also in chests.
static std::string whyNobodyTakes(const weaponPickup& pickup) {
    const auto item = pickup.object().get<inventoryObject>();
    const std::string& name =
            pickup.weaponName.empty() && item && item->inventoryObjectInfo ? item->inventoryObjectInfo->Name : pickup.weaponName;
    const auto hasThatName = [&](const auto& gun) { return gun->weaponSettings.Name == name; };
    return std::ranges::any_of(checkedScene::all<playerWeaponSystem>(), hasThatName)
            ? ""
            : "nobody can take it: no character has a weapon called \"" + name + "\" below his weapons";
}

static std::string whyNobodyTakesContent(const chestSystem& chest) {
    const auto manager = checkedScene::find<pickUpManager>();
    if (manager)
        for (const auto& group : chest.chestPickUpList)
            for (const auto& entry : group->chestPickUpTypeList)
                for (const auto& category : manager->mainPickUpList) {
                    const auto type = firstNamed(category->pickUpTypeList, entry->name);
                    const auto pickup = type && type->pickUpObject ? type->pickUpObject->getBelow<weaponPickup>(true) : nullptr;
                    if (const std::string why = pickup ? whyNobodyTakes(*pickup) : ""; !why.empty()) return entry->name + ": " + why;
                }
    return {};
}

static const faults offers[] = {{whyNobodyTakes}, {whyNobodyTakesContent}};

using components = playerComponentsManager;

// A weapon. Who keeps none in the inventory has one of a kind at most

const std::string& weaponPickup::resolveWeaponName() {
    if (weaponName.empty() && mainPickupObject->inventoryObjectManager)
        weaponName = mainPickupObject->inventoryObjectManager->completeInfo()->Name;
    return weaponName;
}

bool weaponPickup::checkIfCanBePicked() {
    if (finderIsVehicle) return false;
    const ref<sceneObject> character = finderIsCharacter ? npc : player;
    weaponsManager = partOf(character, &components::mainPlayerWeaponsManager);
    if (!weaponsManager) return false;
    playerWeaponsManager& weapons = *weaponsManager;
    resolveWeaponName();
    if (weapons.isAimingWeapons() || weapons.weaponsAreMoving() || weapons.currentWeaponIsMoving()) return false;
    const auto targetFinder = finderIsCharacter ? character->getBelow<findObjectivesSystem>() : nullptr;
    if (finderIsCharacter && !(targetFinder && targetFinder->searchingWeapon)) return false;

    const bool goesToInventory = finderIsPlayer && weapons.storePickedWeaponsOnInventory && mainPickupObject->inventoryObjectManager;
    const bool canHave = weapons.checkIfWeaponCanBePicked(weaponName)
            || (goesToInventory && weapons.canStoreAnyNumberSameWeaponState() && weapons.checkIfWeaponExists(weaponName));
    if (!canHave) return false;
    storePickedWeaponsOnInventory = goesToInventory;
    if (goesToInventory) return tryStoreInInventory();
    amountTaken = 1;
    return canPickCurrentObject = true;
}

void weaponPickup::confirmTakePickup() {
    if (!storePickedWeaponsOnInventory) {
        const bool canHave = weaponsManager && weaponsManager->checkIfWeaponCanBePicked(weaponName);  // another one may have come first
        if (!canHave || !weaponsManager->pickWeapon(weaponName)) return mainPickupObject->leaveRest();
        if (const auto& pickedObject = mainPickupObject->inventoryObjectManager;
                pickedObject && pickedObject->completeInfo()->hasWeaponState())
            weaponsManager->getIKWeaponSystem(weaponName)->readWeaponState(*pickedObject->completeInfo());
        --mainPickupObject->amount;
    }
    announcePickup(weaponName + " Picked");
    removeOrLeaveRest();
}

// Rounds

bool ammoPickup::checkIfCanBePicked() {
    if (storePickupOnInventory) return finderIsPlayer && tryStoreInInventory();
    amountTaken = finderIsVehicle ? countRoundsForVehicle() : countRoundsForWeapon();
    mainPickupObject->amount -= mainPickupObject->inventoryAmountPicked = amountTaken;
    return canPickCurrentObject = amountTaken > 0;
}

int ammoPickup::countRoundsForWeapon() {
    const ref<sceneObject> character = finderIsCharacter ? npc : player;
    weaponsManager = partOf(character, &components::mainPlayerWeaponsManager);
    if (!weaponsManager) return 0;
    const auto inventory = partOf(character, &components::mainInventoryManager);
    if (!weaponsManager->checkIfWeaponIsAvailable(ammoName)) {
        if (!inventory || !inventory->existInPlayerInventoryFromName(ammoName)) {
            mainPickupObject->showRecieveInfo(unableToPickAmmoMessage);
            return 0;
        }
        if (showDebugPrint)
            logInformation("weapon is available in the inventory not equipped, but the ammo can be taken and added directly to the weapon");
    }
    if (!weaponsManager->hasAmmoLimit(ammoName)) return mainPickupObject->amount;
    if (!weaponsManager->hasMaximumAmmoAmount(ammoName))
        return applyDamage::getPlayerWeaponAmmoAmountToPick(weaponsManager, ammoName, mainPickupObject->amount);
    if (showDebugPrint) logInformation("maximum amount on " + ammoName);
    return 0;
}

int ammoPickup::countRoundsForVehicle() {
    const auto vehicleWeapons = vehicle ? vehicle->getBelow<vehicleWeaponSystem>() : nullptr;
    if (!vehicleWeapons || !vehicleWeapons->checkIfWeaponIsAvailable(ammoName)) return 0;
    if (!vehicleWeapons->hasAmmoLimit(ammoName)) return mainPickupObject->amount;
    return vehicleWeapons->hasMaximumAmmoAmount(ammoName)
            ? 0
            : applyDamage::getVehicleWeaponAmmoAmountToPick(vehicleWeapons, ammoName, mainPickupObject->amount);
}

/// What finds no room stays here: others may have come first, or the taker has gone.
void ammoPickup::giveRounds() {
    int taken = 0;
    if (finderIsVehicle) {
        if (const auto& hub = mainPickupObject->vehicleHUD) hub->getAmmo(ammoName, taken = amountTaken);
    } else if (weaponsManager) {
        weaponsManager->instantiateWeaponInRunTime(ammoName);  // it may have lain in the inventory only
        if (const auto gun = weaponsManager->getWeaponSystemByName(ammoName))
            taken = gun->receiveRounds(std::min(amountTaken, gun->freeAmmoSpace()));
    }
    mainPickupObject->amount += amountTaken - taken;
    amountTaken = taken;
}

void ammoPickup::confirmTakePickup() {
    if (!storePickupOnInventory) {
        giveRounds();
        if (amountTaken < 1) return removeOrLeaveRest();
    }
    announcePickup("Ammo " + ammoName + " x " + toText(amountTaken) + (storePickupOnInventory ? " Stored" : ""));
    removeOrLeaveRest();
}

// Something for a weapon

bool weaponAttachmentPickup::checkIfCanBePicked() {
    if (!finderIsPlayer) return false;
    if (storePickupOnInventory) return tryStoreInInventory();
    weaponsManager = partOf(player, &components::mainPlayerWeaponsManager);
    if (!weaponsManager) return false;
    // he has yet to find it
    const bool lacksWeapon = weaponsManager->checkIfWeaponExists(weaponName) && !weaponsManager->checkIfWeaponIsAvailable(weaponName);
    if (lacksWeapon || !weaponsManager->pickupAttachment(weaponName, attachmentName)) {
        weaponsManager->showCantPickAttacmentMessage(attachmentName);
        return false;
    }
    --mainPickupObject->amount;
    amountTaken = 1;
    return canPickCurrentObject = true;
}

void weaponAttachmentPickup::confirmTakePickup() {
    announcePickup("Attachment " + attachmentName + (storePickupOnInventory ? " Stored" : " Picked"));
    removeOrLeaveRest();
}
