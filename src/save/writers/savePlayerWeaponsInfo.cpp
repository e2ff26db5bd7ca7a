/*
 * Saves and restores a character's weapons through one list of records, told apart by the sign of
 * their index. getPersistanceList writes the manager's own weapons from 0 upwards, then, if
 * attachments are saved, inventory and bank items with negative indices. A load fills
 * persistanceInfoList and calls loadInfoOnMainComponent, which initialises the manager and then
 * either sets the weapons directly or restores ammunition and leaves the drawing to start settings
 * and two routines. The list is kept afterwards, because countsAsInHand reads it while a draw is
 * pending.
 */
#include "save/writers/savePlayerWeaponsInfo.h"
#include "blocks/named.h"
#include "character/locomotion/playerController.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/trade/inventoryBankManager.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

std::optional<savePlayerWeaponsInfo::saveLoadFlags> savePlayerWeaponsInfo::getSaveLoadFlags() {
    if (!mainPlayerWeaponsManager) return std::nullopt;
    return saveLoadFlags{
            mainPlayerWeaponsManager->saveCurrentPlayerWeaponsToSaveFile, mainPlayerWeaponsManager->loadCurrentPlayerWeaponsFromSaveFile};
}

void savePlayerWeaponsInfo::initializeValues() {
    if (mainPlayerWeaponsManager) mainPlayerWeaponsManager->initializePlayerWeaponsValues();
}

// Firearms in inventory and bank. Their indices count down from here, in the order of their own files.
static constexpr int firstInventoryIndex = -1, firstBankIndex = -1001;

static ref<inventoryBankManager> bank() {
    const auto catalogue = world().first<inventoryListManager>();
    return catalogue ? catalogue->getMainInventoryBankManager() : nullptr;
}

static std::vector<shared<persistanceWeaponAttachmentPlaceInfo>> attachmentsOn(const inventoryInfo& item) {
    // Only an equipped firearm with a weapon object is asked for its present attachments; anything
    // else keeps what its item lists. The answer goes into a temporary, so the item stays
    // unchanged.
    if (!item.isFireWeapon() || !item.isEquiped || !item.mainWeaponObjectInfo) return item.attachments;
    inventoryInfo current;
    item.mainWeaponObjectInfo->writeWeaponState(current);  // in the character's hands, or on his back
    return current.attachments;
}

static void addItemIfNeeded(persistanceWeaponListByPlayerInfo& playerRecord, const inventoryInfo& item, int index, bool isInHand = false) {
    const auto fitted = attachmentsOn(item);
    // An item in hand gets a record even without attachments, since loadInfoOnMainComponent needs
    // its mark to draw it again.
    if (fitted.empty() && !isInHand) return;
    playerRecord.weaponList.push_back(std::make_shared<persistanceWeaponInfo>(persistanceWeaponInfo{.Name = item.Name,
            .index = index,
            .isCurrentWeapon = isInHand,
            .weaponUsesAttachment = !fitted.empty(),
            .weaponAttachmentPlaceList = fitted}));
}

// The active shield is tested before isWeapon, so it counts even if its item is not marked as a
// weapon.
bool savePlayerWeaponsInfo::countsAsInHand(const inventoryInfo& item) const {
    playerWeaponsManager& weapons = *mainPlayerWeaponsManager;
    const auto meleeWeapons = weapons.object().get<meleeWeaponsGrabbedManager>();
    if (!item.isEquiped) return false;
    if (const auto fighter = weapons.object().get<grabbedObjectMeleeAttackSystem>();
            fighter && fighter->shieldActive && fighter->currentShieldName == item.Name)
        return true;
    if (!item.isWeapon) return false;
    // After a load a melee weapon may still be waiting in drawFromQuickSlots while his hands are
    // empty. A save made in that time goes by the mark in the loaded records; otherwise it would
    // forget what he held.
    const auto isToBeDrawn = [&](const auto& saved) { return saved->isCurrentWeapon && saved->index < 0 && saved->Name == item.Name; };
    if (item.isMeleeWeapon && drawWeaponRoutine.running() && meleeWeapons && !meleeWeapons->characterIsCarryingWeapon())
        return std::ranges::any_of(persistanceInfoList, isToBeDrawn);
    if (item.isMeleeWeapon) return meleeWeapons && meleeWeapons->isDrawnOrNoted(item.Name);
    // or chosen: the next shot draws it
    return (weapons.isUsingWeapons() || weapons.isDrawnOnNextShot()) && weapons.currentWeaponName == item.Name;
}

void savePlayerWeaponsInfo::addInventoryAndBankWeapons(persistanceWeaponListByPlayerInfo& playerRecord) const {
    const auto inventory = mainPlayerWeaponsManager->playerInventoryManager;
    if (inventory && inventory->isInitialized()) {
        // Counts each item with an amount, even one that gets no record: with amounts 1, 0 and 5
        // the third item gets -2. Inventory indices run to -1000 before the bank's begin, so 1000
        // items fit.
        int index = 0;  // empty slots are not saved
        for (const auto& item : inventory->inventoryList)
            if (item->amount > 0) addItemIfNeeded(playerRecord, *item, firstInventoryIndex - index++, countsAsInHand(*item));
    }
    // Here empty places count too: the element at place 4 gets -1005.
    if (const auto bankManager = bank())
        for (std::size_t i = 0; i < bankManager->bankInventoryList.size(); ++i)
            addItemIfNeeded(playerRecord, *bankManager->bankInventoryList[i], firstBankIndex - static_cast<int>(i));
}

/// Inventory and bank build themselves from their lists at their start.
void savePlayerWeaponsInfo::restoreAttachments() {
    const auto inventory = mainPlayerWeaponsManager->playerInventoryManager;
    // The bank is the scene's and not the character's, so only the first player's record gives it
    // back; another character's load would write over it.
    const auto bankManager = belongsToFirstPlayer() ? bank() : nullptr;
    // An element whose name differs from the saved one keeps its own attachments. The index cannot
    // be negative, because each caller compares with the first index of its range before
    // subtracting.
    const auto restore = [](const std::vector<shared<inventoryListElement>>& elements, int index, const persistanceWeaponInfo& saved) {
        if (index < static_cast<int>(elements.size()) && elements[index]->Name == saved.Name)
            elements[index]->attachments = saved.weaponAttachmentPlaceList;
    };
    // In a list made by getPersistanceList the manager's own weapons come first, so what they fill
    // in by name can still be replaced by the inventory record with the exact place.
    for (const auto& saved : persistanceInfoList) {
        if (!saved->weaponUsesAttachment) continue;
        // Bank indices are below firstInventoryIndex as well, so they must be tested first. Here
        // -1005 gives place 4; -3 goes on to the inventory branch and gives place 2.
        if (saved->index <= firstBankIndex) {
            if (bankManager) restore(bankManager->inventoryListManagerList, firstBankIndex - saved->index, *saved);
        } else if (saved->index <= firstInventoryIndex && inventory)
            restore(inventory->inventoryListManagerList, firstInventoryIndex - saved->index, *saved);
        else if (inventory)  // the one that he had equipped, from a file that knows no others
            for (const auto& item : inventory->inventoryListManagerList)
                if (item->isEquipped && item->Name == saved->Name && item->attachments.empty())
                    item->attachments = saved->weaponAttachmentPlaceList;
    }
}

shared<persistanceWeaponListByPlayerInfo> savePlayerWeaponsInfo::getPersistanceList(int playerID, bool) {
    playerWeaponsManager& weapons = *mainPlayerWeaponsManager;
    const auto record = std::make_shared<persistanceWeaponListByPlayerInfo>(playerID);
    for (std::size_t i = 0; i < weapons.weaponsList.size(); ++i) {
        IKWeaponSystem& weapon = *weapons.weaponsList[i];
        playerWeaponSystem& gun = *weapon.weaponSystemManager;
        const auto saved = record->weaponList.emplace_back(std::make_shared<persistanceWeaponInfo>());
        saved->Name = weapon.getWeaponSystemName();
        saved->index = static_cast<int>(i);
        saved->isWeaponEnabled = weapon.weaponEnabled;
        saved->isCurrentWeapon = weapon.currentWeapon;
        // Reserve and clip are saved as one sum, 90 + 30 as 120. Both ways of loading subtract the
        // magazine's share again.
        saved->remainingAmmo = gun.weaponSettings.remainAmmo + gun.getWeaponClipSize();
        if (!weapons.saveWeaponAttachmentsInfoToSaveFile || !weapon.weaponUsesAttachment || !weapon.mainWeaponAttachmentSystem) continue;
        saved->weaponUsesAttachment = true;
        saved->weaponAttachmentPlaceList = weapon.mainWeaponAttachmentSystem->getPersistanceAttachmentWeaponInfoList();
    }
    // This setting also governs the marks of inventory items in hand: without it a melee weapon or
    // shield is not noted either.
    if (weapons.saveWeaponAttachmentsInfoToSaveFile) addInventoryAndBankWeapons(*record);
    return record;
}

void savePlayerWeaponsInfo::saveGameContent(int saveNumber, int playerID, const std::string& currentSaveDataPath, bool showDebugInfo) {
    const writerLog report(showDebugInfo);
    report.printHeading("Saving player weapons");
    const auto record = getPersistanceList(playerID, showDebugInfo);
    auto file = openRecords(currentSaveDataPath);
    report.printSeparator();
    report.printValue("Number of weapons: ", static_cast<int>(record->weaponList.size()));
    report.printValue("Current Save Number ", saveNumber);
    // Asked before the record is stored, so the report tells whether slot and player were there
    // before this save.
    report.printValue("Save Located ", bool(file.findSlot(saveNumber)));
    report.printValue("Player Located ", bool(file.find(saveNumber, playerID)));
    file.store(saveNumber, record);
}

void savePlayerWeaponsInfo::loadGameContent(int saveNumberToLoad, int playerID, const std::string& currentSaveDataPath,
        bool showDebugInfo) {
    const writerLog report(showDebugInfo);
    report.printHeading("Loading player weapons");
    const auto saved = openRecords(currentSaveDataPath).find(saveNumberToLoad, playerID);
    // Without a record the list becomes empty, so weapons of an earlier load cannot come back.
    persistanceInfoList = saved ? saved->weaponList : decltype(persistanceInfoList)();
    report.printLoadSummary("Weapons Loaded in Save Number ", saveNumberToLoad, "Weapons amount: ", persistanceInfoList.size());
    for (const auto& weapon : persistanceInfoList)
        report.printLine("Weapon Name: " + weapon->Name + " Is Enabled: " + toText(weapon->isWeaponEnabled)
                + "Is Current Weapon: " + toText(weapon->isCurrentWeapon) + " Remain Ammo: " + toText(weapon->remainingAmmo));
    loadInfoOnMainComponent();
}

/// By its place; if another one stands there now, by its name. Some are made only when somebody needs them.
ref<IKWeaponSystem> savePlayerWeaponsInfo::findOrCreateWeapon(const persistanceWeaponInfo& saved) {
    playerWeaponsManager& weapons = *mainPlayerWeaponsManager;
    // Negative indices belong to inventory or bank items, which have no place in weaponsList.
    // Callers skip the empty result.
    if (saved.index < 0) return {};
    // Comes before the lookup, so that a weapon made here can be found by it.
    if (saved.isWeaponEnabled) weapons.instantiateWeaponInRunTime(saved.Name);
    const auto candidate = saved.index < static_cast<int>(weapons.weaponsList.size()) ? weapons.weaponsList[saved.index] : nullptr;
    return candidate && candidate->getWeaponSystemName() == saved.Name ? candidate : weapons.getIKWeaponSystem(saved.Name);
}

void savePlayerWeaponsInfo::loadInfoOnMainComponent() {
    playerWeaponsManager& weapons = *mainPlayerWeaponsManager;
    weapons.initializePlayerWeaponsValues();
    if (persistanceInfoList.empty() || !weapons.loadCurrentPlayerWeaponsFromSaveFile) return;
    if (weapons.loadWeaponAttachmentsInfoFromSaveFile) restoreAttachments();
    // In this case the records set the enabled and current weapon directly. The steps below serve
    // a character whose picked weapons are stored in the inventory.
    if (!weapons.storePickedWeaponsOnInventory) return restoreWeapons();
    restoreAmmo();
    // A firearm in hand can have two current records, its own and its item's. The order of the two
    // loops matters: setStartWeapon may turn drawInitialWeaponSelected off, and drawSavedWeapon
    // turns it on again for a firearm.
    for (const auto& saved : persistanceInfoList)
        if (saved->isCurrentWeapon && saved->isWeaponEnabled) setStartWeapon(saved->Name);
    for (const auto& saved : persistanceInfoList)
        if (saved->isCurrentWeapon && saved->index < 0) drawSavedWeapon(saved->Name);
}

/// The inventory gives him all weapons only at its start; then he begins with this one, drawn if he begins armed here anyway.
void savePlayerWeaponsInfo::setStartWeapon(const std::string& name) {
    playerWeaponsManager& weapons = *mainPlayerWeaponsManager;
    // The exchange returns the old value: if he was not set to start with a current weapon, he now
    // is, but with the weapon undrawn. If he was, drawInitialWeaponSelected stays as it is.
    if (!std::exchange(weapons.startGameWithCurrentWeapon, true)) weapons.drawInitialWeaponSelected = false;
    weapons.startWithFirstWeaponAvailable = weapons.startGameWithDualWeapons = false;
    weapons.weaponToStartName = name;
}

/// By its place in the bar, which is there once the inventory has started.
routine savePlayerWeaponsInfo::drawFromQuickSlots(std::string name) {
    // The name comes by value, because the routine outlives the call and a later load replaces the
    // records. Without an inventory the wait ends at once and nothing is drawn.
    const auto inventory = mainPlayerWeaponsManager->playerInventoryManager;
    while (inventory && !inventory->isInitialized()) co_await nextFrame();
    co_await seconds(0.1);
    const auto controller = mainPlayerWeaponsManager->object().get<playerController>();
    while (controller && (controller->isSwimModeActive() || !controller->canPlayerMove())) co_await nextFrame();
    const auto meleeWeapons = mainPlayerWeaponsManager->object().get<meleeWeaponsGrabbedManager>();
    // Looked up only after the waits, so a weapon that he has drawn in the meantime stays in his
    // hands.
    const bool isArmed = mainPlayerWeaponsManager->isUsingWeapons() || (meleeWeapons && meleeWeapons->characterIsCarryingWeapon());
    if (inventory && !isArmed) inventory->checkQuickAccessSlotToSelectByName(name);
}

/// A melee weapon brings it along.
routine savePlayerWeaponsInfo::drawShield(std::string name) {
    co_await seconds(0.5);
    const auto fighter = mainPlayerWeaponsManager->object().get<grabbedObjectMeleeAttackSystem>();
    if (fighter && fighter->carryingShield && !fighter->shieldActive)
        mainPlayerWeaponsManager->object().get<meleeWeaponsGrabbedManager>()->drawOrSheatheShield(true, name);
}

/// A firearm is what he begins with, unless a melee weapon has brought him into its mode.
void savePlayerWeaponsInfo::drawSavedWeapon(const std::string& name) {
    const auto meleeWeapons = mainPlayerWeaponsManager->object().get<meleeWeaponsGrabbedManager>();
    // A shield has its own routine, so it can wait beside a weapon, and it leaves
    // drawInitialWeaponSelected alone.
    if (meleeWeapons && firstNamed(meleeWeapons->shieldTemplateInfoList, name)) return void(drawShieldRoutine = drawShield(name));
    if (!meleeWeapons || !meleeWeapons->getWeaponTemplateByName(name)) mainPlayerWeaponsManager->drawInitialWeaponSelected = true;
    drawWeaponRoutine = drawFromQuickSlots(name);
}

/// Of weapons in the inventory whose ammunition isn't there: arrows come back neither fewer nor more.
void savePlayerWeaponsInfo::restoreAmmo() {
    const auto inventory = mainPlayerWeaponsManager->playerInventoryManager;
    for (const auto& saved : persistanceInfoList) {
        const auto weapon = findOrCreateWeapon(*saved);
        if (!weapon || weapon->weaponSystemManager->isUseRemainAmmoFromInventoryActive()) continue;
        playerWeaponSystem& gun = *weapon->weaponSystemManager;
        // The gun's clip is the fallback. An inventory item of the same name with a count of 0 or
        // more replaces it; an equipped one ends the search, otherwise the last match counts.
        int magazineAmmo = gun.getWeaponClipSize();
        if (inventory)
            for (const auto& item : inventory->inventoryListManagerList) {
                if (item->Name != saved->Name || item->projectilesInMagazine < 0) continue;
                magazineAmmo = item->projectilesInMagazine;
                if (item->isEquipped) break;
            }
        // With 120 saved and 30 in the magazine, 90 go to the reserve. With 20 saved and 30 in it,
        // the reserve stops at 0.
        gun.weaponSettings.remainAmmo = gun.weaponSettings.auxRemainAmmo = std::max(saved->remainingAmmo - magazineAmmo, 0);
    }
}

void savePlayerWeaponsInfo::restoreWeapons() {
    playerWeaponsManager& weapons = *mainPlayerWeaponsManager;
    bool hasCurrentWeapon = false;
    for (const auto& saved : persistanceInfoList) {
        const auto weapon = findOrCreateWeapon(*saved);
        if (!weapon) continue;
        weapon->setWeaponEnabledState(saved->isWeaponEnabled);
        weapon->setCurrentWeaponState(saved->isCurrentWeapon);
        // Only weapons that were found count, so a saved current weapon that no longer exists
        // still leads to the fallback at the end.
        hasCurrentWeapon = hasCurrentWeapon || saved->isCurrentWeapon;
        playerWeaponSystem& gun = *weapon->weaponSystemManager;
        const int totalAmmo = std::max(saved->remainingAmmo, 0);
        // With 12 saved and a clip of 30 the magazine is set to 12 first, because the next line
        // asks for the clip again. With 120 saved the magazine is left alone and 90 go to the
        // reserve.
        if (totalAmmo < gun.getWeaponClipSize()) gun.setInitialProjectilesInMagazine(totalAmmo);
        gun.weaponSettings.remainAmmo = gun.weaponSettings.auxRemainAmmo = totalAmmo - gun.getWeaponClipSize();
        const auto attachments = weapon->mainWeaponAttachmentSystem;
        if (weapons.loadWeaponAttachmentsInfoFromSaveFile && saved->weaponUsesAttachment && attachments)
            attachments->initializeAttachmentValues(saved->weaponAttachmentPlaceList);
    }
    if (hasCurrentWeapon) return;
    // The first enabled weapon takes over; if none is enabled, no weapon is made current.
    const auto first = std::ranges::find_if(weapons.weaponsList, [](const auto& weapon) { return weapon->weaponEnabled; });
    if (first != weapons.weaponsList.end()) (*first)->setCurrentWeaponState(true);
}
