// The list of all powers, and dragging them to their places on the wheel.
#include "abilities/powers/powersListManager.h"
#include "blocks/screenParts.h"
#include "platform/ui/uiRawImage.h"
#include "ui/menuPause.h"

void powersListManager::makeListEntries() {
    for (const auto& power : powersManager->shootsettings.powersList) {
        const auto entry = copyTemplate(powersListElement, powersListContent);
        if (!entry) break;
        entry->name = power->Name;
        powerSlotInfo& info = *entry->get<powerSlotElement>()->slotInfo;
        info.Name = power->Name;
        info.powerInfo = power;
        info.slotActive = true;
        if (info.powerIcon) info.powerIcon->setTexture(power->texture);
        writeText(info.powerNumberKeyText, power->Name);
        powersListElements.push_back(entry);
        entry->setActive(power->powerEnabled);
        numberOfEnabledPowers += power->powerEnabled;
    }
    ::setActiveIfPresent(powersListElement, false);
}

void powersListManager::enableOrDisablePowerSlot(const std::string& powerName, bool state) {
    for (const auto& entry : powersListElements) {
        if (!entry || entry->name != powerName) continue;
        entry->setActive(state);
        numberOfEnabledPowers += state ? 1 : -1;
    }
}

void powersListManager::inputEditPowerSlots() {
    if (acceptsInput()) editPowersSlots();
}

void powersListManager::editPowersSlots() {
    if (!editingPowers && (selectingPower || !canBeOpened() || powersManager->getNumberOfPowersAvailable() == 0)) return;
    endDrag();
    editingPowers = !editingPowers;
    setMenuOpen(editingPowers);
    ::setActiveIfPresent(completePowersList, editingPowers);
    ::setActiveIfPresent(slotArrow, false);
    writeText(currentPowerNameText, "");
    if (editingPowers) updateSlotsInfo(true);
}

void powersListManager::closePowerListManagerMenus() {
    if (editingPowers) editPowersSlots();
    if (selectingPower) selectPowersSlots();
}

void powersListManager::assignPowerToSlot(shared<Powers> currentPowerToAssign, shared<powerSlotInfo> powerSlotToUse,
        bool slotWithPowerAssigned) {
    Powers& power = *currentPowerToAssign;
    powerSlotInfo& slot = *powerSlotToUse;
    logInformation(power.Name + " " + toText(slot.numberKey), this);
    power.numberKey = slot.numberKey;
    fillSlot(powerSlotToUse, currentPowerToAssign);
    writeText(slot.powerNumberKeyText, power.Name.empty() ? "" : toText(slot.numberKey));
    slot.slotActive = true;
    ::setActiveIfPresent(slot.slot, true);
    slot.slotWithPowerAssigned = power.powerAssigned = slotWithPowerAssigned;
}

bool powersListManager::checkDuplicatedSlot(const std::string& powerName) const {
    return std::ranges::any_of(powerSlotInfoList, [&](const sharedSlot& slot) { return slot->Name == powerName; });
}

void powersListManager::updateCurrentSelectedPowerSlotIcon(shared<Powers> currentPowerOnPowersManager) {
    if (!currentPowerOnPowersManager) return;
    const std::string name = currentPowerOnPowersManager->Name;
    logInformation("Set current power selected " + name, this);
    markCurrent(name);
    const bool isOnWheel = checkDuplicatedSlot(name);
    writeText(currentPowerNameText, isOnWheel ? name : "");
    if (isOnWheel) powersManager->setCurrentPowerByName(name);
}

// Dragged

void powersListManager::updateDrag() {
    drag.update(
            static_cast<float>(gameTime().realTime), 0.05f, [this](const auto& elements) { return pickDraggedSlot(elements); },
            [this](vector2 pixels) {
                if (!buttonToMove) startDrag(currentPowerSlotSelected, draggedFromWheel);
                if (buttonToMove) buttonToMove->transform.setPosition({pixels.x, pixels.y, 0});
            },
            [this](const auto& elements, bool wasDragged) {
                if (wasDragged) drop(elements);
                endDrag();
            });
}

/// A power of the list may lie under one of the wheel.
bool powersListManager::pickDraggedSlot(const std::vector<ref<sceneObject>>& elements) {
    for (const auto& element : elements) {
        for (const sharedSlot& slot : powerSlotInfoList) {
            if (!slot->slotActive || slot->Name.empty() || slot->powerIconSlot != element) continue;
            currentPowerSlotSelected = slot;
            return draggedFromWheel = true;
        }
        for (const auto& entry : powersListElements) {
            const sharedSlot& info = entry->get<powerSlotElement>()->slotInfo;
            if (info->powerIconSlot != element) continue;
            currentPowerSlotSelected = info;
            draggedFromWheel = false;
            return true;
        }
    }
    return false;
}

void powersListManager::startDrag(const sharedSlot& draggedSlot, bool fromWheel) {
    const auto parent = powersSlotsMenu ? powersSlotsMenu->transform.parent() : nullptr;
    if (!draggedSlot || !draggedSlot->powerIconSlot || !parent) return;
    buttonToMove = world().copy(draggedSlot->powerIconSlot, &parent->object());
    buttonToMove->transform.setRotation({});
    if (fromWheel) setIcon(draggedSlot, nullptr);
}

void powersListManager::endDrag() {
    drag.end();
    if (const auto icon = std::exchange(buttonToMove, nullptr)) world().destroy(icon);
    const auto draggedSlot = std::exchange(currentPowerSlotSelected, nullptr);
    if (draggedSlot) setIcon(draggedSlot, draggedSlot->powerInfo->texture);
}

powersListManager::sharedSlot powersListManager::wheelSlotAmong(const std::vector<ref<sceneObject>>& elements) const {
    for (const auto& element : elements) {
        if (buttonToMove && element->transform.isSameOrBelow(&buttonToMove->transform)) continue;
        for (const sharedSlot& slot : powerSlotInfoList)
            if (slot->slotActive && slot->powerIconSlot == element) return slot;
    }
    return nullptr;
}

void powersListManager::drop(const std::vector<ref<sceneObject>>& elements) {
    if (const sharedSlot target = wheelSlotAmong(elements)) return dropOn(target);
    if (!draggedFromWheel) return;
    const sharedSlot draggedSlot = currentPowerSlotSelected;
    unassignPower(draggedSlot->powerInfo);
    assignPowerToSlot(std::make_shared<Powers>(), draggedSlot, false);
    updateCurrentSelectedPowerSlotIcon(powersManager->currentPower);
    logInformation("power removed", this);
}

void powersListManager::dropOn(const sharedSlot& target) {
    const sharedSlot draggedSlot = currentPowerSlotSelected;
    const auto power = draggedSlot->powerInfo, replacedPower = target->Name.empty() ? nullptr : target->powerInfo;
    if (!draggedFromWheel && checkDuplicatedSlot(power->Name)) return logInformation("power already added", this);
    assignPowerToSlot(power, target, true);
    bool becomesCurrent = false;
    if (draggedSlot == target) logInformation("change to the same", this);
    else {
        if (!draggedFromWheel) powersManager->changePowerState(power, target->numberKey, true, 1);
        if (replacedPower) unassignPower(replacedPower);
        if (draggedFromWheel) assignPowerToSlot(std::make_shared<Powers>(), draggedSlot, false);
        becomesCurrent = !draggedFromWheel && replacedPower;
        logInformation(draggedFromWheel ? (replacedPower ? "changed to occupied" : "changed to empty")
                        : replacedPower ? "set in occupied"
                                        : "set in empty",
                this);
    }
    updateCurrentSelectedPowerSlotIcon(becomesCurrent ? power : powersManager->currentPower);
}
