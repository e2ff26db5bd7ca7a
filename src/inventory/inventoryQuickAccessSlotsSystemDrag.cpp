// In the menu things are dragged from the grid onto the bar, along it and off it, and to other places in the grid.
#include "blocks/screenParts.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryMenuIconElement.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/ui/uiRawImage.h"
#include "weapons/manager/playerWeaponsManager.h"

void inventoryQuickAccessSlotsSystem::setPairing(bool state) {
    activatingDualWeaponSlot = state;
    if (mainInventoryManager) mainInventoryManager->setActivatingDualWeaponSlotState(state);
}

void inventoryQuickAccessSlotsSystem::resetDragAndDropSlotState() {
    drag.end();
    setPairing(false);
    ::setActiveIfPresent(quickAccessSlotToMove, false);
    slotFoundOnDrop = nullptr;
    quickSlotFoundOnPress = nullptr;
    currentSlotToMoveInventoryObject = nullptr;
    draggedFromInventoryList = draggedFromQuickAccessSlots = false;
}

void inventoryQuickAccessSlotsSystem::updateInventoryOpenedState() {
    if (!useDragDropInventorySlots || !mainInventoryManager) return;
    if (mainInventoryManager->examiningObject) {
        if (drag.isPressed()) resetDragAndDropSlotState();  // another finger has begun it
        return;
    }
    drag.update(
            mainInventoryManager->getTimeTime(), timeToDrag, [this](const auto& elements) { return tryPickIcon(elements); },
            [this](vector2 pixels) {
                if (!quickAccessSlotToMove) return;
                quickAccessSlotToMove->setActive(true);
                quickAccessSlotToMove->transform.setPosition({pixels.x, pixels.y, 0});
            },
            [this](const auto& elements, bool wasDragged) { endDrag(elements, wasDragged); });
}

/// Empty for the bar of another player beside him.
inventoryQuickAccessSlotsSystem::quickSlot inventoryQuickAccessSlotsSystem::quickSlotOfElement(const ref<sceneObject>& element) const {
    const auto slotElement = element ? element->get<inventoryQuickAccessSlotElement>() : nullptr;
    return slotElement && indexOf(slotElement->mainQuickAccessSlotInfo) >= 0 ? slotElement->mainQuickAccessSlotInfo : nullptr;
}

/// The front icon under the pointer that holds something.
bool inventoryQuickAccessSlotsSystem::tryPickIcon(const std::vector<ref<sceneObject>>& elements) {
    const auto dragImage = quickAccessSlotToMove ? quickAccessSlotToMove->getBelow<uiRawImage>(true) : nullptr;
    for (const auto& element : elements) {
        if (const auto icon = element->get<inventoryMenuIconElement>()) {
            const auto& gridSlots = mainInventoryManager->inventoryList;
            const auto found = std::find_if(gridSlots.begin(), gridSlots.end(),
                    [&](const auto& s) { return s->menuIconElement == icon && s->amount > 0; });
            if (found == gridSlots.end()) continue;
            const inventoryInfo& pressedItem = **found;
            pressedObjecWithoutEquipOrUseProperty =
                    !pressedItem.canBePlaceOnQuickAccessSlot && !pressedItem.canBeEquiped && !pressedItem.canBeUsed;
            if (showDebugPrint)
                logInformation("inventory object pressed " + pressedItem.Name + " " + toText(pressedItem.canBeEquiped) + " "
                        + toText(pressedItem.canBeUsed));
            if (pressedObjecWithoutEquipOrUseProperty && !swapInventoryObjectSlotsOnGridEnabled) continue;
            currentSlotToMoveInventoryObject = *found;
            draggedFromInventoryList = true;
            if (dragImage) dragImage->setTexture(pressedItem.icon);
            return true;
        }
        const quickSlot pressedSlot = quickSlotOfElement(element);
        if (!pressedSlot || !pressedSlot->slotActive) continue;
        pressedObjecWithoutEquipOrUseProperty = false;
        quickSlotFoundOnPress = pressedSlot;
        draggedFromQuickAccessSlots = true;
        const auto& shownIcon =
                quickSlotFoundOnPress->secondarySlotActive ? quickSlotFoundOnPress->leftSecondarySlotIcon : quickSlotFoundOnPress->slotIcon;
        if (dragImage && shownIcon) dragImage->setTexture(shownIcon->texture());
        return true;
    }
    return false;
}

void inventoryQuickAccessSlotsSystem::endDrag(const std::vector<ref<sceneObject>>& elements, bool wasDragged) {
    const sharedItem record = quickSlotFoundOnPress ? quickSlotFoundOnPress->inventoryInfoAssigned : currentSlotToMoveInventoryObject;
    if (!wasDragged || !record || record->amount < 1) return resetDragAndDropSlotState();  // it may have been used up meanwhile
    bool swaps = false;
    for (const auto& element : elements) {
        if (quickAccessSlotToMove && element->transform.isSameOrBelow(&quickAccessSlotToMove->transform)) continue;
        const bool isGridIcon = bool(element->get<inventoryMenuIconElement>());
        if (!isGridIcon && !quickSlotOfElement(element)) continue;
        slotFoundOnDrop = element;
        swaps = isGridIcon && draggedFromInventoryList && swapInventoryObjectSlotsOnGridEnabled;
    }
    if (swaps) swapInventoryObjectsPositionOnGrid();
    else checkDroppedSlot();
    resetDragAndDropSlotState();
}

void inventoryQuickAccessSlotsSystem::swapInventoryObjectsPositionOnGrid() {
    const auto icon = slotFoundOnDrop ? slotFoundOnDrop->get<inventoryMenuIconElement>() : nullptr;
    if (!icon || !draggedFromInventoryList) return;
    if (showDebugPrint) logInformation("checking to swap objects slots on the grid");
    auto& gridSlots = mainInventoryManager->inventoryList;
    const auto from = std::find(gridSlots.begin(), gridSlots.end(), currentSlotToMoveInventoryObject);
    const auto to = std::find_if(gridSlots.begin(), gridSlots.end(), [&](const auto& s) { return s->menuIconElement == icon; });
    if (from == gridSlots.end() || to == gridSlots.end() || from == to) return;
    if (showDebugPrint) logInformation("slot dragged from inventory grid dropped into " + (*to)->Name);
    std::swap(*from, *to);
    mainInventoryManager->updateFullInventorySlots();
}

void inventoryQuickAccessSlotsSystem::checkDroppedSlot() {
    if (pressedObjecWithoutEquipOrUseProperty) {
        if (showDebugPrint)
            logInformation(
                    "current object selected can't be equipped or used, so only swap position with another slots in the inventory grid is allowed");
        return;
    }
    const quickSlot to = quickSlotOfElement(slotFoundOnDrop);
    if (to && to == quickSlotFoundOnPress) {
        if (showDebugPrint) logInformation("moving object slot to the same place, nothing to do");
        return;
    }
    if (!to || (quickSlotFoundOnPress && quickSlotFoundOnPress->secondarySlotActive)) return checkSlotInfoToRemove();
    setPairing(false);
    if (quickSlotFoundOnPress) moveOnBar(quickSlotFoundOnPress, to);
    else if (currentSlotToMoveInventoryObject) assignFromGrid(currentSlotToMoveInventoryObject, to);
}

/// A weapon takes the place of what lies there: that is put away.
void inventoryQuickAccessSlotsSystem::moveOnBar(quickSlot from, const quickSlot& to) {
    const sharedItem record = from->inventoryInfoAssigned;
    for (const sharedItem& occupant : {to->inventoryInfoAssigned, firearmRecord(to->secondElementName)})
        if (occupant && occupant->isEquiped) mainInventoryManager->unequip(occupant);
    // into a hand that is empty now
    if (record->isMeleeWeapon && mainMeleeWeaponsGrabbedManager) mainMeleeWeaponsGrabbedManager->equipMeleeWeapon(record->Name, false);
    clearSlot(from);
    assignSlot(to, record);
    if (record->isFireWeapon() && mainPlayerWeaponsManager) mainPlayerWeaponsManager->selectWeaponByName(record->Name, true);
}

/// All that may refuse it is asked before anything changes.
void inventoryQuickAccessSlotsSystem::assignFromGrid(const sharedItem& dragged, const quickSlot& to) {
    const sharedItem record = dragged, occupant = to->slotActive ? to->inventoryInfoAssigned : nullptr;
    const std::string name = record->Name;
    const auto refuse = [&](const std::string& why) {
        if (showDebugPrint) logInformation(why);
    };
    const bool isInPair = record->isFireWeapon()
            && std::any_of(quickAccessSlotInfoList.begin(), quickAccessSlotInfoList.end(),
                    [&](const auto& s) { return s->secondarySlotActive && (s->firstElementName == name || s->secondElementName == name); });
    if (to->secondarySlotActive || isInPair)
        return refuse("The weapon slot where you are trying to combine the weapon " + name + " is already active as dual weapon slot"
                + (to->secondarySlotActive ? "" : " in another slot"));
    const bool ontoFirearm = occupant && occupant->isFireWeapon() && occupant != record;
    if (ontoFirearm && mainPlayerWeaponsManager && !mainPlayerWeaponsManager->isActivateDualWeaponsEnabled())
        return refuse("Use of dual weapons is disabled, cancelling action");
    const bool formsPair = ontoFirearm && record->isFireWeapon() && mainPlayerWeaponsManager;
    if (formsPair && mainPlayerWeaponsManager->checkIfWeaponIsOnSamePocket(name, occupant->Name))
        return refuse("trying to equip dual weapons from the same weapon pocket, combine weapons cancelled");
    if (formsPair && !mainPlayerWeaponsManager->canBePaired(name, occupant->Name))
        return refuse("one of these weapons takes both hands, combine weapons cancelled");

    for (const auto& slot : quickAccessSlotInfoList)
        if (slot->slotActive && slot->Name == name) clearSlot(slot);
    if (formsPair) {
        if (showDebugPrint) logInformation("equipping dual weapon");
        setPairNames(name, occupant->Name);
        setPairing(true);
        assignSlot(to, record, weaponSystemOf(occupant->Name));
        mainInventoryManager->equip(record);
        return;
    }
    if (occupant && occupant != record && occupant->isEquiped) mainInventoryManager->unequip(occupant);
    assignSlot(to, record);
    if (record->canBeEquiped && !record->isEquiped) mainInventoryManager->equip(record);
    if (showDebugPrint) logInformation("dropped correctly");
}

void inventoryQuickAccessSlotsSystem::setPairNames(const std::string& right, const std::string& left) {
    currentRighWeaponName = right;
    currentLeftWeaponName = left;
    mainInventoryManager->setCurrentRighWeaponNameValue(right);
    mainInventoryManager->setCurrentLeftWeaponNameValue(left);
}

void inventoryQuickAccessSlotsSystem::checkSlotInfoToRemove() {
    const quickSlot from = quickSlotFoundOnPress;
    const sharedItem record = from ? from->inventoryInfoAssigned : nullptr;
    if (!record) return;
    if (from->secondarySlotActive && mainPlayerWeaponsManager) {
        const std::string right = record->Name, left = from->secondElementName;
        if (showDebugPrint) logInformation("Dual weapon " + right + " removed");
        const bool leftSharesPocket = checkIfWeaponSharesPocketInWeaponSlots(left),
                   rightSharesPocket = checkIfWeaponSharesPocketInWeaponSlots(right);
        if (showDebugPrint) logInformation(toText(rightSharesPocket) + " " + toText(leftSharesPocket));
        const bool removesRight = !leftSharesPocket && rightSharesPocket;
        setPairNames(right, left);
        setPairing(true);
        mainPlayerWeaponsManager->unequipWeapon(removesRight ? right : left, true);
        if (removesRight) updateSingleWeaponSlotInfoWithoutAddingAnotherSlot(left);
        else if (from->secondarySlotActive) clearSlot(from);  // its right one stays
        return;
    }
    if (showDebugPrint)
        logInformation(record->isMeleeWeapon ? "dragged melee Weapon to unequip"
                        : record->isWeapon   ? "dragged fire weapon to unequip"
                                             : "dragged object to unequip");
    if (record->isEquiped) mainInventoryManager->unequip(record);
    clearSlot(from);
}
