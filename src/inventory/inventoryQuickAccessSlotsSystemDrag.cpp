// In the menu things are dragged from the grid onto the bar, along it and off it, and to other places in the grid.
#include "blocks/screenParts.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryMenuIconElement.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/ui/uiRawImage.h"
#include "weapons/manager/playerWeaponsManager.h"

void inventoryQuickAccessSlotsSystem::makePair(bool state) {
    activatingDualWeaponSlot = state;
    if (mainInventoryManager) mainInventoryManager->setActivatingDualWeaponSlotState(state);
}
void inventoryQuickAccessSlotsSystem::resetDragAndDropSlotState() {
    drag.end();
    makePair(false);
    ::show(quickAccessSlotToMove, false);
    slotFoundOnDrop = nullptr;
    quickSlotFoundOnPress = nullptr;
    currentSlotToMoveInventoryObject = nullptr;
    draggedFromInventoryList = draggedFromQuickAccessSlots = false;
}

void inventoryQuickAccessSlotsSystem::updateInventoryOpenedState() {
    if (!useDragDropInventorySlots || !mainInventoryManager) return;
    if (mainInventoryManager->examiningObject) {
        if (drag.isUnderWay()) resetDragAndDropSlotState();                // another finger has begun it
        return;
    }
    drag.serve(mainInventoryManager->getTimeTime(), timeToDrag, [this](const auto& elements) { return pick(elements); },
        [this](vector2 pixels) {
            if (!quickAccessSlotToMove) return;
            quickAccessSlotToMove->setActive(true);
            quickAccessSlotToMove->transform.setPosition({pixels.x, pixels.y, 0});
        },
        [this](const auto& elements, bool dragged) { drop(elements, dragged); });
}
/// Beside it another player may have his bar open.
inventoryQuickAccessSlotsSystem::place inventoryQuickAccessSlotsSystem::placeAt(const ref<sceneObject>& element) const {
    const auto its = element ? element->get<inventoryQuickAccessSlotElement>() : nullptr;
    return its && indexOf(its->mainQuickAccessSlotInfo) >= 0 ? its->mainQuickAccessSlotInfo : nullptr;
}
/// The front icon under the pointer that holds something.
bool inventoryQuickAccessSlotsSystem::pick(const std::vector<ref<sceneObject>>& elements) {
    const auto image = quickAccessSlotToMove ? quickAccessSlotToMove->getBelow<uiRawImage>(true) : nullptr;
    for (const auto& element : elements) {
        if (const auto icon = element->get<inventoryMenuIconElement>()) {
            const auto& slots = mainInventoryManager->inventoryList;
            const auto found = std::find_if(slots.begin(), slots.end(), [&](const auto& s) { return s->menuIconElement == icon && s->amount > 0; });
            if (found == slots.end()) continue;
            const inventoryInfo& its = **found;
            pressedObjecWithoutEquipOrUseProperty = !its.canBePlaceOnQuickAccessSlot && !its.canBeEquiped && !its.canBeUsed;
            if (showDebugPrint) logInformation("inventory object pressed " + its.Name + " " + toText(its.canBeEquiped) + " " + toText(its.canBeUsed));
            if (pressedObjecWithoutEquipOrUseProperty && !swapInventoryObjectSlotsOnGridEnabled) continue;
            currentSlotToMoveInventoryObject = *found;
            draggedFromInventoryList = true;
            if (image) image->setTexture(its.icon);
            return true;
        }
        const place quick = placeAt(element);
        if (!quick || !quick->slotActive) continue;
        pressedObjecWithoutEquipOrUseProperty = false;
        quickSlotFoundOnPress = quick;
        draggedFromQuickAccessSlots = true;
        const auto& seen = quickSlotFoundOnPress->secondarySlotActive ? quickSlotFoundOnPress->leftSecondarySlotIcon : quickSlotFoundOnPress->slotIcon;
        if (image && seen) image->setTexture(seen->texture());
        return true;
    }
    return false;
}
void inventoryQuickAccessSlotsSystem::drop(const std::vector<ref<sceneObject>>& elements, bool dragged) {
    const thing what = quickSlotFoundOnPress ? quickSlotFoundOnPress->inventoryInfoAssigned : currentSlotToMoveInventoryObject;
    if (!dragged || !what || what->amount < 1) return resetDragAndDropSlotState();         // it may have been used up meanwhile
    bool swaps = false;
    for (const auto& element : elements) {
        if (quickAccessSlotToMove && element->transform.isSameOrBelow(&quickAccessSlotToMove->transform)) continue;
        const bool isIcon = bool(element->get<inventoryMenuIconElement>());
        if (!isIcon && !placeAt(element)) continue;
        slotFoundOnDrop = element;
        swaps = isIcon && draggedFromInventoryList && swapInventoryObjectSlotsOnGridEnabled;
    }
    if (swaps) swapInventoryObjectsPositionOnGrid();
    else checkDroppedSlot();
    resetDragAndDropSlotState();
}

void inventoryQuickAccessSlotsSystem::swapInventoryObjectsPositionOnGrid() {
    const auto icon = slotFoundOnDrop ? slotFoundOnDrop->get<inventoryMenuIconElement>() : nullptr;
    if (!icon || !draggedFromInventoryList) return;
    if (showDebugPrint) logInformation("checking to swap objects slots on the grid");
    auto& slots = mainInventoryManager->inventoryList;
    const auto from = std::find(slots.begin(), slots.end(), currentSlotToMoveInventoryObject);
    const auto to = std::find_if(slots.begin(), slots.end(), [&](const auto& s) { return s->menuIconElement == icon; });
    if (from == slots.end() || to == slots.end() || from == to) return;
    if (showDebugPrint) logInformation("slot dragged from inventory grid dropped into " + (*to)->Name);
    std::swap(*from, *to);
    mainInventoryManager->updateFullInventorySlots();
}

void inventoryQuickAccessSlotsSystem::checkDroppedSlot() {
    if (pressedObjecWithoutEquipOrUseProperty) {
        if (showDebugPrint) logInformation("current object selected can't be equipped or used, so only swap position with another slots in the inventory grid is allowed");
        return;
    }
    const place to = placeAt(slotFoundOnDrop);
    if (to && to == quickSlotFoundOnPress) {
        if (showDebugPrint) logInformation("moving object slot to the same place, nothing to do");
        return;
    }
    if (!to || (quickSlotFoundOnPress && quickSlotFoundOnPress->secondarySlotActive)) return checkSlotInfoToRemove();
    makePair(false);
    if (quickSlotFoundOnPress) moveOnBar(quickSlotFoundOnPress, to);
    else if (currentSlotToMoveInventoryObject) putFromGrid(currentSlotToMoveInventoryObject, to);
}
/// A weapon takes the place of what lies there: that is put away.
void inventoryQuickAccessSlotsSystem::moveOnBar(place from, const place& to) {
    const thing what = from->inventoryInfoAssigned;
    for (const thing& there : {to->inventoryInfoAssigned, firearmInPockets(to->secondElementName)}) if (there && there->isEquiped) mainInventoryManager->unequip(there);
    if (what->isMeleeWeapon && mainMeleeWeaponsGrabbedManager) mainMeleeWeaponsGrabbedManager->equipMeleeWeapon(what->Name, false);    // into a hand that is empty now
    empty(from);
    put(to, what);
    if (what->isFireWeapon() && mainPlayerWeaponsManager) mainPlayerWeaponsManager->selectWeaponByName(what->Name, true);
}
/// All that may refuse it is asked before anything changes.
void inventoryQuickAccessSlotsSystem::putFromGrid(const thing& dragged, const place& to) {
    const thing what = dragged, there = to->slotActive ? to->inventoryInfoAssigned : nullptr;
    const std::string name = what->Name;
    const auto refuse = [&](const std::string& why) { if (showDebugPrint) logInformation(why); };
    const bool isInPair = what->isFireWeapon() && std::any_of(quickAccessSlotInfoList.begin(), quickAccessSlotInfoList.end(),
        [&](const auto& s) { return s->secondarySlotActive && (s->firstElementName == name || s->secondElementName == name); });
    if (to->secondarySlotActive || isInPair)
        return refuse("The weapon slot where you are trying to combine the weapon " + name + " is already active as dual weapon slot" + (to->secondarySlotActive ? "" : " in another slot"));
    const bool ontoFirearm = there && there->isFireWeapon() && there != what;
    if (ontoFirearm && mainPlayerWeaponsManager && !mainPlayerWeaponsManager->isActivateDualWeaponsEnabled()) return refuse("Use of dual weapons is disabled, cancelling action");
    const bool pairs = ontoFirearm && what->isFireWeapon() && mainPlayerWeaponsManager;
    if (pairs && mainPlayerWeaponsManager->checkIfWeaponIsOnSamePocket(name, there->Name)) return refuse("trying to equip dual weapons from the same weapon pocket, combine weapons cancelled");
    if (pairs && !mainPlayerWeaponsManager->fitBothHands(name, there->Name)) return refuse("one of these weapons takes both hands, combine weapons cancelled");

    for (const auto& slot : quickAccessSlotInfoList) if (slot->slotActive && slot->Name == name) empty(slot);
    if (pairs) {
        if (showDebugPrint) logInformation("equipping dual weapon");
        setPairNames(name, there->Name);
        makePair(true);
        put(to, what, firearm(there->Name));
        mainInventoryManager->equip(what);
        return;
    }
    if (there && there != what && there->isEquiped) mainInventoryManager->unequip(there);
    put(to, what);
    if (what->canBeEquiped && !what->isEquiped) mainInventoryManager->equip(what);
    if (showDebugPrint) logInformation("dropped correctly");
}
void inventoryQuickAccessSlotsSystem::setPairNames(const std::string& right, const std::string& left) {
    currentRighWeaponName = right;
    currentLeftWeaponName = left;
    mainInventoryManager->setCurrentRighWeaponNameValue(right);
    mainInventoryManager->setCurrentLeftWeaponNameValue(left);
}

void inventoryQuickAccessSlotsSystem::checkSlotInfoToRemove() {
    const place from = quickSlotFoundOnPress;
    const thing what = from ? from->inventoryInfoAssigned : nullptr;
    if (!what) return;
    if (from->secondarySlotActive && mainPlayerWeaponsManager) {
        const std::string right = what->Name, left = from->secondElementName;
        if (showDebugPrint) logInformation("Dual weapon " + right + " removed");
        const bool leftShares = checkIfWeaponSharesPocketInWeaponSlots(left), rightShares = checkIfWeaponSharesPocketInWeaponSlots(right);
        if (showDebugPrint) logInformation(toText(rightShares) + " " + toText(leftShares));
        const bool removesRight = !leftShares && rightShares;
        setPairNames(right, left);
        makePair(true);
        mainPlayerWeaponsManager->unequipWeapon(removesRight ? right : left, true);
        if (removesRight) updateSingleWeaponSlotInfoWithoutAddingAnotherSlot(left);
        else if (from->secondarySlotActive) empty(from);   // its right one stays
        return;
    }
    if (showDebugPrint) logInformation(what->isMeleeWeapon ? "dragged melee Weapon to unequip" : what->isWeapon ? "dragged fire weapon to unequip" : "dragged object to unequip");
    if (what->isEquiped) mainInventoryManager->unequip(what);
    empty(from);
}
