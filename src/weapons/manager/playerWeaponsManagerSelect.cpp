// Which weapon comes next: by number keys, step by step, by name. With empty hands the first press of a number key chooses,
// the second one draws.
#include "core/gameManager.h"
#include "inventory/inventoryManager.h"
#include "melee/grab/grabObjects.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"

void playerWeaponsManager::inputNextOrPreviousWeaponByButton(bool setNextWeapon) {
    if (generalWeaponsInputActive && changeWeaponsWithKeysActive) setNextOrPreviousWeapon(setNextWeapon);
}

void playerWeaponsManager::inputNextOrPreviousWeapnByMouse(bool setNextWeapon) {
    if (generalWeaponsInputActive && changeWeaponsWithMouseWheelActive) setNextOrPreviousWeapon(setNextWeapon);
}

void playerWeaponsManager::setNextOrPreviousWeapon(bool setNextWeapon) {
    if (!canUseWeaponsInput() || !isReadyToChange()) return;
    setNextWeapon ? chooseNextWeapon(false, true) : choosePreviousWeapon(false, true);
}

void playerWeaponsManager::chooseNextWeapon(bool isDroppingWeapon, bool checkIfMoreThanOneWeaponAvailable) {
    inner->chooseAdjacentWeapon(1, isDroppingWeapon, checkIfMoreThanOneWeaponAvailable);
}

void playerWeaponsManager::choosePreviousWeapon(bool isDroppingWeapon, bool checkIfMoreThanOneWeaponAvailable) {
    inner->chooseAdjacentWeapon(-1, isDroppingWeapon, checkIfMoreThanOneWeaponAvailable);
}

void playerWeaponsManager::internals::chooseAdjacentWeapon(int direction, bool isDroppingWeapon, bool checkIfMoreThanOneWeaponAvailable) {
    if (checkIfMoreThanOneWeaponAvailable && !manager.moreThanOneWeaponAvailable()) return;
    const int next = adjacentWeaponIndex(manager.currentIKWeapon ? manager.currentIKWeapon->getWeaponSystemKeyNumber() : 0, direction);
    if (next < 0 || (next == manager.choosedWeapon && !isDroppingWeapon)) return;  // the old one stays
    manager.lockCursorAgain();
    deselectCurrentWeapon();
    manager.choosedWeapon = next;
    manager.checkIfChangeWeapon(isDroppingWeapon);
}

/// The weapon that the character has on the nearest number key that way; -1 when there is none.
int playerWeaponsManager::internals::adjacentWeaponIndex(int key, int direction) const {
    const int count = static_cast<int>(manager.weaponsList.size());
    for (int step = 0; step < manager.weaponsSlotsAmount; ++step) {
        key += direction;
        if (key > manager.weaponsSlotsAmount) key = 1;
        if (key < 1) key = manager.weaponsSlotsAmount;
        for (int i = count - 1; i >= 0; --i) {
            const int index = direction > 0 ? i : count - 1 - i;  // of two on a key, the last one onward and the first one back
            if (manager.weaponsList[index]->weaponEnabled && !isInCurrentPair(manager.weaponsList[index])
                    && manager.weaponsList[index]->getWeaponSystemKeyNumber() == key)
                return index;
        }
    }
    return -1;
}

void playerWeaponsManager::checkIfChangeWeapon(bool isDroppingWeapon) {
    const ref<IKWeaponSystem> chosen = weaponsList.at(choosedWeapon);
    const int key = chosen->getWeaponSystemKeyNumber();
    usingQuickDrawWeapon = false;
    const bool drawsNext = canMove && (isDroppingWeapon ? changeToNextWeaponWhenDrop : isUsingWeapons());
    checkShowWeaponSlotsParentWhenWeaponSelected(key);
    if (drawsNext && chosen->weaponConfiguredAsDualWeapon) return inner->changeToPairOf(*chosen);
    if (!drawsNext) weaponChanged();
    else if (isUsingWeapons()) inner->changeToChosen();
    else inner->setWeaponChange(internals::changeKind::singleToSingle, false);
}

void playerWeaponsManager::quicChangeWeaponThirdPersonAction() {
    quickKeepWeaponThirdPersonAction();
    weaponChanged();
    quickDrawWeaponThirdPersonAction();
    inner->setWeaponChange(internals::changeKind::none, false);
}

bool playerWeaponsManager::checkWeaponToChangeByIndex(ref<IKWeaponSystem> currentWeaponToCheck, int keyNumberToCheck, int weaponSlotIndex,
        int weaponIndex) {
    IKWeaponSystem& weapon = *currentWeaponToCheck;
    const std::string weaponName = weapon.getWeaponSystemName();
    checkShowWeaponSlotsParentWhenWeaponSelected(weaponSlotIndex);
    if (carryingPhysicalObject && grabObjectsManager && !grabObjectsManager->isCarryingMeleeWeapon()) grabObjectsManager->dropObject();

    const bool isSecondPress = std::exchange(chooseDualWeaponIndex, keyNumberToCheck) == keyNumberToCheck;
    const bool draws = isSecondPress || changeToWeaponWithoutDoubleSelectionActive;
    if (weapon.weaponConfiguredAsDualWeapon && (isUsingWeapons() || draws)) {
        if (!isUsingWeapons() || !isSecondPress) inner->changeToPairOf(weapon);
        return !isSecondPress;
    }
    if (usingDualWeapon) {
        changeSingleWeapon(weaponName);
        return true;
    }
    if (weaponIndex == choosedWeapon) {
        if (draws && !isUsingWeapons() && !changingWeapon) drawOrKeepWeapon(true);
        return false;
    }
    inner->deselectCurrentWeapon();
    choosedWeapon = weaponIndex;
    if (!isUsingWeapons() && changeToWeaponWithoutDoubleSelectionActive)
        inner->setWeaponChange(internals::changeKind::singleToSingle, false);
    else inner->changeToChosen();
    return true;
}

void playerWeaponsManager::changeSingleWeapon(const std::string& singleWeaponName) {
    if (!usingDualWeapon && isUsingWeapons()) return changeCurrentWeaponByName(singleWeaponName);  // there is no pair
    carryingDualWeaponsPreviously = usingDualWeapon;
    settingSingleWeaponFromNumberKeys = true;
    singleWeaponNameToChangeFromNumberkeys = singleWeaponName;
    usingDualWeapon ? keepDualWeapons() : inner->stopUsingPair();
    inner->setWeaponChange(internals::changeKind::fromPair, true);
}

// By name

void playerWeaponsManager::selectWeaponByName(const std::string& weaponName, bool drawSelectedWeapon) {
    if ((currentIKWeapon && currentIKWeapon->moving) || weaponsAreMoving()) return;
    const int index = getWeaponIndexByName(weaponName);
    if (!checkIfWeaponIsAvailable(weaponName) || (index == choosedWeapon && (!drawSelectedWeapon || isUsingWeapons()))) return;
    inner->deselectCurrentWeapon();
    choosedWeapon = index;
    const bool draws = drawSelectedWeapon && !isUsingWeapons() && weaponsModeActive;
    inner->changeToChosen();
    if (draws) drawOrKeepWeapon(true);
}

bool playerWeaponsManager::checkWeaponToSelectOnQuickAccessSlots(const std::string& weaponName, bool changeToWeaponWithoutDoubleSelection) {
    if (!isReadyToChange() || !checkIfWeaponIsAvailable(weaponName)) return false;
    changeToWeaponWithoutDoubleSelectionActive = changeToWeaponWithoutDoubleSelection;
    const bool hasChanged = inner->tryChangeToWeaponAt(getWeaponIndexByName(weaponName));
    changeToWeaponWithoutDoubleSelectionActive = false;
    return hasChanged;
}

void playerWeaponsManager::changeCurrentWeaponByName(const std::string& weaponName) {
    if (checkIfWeaponIsAvailable(weaponName)) inner->tryChangeToWeaponAt(getWeaponIndexByName(weaponName));
}

bool playerWeaponsManager::internals::tryChangeToWeaponAt(int index) {
    const ref<IKWeaponSystem> weapon = manager.weaponsList[index];
    const int key = weapon->getWeaponSystemKeyNumber();
    return manager.checkWeaponToChangeByIndex(weapon, key, key, index);
}

void playerWeaponsManager::changeCurrentWeaponByNameCheckingIfReady(const std::string& weaponName) {
    if (isReadyToChange()) changeCurrentWeaponByName(weaponName);
}

// Without any motion

void playerWeaponsManager::setWeaponByName(const std::string& weaponName) {
    if (isUsingWeapons()) changeCurrentWeaponByName(weaponName);  // the old one is still in hand
    else if (checkIfWeaponIsAvailable(weaponName)) setWeaponByElement(getIKWeaponSystem(weaponName));
}

void playerWeaponsManager::setWeaponByElement(ref<IKWeaponSystem> weaponToConfigure) {
    for (std::size_t i = 0; i < weaponsList.size(); ++i) {
        const bool isChosen = weaponsList[i] == weaponToConfigure;
        if (isChosen) choosedWeapon = static_cast<int>(i);
        if (weaponsList[i]->currentWeapon != isChosen) weaponsList[i]->setCurrentWeaponState(isChosen);
    }
    anyWeaponAvailable = true;
    getCurrentWeapon();
}

bool playerWeaponsManager::setNextWeaponAvailableToIndex(int currentIndex) {
    if (currentIndex < 0 || currentIndex >= static_cast<int>(weaponsList.size())) return false;
    const int next = inner->adjacentWeaponIndex(weaponsList[currentIndex]->getWeaponSystemKeyNumber(), 1);
    if (next < 0) return false;
    weaponsList[next]->setCurrentWeaponState(true);
    choosedWeapon = next;
    return true;
}

void playerWeaponsManager::setFirstWeaponAvailable() {
    const auto first = std::find_if(weaponsList.begin(), weaponsList.end(), [](const auto& weapon) { return weapon->weaponEnabled; });
    if (first != weaponsList.end()) setWeaponByElement(*first);
}

void playerWeaponsManager::checkInitialWeapon() {
    if (isUsingWeapons()) return;  // somebody has given him one already
    // as he was saved
    if (!storePickedWeaponsOnInventory && gameSystemManager && gameSystemManager->hasLoadedGame() && inner->isWeaponSelected()) return;
    if (!startGameWithCurrentWeapon) {
        for (const auto& weapon : weaponsList) {
            if (!weapon->weaponEnabled || weapon->getWeaponSystemKeyNumber() != 1) continue;
            setWeaponByElement(weapon);
            getCurrentWeaponRotation(weapon);
            if (playerInventoryManager) playerInventoryManager->updateWeaponCurrentlySelectedIcon(chooseDualWeaponIndex, true);
        }
        return;
    }
    if (startWithFirstWeaponAvailable) return selectInitialWeapon();  // not what the inventory took last
    const bool draws = drawInitialWeaponSelected && weaponsModeActive;
    if (startGameWithDualWeapons) {
        if (draws) changeDualWeapons(rightWeaponToStartName, leftWeaponToStartName);
        if (changingDualWeapon) updateWeaponSlotInfo();
        return;
    }
    if (!checkIfWeaponIsAvailable(weaponToStartName)) return;
    setWeaponByName(weaponToStartName);
    getCurrentWeaponRotation(currentIKWeapon);
    if (draws) drawOrKeepWeapon(true);
    else if (playerInventoryManager) playerInventoryManager->updateWeaponCurrentlySelectedIcon(chooseDualWeaponIndex, true);
}

bool playerWeaponsManager::checkIfWeaponEnabledByName(const std::string& weaponName) { return checkIfWeaponIsAvailable(weaponName); }

// The slots beside the inventory

void playerWeaponsManager::checkShowWeaponSlotsParentWhenWeaponSelected(int weaponSlotIndex) {
    if (storePickedWeaponsOnInventory && playerInventoryManager)
        playerInventoryManager->showWeaponSlotsParentWhenWeaponSelected(weaponSlotIndex);
}

void playerWeaponsManager::checkToUpdateInventoryWeaponAmmoText() {
    if (currentWeaponSystem) checkToUpdateInventoryWeaponAmmoTextByWeaponNumberKey(currentWeaponSystem->getWeaponNumberKey());
}

void playerWeaponsManager::checkToUpdateInventoryWeaponAmmoTextByWeaponNumberKey(int currentWeaponNumberKey) {
    const bool tracksAmmo = storePickedWeaponsOnInventory && playerInventoryManager && currentWeaponSystem
            && currentWeaponSystem->weaponSettings.weaponUsesAmmo;
    if (tracksAmmo && playerInventoryManager->isShowWeaponSlotsAlwaysActive())
        playerInventoryManager->updateQuickAccesSlotAmount(currentWeaponNumberKey - 1);
}

void playerWeaponsManager::updateCurrentChoosedDualWeaponIndex() {
    if (isUsingWeapons() && inner->mainHandWeapon()) chooseDualWeaponIndex = inner->mainHandWeapon()->getWeaponSystemKeyNumber();
}

void playerWeaponsManager::updateWeaponSlotInfo() {
    if (!storePickedWeaponsOnInventory || !playerInventoryManager) return;
    playerInventoryManager->updateDualWeaponSlotInfo(currentRighWeaponName, currentLeftWeaponName);
    updateCurrentChoosedDualWeaponIndex();
    playerInventoryManager->updateWeaponCurrentlySelectedIcon(chooseDualWeaponIndex, true);
}

void playerWeaponsManager::updateSingleWeaponSlotInfo() {
    if (!storePickedWeaponsOnInventory || !playerInventoryManager) return;
    playerInventoryManager->updateSingleWeaponSlotInfo(currentRighWeaponName, currentLeftWeaponName);
    updateCurrentChoosedDualWeaponIndex();
    playerInventoryManager->updateWeaponCurrentlySelectedIcon(chooseDualWeaponIndex, true);
}
