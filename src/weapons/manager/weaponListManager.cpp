#include "weapons/manager/weaponListManager.h"
#include "blocks/fill.h"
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
    findParts(completeWeaponsWheel);
    fillFrom(object(), weaponsManager);
    show(weaponsListElement, false);
}
void weaponListManager::switchedOff() {
    if (world().isClosing()) return;
    letGo();
    selection.stop();
    for (const auto& slot : weaponSlotInfoList) changeSlotSize(slot, true, changeCurrentSlotMultiplier, false);
}

// Open and closed

bool weaponListManager::canBeOpened() {
    if (!weaponsManager || (pauseManager && pauseManager->isGamePaused())) return false;
    const playerController* who = playerControllerManager.get();
    const bool isBusy = who && (who->usingDevice || who->playerMenuActive);
    return weaponListManagerEnabled && weaponsManager->isWeaponsModeActive() && !isBusy;
}
/// It can always be closed: who dies with it open may have no weapons any more.
void weaponListManager::selectWeaponsSlots(bool state) {
    if (state == selectingWeapon) return;
    if (state && (usedByAI || !canBeOpened() || !weaponsManager->checkIfWeaponsAvailable())) return;
    if (state) makePlaces<weaponSlotElement>(weaponSlotInfoList, numberOfWeaponSlots, "Weapon Slot ", weaponsListElement, weaponsSlotsWheel);
    selectingWeapon = state;
    if (!state && changeCurrentSlotSize && closestSlot) changeSlotSize(closestSlot, true, changeCurrentSlotMultiplier, false);
    if (slotArrow) slotArrow->setLocalRotation({});
    openMenu("Weapon List Manager", state, weaponSlotsMenu, completeWeaponsWheel);
    takeHand(state);
    state ? open() : close();
}
void weaponListManager::open() {
    selection.stop();
    show(dualHandIcon, usingDualWepaon);
    if (usingDualWepaon) setRightOrLeftWeapon(true);
    else if (completeWeaponsWheel) completeWeaponsWheel->get<uiRect>()->setAnchoredPosition({});
    udpateSlotsInfo();                                  // the last: without any weapon it closes again
}
void weaponListManager::close() {
    isFirstWeaponSelected = false;
    const auto chosen = closestSlot;
    const bool isDead = playerControllerManager && playerControllerManager->isPlayerDead();
    if (chosen && !isDead && (selectWeaponOnMenuClose || selectingRightWeapon)) selectWeapon(chosen);
    closestSlot = previousClosestSlot = closestRightSlot = closestLeftSlot = nullptr;
    usingDualWepaon = weaponsManager->isUsingDualWeapons();     // set again when the new pair is drawn
}

/// Its own, else that of the thing in the pockets.
ref<texture> weaponListManager::pictureOf(const playerWeaponSystem& weapon) const {
    const auto& things = weaponsManager->mainInventoryListManager;
    const auto thing = things ? things->getInventoryInfoFromName(weapon.weaponSettings.Name) : nullptr;
    return weapon.getWeaponIcon() || !thing ? weapon.getWeaponIcon() : thing->icon;
}
void weaponListManager::udpateSlotsInfo() {
    const int numberOfCurrentWeapons = weaponsManager->getNumberOfWeaponsAvailable();
    for (const auto& slot : weaponSlotInfoList) {
        slot->slotActive = false;
        show(slot->slot, false);
    }
    std::size_t used = 0;
    for (const auto& weapon : weaponsManager->weaponsList) {
        if (!weapon->weaponEnabled || used == weaponSlotInfoList.size()) continue;
        weaponSlotInfo& slot = *weaponSlotInfoList[used];
        const rotation upright = weaponsSlotsWheel->rotation();
        slot.slot->transform.setLocalEulerAngles({0, 0, 360.f / numberOfCurrentWeapons * used++});
        slot.weaponSystem = weapon->weaponSystemManager;
        slot.Name = slot.weaponSystem->getWeaponSystemName();
        slot.weaponTexture = pictureOf(*slot.weaponSystem);
        write(slot.weaponAmmoText, slot.weaponSystem->weaponSettings.weaponUsesAmmo ? slot.weaponSystem->getCurrentAmmoText() : "");
        if (slot.ammoAmountIcon) slot.ammoAmountIcon->setRotation(upright);
        slot.weaponIcon->object().transform.setRotation(upright);
        slot.weaponIcon->object().setActive(slot.weaponTexture.operator bool());
        if (slot.weaponTexture) slot.weaponIcon->setTexture(slot.weaponTexture);
        if (slot.weaponSystem == weaponsManager->getCurrentWeaponSystem()) write(currentWeaponNameText, slot.Name);
        slot.slotActive = true;
        show(slot.slot, true);
    }
    markSelected(weaponsManager->getCurrentWeaponSystem());
    if (used == 0) selectWeaponsSlots(false);
}
void weaponListManager::markSelected(const ref<playerWeaponSystem>& weapon) {
    for (const auto& slot : weaponSlotInfoList) show(slot->currentWeaponSelectedIcon, slot->slotActive && slot->weaponSystem == weapon);
}

// Pointed at

void weaponListManager::frame() {
    if (usedByAI || !weaponListManagerEnabled || !weaponsManager) return letGo();
    if (!weaponsManager->isWeaponsModeActive() || !pauseManager || pauseManager->isGamePaused()) return letGo();
    if (!selectingWeapon && !pauseManager->isUsingTouchControls()) return;
    serveHand(timeToShowWeaponSlotsWheel);
}
void weaponListManager::follow(vector2 pointer) {
    if (!point(pointer, distanceFromCenterToSelectWeapon, slotArrow, completeWeaponsWheel, range) || !slotArrowIcon) return;
    if (const auto nearest = nearestTo(*slotArrowIcon, weaponSlotInfoList, &weaponSlotInfo::weaponIcon)) pointAt(nearest);
}
void weaponListManager::pointAt(const shared<weaponSlotInfo>& slot) {
    closestSlot = slot;
    const bool isNew = turnTo(slot, previousClosestSlot, currentWeaponNameText);
    if (isNew && usingDualWepaon) (selectingRightWeapon ? closestRightSlot : closestLeftSlot) = slot;
    // A pair is taken once, not in each frame that the pointer rests.
    const bool isWanted = usingDualWepaon ? isNew : weaponsManager->getCurrentWeaponSystem() != slot->weaponSystem || !isFirstWeaponSelected;
    if (!isWanted) return;
    isFirstWeaponSelected = true;
    if (!selectWeaponOnMenuClose && !selectingRightWeapon) selectWeapon(slot);
}

// Taken

void weaponListManager::selectWeapon(shared<weaponSlotInfo> slotInfo) {
    if (usingDualWepaon && weaponsManager->checkIfWeaponsAvailable()) {
        const auto nameFor = [this](const shared<weaponSlotInfo>& slot, const std::string& inThatHand) {
            return slot ? slot->Name : weaponsManager->isUsingDualWeapons() ? inThatHand : weaponsManager->currentWeaponName;
        };
        const std::string right = nameFor(closestRightSlot, weaponsManager->currentRighWeaponName), left = nameFor(closestLeftSlot, weaponsManager->currentLeftWeaponName);
        if (right != left && selectPair(right, left)) return;
        if (showDebugPrint) logInformation("the player is trying to use the same weapon on both slots or hasn't selected two weapons in the weapons wheel menu");
    }
    selection = takeWhenReady(slotInfo->weaponSystem);
    markSelected(slotInfo->weaponSystem);
}
/// False when a hand can't hold its weapon.
bool weaponListManager::selectPair(const std::string& right, const std::string& left) {
    playerWeaponsManager& arms = *weaponsManager;
    if (arms.isUsingDualWeapons() && right == arms.currentRighWeaponName && left == arms.currentLeftWeaponName) return true;
    arms.changeDualWeapons(right, left);
    if (!arms.changingDualWeapon) return false;
    arms.updateWeaponSlotInfo();
    markSelected({});
    return true;
}
bool weaponListManager::isTaken(const ref<playerWeaponSystem>& weapon) const {
    const playerWeaponsManager& arms = *weaponsManager;
    return arms.weaponsList[arms.choosedWeapon]->weaponSystemManager == weapon && (!drawSelectedWeapon || arms.isUsingWeapons() || arms.weaponsAreMoving());
}
/// Who has let go of the wheel while the hands were busy won't point again.
routine weaponListManager::takeWhenReady(ref<playerWeaponSystem> weapon) {
    moment asked;
    asked.set();
    while (weapon && !isTaken(weapon) && !asked.isOver(1)) {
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
    show(dualHandIcon, true);
    if (dualHandIcon) dualHandIcon->transform.setLocalEulerAngles({0, state ? 0.f : 180.f, 0});
    const auto place = state ? rightHandWheelPosition : leftHandWheelPosition;
    if (completeWeaponsWheel && place) completeWeaponsWheel->get<uiRect>()->setAnchoredPosition(place->anchoredPosition());
}
