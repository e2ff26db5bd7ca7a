// What he takes, he owns; what he owns may lie in the pockets.
#include "blocks/named.h"
#include "blocks/reach.h"
#include "core/playerComponentsManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/pickups/pickUpsScreenInfo.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"

meleeWeaponsGrabbedManager::weapon meleeWeaponsGrabbedManager::add(const std::string& weaponName, const ref<sceneObject>& thing) {
    const weapon its = std::make_shared<meleeWeaponGrabbedInfo>();
    its->Name = weaponName;
    its->weaponInstantiated = true;
    its->weaponStored = thing;
    its->weaponTemplateIndex = getWeaponTemplateByName(weaponName)->weaponTemplateIndex;
    if (const auto data = dataOf(its)) its->hideWeaponMeshWhenNotUsed = data->hideWeaponMeshWhenNotUsed;
    meleeWeaponGrabbedInfoList.push_back(its);
    currentNumberOfWeaponsAvailable = static_cast<int>(meleeWeaponGrabbedInfoList.size());
    return its;
}
void meleeWeaponsGrabbedManager::remove(const weapon& entry) {
    const weapon its = entry;
    if (its->weaponMesh) world().destroy(its->weaponMesh);
    std::erase(meleeWeaponGrabbedInfoList, its);
    currentNumberOfWeaponsAvailable = static_cast<int>(meleeWeaponGrabbedInfoList.size());
    const std::string current = getCurrentWeaponName();
    currentWeaponIndex = current.empty() ? std::max(currentNumberOfWeaponsAvailable - 1, 0) : indexNamed(meleeWeaponGrabbedInfoList, current);
}
void meleeWeaponsGrabbedManager::layBefore(const weapon& its) {
    if (!its->weaponStored) return;
    its->weaponStored->transform.setPosition(placeBefore(object().transform));
    its->weaponStored->setActive(true);
}

// Told by the hands

void meleeWeaponsGrabbedManager::checkWeaponToStore(const std::string& weaponName, ref<sceneObject> weaponSceneObject) {
    if (!storeEachGrabbedWeapon) return;
    if (const weapon known = firstNamed(meleeWeaponGrabbedInfoList, weaponName)) {
        makeCurrent(known);
        if (known->weaponStored == weaponSceneObject) return;
        layBefore(known);
        known->weaponStored = weaponSceneObject;
        known->weaponInstantiated = true;
        if (known->weaponMesh) world().destroy(std::exchange(known->weaponMesh, nullptr));
        return;
    }
    if (!getWeaponTemplateByName(weaponName)) return warnOfMissingTemplate(weaponName);
    const weapon its = add(weaponName, weaponSceneObject);
    makeCurrent(its);
    if (storeOnlyOneWeapon) for (const weapon& other : std::vector(meleeWeaponGrabbedInfoList)) {
        if (other == its) continue;
        const std::string name = other->Name;
        layBefore(other);
        remove(other);
        if (usesPockets()) mainInventoryManager->dropEquipByName(name, 1, false);      // it lies there itself
    }
    if (!usesPockets() || std::exchange(equipMeleeWeaponPaused, false)) return;
    if (showDebugPrint) logInformation("ADD MELEE WEAPON TO INVENTORY " + weaponName, this);
    mainInventoryManager->addObjectAmountToInventoryByName(weaponName, 1);
    const bool isNoRealWeapon = mainGrabbedObjectMeleeAttackSystem && weaponName == mainGrabbedObjectMeleeAttackSystem->getEmptyWeaponToUseOnlyShield();
    if (const auto news = partOf(&object(), &playerComponentsManager::mainPickUpsScreenInfo); news && !isNoRealWeapon) news->recieveInfo(weaponName + " Picked");   // as of any other weapon
    if (!meleeWeaponsGrabbedManagerActive) mainInventoryManager->checkQuickAccessSlotToSelectByName(weaponName);
}
void meleeWeaponsGrabbedManager::checkToDropWeaponFromList(const std::string& weaponName) {
    const weapon its = firstNamed(meleeWeaponGrabbedInfoList, weaponName);
    if (!its) return;
    const auto data = dataOf(its);
    const ref<sceneObject> thing = its->weaponStored;
    const bool isThrown = data && data->objectThrown, becomesPickup = usesPockets() && thing && !isThrown;
    if (becomesPickup) thing->setActive(false);
    if (its->isCurrentWeapon || meleeWeaponGrabbedInfoList.size() == 1) currentMeleeWeaponSheathedOrCarried = false;
    remove(its);
    if (!usesPockets() || !thing) return;
    const int held = mainInventoryManager->getInventoryObjectAmountByName(weaponName);
    if (showDebugPrint) logInformation(isThrown ? "object is thrown, remove the weapon from inventory without instantiate a pickup"
                                                : "object is not thrown, remove the weapon from inventory and instantiate a pickup " + std::to_string(held), this);
    mainInventoryManager->dropEquipByName(weaponName, 1, !isThrown);
    if (becomesPickup && thing) held < 1 ? thing->setActive(true) : world().destroy(thing);
}

// Told by the pockets

void meleeWeaponsGrabbedManager::updateQuickAccesSlotOnInventory(const std::string& weaponNameToSearch) {
    if (usesPockets()) mainInventoryManager->showWeaponSlotsParentWhenWeaponSelectedByName(weaponNameToSearch);
}
bool meleeWeaponsGrabbedManager::equipMeleeWeapon(const std::string& weaponNameToSearch, bool checkIfWeaponNotFound) {
    const weapon its = firstNamed(meleeWeaponGrabbedInfoList, weaponNameToSearch);
    if (its && its->isCurrentWeapon) return true;
    if (!its && checkIfWeaponNotFound) return false;
    if (its && !isHolding()) {
        equipMeleeWeaponPaused = true;
        checkWeaponByNumber(indexNamed(meleeWeaponGrabbedInfoList, weaponNameToSearch));
        equipMeleeWeaponPaused = false;
    } else if (!its) {
        if (showDebugPrint) logInformation("instantiate new weapon", this);
        const auto original = getWeaponTemplateByName(weaponNameToSearch);
        const ref<sceneObject> made = original ? make(original->weaponTemplate) : nullptr;
        if (!made) return false;
        made->setActive(false);
        showMesh(add(weaponNameToSearch, made), true);
    }
    updateQuickAccesSlotOnInventory(weaponNameToSearch);
    return true;
}
/// Out of the pockets it is made anew.
bool meleeWeaponsGrabbedManager::unEquipMeleeWeapon(const std::string& weaponNameToSearch, bool dropWeaponObject) {
    const weapon its = firstNamed(meleeWeaponGrabbedInfoList, weaponNameToSearch);
    if (!its) return false;
    if (its->isCurrentWeapon && mainGrabObjects) putAway(its, false);
    if (dropWeaponObject) layBefore(its);
    else if (its->weaponStored) world().destroy(its->weaponStored);
    currentMeleeWeaponSheathedOrCarried = isHolding();
    remove(its);
    return true;
}
bool meleeWeaponsGrabbedManager::checkWeaponToSelectOnQuickAccessSlots(const std::string& weaponName) {
    const int index = indexNamed(meleeWeaponGrabbedInfoList, weaponName);
    if (index < 0) return false;
    const weapon its = meleeWeaponGrabbedInfoList[index];
    checkWeaponByNumber(index);
    return its->isCurrentWeapon;
}
bool meleeWeaponsGrabbedManager::isMeantInHand(const std::string& weaponName) { return weaponName == (isHolding() ? getCurrentWeaponName() : drawnBefore); }
void meleeWeaponsGrabbedManager::drawNotedWeapon() {
    const std::string noted = std::exchange(drawnBefore, {});
    if (!noted.empty() && meleeWeaponsGrabbedManagerActive && !isHolding()) checkWeaponToSelectOnQuickAccessSlots(noted);
}
bool meleeWeaponsGrabbedManager::putAwayOrCallBack(const std::string& weaponName) {
    if (!isHolding() || getCurrentWeaponName() != weaponName) return false;
    if (mainGrabbedObjectMeleeAttackSystem->objectThrown) mainGrabbedObjectMeleeAttackSystem->inputThrowOrReturnObject();
    else drawOrKeepMeleeWeapon(true);
    return true;
}

// For tools

void meleeWeaponsGrabbedManager::addNewMeleeWeaponTemplate(ref<sceneObject> newWeaponTemplate, const std::string& newWeaponName) {
    if (!newWeaponTemplate || getWeaponTemplateByName(newWeaponName)) return;
    meleeWeaponTemplateInfoList.push_back(std::make_shared<meleeWeaponTemplateInfo>(meleeWeaponTemplateInfo{newWeaponName, newWeaponTemplate, static_cast<int>(meleeWeaponTemplateInfoList.size())}));
}
void meleeWeaponsGrabbedManager::addNewMeleeShieldTemplate(ref<sceneObject> newShieldTemplate, const std::string& newShieldName) {
    if (!newShieldTemplate || firstNamed(shieldTemplateInfoList, newShieldName)) return;
    const auto made = std::make_shared<shieldTemplateInfo>(shieldTemplateInfoList.empty() ? shieldTemplateInfo{} : *shieldTemplateInfoList.front());
    made->Name = newShieldName;
    made->shieldTemplate = newShieldTemplate;
    made->shieldTemplateIndex = static_cast<int>(shieldTemplateInfoList.size());
    shieldTemplateInfoList.push_back(made);
}
