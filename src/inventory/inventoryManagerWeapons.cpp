// What weapons managers and vehicles tell the bar of quick slots, and rounds that firearms take from the inventory.
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "inventory/trade/inventoryBankUISystem.h"
#include "inventory/trade/vendorUISystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/weaponObjectInfo.h"

using quickBar = inventoryQuickAccessSlotsSystem;

/// Nothing without a bar.
template <class... P, class... A>
static void callBar(const ref<quickBar>& target, void (quickBar::*method)(P...), A&&... a) {
    if (target) ((*target).*method)(std::forward<A>(a)...);
}

void inventoryManager::updateWeaponSlotInfo(int weaponSlotIndex, shared<inventoryInfo> currentWeaponSlotToMove,
        shared<quickAccessSlotInfo> weaponSlotToUnEquip, ref<playerWeaponSystem> secondaryWeaponToEquip) {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::updateQuickAccessSlotInfo, weaponSlotIndex, currentWeaponSlotToMove,
            weaponSlotToUnEquip, secondaryWeaponToEquip);
}

void inventoryManager::updateQuickAccesSlotAmount(int weaponSlotIndex) {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::updateQuickAccesSlotAmount, weaponSlotIndex);
}

void inventoryManager::showWeaponSlotsParentWhenWeaponSelectedByName(const std::string& objectName) {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::showQuickAccessSlotsParentWhenSlotSelectedByName, objectName);
}

void inventoryManager::showWeaponSlotsParentWhenWeaponSelected(int weaponSlotIndex) {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::showQuickAccessSlotsParentWhenSlotSelected, weaponSlotIndex);
}

void inventoryManager::updateAllWeaponSlotAmmo() {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::updateAllQuickAccessSlotsAmount);
}

void inventoryManager::enableOrDisableWeaponSlotsParentOutOfInventory(bool state) {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::enableOrDisableQuickAccessSlotsParentOutOfInventory, state);
}

void inventoryManager::checkToEnableOrDisableWeaponSlotsParentOutOfInventory(bool state) {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::checkToEnableOrDisableQuickAccessSlotsParentOutOfInventory, state);
}

void inventoryManager::stopShowWeaponSlotsParentWhenWeaponSelectedRoutine() {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::stopShowQuickAccessSlotsParentWhenSlotSelectedRoutine);
}

void inventoryManager::moveWeaponSlotsToInventory() {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::moveQuickAccessSlotsToInventory);
}

void inventoryManager::moveWeaponSlotsOutOfInventory() {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::moveQuickAccessSlotsOutOfInventory);
}

void inventoryManager::updateWeaponCurrentlySelectedIcon(int weaponSlotIndex, bool activeCurrentWeaponSlot) {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::updateCurrentlySelectedSlotIcon, weaponSlotIndex, activeCurrentWeaponSlot);
}

void inventoryManager::disableCurrentlySelectedIcon() {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::disableCurrentlySelectedIcon);
}

void inventoryManager::resetDragAndDropWeaponSlotState() {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::resetDragAndDropSlotState);
}

void inventoryManager::updateSingleWeaponSlotInfo(const std::string& newRighWeaponName, const std::string& newLeftWeaponName) {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::updateSingleWeaponSlotInfo, newRighWeaponName, newLeftWeaponName);
}

void inventoryManager::updateSingleWeaponSlotInfoWithoutAddingAnotherSlot(const std::string& newRighWeaponName) {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::updateSingleWeaponSlotInfoWithoutAddingAnotherSlot, newRighWeaponName);
}

void inventoryManager::updateDualWeaponSlotInfo(const std::string& newRighWeaponName, const std::string& newLeftWeaponName) {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::updateDualWeaponSlotInfo, newRighWeaponName, newLeftWeaponName);
}

std::string inventoryManager::getFirstSingleWeaponSlot(const std::string& weaponNameToAvoid) {
    return mainInventoryQuickAccessSlotsSystem ? mainInventoryQuickAccessSlotsSystem->getFirstSingleWeaponSlot(weaponNameToAvoid)
                                               : std::string();
}

bool inventoryManager::isShowWeaponSlotsAlwaysActive() {
    return mainInventoryQuickAccessSlotsSystem && mainInventoryQuickAccessSlotsSystem->isShowQuickAccessSlotsAlwaysActive();
}

void inventoryManager::setShowWeaponSlotsPausedState(bool state) {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::setShowQuickAccessSlotsPausedState, state);
}

void inventoryManager::selectWeaponByPressingSlotWeapon(ref<sceneObject> buttonToCheck) {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::selectQuickAccessSlotByPressingSlot, buttonToCheck);
}

void inventoryManager::setWeaponSlotsBackgroundColorAlphaValue(float newAlphaValue) {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::setQuickAccessSlotsBackgroundColorAlphaValue, newAlphaValue);
}

void inventoryManager::changeToMeleeWeapons(const std::string& meleeWeaponName) {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::changeToMeleeWeapons, meleeWeaponName);
}

void inventoryManager::checkQuickAccessSlotToSelectByName(const std::string& objectOnSlotName) {
    callBar(mainInventoryQuickAccessSlotsSystem, &quickBar::checkQuickAccessSlotToSelectByName, objectOnSlotName);
}

/// What firearms have in reserve lies in the inventory, if they say so.
void inventoryManager::checkIfWeaponUseAmmoFromInventory() {
    if (!storePickedWeaponsOnInventory) return;
    for (const auto& s : inventoryList) {
        const auto& weapon = s->mainWeaponObjectInfo;
        if (s->amount > 0 && s->isFireWeapon() && weapon && weapon->isWeaponUseRemainAmmoFromInventoryActive())
            weapon->setWeaponRemainAmmoAmount(reserveAmmoOf(weapon->getWeaponAmmoName()));
    }
}

int inventoryManager::reserveAmmoOf(const std::string& ammoName) {
    const bool isEndless = std::any_of(inventoryList.begin(), inventoryList.end(),
            [&](const auto& s) { return s->amount > 0 && s->infiniteAmount && s->Name == ammoName; });
    return isEndless ? 999 : std::max(getInventoryObjectAmountByName(ammoName), 0);
}

// Shops and banks

void inventoryManager::setCurrentInventoryBankSystem(ref<sceneObject> inventoryBankSceneObject) {
    if (mainInventoryBankUISystem) mainInventoryBankUISystem->setCurrentInventoryBankSystem(inventoryBankSceneObject);
}

void inventoryManager::openOrCloseInventoryBankMenu(bool state) {
    if (mainInventoryBankUISystem) mainInventoryBankUISystem->openOrCloseInventoryBankMenu(state);
}

void inventoryManager::setCurrentVendorSystem(ref<sceneObject> inventoryBankSceneObject) {
    if (mainVendorUISystem) mainVendorUISystem->setCurrentInventoryBankSystem(inventoryBankSceneObject);
}

int inventoryManager::moveObjectToBank(int objectToMoveIndex, int amountToMove) {
    if (!mainInventoryBankUISystem || objectToMoveIndex < 0 || objectToMoveIndex >= static_cast<int>(inventoryList.size())) return 0;
    listContainer bank = mainInventoryBankUISystem->currentBank();
    return moveItems(*this, bank, inventoryList[objectToMoveIndex], amountToMove);
}

/// From as many slots of that name as it takes. Of firearms the chosen one, then only those that are new and not equipped.
int inventoryManager::sellObjectOnVendorSystem(int objectToMoveIndex, int amountToMove) {
    if (!mainVendorUISystem || objectToMoveIndex < 0 || objectToMoveIndex >= static_cast<int>(inventoryList.size())) return 0;
    const auto buyer = mainVendorUISystem->soldItemsContainer();
    const auto sold = std::make_shared<inventoryInfo>(*inventoryList[objectToMoveIndex]);
    if (sold->isFireWeapon()) {
        int total = moveItems(*this, *buyer, inventoryList[objectToMoveIndex], std::min(amountToMove, 1));
        for (const auto& s : std::vector(inventoryList))
            if (total < amountToMove && s->Name == sold->Name && !s->hasOwnContents() && !s->isEquiped)
                total += moveItems(*this, *buyer, s, 1);
        return total;
    }
    if (const auto entry = mainInventoryListManager ? mainInventoryListManager->entryOf(*sold) : nullptr)
        sold->amountPerUnit = entry->amountPerUnit;  // shops have boxes
    const int amountToSell = std::min(amountToMove, amountOf(*sold));
    return moveItems(*this, *buyer, sold, amountToSell - amountToSell % sold->piecesPerBox());
}
