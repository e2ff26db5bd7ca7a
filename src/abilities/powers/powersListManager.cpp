// The wheel of powers. The list beside it stands in powersListManagerEditor.cpp.
#include "abilities/powers/powersListManager.h"
#include "blocks/assignMissing.h"
#include "character/locomotion/playerController.h"
#include "platform/ui/uiRawImage.h"
#include "ui/menuPause.h"

void powersListManager::start() {
    initializeWheel(completePowersWheel);
    assignMissing(object(), powersManager);
    if (usedByAI || !powerListManagerEnabled || !powersManager) return;
    makeListEntries();
    createMissingSlots<powerSlotElement>(powerSlotInfoList, numberOfPowerSlots, "Power Slot ", powerListWheelElement, powersSlotsWheel);
    for (std::size_t i = 0; i < powerSlotInfoList.size(); ++i)
        powerSlotInfoList[i]->numberKey = static_cast<int>(i) + 1, setIcon(powerSlotInfoList[i], nullptr);
    ::setActiveIfPresent(powerListWheelElement, false);
    if (powerListScrollBar) powerListScrollBar->setValue(1);
    updateSlotsInfo(false);
    initializingPowerSlots = false;
}

void powersListManager::setUsedByAIState(bool state) {
    usedByAI = state;
    if (state) closeAll();
}

void powersListManager::closeAll() {
    if (editingPowers) editPowersSlots();
    closeWheel();
}

// What lies where

void powersListManager::updateSlotsInfo(bool isEditingPowers) {
    const bool hasPowers = initializingPowerSlots ? assignSlots() : refreshSlots();
    placeSlots(isEditingPowers);
    if (!hasPowers && selectingPower) selectPowersSlots();  // nothing to choose from
}

void powersListManager::setIcon(const sharedSlot& slot, const ref<texture>& icon) {
    if (!slot->powerIcon) return;
    slot->powerIcon->setTexture(icon);
    slot->powerIcon->setEnabled(bool(icon));  // without one it would be a white area
}

void powersListManager::fillSlot(const sharedSlot& slot, const shared<Powers>& power) {
    slot->Name = power->Name;
    slot->powerInfo = power;
    slot->powerTexture = power->texture;
    setIcon(slot, power->texture);
    const bool isCurrent = !power->Name.empty() && power->Name == powersManager->currentPowerName;
    ::setActiveIfPresent(slot->currentPowerSelectedIcon, isCurrent);
    if (isCurrent) writeText(currentPowerNameText, power->Name);
}

bool powersListManager::assignSlots() {
    std::size_t next = 0;
    for (const auto& power : powersManager->shootsettings.powersList) {
        const bool getsSlot = power->powerEnabled && power->numberKey >= 0 && next < powerSlotInfoList.size();
        power->powerAssigned = getsSlot;
        power->numberKey = getsSlot ? static_cast<int>(next) + 1 : -1;
        if (!getsSlot) continue;
        const auto& slot = powerSlotInfoList[next++];
        slot->slotWithPowerAssigned = true;
        fillSlot(slot, power);
    }
    return next > 0;
}

/// A power that is switched off leaves its place empty meanwhile.
bool powersListManager::refreshSlots() {
    bool hasPowers = false;
    for (const auto& slot : powerSlotInfoList) {
        if (!slot->slotWithPowerAssigned) continue;
        const int powerIndex = getPowerByNumberKeyIndex(slot->numberKey);
        fillSlot(slot, powerIndex < 0 ? std::make_shared<Powers>() : powersManager->shootsettings.powersList[powerIndex]);
        hasPowers |= powerIndex >= 0;
    }
    return hasPowers;
}

int powersListManager::getPowerByNumberKeyIndex(int numberKeyToSearch) const {
    return powersManager->getPowerIndexByNumberKey(numberKeyToSearch);
}

void powersListManager::placeSlots(bool isEditing) {
    if (!powersSlotsWheel) return;
    if (adjustSlotNumberToAmountOfPowers) {
        numberOfEnabledPowers = std::min(numberOfEnabledPowers, numberOfPowerSlots);
        const auto usedCount = std::count_if(powerSlotInfoList.begin(), powerSlotInfoList.end(),
                [](const sharedSlot& slot) { return !slot->Name.empty(); });
        numberOfCurrentPowers = isEditing ? numberOfEnabledPowers : static_cast<int>(usedCount);
    } else numberOfCurrentPowers = numberOfPowerSlots;
    const rotation wheelRotation = powersSlotsWheel->rotation();
    int shownCount = 0;
    for (std::size_t i = 0; i < powerSlotInfoList.size(); ++i) {
        powerSlotInfo& slot = *powerSlotInfoList[i];
        slot.slotActive =
                !adjustSlotNumberToAmountOfPowers || (isEditing ? static_cast<int>(i) < numberOfCurrentPowers : !slot.Name.empty());
        ::setActiveIfPresent(slot.slot, slot.slotActive);
        if (!slot.slotActive) continue;
        slot.slot->transform.setLocalEulerAngles({0, 0, 360.f / std::max(numberOfCurrentPowers, 1) * shownCount++});
        if (slot.powerNumberKeyIcon) slot.powerNumberKeyIcon->setRotation(wheelRotation);
        if (slot.powerIconSlot) slot.powerIconSlot->transform.setRotation(wheelRotation);
        writeText(slot.powerNumberKeyText, slot.Name.empty() ? "" : toText(slot.numberKey));
    }
}

// Open and closed

bool powersListManager::canBeOpened() const {
    const playerController* controller = playerControllerManager.get();
    if (!powerListManagerEnabled || usedByAI || (pauseManager && pauseManager->isGamePaused())) return false;
    if (!powersManager || !powersManager->powersModeActive) return false;
    return !controller || (!controller->isUsingDevice() && !controller->isPlayerDriving() && !controller->isPlayerMenuActive());
}

bool powersListManager::acceptsInput() const {
    return powerListManagerEnabled && !(pauseManager && pauseManager->isOpenOrClosePlayerOpenMenuByNamePaused());
}

/// A press that was refused stays so: the release only closes.
void powersListManager::inputOpenOrClosePowersWheel(bool openPowersWheel) {
    if (selectingPower || (openPowersWheel && acceptsInput())) selectPowersSlots();
}

void powersListManager::setMenuOpen(bool state) {
    setWheelShown("Powers List Manager", state, powersSlotsMenu ? &powersSlotsMenu->transform : nullptr, completePowersWheel);
}

void powersListManager::selectPowersSlots() {
    if (!selectingPower && (editingPowers || !canBeOpened())) return;
    selectingPower = !selectingPower;
    const auto chosen = std::exchange(closestSlot, nullptr);
    previousClosestSlot = nullptr;
    isFirstPowerSelected = false;
    if (chosen && changeCurrentSlotSize) changeSlotSize(chosen, true, changeCurrentSlotMultiplier, false);
    setMenuOpen(selectingPower);
    if (slotArrow) slotArrow->transform.setLocalRotation({});
    ::setActiveIfPresent(slotArrow, false);
    setSlowMotionAndPointer(selectingPower);
    if (selectingPower) return updateSlotsInfo(false);  // the last: without any power it closes again
    if (chosen && selectPowerOnMenuClose && !(playerControllerManager && playerControllerManager->isPlayerDead())) selectPower(chosen);
}

// Pointed at

void powersListManager::setTouchingMenuPanelState(bool state) {
    choiceWheel::setTouchingMenuPanelState(state);
    if (!state) return;
    const double time = gameTime().realTime;
    const bool isDoubleTap = lastButtonTime > 0 && time - lastButtonTime < doubleTapTime;
    lastButtonTime = isDoubleTap ? 0 : time;
    if (isDoubleTap) editPowersSlots();
}

void powersListManager::frame() {
    if (usedByAI || !powerListManagerEnabled || !pauseManager) return;
    if (pauseManager->isGamePaused() || (playerControllerManager && playerControllerManager->isPlayerDead())) return closeAll();
    if (editingPowers) return updateDrag();
    if (!selectingPower && !pauseManager->isUsingTouchControls()) return;
    handlePointers(holdTapTime);
}

void powersListManager::hoverNearestSlot(vector2 pointer) {
    if (!tryFollowPointer(pointer, distanceFromCenterToSelectPower, slotArrow ? &slotArrow->transform : nullptr, completePowersWheel, range)
            || !slotArrowIcon)
        return;
    if (const auto nearest = nearestTo(*slotArrowIcon, powerSlotInfoList, &powerSlotInfo::powerIcon)) hoverSlot(nearest);
}

void powersListManager::hoverSlot(const sharedSlot& slot) {
    closestSlot = slot;
    highlightSlot(slot, previousClosestSlot, currentPowerNameText);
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
    for (const auto& slot : powerSlotInfoList)
        ::setActiveIfPresent(slot->currentPowerSelectedIcon, !slot->Name.empty() && slot->Name == powerName);
}
