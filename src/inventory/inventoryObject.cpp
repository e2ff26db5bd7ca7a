/*
 * Ties a scene object that can lie in an inventory to the component that knows its behaviour.
 * inventoryObject completes its record from the catalogue and passes use, combine, carry, pick,
 * drop and equip on to its objectOnInventory, if it has one. That class answers them with empty
 * defaults, and has helpers for remote events, abilities, the amount used and closing the menu.
 * These find what they need through the player handed to them.
 */
#include "inventory/inventoryObject.h"
#include "blocks/assignMissing.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "inventory/inventoryInfo.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/objectOnInventory.h"

void inventoryObject::dataLoaded() {
    if (!inventoryObjectInfo) inventoryObjectInfo = std::make_shared<inventoryInfo>();
    assignMissing(object(), mainObjectOnInventory);
    // The first inventoryObject to load keeps the link, so several may share one objectOnInventory
    // without taking it from each other.
    if (mainObjectOnInventory && !mainObjectOnInventory->mainInventoryObject) mainObjectOnInventory->mainInventoryObject = this;
}

// Returns the own record if that has a scene object already or the catalogue has no entry for its
// name, otherwise a filled copy of the entry. The result is never null, but it can still be
// incomplete.
shared<inventoryInfo> inventoryObject::completeInfo() {
    if (!inventoryObjectInfo) inventoryObjectInfo = std::make_shared<inventoryInfo>();
    if (inventoryObjectInfo->inventorySceneObject) return inventoryObjectInfo;
    const auto catalogue = world().first<inventoryListManager>();
    const auto entry = catalogue ? catalogue->getInventoryInfoFromName(inventoryObjectInfo->Name) : nullptr;
    if (!entry) return inventoryObjectInfo;
    // A copy, so that setting the amount does not change the catalogue's entry for everything else
    // of that name.
    const auto complete = std::make_shared<inventoryInfo>(*entry);
    // Of the own record only the amount survives: with 5 here and 1 in the entry, the result has
    // 5.
    complete->amount = inventoryObjectInfo->amount;
    // On a template the copy is not stored, so each call makes a new one, and what a caller
    // changes in it is lost. Elsewhere it replaces the own record, and later calls return that
    // same one once it has a scene object.
    return object().isTemplate() ? complete : inventoryObjectInfo = complete;  // the next scene may have another catalogue
}

void inventoryObject::useObjectOnNewBehavior(ref<sceneObject> currentPlayer, int amountToUse) {
    if (mainObjectOnInventory) mainObjectOnInventory->activateUseObjectActionOnInventory(currentPlayer, amountToUse);
}

void inventoryObject::combineObjectsOnNewBehavior(ref<sceneObject> currentPlayer, shared<inventoryInfo> inventoryInfoToUse) {
    if (mainObjectOnInventory) mainObjectOnInventory->activateCombineObjectActionOnInventory(currentPlayer, inventoryInfoToUse);
}

void inventoryObject::carryPhysicalObjectFromInventory(ref<sceneObject> currentPlayer) {
    if (mainObjectOnInventory) mainObjectOnInventory->carryPhysicalObjectFromInventory(currentPlayer);
}

void inventoryObject::eventOnPickObjectNewBehaviour(ref<sceneObject> currentPlayer) {
    if (mainObjectOnInventory) mainObjectOnInventory->eventOnPickObject(currentPlayer);
}

void inventoryObject::eventOnDropObjectNewBehaviour(ref<sceneObject> currentPlayer) {
    if (mainObjectOnInventory) mainObjectOnInventory->eventOnDropObject(currentPlayer);
}

// False without a mainObjectOnInventory, the same answer as the default gives.
bool inventoryObject::setObjectEquippedStateOnInventoryOnNewBehavior(ref<sceneObject> currentPlayer, bool state) {
    return mainObjectOnInventory && mainObjectOnInventory->setObjectEquippedStateOnInventory(currentPlayer, state);
}

// What most kinds leave alone

void objectOnInventory::activateUseObjectActionOnInventory(ref<sceneObject>, int) {}

void objectOnInventory::activateCombineObjectActionOnInventory(ref<sceneObject>, shared<inventoryInfo>) {}

void objectOnInventory::carryPhysicalObjectFromInventory(ref<sceneObject>) {}

void objectOnInventory::eventOnPickObject(ref<sceneObject>) {}

void objectOnInventory::eventOnDropObject(ref<sceneObject>) {}

bool objectOnInventory::setObjectEquippedStateOnInventory(ref<sceneObject>, bool) { return false; }

void objectOnInventory::checkRemoteEvents(ref<sceneObject> currentPlayer) {
    if (useRemoteEvent)
        remoteEventSystem::callEvents(partOf(currentPlayer, &playerComponentsManager::mainRemoteEventSystem), remoteEventList);
}

static ref<transform> transformOf(const ref<sceneObject>& player) { return player ? ref<transform>(&player->transform) : nullptr; }

void objectOnInventory::checkIfEnableAbilitiesOnUseInventoryObject(ref<sceneObject> currentPlayer) {
    if (useAbilitiesListToEnableOnUseInventoryObject && currentPlayer)
        MVX_Utils::enableOrDisableAbilityGroupByName(transformOf(currentPlayer), false, abilitiesListToEnableOnUseInventoryObject);
}

void objectOnInventory::checkIfActivateAbilitiesOnUseInventoryObject(ref<sceneObject> currentPlayer) {
    if (activateAbilityOnUseInventoryObject && currentPlayer)
        MVX_Utils::activateAbilityByName(transformOf(currentPlayer), abilityNameToActiveOnUseInventoryObject, abilityIsTemporallyActivated);
}

// False if using this thing starts no ability, so such a thing is never held back by one.
bool objectOnInventory::checkIfAbilitiesOnUseOrCooldown(ref<sceneObject> currentPlayer) {
    return activateAbilityOnUseInventoryObject && currentPlayer
            && MVX_Utils::checkIfAbilitiesOnUseOrCooldown(transformOf(currentPlayer), abilityNameToActiveOnUseInventoryObject);
}

void objectOnInventory::reportAmountUsed(const ref<sceneObject>& player, int amountUsed) {
    if (const auto inventory = partOf(player, &playerComponentsManager::mainInventoryManager))
        inventory->setUseObjectWithNewBehaviorResult(amountUsed);
}

void objectOnInventory::closeMenuIfWanted(const ref<sceneObject>& player, int amountUsed) {
    const auto inventory = partOf(player, &playerComponentsManager::mainInventoryManager);
    const bool closes = closeInventoryOnObjectUsed || activateAbilityOnUseInventoryObject;  // over an open menu no ability begins
    // An amount of 0 means that nothing was used, and then the menu stays open.
    if (closes && amountUsed > 0 && inventory && inventory->isInventoryMenuOpened()) inventory->openOrCloseInventory(false);
}

/// Several kinds may have one template: what he uses says which it is.
int objectOnInventory::getAmountPerUnit(const ref<sceneObject>& player) const {
    // The item in use comes first, because mainInventoryObject is just the one that linked itself
    // first and may be of another name.
    const auto inventory = partOf(player, &playerComponentsManager::mainInventoryManager);
    if (const auto used = inventory ? inventory->getItemInUse() : nullptr)
        return inventory->getInventoryObjectAmountPerUnitByName(used->Name);
    // With nothing in use the linked object's record counts, completed from the catalogue where
    // possible. Without a link the answer is 0.
    return mainInventoryObject ? mainInventoryObject->completeInfo()->amountPerUnit : 0;
}
