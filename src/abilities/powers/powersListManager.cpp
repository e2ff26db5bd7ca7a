// The wheel of powers. The list beside it stands in powersListManagerEditor.cpp.
#include "abilities/powers/powersListManager.h"
#include "blocks/fill.h"
#include "character/locomotion/playerController.h"
#include "platform/ui/uiRawImage.h"
#include "ui/menuPause.h"

void powersListManager::start() {
    findParts(completePowersWheel);
    fillFrom(object(), powersManager);
    if (usedByAI || !powerListManagerEnabled || !powersManager) return;
    makeEntries();
    makePlaces<powerSlotElement>(powerSlotInfoList, numberOfPowerSlots, "Power Slot ", powerListWheelElement, powersSlotsWheel);
    for (std::size_t i = 0; i < powerSlotInfoList.size(); ++i) powerSlotInfoList[i]->numberKey = static_cast<int>(i) + 1, draw(powerSlotInfoList[i], nullptr);
    ::show(powerListWheelElement, false);
    if (powerListScrollBar) powerListScrollBar->setValue(1);
    updateSlotsInfo(false);
    initializingPowerSlots = false;
}
void powersListManager::setUsedByAIState(bool state) {
    usedByAI = state;
    if (state) letGoAll();
}
void powersListManager::letGoAll() {
    if (editingPowers) editPowersSlots();
    letGo();
}

// What lies where

void powersListManager::updateSlotsInfo(bool isEditingPowers) {
    const bool anything = initializingPowerSlots ? fillAnew() : fillByKeys();
    placeSlots(isEditingPowers);
    if (!anything && selectingPower) selectPowersSlots();      // nothing to choose from
}
void powersListManager::draw(const place& slot, const ref<texture>& picture) {
    if (!slot->powerIcon) return;
    slot->powerIcon->setTexture(picture);
    slot->powerIcon->setEnabled(bool(picture));            // without one it would be a white area
}
void powersListManager::put(const place& slot, const shared<Powers>& power) {
    slot->Name = power->Name;
    slot->powerInfo = power;
    slot->powerTexture = power->texture;
    draw(slot, power->texture);
    const bool isCurrent = !power->Name.empty() && power->Name == powersManager->currentPowerName;
    ::show(slot->currentPowerSelectedIcon, isCurrent);
    if (isCurrent) write(currentPowerNameText, power->Name);
}
bool powersListManager::fillAnew() {
    std::size_t next = 0;
    for (const auto& power : powersManager->shootsettings.powersList) {
        const bool fits = power->powerEnabled && power->numberKey >= 0 && next < powerSlotInfoList.size();
        power->powerAssigned = fits;
        power->numberKey = fits ? static_cast<int>(next) + 1 : -1;
        if (!fits) continue;
        const auto& slot = powerSlotInfoList[next++];
        slot->slotWithPowerAssigned = true;
        put(slot, power);
    }
    return next > 0;
}
/// One that was switched off leaves its place empty until it is there again.
bool powersListManager::fillByKeys() {
    bool anything = false;
    for (const auto& slot : powerSlotInfoList) {
        if (!slot->slotWithPowerAssigned) continue;
        const int power = getPowerByNumberKeyIndex(slot->numberKey);
        put(slot, power < 0 ? std::make_shared<Powers>() : powersManager->shootsettings.powersList[power]);
        anything |= power >= 0;
    }
    return anything;
}
int powersListManager::getPowerByNumberKeyIndex(int numberKeyToSearch) const { return powersManager->getPowerIndexByNumberKey(numberKeyToSearch); }
void powersListManager::placeSlots(bool isEditing) {
    if (!powersSlotsWheel) return;
    if (adjustSlotNumberToAmountOfPowers) {
        numberOfEnabledPowers = std::min(numberOfEnabledPowers, numberOfPowerSlots);
        const auto used = std::count_if(powerSlotInfoList.begin(), powerSlotInfoList.end(), [](const place& slot) { return !slot->Name.empty(); });
        numberOfCurrentPowers = isEditing ? numberOfEnabledPowers : static_cast<int>(used);
    } else numberOfCurrentPowers = numberOfPowerSlots;
    const rotation upright = powersSlotsWheel->rotation();
    int shown = 0;
    for (std::size_t i = 0; i < powerSlotInfoList.size(); ++i) {
        powerSlotInfo& slot = *powerSlotInfoList[i];
        slot.slotActive = !adjustSlotNumberToAmountOfPowers || (isEditing ? static_cast<int>(i) < numberOfCurrentPowers : !slot.Name.empty());
        ::show(slot.slot, slot.slotActive);
        if (!slot.slotActive) continue;
        slot.slot->transform.setLocalEulerAngles({0, 0, 360.f / std::max(numberOfCurrentPowers, 1) * shown++});
        if (slot.powerNumberKeyIcon) slot.powerNumberKeyIcon->setRotation(upright);
        if (slot.powerIconSlot) slot.powerIconSlot->transform.setRotation(upright);
        write(slot.powerNumberKeyText, slot.Name.empty() ? "" : toText(slot.numberKey));
    }
}

// Open and closed

bool powersListManager::canBeOpened() const {
    const playerController* who = playerControllerManager.get();
    if (!powerListManagerEnabled || usedByAI || (pauseManager && pauseManager->isGamePaused())) return false;
    if (!powersManager || !powersManager->powersModeActive) return false;
    return !who || (!who->isUsingDevice() && !who->isPlayerDriving() && !who->isPlayerMenuActive());
}
bool powersListManager::heedsKeys() const { return powerListManagerEnabled && !(pauseManager && pauseManager->isOpenOrClosePlayerOpenMenuByNamePaused()); }
/// A press that was refused stays so: the release only closes.
void powersListManager::inputOpenOrClosePowersWheel(bool openPowersWheel) { if (selectingPower || (openPowersWheel && heedsKeys())) selectPowersSlots(); }
void powersListManager::openPowers(bool state) { openMenu("Powers List Manager", state, powersSlotsMenu ? &powersSlotsMenu->transform : nullptr, completePowersWheel); }
void powersListManager::selectPowersSlots() {
    if (!selectingPower && (editingPowers || !canBeOpened())) return;
    selectingPower = !selectingPower;
    const auto chosen = std::exchange(closestSlot, nullptr);
    previousClosestSlot = nullptr;
    isFirstPowerSelected = false;
    if (chosen && changeCurrentSlotSize) changeSlotSize(chosen, true, changeCurrentSlotMultiplier, false);
    openPowers(selectingPower);
    if (slotArrow) slotArrow->transform.setLocalRotation({});
    ::show(slotArrow, false);
    takeHand(selectingPower);
    if (selectingPower) return updateSlotsInfo(false);         // the last: without any power it closes again
    if (chosen && selectPowerOnMenuClose && !(playerControllerManager && playerControllerManager->isPlayerDead())) selectPower(chosen);
}

// Pointed at

void powersListManager::setTouchingMenuPanelState(bool state) {
    choiceWheel::setTouchingMenuPanelState(state);
    if (!state) return;
    const double time = gameTime().realTime;
    const bool isSecond = lastButtonTime > 0 && time - lastButtonTime < doubleTapTime;
    lastButtonTime = isSecond ? 0 : time;
    if (isSecond) editPowersSlots();
}
void powersListManager::frame() {
    if (usedByAI || !powerListManagerEnabled || !pauseManager) return;
    if (pauseManager->isGamePaused() || (playerControllerManager && playerControllerManager->isPlayerDead())) return letGoAll();
    if (editingPowers) return serveDrag();
    if (!selectingPower && !pauseManager->isUsingTouchControls()) return;
    serveHand(holdTapTime);
}
void powersListManager::follow(vector2 pointer) {
    if (!point(pointer, distanceFromCenterToSelectPower, slotArrow ? &slotArrow->transform : nullptr, completePowersWheel, range) || !slotArrowIcon) return;
    if (const auto nearest = nearestTo(*slotArrowIcon, powerSlotInfoList, &powerSlotInfo::powerIcon)) pointAt(nearest);
}
void powersListManager::pointAt(const place& slot) {
    closestSlot = slot;
    turnTo(slot, previousClosestSlot, currentPowerNameText);
    if (isFirstPowerSelected && slot->powerInfo == powersManager->currentPower) return;
    isFirstPowerSelected = true;
    if (!selectPowerOnMenuClose) selectPower(slot);
}
void powersListManager::selectPower(shared<powerSlotInfo> slotInfo) {
    if (!slotInfo || slotInfo->Name.empty()) return;
    powersManager->setPower(slotInfo->powerInfo);
    markCurrent(slotInfo->Name);
}
void powersListManager::markCurrent(const std::string& powerName) {
    for (const auto& slot : powerSlotInfoList) ::show(slot->currentPowerSelectedIcon, !slot->Name.empty() && slot->Name == powerName);
}
