/*
 * Keeps the bar of quick slots: what lies on each slot, where the bar hangs and which slot is
 * marked. Filling and emptying both go through updateQuickAccessSlotInfo, which sets record,
 * names, pictures, amount and key number together. The one bar is moved between a parent in the
 * menu and one over the game, and inventoryOpened tells the methods which of the two applies. The
 * slots have to be built before the weapon keys can be taken over, and activatingDualWeaponSlot
 * changes what filling and emptying do.
 */
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "blocks/named.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerControllerHeld.h"
#include "input/playerInputManager.h"
#include "inventory/inventoryManager.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiRawImage.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void inventoryQuickAccessSlotsSystem::initializeQuickAccessSlots() {
    // Stops at the first copy that is not usable, so the list may be shorter than
    // numberQuickAccessSlots. Other code goes by the size of the list.
    for (int i = 1; i <= numberQuickAccessSlots && slotTemplate; ++i) {
        const auto newObject = copyTemplate(slotTemplate, slotTemplate->parent());
        const auto element = newObject ? newObject->get<inventoryQuickAccessSlotElement>() : nullptr;
        if (!element || !element->mainQuickAccessSlotInfo) break;
        newObject->name = "Quick Access Slot " + toText(i);
        const quickSlot slot = element->mainQuickAccessSlotInfo;
        if (!slot->slot) slot->slot = newObject;
        // Works before the slot is in the list, since emptying takes the slot itself and not its
        // index.
        clearSlot(slot);
        // The tenth slot is labelled [0], as on the keyboard, the first [1].
        writeText(slot->iconNumberKeyText, "[" + toText(i == 10 ? 0 : i) + "]");
        quickAccessSlotInfoList.push_back(slot);
    }
    ::setActiveIfPresent(slotTemplate, false);
    if (!useInventoryQuickAccessSlots) return ::setActiveIfPresent(inventoryQuickAccessSlots, false);
    // Has to follow the loop, because with an empty list it returns without doing anything.
    setWeaponKeysOverridden(true);
    placeBar();
}

// Takes the number and next keys from the weapons manager, or gives them back as they were.
// Repeating a state has no effect. Otherwise a second call with true would save the settings
// already switched off, and the manager would never get its keys back.
void inventoryQuickAccessSlotsSystem::setWeaponKeysOverridden(bool state) {
    const auto weapons = mainPlayerWeaponsManager;
    if (state == overridesWeaponKeys || !useInventoryQuickAccessSlots || !weapons || quickAccessSlotInfoList.empty()) return;
    overridesWeaponKeys = state;
    if (state) weaponsHadNumberKeys = weapons->changeWeaponsWithNumberKeysActive, weaponsHadNextKeys = weapons->changeWeaponsWithKeysActive;
    weapons->setChangeWeaponsWithNumberKeysActiveState(!state && weaponsHadNumberKeys);
    weapons->setChangeWeaponsWithKeysActive(!state && weaponsHadNextKeys);
    const auto controller = mainInventoryManager ? mainInventoryManager->playerControllerManager : nullptr;
    // the wheel would zoom, too
    if (controller) controller->hold({playerController::held::cameraZoom}, this, state && quickAccessInputMouseWheelActive);
}

void inventoryQuickAccessSlotsSystem::switchedOff() {
    resetDragAndDropSlotState();
    setWeaponKeysOverridden(false);
    // The bar may still be out for a short showing, so it goes back to its usual place. With the
    // menu open it stays there, and a world being cleared is left alone.
    if (useInventoryQuickAccessSlots && !inventoryOpened && !world().isClearing()) placeBar();
}

// What lies on a slot

inventoryQuickAccessSlotsSystem::quickSlot inventoryQuickAccessSlotsSystem::quickSlotOf(const std::string& name) const {
    for (const auto& slot : quickAccessSlotInfoList)
        if (slot->slotActive && (slot->Name == name || (slot->secondarySlotActive && slot->secondElementName == name))) return slot;
    return nullptr;
}

inventoryQuickAccessSlotsSystem::quickSlot inventoryQuickAccessSlotsSystem::firstEmptySlot() const {
    for (const auto& slot : quickAccessSlotInfoList)
        if (!slot->slotActive) return slot;
    return nullptr;
}

// Compares the pointers and not the names. It gives -1 for null or a slot of another bar, which
// updateQuickAccessSlotInfo takes as nothing to fill.
int inventoryQuickAccessSlotsSystem::indexOf(const quickSlot& slot) const {
    const auto found = std::find(quickAccessSlotInfoList.begin(), quickAccessSlotInfoList.end(), slot);
    return found == quickAccessSlotInfoList.end() ? -1 : static_cast<int>(found - quickAccessSlotInfoList.begin());
}

ref<playerWeaponSystem> inventoryQuickAccessSlotsSystem::weaponSystemOf(const std::string& name) const {
    return mainPlayerWeaponsManager ? mainPlayerWeaponsManager->getWeaponSystemByName(name) : nullptr;
}

static void showPicture(const ref<uiRawImage>& image, const ref<texture>& picture) {
    if (!image) return;
    image->setTexture(picture);
    image->object().setActive(bool(picture));
}

// With a valid index and a record it fills that slot. Otherwise it empties weaponSlotToUnEquip, or
// does nothing if that is null. While activatingDualWeaponSlot is set, filling can make a pair,
// and emptying only takes the left firearm away.
void inventoryQuickAccessSlotsSystem::updateQuickAccessSlotInfo(int weaponSlotIndex, shared<inventoryInfo> currentWeaponSlotToMove,
        shared<quickAccessSlotInfo> weaponSlotToUnEquip, ref<playerWeaponSystem> secondaryWeaponToEquip) {
    const bool fills =
            weaponSlotIndex >= 0 && weaponSlotIndex < static_cast<int>(quickAccessSlotInfoList.size()) && currentWeaponSlotToMove;
    const quickSlot target = fills ? quickAccessSlotInfoList[weaponSlotIndex] : weaponSlotToUnEquip;
    if (!target) return;
    quickAccessSlotInfo& slot = *target;
    const bool splitsPair = !fills && activatingDualWeaponSlot;  // the right one stays
    const sharedItem record = fills ? currentWeaponSlotToMove : splitsPair ? slot.inventoryInfoAssigned : nullptr;
    const auto gun = firearmOf(record);
    const auto second = fills && activatingDualWeaponSlot ? secondaryWeaponToEquip : nullptr;

    slot.inventoryInfoAssigned = record;
    slot.Name = record ? record->Name : "";
    slot.slotActive = bool(record);
    // A pair needs both weapon systems. If one is missing, the slot shows the record as a single
    // thing.
    slot.secondarySlotActive = gun && second;
    slot.firstElementName = slot.secondarySlotActive ? gun->getWeaponSystemName() : "";
    slot.secondElementName = slot.secondarySlotActive ? second->getWeaponSystemName() : "";
    // The weapon's own slot icon goes before the icon of the record. Without either the picture is
    // null, and showPicture hides the image.
    const auto pictureOf = [](const ref<playerWeaponSystem>& weapon, const sharedItem& weaponRecord) {
        return weapon && weapon->getWeaponInventorySlotIcon() ? weapon->getWeaponInventorySlotIcon()
                : weaponRecord                                ? weaponRecord->icon
                                                              : nullptr;
    };
    showPicture(slot.slotIcon, slot.secondarySlotActive ? nullptr : pictureOf(gun, record));
    showPicture(slot.rightSecondarySlotIcon, slot.secondarySlotActive ? pictureOf(gun, record) : nullptr);
    showPicture(slot.leftSecondarySlotIcon, slot.secondarySlotActive ? pictureOf(second, firearmRecord(slot.secondElementName)) : nullptr);
    ::setActiveIfPresent(slot.slotMainSingleContent, record && !slot.secondarySlotActive);
    ::setActiveIfPresent(slot.slotMainDualContent, slot.secondarySlotActive);
    if (!record) ::setActiveIfPresent(slot.currentlySelectedIcon, false);
    showAmount(slot);
    // A slot filled or emptied far along the bar can change how many are shown on a touch screen.
    updateVisibleSlots();
    if (!fills) return;
    // Index 0 gives key 1 and index 8 gives key 9, while index 9 gives key 0. Both firearms of a
    // pair get the same key.
    const int key = weaponSlotIndex + 1 < 10 ? weaponSlotIndex + 1 : 0;
    if (gun) gun->setNumberKey(key);
    if (second) second->setNumberKey(key);
}

void inventoryQuickAccessSlotsSystem::showAmount(quickAccessSlotInfo& slot) {
    const sharedItem record = slot.inventoryInfoAssigned;
    const auto gun = firearmOf(record);
    // A firearm shows its ammunition if it uses any, and a thing that is no weapon its amount.
    // Pairs and other weapons show nothing.
    const bool isCounted = record && !slot.secondarySlotActive && (record->isWeapon ? gun && gun->weaponSettings.weaponUsesAmmo : true);
    ::setActiveIfPresent(slot.amountTextContent, isCounted);
    writeText(slot.amountText, !isCounted ? "" : gun ? gun->getCurrentAmmoText() : record->infiniteAmount ? "Inf" : toText(record->amount));
}

void inventoryQuickAccessSlotsSystem::updateQuickAccesSlotAmount(int slotIndex) {
    // -1 is what key 0 becomes when 1 is subtracted. It leads to index 9 on a bar of ten and to
    // index 5 on a bar of six. On an empty bar it stays -1 and fails the range check.
    if (slotIndex == -1) slotIndex = slotIndexOfKey(0);
    if (slotIndex >= 0 && slotIndex < static_cast<int>(quickAccessSlotInfoList.size()) && quickAccessSlotInfoList[slotIndex]->slotActive)
        showAmount(*quickAccessSlotInfoList[slotIndex]);
}

void inventoryQuickAccessSlotsSystem::updateQuickAccessSlotAmountByName(const std::string& objectName) {
    const auto slot = firstNamed(quickAccessSlotInfoList, objectName);
    if (!slot || !slot->inventoryInfoAssigned) return;
    // What is used up leaves the bar at once, instead of staying with a 0.
    if (slot->inventoryInfoAssigned->amount < 1) clearSlot(slot);
    else showAmount(*slot);
}

void inventoryQuickAccessSlotsSystem::updateAllQuickAccessSlotsAmount() {
    for (const auto& slot : quickAccessSlotInfoList)
        if (slot->slotActive) showAmount(*slot);
}

/// The other one of a pair keeps the slot, or the next stack of what is eaten.
void inventoryQuickAccessSlotsSystem::removeFromBar(shared<inventoryInfo> record) {
    // The flag has to be off here, or clearSlot would keep the record and assignSlot would not
    // make a single slot. It is put back at the end, because the caller may be in the middle of
    // pairing.
    const bool wasPairing = std::exchange(activatingDualWeaponSlot, false);
    // Only something that cannot be equipped and is used up is replaced by another stack of the
    // same name.
    const sharedItem nextStack = record->canBeEquiped || record->amount > 0 ? nullptr : mainInventoryManager->firstRecordOf(record->Name);
    const sharedItem sameNamed = firearmRecord(record->Name);
    // If another firearm of this name is still equipped, the left place of a pair is taken to be
    // that one's and stays.
    const bool hasEquippedDuplicate = sameNamed && sameNamed != record && sameNamed->isEquiped;
    for (const auto& slot : quickAccessSlotInfoList) {
        const bool holdsRecord = slot->inventoryInfoAssigned == record,
                   holdsAsSecond = !hasEquippedDuplicate && slot->secondarySlotActive && slot->secondElementName == record->Name;
        if (!holdsRecord && !holdsAsSecond) continue;
        // In a pair of A on the right and B on the left, removing A leaves B alone in the slot,
        // and removing B leaves A.
        if (const sharedItem remaining = !holdsRecord ? slot->inventoryInfoAssigned
                        : nextStack                   ? nextStack
                                                      : firearmRecord(slot->secondElementName))
            assignSlot(slot, remaining);
        else clearSlot(slot);
    }
    activatingDualWeaponSlot = wasPairing;
}

// Puts the record on the first free slot, unless it is on the bar already, alone or in a pair.
// During pairing it is not placed here, and on a full bar it stays off.
void inventoryQuickAccessSlotsSystem::addToBar(shared<inventoryInfo> record) {
    if (!useInventoryQuickAccessSlots) return;
    if (const auto slot = quickSlotOf(record->Name); !slot && !activatingDualWeaponSlot)
        if (const auto free = firstEmptySlot()) assignSlot(free, record);
    // the one in hand may have another key now
    if (record->isFireWeapon() && mainPlayerWeaponsManager && mainPlayerWeaponsManager->isUsingWeapons()) {
        // Comes before marking, which reads the index that is brought up to date here.
        mainPlayerWeaponsManager->updateCurrentChoosedDualWeaponIndex();
        checkModeToUpdateWeaponCurrentlySelectedIcon();
    }
    if (record->isMeleeWeapon) showQuickAccessSlotsParentWhenSlotSelectedByName(record->Name);
}

/// So far it has what is equipped, in the order of the pockets. What he had put there besides, such as food, comes back, too.
void inventoryQuickAccessSlotsSystem::restorePlaces() {
    if (!useInventoryQuickAccessSlots) return;  // kept for the next scene
    // Taking the names out makes this happen once: a second call finds the list empty and leaves
    // the player's later changes alone.
    const auto names = std::exchange(placesOfSavedGame, {});
    if (names.empty()) return;
    std::vector<sharedItem> equipped;
    // All slots are emptied first, so that a thing moved to its old place does not also stay where
    // it was.
    for (const auto& slot : quickAccessSlotInfoList)
        if (slot->slotActive) equipped.push_back(slot->inventoryInfoAssigned), clearSlot(slot);
    // With a sword and a gun equipped and the saved places gun, food, sword, the gun goes to index
    // 0, the food to 1 and the sword to 2. Names beyond the end of a shorter bar are passed over.
    for (std::size_t i = 0; i < std::min(names.size(), quickAccessSlotInfoList.size()); ++i) {
        const sharedItem record = names[i].empty() ? nullptr : mainInventoryManager->firstRecordOf(names[i]);
        const auto found = std::ranges::find(equipped, names[i], [](const auto& its) { return its->Name; });
        // Erased once placed, so two equipped things of one name get a place each, and what
        // remains is what had no place. Something that can be equipped but is not now leaves its
        // place empty.
        if (found != equipped.end()) assignSlot(quickAccessSlotInfoList[i], *found), equipped.erase(found);
        else if (record && !record->canBeEquiped) assignSlot(quickAccessSlotInfoList[i], record);
    }
    // What is equipped but was not placed goes to the first free slots, after the saved places
    // have been served.
    for (const auto& record : equipped) addToBar(record);
}

// Where the bar hangs

void inventoryQuickAccessSlotsSystem::attachBar(const ref<transform>& newParent, float scale) {
    if (!inventoryQuickAccessSlots || !newParent) return;
    transform& bar = inventoryQuickAccessSlots->transform;
    // The bar takes its place from the new parent, so position and scale are set anew each time
    // and nothing of the old parent's remains.
    bar.setParent(newParent, false);
    bar.setLocalPosition({});
    bar.setLocalScale(vector3::one * scale);
    if (const auto rect = inventoryQuickAccessSlots->get<uiRect>()) rect->setAnchoredPosition({});
    updateVisibleSlots();
}

/// Ten beside each other are too narrow for a thumb: over the game it gets as many as are in use, and six at least.
void inventoryQuickAccessSlotsSystem::updateVisibleSlots() {
    const bool byThumb = !inventoryOpened && playerInput && playerInput->isUsingTouchControlsOnGameManager();
    bool isShown = !byThumb;
    // Goes from the last slot to the first, and once one is shown, so are all before it. By thumb
    // with only index 7 filled, 8 and 9 are hidden and 0 to 7 shown, so there is no gap. With all
    // of them empty, 0 to 5 remain.
    for (int i = static_cast<int>(quickAccessSlotInfoList.size()); i--;) {
        isShown = isShown || i < 6 || quickAccessSlotInfoList[i]->slotActive;
        ::setActiveIfPresent(quickAccessSlotInfoList[i]->slot, isShown);
    }
}

void inventoryQuickAccessSlotsSystem::placeBar() {
    showQuickAccessSlotsAlways ? moveQuickAccessSlotsOutOfInventory() : moveQuickAccessSlotsToInventory();
}

void inventoryQuickAccessSlotsSystem::moveQuickAccessSlotsOutOfInventory() {
    attachBar(quickAccessSlotsParentOutOfInventory, quickAccessSlotsParentScale);
    setQuickAccessSlotsBackgroundColorAlphaValue(quickAccessSlotsAlphaValueOutOfInventory);
}

void inventoryQuickAccessSlotsSystem::moveQuickAccessSlotsToInventory() {
    attachBar(quickAccessSlotsParentOnInventory, 1);
    ::setActiveIfPresent(quickAccessSlotSelectedIcon, false);
    setQuickAccessSlotsBackgroundColorAlphaValue(1);
}

// Without the option the backgrounds keep the alpha they have, in the menu as well as over the
// game.
void inventoryQuickAccessSlotsSystem::setQuickAccessSlotsBackgroundColorAlphaValue(float newAlphaValue) {
    if (setQuickAccessSlotsAlphaValueOutOfInventory)
        for (const auto& slot : quickAccessSlotInfoList)
            if (slot->backgroundImage) slot->backgroundImage->setAlpha(newAlphaValue);
}

void inventoryQuickAccessSlotsSystem::setQuickAccessSlotsParentOutOfInventoryActiveState(bool state) {
    // A direct order replaces what was remembered for the return of the HUD.
    hiddenWithHud = false;
    if (quickAccessSlotsParentOutOfInventory) quickAccessSlotsParentOutOfInventory->object().setActive(state);
}

void inventoryQuickAccessSlotsSystem::enableOrDisableHUD(bool state) {
    // Noted even during a pause, since later orders to show or hide the bar depend on it.
    isHudHidden = !state;
    if (showQuickAccessSlotsPaused) return;
    // A bar already hidden with the HUD counts as shown. Otherwise hiding the HUD twice would
    // forget that the bar has to come back.
    const bool wasShown =
            hiddenWithHud || (quickAccessSlotsParentOutOfInventory && quickAccessSlotsParentOutOfInventory->object().isActive());
    const bool modeShowsBar = !mainPlayerWeaponsManager || mainPlayerWeaponsManager->isWeaponsModeActive();
    // Hiding is always carried out. Showing needs a bar that was there before, or the weapons
    // mode, or no weapons manager at all.
    if (!state || wasShown || modeShowsBar) setQuickAccessSlotsParentOutOfInventoryActiveState(state);
    // Has to come after the call above, which clears this flag.
    hiddenWithHud = !state && wasShown;
}

void inventoryQuickAccessSlotsSystem::setOpenOrCloseInventoryMenuState(bool state) {
    inventoryOpened = state;
    resetDragAndDropSlotState();
}

void inventoryQuickAccessSlotsSystem::handleMenuToggle(bool isOpen) {
    // Sets inventoryOpened first, because updateVisibleSlots decides by it whether the bar is
    // shown for a thumb.
    setOpenOrCloseInventoryMenuState(isOpen);
    if (!useInventoryQuickAccessSlots) return;
    updateVisibleSlots();
    if (isOpen && (showQuickAccessSlotsAlways || showQuickAccessSlotsWhenChangingSlot)) {
        // A short showing still running would otherwise go on with its mark and its move while the
        // menu is open.
        stopShowQuickAccessSlotsParentWhenSlotSelectedRoutine();
        moveQuickAccessSlotsToInventory();
        disableCurrentlySelectedIcon();
    }
    // Without showQuickAccessSlotsAlways the bar stays under its parent in the menu until a slot
    // is chosen.
    if (!isOpen && showQuickAccessSlotsAlways) moveQuickAccessSlotsOutOfInventory();
    updateAllQuickAccessSlotsAmount();
}

// Which slot is marked

void inventoryQuickAccessSlotsSystem::updateCurrentlySelectedSlotIcon(int slotNumber, bool activeCurrentQuickAccessSlot) {
    // With no weapon available and every slot empty no mark is shown, whatever number is asked
    // for.
    const bool hasWeaponOrItem = (mainPlayerWeaponsManager && mainPlayerWeaponsManager->checkIfWeaponsAvailable())
            || std::any_of(quickAccessSlotInfoList.begin(), quickAccessSlotInfoList.end(),
                    [](const auto& slot) { return slot->slotActive; });
    for (int i = 0; i < static_cast<int>(quickAccessSlotInfoList.size()); ++i) {
        // Numbers begin with 1, so number 3 marks index 2. Number 0 matches none and clears all
        // marks, and currentSlotIndex then keeps its last value.
        const bool isSelected = i == slotNumber - 1 && activeCurrentQuickAccessSlot && hasWeaponOrItem;
        if (isSelected) currentSlotIndex = i;
        ::setActiveIfPresent(quickAccessSlotInfoList[i]->currentlySelectedIcon, isSelected);
    }
}

void inventoryQuickAccessSlotsSystem::disableCurrentlySelectedIcon() {
    for (const auto& slot : quickAccessSlotInfoList) ::setActiveIfPresent(slot->currentlySelectedIcon, false);
}

void inventoryQuickAccessSlotsSystem::checkModeToUpdateWeaponCurrentlySelectedIcon() {
    // Falls back on the slot marked last, if neither firearms nor melee weapons are in use.
    int slotNumber = currentSlotIndex + 1;
    if (mainPlayerWeaponsManager && mainPlayerWeaponsManager->isWeaponsModeActive())
        slotNumber = slotIndexOfKey(mainPlayerWeaponsManager->chooseDualWeaponIndex) + 1;
    else if (mainMeleeWeaponsGrabbedManager && mainMeleeWeaponsGrabbedManager->meleeWeaponsGrabbedManagerActive)
        slotNumber = indexOf(quickSlotOf(mainMeleeWeaponsGrabbedManager->getCurrentWeaponName())) + 1;
    // A melee weapon that is not on the bar gives -1 + 1 = 0, and then the marks stay as they are.
    if (slotNumber > 0) updateCurrentlySelectedSlotIcon(slotNumber, true);
}

void inventoryQuickAccessSlotsSystem::showQuickAccessSlotsParentWhenSlotSelected(int slotNumber) {
    if (!showQuickAccessSlotsWhenChangingSlot || !useInventoryQuickAccessSlots) return;
    // Stopped even if the menu is open and nothing new begins. Over the game, the old showing can
    // no longer put the bar away, and the time starts anew.
    slotsParentRoutine.stop();
    if (!inventoryOpened) slotsParentRoutine = showQuickAccessSlotsParentWhenSlotSelectedRoutine(slotNumber);
}

void inventoryQuickAccessSlotsSystem::showQuickAccessSlotsParentWhenSlotSelectedByName(const std::string& objectName) {
    if (!showQuickAccessSlotsWhenChangingSlot || !useInventoryQuickAccessSlots) return;
    slotsParentRoutine.stop();
    // A name that is not on the bar shows nothing, but the showing before it has been stopped by
    // then.
    if (const int index = indexOf(quickSlotOf(objectName)); index >= 0)
        slotsParentRoutine = showQuickAccessSlotsParentWhenSlotSelectedRoutine(index + 1);
}

// Brings the bar over the game, marks the slot, waits and puts the bar back, unless it is always
// shown. With the menu open it leaves the bar there and only marks the slot.
routine inventoryQuickAccessSlotsSystem::showQuickAccessSlotsParentWhenSlotSelectedRoutine(int slotNumber) {
    const int count = static_cast<int>(quickAccessSlotInfoList.size());
    // An empty bar is turned away too, so the list can be indexed after the wait.
    if (slotNumber < 0 || slotNumber > count || count == 0) {
        if (showDebugPrint)
            logInformation(
                    "WARNING: weapon slot index not found when trying to show the top icon over the weapon selected in the weapon slots");
        co_return;
    }
    // On a bar of ten, 0 becomes 9 + 1 = 10, the number of the last slot.
    if (slotNumber == 0) slotNumber = slotIndexOfKey(0) + 1;
    if (!inventoryOpened) {
        moveQuickAccessSlotsOutOfInventory();
        if (showQuickAccessSlotSelectedIcon && quickAccessSlotSelectedIcon) {
            quickAccessSlotSelectedIcon->setActive(true);
            quickAccessSlotSelectedIcon->transform.setLocalScale(vector3::one * quickAccessSlotsParentScale);
        }
    }
    updateCurrentlySelectedSlotIcon(slotNumber, true);
    updateAllQuickAccessSlotsAmount();
    // The mark's place is read only after this wait, from currentSlotIndex and not from
    // slotNumber, so a change of the marked slot in between counts.
    co_await seconds(0.001f);
    // a weapon just taken has found its slot only now
    const ref<transform> mark = quickAccessSlotInfoList[currentSlotIndex]->slotSelectedIconPosition;
    if (quickAccessSlotSelectedIcon && mark) quickAccessSlotSelectedIcon->transform.setPosition(mark->position());
    co_await seconds(showQuickAccessSlotsParentDuration);
    // Reached only if no other choice and no opened menu stopped the routine during the wait.
    if (!showQuickAccessSlotsAlways) moveQuickAccessSlotsToInventory();
    ::setActiveIfPresent(quickAccessSlotSelectedIcon, false);
}
