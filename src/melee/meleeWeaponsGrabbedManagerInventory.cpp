// What he takes, he owns; what he owns may lie in the pockets.
#include "blocks/named.h"
#include "blocks/reach.h"
#include "blocks/reparent.h"
#include "core/playerComponentsManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/pickups/pickUpsScreenInfo.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"

meleeWeaponsGrabbedManager::ownedWeapon meleeWeaponsGrabbedManager::addOwned(const std::string& weaponName,
        const ref<sceneObject>& weaponObject) {
    const ownedWeapon entry = std::make_shared<meleeWeaponGrabbedInfo>();
    entry->Name = weaponName;
    entry->weaponInstantiated = true;
    entry->weaponStored = weaponObject;
    entry->weaponTemplateIndex = getWeaponTemplateByName(weaponName)->weaponTemplateIndex;
    if (const auto weapon = weaponOf(entry)) entry->hideWeaponMeshWhenNotUsed = weapon->hideWeaponMeshWhenNotUsed;
    meleeWeaponGrabbedInfoList.push_back(entry);
    currentNumberOfWeaponsAvailable = static_cast<int>(meleeWeaponGrabbedInfoList.size());
    return entry;
}

/// Nobody sees it: it is no weapon beside others, nor a thing that could lie anywhere.
bool meleeWeaponsGrabbedManager::isEmptyWeapon(const std::string& weaponName) const {
    return mainGrabbedObjectMeleeAttackSystem && weaponName == mainGrabbedObjectMeleeAttackSystem->getEmptyWeaponToUseOnlyShield();
}

void meleeWeaponsGrabbedManager::removeFromOwned(const ownedWeapon& entry) {
    const ownedWeapon owned = entry;
    if (owned->weaponMesh) world().destroy(owned->weaponMesh);
    if (owned->weaponStored && isEmptyWeapon(owned->Name)) world().destroy(owned->weaponStored);
    std::erase(meleeWeaponGrabbedInfoList, owned);
    currentNumberOfWeaponsAvailable = static_cast<int>(meleeWeaponGrabbedInfoList.size());
    const std::string current = getCurrentWeaponName();
    currentWeaponIndex =
            current.empty() ? std::max(currentNumberOfWeaponsAvailable - 1, 0) : indexNamed(meleeWeaponGrabbedInfoList, current);
}

void meleeWeaponsGrabbedManager::dropInFront(const ownedWeapon& entry) {
    if (!entry->weaponStored) return;
    if (const auto weapon = weaponOf(entry)) weapon->setObjectThrownState(false);  // nobody calls it back from there
    attachToCarrier(&entry->weaponStored->transform, nullptr);                     // it may have stuck in somebody
    entry->weaponStored->transform.setPose(dropPosition(object().transform), dropRotation(object().transform));
    entry->weaponStored->setActive(true);
}

// Told by the hands

void meleeWeaponsGrabbedManager::checkWeaponToStore(const std::string& weaponName, ref<sceneObject> weaponSceneObject) {
    if (!storeEachGrabbedWeapon) return;
    if (const ownedWeapon existing = firstNamed(meleeWeaponGrabbedInfoList, weaponName)) {
        makeCurrent(existing);
        if (existing->weaponStored == weaponSceneObject) return;
        dropInFront(existing);
        existing->weaponStored = weaponSceneObject;
        existing->weaponInstantiated = true;
        if (existing->weaponMesh) world().destroy(std::exchange(existing->weaponMesh, nullptr));
        return;
    }
    if (!getWeaponTemplateByName(weaponName)) return warnOfMissingTemplate(weaponName);
    const ownedWeapon entry = addOwned(weaponName, weaponSceneObject);
    makeCurrent(entry);
    if (storeOnlyOneWeapon && !isEmptyWeapon(weaponName))
        for (const ownedWeapon& other : std::vector(meleeWeaponGrabbedInfoList)) {
            if (other == entry) continue;
            const std::string name = other->Name;
            dropInFront(other);
            removeFromOwned(other);
            if (usesInventory()) mainInventoryManager->dropEquipByName(name, 1, false);  // it lies there itself
        }
    if (!usesInventory() || std::exchange(equipMeleeWeaponPaused, false)) return;
    if (showDebugPrint) logInformation("ADD MELEE WEAPON TO INVENTORY " + weaponName, this);
    if (mainInventoryManager->tryToPickUpObjectByName(weaponName, 1) == 0) {  // no room: put away, it would never come up again
        removeFromOwned(entry);
        currentMeleeWeaponSheathedOrCarried = false;
        mainInventoryManager->showInventoryFullMessage();
        return mainGrabObjects->checkIfDropObject(weaponSceneObject);
    }
    if (!mainInventoryManager->checkIfInventoryObjectEquipped(weaponName))
        mainInventoryManager->equipObjectByName(weaponName);  // it is in his hand, also if what he picks up goes into the pockets
    if (const auto pickUpsInfo = partOf(&object(), &playerComponentsManager::mainPickUpsScreenInfo);
            pickUpsInfo && !isEmptyWeapon(weaponName))
        pickUpsInfo->recieveInfo(weaponName + " Picked");  // as of any other weapon
    if (!meleeWeaponsGrabbedManagerActive) mainInventoryManager->checkQuickAccessSlotToSelectByName(weaponName);
}

/// Asked before his hands let go of anything. A blade that it replaces makes room for it.
bool meleeWeaponsGrabbedManager::hasPlaceFor(const sceneObject& thing) {
    const auto weapon = storeEachGrabbedWeapon && usesInventory() ? thing.get<grabPhysicalObjectMeleeAttackSystem>() : nullptr;
    if (!weapon || firstNamed(meleeWeaponGrabbedInfoList, weapon->weaponName)) return true;
    const auto item = mainInventoryManager->getInventoryInfoByName(weapon->weaponName);
    if (!item || (storeOnlyOneWeapon && !meleeWeaponGrabbedInfoList.empty()) || mainInventoryManager->acceptedAmount(*item, 1) > 0)
        return true;
    mainInventoryManager->tryToPickUpObjectByName(weapon->weaponName, 1);  // says so if it is too heavy
    mainInventoryManager->showInventoryFullMessage();
    return false;
}

void meleeWeaponsGrabbedManager::checkToDropWeaponFromList(const std::string& weaponName) {
    const ownedWeapon entry = firstNamed(meleeWeaponGrabbedInfoList, weaponName);
    if (!entry) return;
    const auto weapon = weaponOf(entry);
    const ref<sceneObject> weaponObject = entry->weaponStored;
    const bool isThrown = weapon && weapon->objectThrown, becomesPickup = usesInventory() && weaponObject && !isThrown;
    if (becomesPickup) weaponObject->setActive(false);
    if (entry->isCurrentWeapon || meleeWeaponGrabbedInfoList.size() == 1) currentMeleeWeaponSheathedOrCarried = false;
    removeFromOwned(entry);
    if (!usesInventory() || !weaponObject) return;
    const int inventoryAmount = mainInventoryManager->getInventoryObjectAmountByName(weaponName);
    if (showDebugPrint)
        logInformation(isThrown ? "object is thrown, remove the weapon from inventory without instantiate a pickup"
                                : "object is not thrown, remove the weapon from inventory and instantiate a pickup "
                                + std::to_string(inventoryAmount),
                this);
    const bool pocketsDropIt = mainInventoryManager->checkIfInventoryObjectEquipped(weaponName);  // they may hold only another one
    mainInventoryManager->dropEquipByName(weaponName, 1, !isThrown);
    if (becomesPickup && weaponObject) pocketsDropIt ? world().destroy(weaponObject) : weaponObject->setActive(true);
}

// Told by the pockets

void meleeWeaponsGrabbedManager::updateQuickAccesSlotOnInventory(const std::string& weaponNameToSearch) {
    if (usesInventory()) mainInventoryManager->showWeaponSlotsParentWhenWeaponSelectedByName(weaponNameToSearch);
}

bool meleeWeaponsGrabbedManager::equipMeleeWeapon(const std::string& weaponNameToSearch, bool checkIfWeaponNotFound) {
    const ownedWeapon entry = firstNamed(meleeWeaponGrabbedInfoList, weaponNameToSearch);
    if (entry && entry->isCurrentWeapon) return true;
    if (!entry && checkIfWeaponNotFound) return false;
    if (entry && !isHoldingWeapon()) {
        equipMeleeWeaponPaused = true;
        checkWeaponByNumber(indexNamed(meleeWeaponGrabbedInfoList, weaponNameToSearch));
        equipMeleeWeaponPaused = false;
    } else if (!entry) {
        if (showDebugPrint) logInformation("instantiate new weapon", this);
        const auto templateInfo = getWeaponTemplateByName(weaponNameToSearch);
        const ref<sceneObject> spawned = templateInfo ? spawn(templateInfo->weaponTemplate) : nullptr;
        if (!spawned) return false;
        spawned->setActive(false);
        setSheathedMeshShown(addOwned(weaponNameToSearch, spawned), true);
    }
    updateQuickAccesSlotOnInventory(weaponNameToSearch);
    return true;
}

/// Out of the pockets it is made anew.
bool meleeWeaponsGrabbedManager::unEquipMeleeWeapon(const std::string& weaponNameToSearch, bool dropWeaponObject) {
    const ownedWeapon entry = firstNamed(meleeWeaponGrabbedInfoList, weaponNameToSearch);
    if (!entry) return false;
    if (entry->isCurrentWeapon && mainGrabObjects) putAway(entry, false);
    if (dropWeaponObject) dropInFront(entry);
    else if (entry->weaponStored) world().destroy(entry->weaponStored);
    currentMeleeWeaponSheathedOrCarried = isHoldingWeapon();
    removeFromOwned(entry);
    return true;
}

bool meleeWeaponsGrabbedManager::checkWeaponToSelectOnQuickAccessSlots(const std::string& weaponName) {
    const int index = indexNamed(meleeWeaponGrabbedInfoList, weaponName);
    if (index < 0) return false;
    const ownedWeapon entry = meleeWeaponGrabbedInfoList[index];
    checkWeaponByNumber(index);
    return entry->isCurrentWeapon;
}

bool meleeWeaponsGrabbedManager::isDrawnOrNoted(const std::string& weaponName) {
    return weaponName == (isHoldingWeapon() ? getCurrentWeaponName() : notedWeapon);
}

void meleeWeaponsGrabbedManager::drawNotedWeapon() {
    const std::string weaponName = std::exchange(notedWeapon, {});
    if (!weaponName.empty() && meleeWeaponsGrabbedManagerActive && !isHoldingWeapon()) checkWeaponToSelectOnQuickAccessSlots(weaponName);
}

bool meleeWeaponsGrabbedManager::putAwayOrCallBack(const std::string& weaponName) {
    if (!isHoldingWeapon() || getCurrentWeaponName() != weaponName) return false;
    if (mainGrabbedObjectMeleeAttackSystem->objectThrown) mainGrabbedObjectMeleeAttackSystem->inputThrowOrReturnObject();
    else drawOrKeepMeleeWeapon(true);
    return true;
}

// For tools

void meleeWeaponsGrabbedManager::addNewMeleeWeaponTemplate(ref<sceneObject> newWeaponTemplate, const std::string& newWeaponName) {
    if (!newWeaponTemplate || getWeaponTemplateByName(newWeaponName)) return;
    meleeWeaponTemplateInfoList.push_back(std::make_shared<meleeWeaponTemplateInfo>(meleeWeaponTemplateInfo{
            newWeaponName, newWeaponTemplate, static_cast<int>(meleeWeaponTemplateInfoList.size())}));
}

void meleeWeaponsGrabbedManager::addNewMeleeShieldTemplate(ref<sceneObject> newShieldTemplate, const std::string& newShieldName) {
    if (!newShieldTemplate || firstNamed(shieldTemplateInfoList, newShieldName)) return;
    const auto info =
            std::make_shared<shieldTemplateInfo>(shieldTemplateInfoList.empty() ? shieldTemplateInfo{} : *shieldTemplateInfoList.front());
    info->Name = newShieldName;
    info->shieldTemplate = newShieldTemplate;
    info->shieldTemplateIndex = static_cast<int>(shieldTemplateInfoList.size());
    shieldTemplateInfoList.push_back(info);
}
