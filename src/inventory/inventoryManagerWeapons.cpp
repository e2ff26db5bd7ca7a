// What weapons managers and vehicles tell the bar of quick slots, rounds from the inventory, shops and banks.
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "inventory/trade/inventoryBankUISystem.h"
#include "inventory/trade/vendorUISystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/weaponObjectInfo.h"

using barInfo = inventoryQuickAccessSlotsSystem;

/// Nothing without a bar.
template <class... P, class... A>
static void callBar(const ref<barInfo>& target, void (barInfo::*method)(P...), A&&... a) {
    // The method's parameter types and the argument types are deduced separately, so an argument
    // only has to convert to what the bar expects. The null test here spares each caller its own.
    if (target) ((*target).*method)(std::forward<A>(a)...);
}

// Like the other calls handed on through callBar, this one doesn't fill the inventory first and
// has no effect without a bar. Callers get no sign of that.
void inventoryManager::updateWeaponSlotInfo(int weaponSlotIndex, shared<inventoryInfo> currentWeaponSlotToMove,
        shared<quickAccessSlotInfo> weaponSlotToUnEquip, ref<playerWeaponSystem> secondaryWeaponToEquip) {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::updateQuickAccessSlotInfo, weaponSlotIndex, currentWeaponSlotToMove,
            weaponSlotToUnEquip, secondaryWeaponToEquip);
}

// Refreshes one slot by its index, which is passed on unchecked; updateAllWeaponSlotAmmo does it
// for the whole bar.
void inventoryManager::updateQuickAccesSlotAmount(int weaponSlotIndex) {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::updateQuickAccesSlotAmount, weaponSlotIndex);
}

void inventoryManager::showWeaponSlotsParentWhenWeaponSelectedByName(const std::string& objectName) {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::showQuickAccessSlotsParentWhenSlotSelectedByName, objectName);
}

void inventoryManager::showWeaponSlotsParentWhenWeaponSelected(int weaponSlotIndex) {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::showQuickAccessSlotsParentWhenSlotSelected, weaponSlotIndex);
}

// ensureInitialized calls this after restorePlaces, so that the numbers match what was equipped in
// the meantime.
void inventoryManager::updateAllWeaponSlotAmmo() {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::updateAllQuickAccessSlotsAmount);
}

void inventoryManager::enableOrDisableWeaponSlotsParentOutOfInventory(bool state) {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::enableOrDisableQuickAccessSlotsParentOutOfInventory, state);
}

void inventoryManager::checkToEnableOrDisableWeaponSlotsParentOutOfInventory(bool state) {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::checkToEnableOrDisableQuickAccessSlotsParentOutOfInventory, state);
}

void inventoryManager::stopShowWeaponSlotsParentWhenWeaponSelectedRoutine() {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::stopShowQuickAccessSlotsParentWhenSlotSelectedRoutine);
}

void inventoryManager::moveWeaponSlotsToInventory() {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::moveQuickAccessSlotsToInventory);
}

void inventoryManager::moveWeaponSlotsOutOfInventory() {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::moveQuickAccessSlotsOutOfInventory);
}

// The index comes before the state. Both convert to each other silently, so a swapped call would
// still compile.
void inventoryManager::updateWeaponCurrentlySelectedIcon(int weaponSlotIndex, bool activeCurrentWeaponSlot) {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::updateCurrentlySelectedSlotIcon, weaponSlotIndex, activeCurrentWeaponSlot);
}

void inventoryManager::disableCurrentlySelectedIcon() {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::disableCurrentlySelectedIcon);
}

void inventoryManager::resetDragAndDropWeaponSlotState() {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::resetDragAndDropSlotState);
}

// The right weapon's name comes first, then the left one's. Both are strings, so the compiler
// won't notice a swap, here or in updateDualWeaponSlotInfo.
void inventoryManager::updateSingleWeaponSlotInfo(const std::string& newRighWeaponName, const std::string& newLeftWeaponName) {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::updateSingleWeaponSlotInfo, newRighWeaponName, newLeftWeaponName);
}

void inventoryManager::updateSingleWeaponSlotInfoWithoutAddingAnotherSlot(const std::string& newRighWeaponName) {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::updateSingleWeaponSlotInfoWithoutAddingAnotherSlot, newRighWeaponName);
}

void inventoryManager::updateDualWeaponSlotInfo(const std::string& newRighWeaponName, const std::string& newLeftWeaponName) {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::updateDualWeaponSlotInfo, newRighWeaponName, newLeftWeaponName);
}

// Unlike the calls that only notify the bar, this one needs an answer: without a bar it is an
// empty string, which callers have to take as no weapon.
std::string inventoryManager::getFirstSingleWeaponSlot(const std::string& weaponNameToAvoid) {
    return mainInventoryQuickAccessSlotsSystem ? mainInventoryQuickAccessSlotsSystem->getFirstSingleWeaponSlot(weaponNameToAvoid)
                                               : std::string();
}

// Without a bar the answer is false, since the second half is then not evaluated.
bool inventoryManager::isShowWeaponSlotsAlwaysActive() {
    return mainInventoryQuickAccessSlotsSystem && mainInventoryQuickAccessSlotsSystem->isShowQuickAccessSlotsAlwaysActive();
}

void inventoryManager::setShowWeaponSlotsPausedState(bool state) {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::setShowQuickAccessSlotsPausedState, state);
}

void inventoryManager::selectWeaponByPressingSlotWeapon(ref<sceneObject> buttonToCheck) {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::selectQuickAccessSlotByPressingSlot, buttonToCheck);
}

// The value is handed on as it is, with no clamping here.
void inventoryManager::setWeaponSlotsBackgroundColorAlphaValue(float newAlphaValue) {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::setQuickAccessSlotsBackgroundColorAlphaValue, newAlphaValue);
}

void inventoryManager::changeToMeleeWeapons(const std::string& meleeWeaponName) {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::changeToMeleeWeapons, meleeWeaponName);
}

void inventoryManager::checkQuickAccessSlotToSelectByName(const std::string& objectOnSlotName) {
    callBar(mainInventoryQuickAccessSlotsSystem, &barInfo::checkQuickAccessSlotToSelectByName, objectOnSlotName);
}

/// What firearms have in reserve lies in the inventory, if they say so.
void inventoryManager::checkIfWeaponUseAmmoFromInventory() {
    // Weapons kept outside the inventory are left with the reserve they have.
    if (!storePickedWeaponsOnInventory) return;
    for (const auto& s : inventoryList) {
        const auto& weapon = s->mainWeaponObjectInfo;
        // A record needs its link to the weapon, so ensureInitialized runs setUpWeapons before
        // this. Each weapon gets the whole reserve, not a share: with 60 rounds of one kind, two
        // rifles that use it are both told 60.
        if (s->amount > 0 && s->isFireWeapon() && weapon && weapon->isWeaponUseRemainAmmoFromInventoryActive())
            weapon->setWeaponRemainAmmoAmount(reserveAmmoOf(weapon->getWeaponAmmoName()));
    }
}

// One slot of that name marked as infinite is enough for 999, whatever the others hold, but it
// must have an amount of at least 1. Otherwise the amount found by name counts, and a negative
// result becomes 0.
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

// The vendor's screen takes its object through a method with the same name as the bank's, but it
// is a separate system with its own current object.
void inventoryManager::setCurrentVendorSystem(ref<sceneObject> inventoryBankSceneObject) {
    if (mainVendorUISystem) mainVendorUISystem->setCurrentInventoryBankSystem(inventoryBankSceneObject);
}

int inventoryManager::moveObjectToBank(int objectToMoveIndex, int amountToMove) {
    // A bad index or no bank screen gives 0, the same answer as when nothing could be moved.
    if (!mainInventoryBankUISystem || objectToMoveIndex < 0 || objectToMoveIndex >= static_cast<int>(inventoryList.size())) return 0;
    listContainer bank = mainInventoryBankUISystem->currentBank();
    // Hands over the record itself, so the chosen slot is meant, not all slots of that name as
    // when selling. The result is what really moved, which may be less than asked.
    return moveItems(*this, bank, inventoryList[objectToMoveIndex], amountToMove);
}

/// From as many slots of that name as it takes. Of firearms the chosen one, then only those that are new and not equipped.
int inventoryManager::sellObjectOnVendorSystem(int objectToMoveIndex, int amountToMove) {
    if (!mainVendorUISystem || objectToMoveIndex < 0 || objectToMoveIndex >= static_cast<int>(inventoryList.size())) return 0;
    const auto buyer = mainVendorUISystem->soldItemsContainer();
    // A copy has two uses: its name stays readable after the record is emptied, and as a copy it
    // stands for all slots of that name in the last step.
    const auto sold = std::make_shared<inventoryInfo>(*inventoryList[objectToMoveIndex]);
    if (sold->isFireWeapon()) {
        // Firearms go one by one. Asked for 3, the chosen one makes 1, and the loop adds up to 2
        // more.
        int total = moveItems(*this, *buyer, inventoryList[objectToMoveIndex], std::min(amountToMove, 1));
        // Walks a copy, since each sale may change inventoryList.
        for (const auto& s : std::vector(inventoryList))
            if (total < amountToMove && s->Name == sold->Name && !s->hasWeaponState() && !s->isEquiped)
                total += moveItems(*this, *buyer, s, 1);
        // May be less than asked, when the other firearms of that name have a state of their own
        // or are equipped.
        return total;
    }
    // Takes the box size from the catalogue, and only the copy is changed; the player's own
    // records keep theirs.
    if (const auto entry = mainInventoryListManager ? mainInventoryListManager->entryOf(*sold) : nullptr)
        sold->amountPerUnit = entry->amountPerUnit;  // shops have boxes
    // Limited to what is held, then rounded down to full boxes: asked for 50 with 37 held in boxes
    // of 10, it sells 30 and 7 stay.
    const int amountToSell = std::min(amountToMove, amountOf(*sold));
    return moveItems(*this, *buyer, sold, amountToSell - amountToSell % sold->piecesPerBox());
}
