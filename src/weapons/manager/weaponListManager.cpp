#include "weapons/manager/weaponListManager.h"
#include "blocks/assignMissing.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerController.h"
#include "inventory/inventoryInfo.h"
#include "inventory/inventoryListManager.h"
#include "platform/ui/uiRawImage.h"
#include "ui/menuPause.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void weaponListManager::start() {
    initializeWheel(completeWeaponsWheel);
    assignMissing(object(), weaponsManager);
    setActiveIfPresent(weaponsListElement, false);
}

void weaponListManager::switchedOff() {
    if (world().isClearing()) return;
    closeWheel();
    selectionRoutine.stop();
    for (const auto& slot : weaponSlotInfoList) changeSlotSize(slot, true, changeCurrentSlotMultiplier, false);
}

// Open and closed

bool weaponListManager::canBeOpened() {
    if (!weaponsManager || (pauseManager && pauseManager->isGamePaused())) return false;
    const playerController* controller = playerControllerManager.get();
    const bool isBusy = controller && (controller->usingDevice || controller->playerMenuActive);
    return weaponListManagerEnabled && weaponsManager->isWeaponsModeActive() && !isBusy;
}

/// It can always be closed: who dies with it open may have no weapons any more.
void weaponListManager::selectWeaponsSlots(bool state) {
    if (state == selectingWeapon) return;
    if (state && (usedByAI || !canBeOpened() || !weaponsManager->checkIfWeaponsAvailable())) return;
    if (state)
        createMissingSlots<weaponSlotElement>(weaponSlotInfoList, numberOfWeaponSlots, "Weapon Slot ", weaponsListElement,
                weaponsSlotsWheel);
    selectingWeapon = state;
    if (!state && changeCurrentSlotSize && closestSlot) changeSlotSize(closestSlot, true, changeCurrentSlotMultiplier, false);
    if (slotArrow) slotArrow->setLocalRotation({});
    setWheelShown("Weapon List Manager", state, weaponSlotsMenu, completeWeaponsWheel);
    setSlowMotionAndPointer(state);
    state ? fillWheel() : applyChoice();
}

void weaponListManager::fillWheel() {
    selectionRoutine.stop();
    setActiveIfPresent(dualHandIcon, usingDualWepaon);
    if (usingDualWepaon) setRightOrLeftWeapon(true);
    else if (completeWeaponsWheel) completeWeaponsWheel->get<uiRect>()->setAnchoredPosition({});
    udpateSlotsInfo();  // the last: without any weapon it closes again
}

void weaponListManager::applyChoice() {
    const auto chosen = closestSlot;
    const bool isDead = playerControllerManager && playerControllerManager->isPlayerDead();
    if (chosen && !isDead && (selectWeaponOnMenuClose || selectingRightWeapon)) selectWeapon(chosen);
    closestSlot = previousClosestSlot = closestRightSlot = closestLeftSlot = nullptr;
    usingDualWepaon = weaponsManager->isUsingDualWeapons();  // set again when the new pair is drawn
}

/// Its own, else that of the thing in the inventory.
ref<texture> weaponListManager::iconOf(const playerWeaponSystem& weapon) const {
    const auto& catalogue = weaponsManager->mainInventoryListManager;
    const auto item = catalogue ? catalogue->getInventoryInfoFromName(weapon.weaponSettings.Name) : nullptr;
    return weapon.getWeaponIcon() || !item ? weapon.getWeaponIcon() : item->icon;
}

void weaponListManager::udpateSlotsInfo() {
    const int numberOfCurrentWeapons = weaponsManager->getNumberOfWeaponsAvailable();
    for (const auto& slot : weaponSlotInfoList) {
        slot->slotActive = false;
        setActiveIfPresent(slot->slot, false);
    }
    std::size_t usedSlots = 0;
    for (const auto& weapon : weaponsManager->weaponsList) {
        if (!weapon->weaponEnabled || usedSlots == weaponSlotInfoList.size()) continue;
        weaponSlotInfo& slot = *weaponSlotInfoList[usedSlots];
        const rotation upright = weaponsSlotsWheel->rotation();
        slot.slot->transform.setLocalEulerAngles({0, 0, 360.f / numberOfCurrentWeapons * usedSlots++});
        slot.weaponSystem = weapon->weaponSystemManager;
        slot.Name = slot.weaponSystem->getWeaponSystemName();
        slot.weaponTexture = iconOf(*slot.weaponSystem);
        writeText(slot.weaponAmmoText, slot.weaponSystem->weaponSettings.weaponUsesAmmo ? slot.weaponSystem->getCurrentAmmoText() : "");
        if (slot.ammoAmountIcon) slot.ammoAmountIcon->setRotation(upright);
        slot.weaponIcon->object().transform.setRotation(upright);
        slot.weaponIcon->object().setActive(slot.weaponTexture.operator bool());
        if (slot.weaponTexture) slot.weaponIcon->setTexture(slot.weaponTexture);
        if (slot.weaponSystem == weaponsManager->getCurrentWeaponSystem()) writeText(currentWeaponNameText, slot.Name);
        slot.slotActive = true;
        setActiveIfPresent(slot.slot, true);
    }
    markCurrent(weaponsManager->getCurrentWeaponSystem());
    if (usedSlots == 0) selectWeaponsSlots(false);
}

void weaponListManager::markCurrent(const ref<playerWeaponSystem>& weapon) {
    for (const auto& slot : weaponSlotInfoList)
        setActiveIfPresent(slot->currentWeaponSelectedIcon, slot->slotActive && slot->weaponSystem == weapon);
}

// Pointed at

void weaponListManager::frame() {
    if (usedByAI || !weaponListManagerEnabled || !weaponsManager) return closeWheel();
    if (!weaponsManager->isWeaponsModeActive() || !pauseManager || pauseManager->isGamePaused()) return closeWheel();
    if (!selectingWeapon && !pauseManager->isUsingTouchControls()) return;
    handlePointers(timeToShowWeaponSlotsWheel);
}

void weaponListManager::hoverNearestSlot(vector2 pointer) {
    if (!tryFollowPointer(pointer, distanceFromCenterToSelectWeapon, slotArrow, completeWeaponsWheel, range) || !slotArrowIcon) return;
    if (const auto nearest = nearestTo(*slotArrowIcon, weaponSlotInfoList, &weaponSlotInfo::weaponIcon)) hoverSlot(nearest);
}

void weaponListManager::hoverSlot(const shared<weaponSlotInfo>& slot) {
    closestSlot = slot;
    const bool isNew = highlightSlot(slot, previousClosestSlot, currentWeaponNameText);
    if (isNew && usingDualWepaon) (selectingRightWeapon ? closestRightSlot : closestLeftSlot) = slot;
    // A pair is taken once, not in each frame that the pointer rests.
    const bool shouldSelect = isNew || (!usingDualWepaon && weaponsManager->getCurrentWeaponSystem() != slot->weaponSystem);
    if (shouldSelect && !selectWeaponOnMenuClose && !selectingRightWeapon) selectWeapon(slot);
}

// Taken

void weaponListManager::selectWeapon(shared<weaponSlotInfo> slotInfo) {
    if (usingDualWepaon && weaponsManager->checkIfWeaponsAvailable()) {
        const auto nameFor = [this](const shared<weaponSlotInfo>& slot, const std::string& heldWeaponName) {
            return slot ? slot->Name : weaponsManager->isUsingDualWeapons() ? heldWeaponName : weaponsManager->currentWeaponName;
        };
        const std::string right = nameFor(closestRightSlot, weaponsManager->currentRighWeaponName),
                          left = nameFor(closestLeftSlot, weaponsManager->currentLeftWeaponName);
        if (right != left && selectPair(right, left)) return;
        if (showDebugPrint)
            logInformation(
                    "the player is trying to use the same weapon on both slots or hasn't selected two weapons in the weapons wheel menu");
    }
    selectionRoutine = selectWhenReady(slotInfo->weaponSystem);
    markCurrent(slotInfo->weaponSystem);
}

/// False when a hand can't hold its weapon.
bool weaponListManager::selectPair(const std::string& right, const std::string& left) {
    playerWeaponsManager& weapons = *weaponsManager;
    if (weapons.isUsingDualWeapons() && right == weapons.currentRighWeaponName && left == weapons.currentLeftWeaponName) return true;
    weapons.changeDualWeapons(right, left);
    if (!weapons.changingDualWeapon) return false;
    weapons.updateWeaponSlotInfo();
    markCurrent({});
    return true;
}

bool weaponListManager::isSelectionDone(const ref<playerWeaponSystem>& weapon) const {
    const playerWeaponsManager& weapons = *weaponsManager;
    return weapons.weaponsList[weapons.choosedWeapon]->weaponSystemManager == weapon
            && (!drawSelectedWeapon || weapons.isUsingWeapons() || weapons.weaponsAreMoving());
}

/// Who has let go of the wheel while the hands were busy won't point again.
routine weaponListManager::selectWhenReady(ref<playerWeaponSystem> weapon) {
    timestamp requested;
    requested.setToNow();
    while (weapon && !isSelectionDone(weapon) && !requested.hasElapsed(1)) {
        weaponsManager->selectWeaponByName(weapon->getWeaponSystemName(), drawSelectedWeapon);
        co_await nextFrame();
    }
}

// Two hands

void weaponListManager::setRightOrLeftWeapon(bool state) {
    if (!selectingWeapon || !weaponsManager->isActivateDualWeaponsEnabled()) return;
    if (!weaponsManager->storePickedWeaponsOnInventory) {
        logWarning("WARNING: the weapons need to be managed with the inventory system to use the dual weapon system");
        return;
    }
    if (!weaponsManager->moreThanOneWeaponAvailable()) return;
    usingDualWepaon = true;
    selectingRightWeapon = state;
    setActiveIfPresent(dualHandIcon, true);
    if (dualHandIcon) dualHandIcon->transform.setLocalEulerAngles({0, state ? 0.f : 180.f, 0});
    const auto wheelPosition = state ? rightHandWheelPosition : leftHandWheelPosition;
    if (completeWeaponsWheel && wheelPosition) completeWeaponsWheel->get<uiRect>()->setAnchoredPosition(wheelPosition->anchoredPosition());
}
