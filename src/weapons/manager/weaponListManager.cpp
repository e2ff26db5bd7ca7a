#include "weapons/manager/weaponListManager.h"
#include "abilities/effects/timeBullet.h"
#include "blocks/fill.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerController.h"
#include "inventory/inventoryInfo.h"
#include "inventory/inventoryListManager.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/screen.h"
#include "platform/ui/uiRawImage.h"
#include "ui/menuPause.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

static const std::string menuName = "Weapon List Manager";

void weaponListManager::start() {
    fillFrom(object(), weaponsManager, playerControllerManager);
    fillFromScene(timeBulletManager);
    show(weaponsListElement, false);
    if (completeWeaponsWheel) mStart = completeWeaponsWheel->transform.localRotation();
}
void weaponListManager::makePlaces() {
    if (!weaponSlotInfoList.empty()) return;
    for (int i = 1; i <= numberOfWeaponSlots; ++i) {
        const auto slot = oneMore(weaponsListElement, weaponsSlotsWheel ? &weaponsSlotsWheel->object() : nullptr);
        if (!slot) break;
        slot->name = "Weapon Slot " + toText(i);
        weaponSlotInfoList.push_back(slot->get<weaponSlotElement>()->slotInfo);
    }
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
    if (state) makePlaces();
    selectingWeapon = state;
    if (!state && changeCurrentSlotSize && closestSlot) changeSlotSize(closestSlot, true, changeCurrentSlotMultiplier, false);
    show(completeWeaponsWheel, state);
    if (completeWeaponsWheel) completeWeaponsWheel->transform.setLocalRotation({});
    if (slotArrow) slotArrow->setLocalRotation({});
    if (pauseManager) pauseManager->openOrCloseIngameMenu(menuName, state, weaponSlotsMenu, useBlurUIPanel, false);
    if (slowDownTimeWhenMenuActive && timeBulletManager) timeBulletManager->setBulletTimeStateFor(this, state, state ? timeScaleWhenMenuActive : 1);
    state ? open() : close();
}
void weaponListManager::open() {
    selection.stop();
    hand.begin();
    show(dualHandIcon, usingDualWepaon);
    if (usingDualWepaon) setRightOrLeftWeapon(true);
    else if (completeWeaponsWheel) completeWeaponsWheel->get<uiRect>()->setAnchoredPosition({});
    udpateSlotsInfo();                                  // the last: without any weapon it closes again
}
void weaponListManager::close() {
    if (!cursorIsVisible()) setCursorMode(cursorMode::locked);      // who held a key for a moment looks around again, without a click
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

void weaponListManager::setTouchingMenuPanelState(bool state) {
    fingerPressingTouchPanel = state;
    if (pauseManager) pauseManager->setIgnoreDisableTouchZoneListState(state);
}
/// The finger may be lifted where nobody looks at it, in a pause.
void weaponListManager::letGo() {
    selectWeaponsSlots(false);
    hand.letGo();
    if (fingerPressingTouchPanel) setTouchingMenuPanelState(false);
}
void weaponListManager::frame() {
    if (usedByAI || !weaponListManagerEnabled || !weaponsManager) return letGo();
    if (!weaponsManager->isWeaponsModeActive() || !pauseManager || pauseManager->isGamePaused()) return letGo();
    if (!selectingWeapon && !pauseManager->isUsingTouchControls()) return;
    hand.serve(fingerPressingTouchPanel, timeToShowWeaponSlotsWheel, [this] { return selectingWeapon; }, [this] { selectWeaponsSlots(true); },
        [this](bool heldIt) {
            if (heldIt) selectWeaponsSlots(false);
            if (fingerPressingTouchPanel) setTouchingMenuPanelState(false);
        },
        [this](vector2 pointer) { follow(pointer); });
}
void weaponListManager::follow(vector2 pointer) {
    if (!hand.point(pointer, distanceFromCenterToSelectWeapon, slotArrow, completeWeaponsWheel, mStart, range, rotationHUDSpeed)) return;
    const auto nearest = nearestInUse(weaponSlotInfoList, &weaponSlotInfo::slotActive, slotArrowIcon->position(),
        [](const weaponSlotInfo& slot) { return slot.weaponIcon->object().transform.position(); });
    if (nearest) pointAt(nearest);
}
void weaponListManager::pointAt(const std::shared_ptr<weaponSlotInfo>& slot) {
    closestSlot = slot;
    const auto before = std::exchange(previousClosestSlot, slot);
    const bool isNew = before != slot;
    if (isNew) {
        if (usingDualWepaon) (selectingRightWeapon ? closestRightSlot : closestLeftSlot) = slot;
        if (changeCurrentSlotSize && before) changeSlotSize(before, true, changeCurrentSlotMultiplier, true);
        if (changeCurrentSlotSize) changeSlotSize(slot, false, changeCurrentSlotMultiplier, true);
        if (!slot->Name.empty()) write(currentWeaponNameText, slot->Name);
        if (useSoundOnSlot) playSound(soundEffect);
    }
    // A pair is taken once, not in each frame that the pointer rests.
    const bool isWanted = usingDualWepaon ? isNew : weaponsManager->getCurrentWeaponSystem() != slot->weaponSystem || !isFirstWeaponSelected;
    if (!isWanted) return;
    isFirstWeaponSelected = true;
    if (!selectWeaponOnMenuClose && !selectingRightWeapon) selectWeapon(slot);
}
void weaponListManager::changeSlotSize(std::shared_ptr<weaponSlotInfo> slotInfo, bool setRegularSize, float sizeMultiplier, bool smoothSizeChange) {
    if (!slotInfo->slotCenter) return;
    const vector3 size = vector3::one * (setRegularSize ? 1 : sizeMultiplier);
    slotInfo->sizeRoutine.stop();
    if (smoothSizeChange) slotInfo->sizeRoutine = changeSlotSizeRoutine(slotInfo, size);
    else slotInfo->slotCenter->setLocalScale(size);
}
routine weaponListManager::changeSlotSizeRoutine(std::shared_ptr<weaponSlotInfo> slotInfo, vector3 size) {
    const ref<transform> grows = slotInfo->slotCenter;
    while (grows->localScale() != size) {
        grows->setLocalScale(moveToward(grows->localScale(), size, realFrameTime() * changeCurrentSlotMultiplier));
        co_await nextFrame();
    }
}
void weaponListManager::playSound(ref<soundClip> clip) { if (mainAudioSource) mainAudioSource->playOnce(clip); }

// Taken

void weaponListManager::selectWeapon(std::shared_ptr<weaponSlotInfo> slotInfo) {
    if (usingDualWepaon && weaponsManager->checkIfWeaponsAvailable()) {
        const auto nameFor = [this](const std::shared_ptr<weaponSlotInfo>& slot, const std::string& inThatHand) {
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
