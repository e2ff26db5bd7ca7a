#include "inventory/trade/inventoryBankUISystem.h"
#include "blocks/screenParts.h"
#include "core/MVX_Utils.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryMenuIconElement.h"
#include "inventory/trade/inventoryBankManager.h"
#include "inventory/trade/inventoryBankSystem.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiRawImage.h"

void inventoryBankUISystem::start() {
    preparePreview();
    ::setActiveIfPresent(inventoryMenu, false);
    ::setActiveIfPresent(playerInventorySlot, false);
    ::setActiveIfPresent(bankInventorySlot, false);
    ::setActiveIfPresent(numberOfElementsWindow, false);
}

void inventoryBankUISystem::frame() {
    if (!menuOpened) return;
    updatePreviewAndAmount();
    if (bankContents() != shownBankContents) refresh();
    if (settingAmountObjectsToMove) return;
    drag.update(
            menuTime(), timeToDrag, [this](const auto& elements) { return tryPickIcon(elements); },
            [this](vector2 pixels) {
                if (!dragAndDropIcons || !slotToMove) return;
                slotToMove->setActive(true);
                slotToMove->transform.setPosition({pixels.x, pixels.y, 0});
            },
            [this](const auto& elements, bool wasDragged) { checkDroppedObject(elements, wasDragged); });
}

// Which bank

void inventoryBankUISystem::setCurrentInventoryBankSystem(ref<sceneObject> inventoryBankSceneObject) {
    currentInventoryBankSystem = inventoryBankSceneObject ? inventoryBankSceneObject->get<inventoryBankSystem>() : nullptr;
    if (!currentInventoryBankSystem) return;
    currentInventoryBankSystem->ensureBuilt();
    useInventoryFromThisBank = currentInventoryBankSystem->useInventoryFromThisBank;
    canDropObjectsToInventoryBank = !useInventoryFromThisBank;
    if (!useInventoryFromThisBank && !mainInventoryBankManager) {
        findOrCreateCatalogue();
        mainInventoryBankManager = world().first<inventoryBankManager>();
        if (!mainInventoryBankManager)
            logWarning("WARNING: No Inventory Bank Manager found in the scene, make sure to add the main inventory manager template to it",
                    this);
    }
    if (mainInventoryBankManager) mainInventoryBankManager->ensureBuilt();
    ::setActiveIfPresent(menuBackground, canDropObjectsToInventoryBank);
    ::setActiveIfPresent(inventoryObjectRenderPanel, canDropObjectsToInventoryBank);
}

std::vector<shared<inventoryInfo>>& inventoryBankUISystem::currentBankInventoryList() {
    if (useInventoryFromThisBank && currentInventoryBankSystem) return currentInventoryBankSystem->bankInventoryList;
    return mainInventoryBankManager ? mainInventoryBankManager->bankInventoryList : emptyList;
}

listContainer inventoryBankUISystem::currentBank() { return listContainer(currentBankInventoryList()); }

// Open and closed

void inventoryBankUISystem::openOrCloseInventoryBankMenu(bool state) {
    if (state == menuOpened) return;
    menuOpened = state;
    openOrCloseMenu("Inventory Bank Manager", inventoryMenu, state, useBlurUIPanel);
    setObjectInfo(nullptr);
    resetDragDropElements();
    if (!state) return;
    refresh();
    resetScroll(bankInventoryScrollbar);
    resetScroll(playerInventoryScrollbar);
}

void inventoryBankUISystem::openOrCloseInventoryBankMenuByButton() {
    const ref<sceneObject> bankObject = currentInventoryBankSystem ? ref<sceneObject>(&currentInventoryBankSystem->object()) : nullptr;
    if (usingDevicesManager && bankObject && usingDevicesManager->isUsing(bankObject)) usingDevicesManager->letGo();
    if (menuOpened && currentInventoryBankSystem) currentInventoryBankSystem->setUsingInventoryBankState(false);
    openOrCloseInventoryBankMenu(false);
}

// Icons: those of the player's slots in their order, and of all that the bank has

void inventoryBankUISystem::showIcons(const std::vector<sharedItem>& items, icons& list, const ref<sceneObject>& iconTemplate,
        const ref<sceneObject>& parent) {
    while (list.size() < items.size()) {
        const auto newObject = copyTemplate(iconTemplate, parent);
        const auto icon = newObject ? newObject->get<inventoryMenuIconElement>() : nullptr;
        if (!icon) return;
        newObject->name = "Inventory Object-" + toText(static_cast<int>(list.size()) + 1);
        list.push_back(icon);
    }
    for (std::size_t i = 0; i < list.size(); ++i) {
        list[i]->object().setActive(i < items.size());
        if (i >= items.size()) continue;
        list[i]->show(*items[i], true, true);
        ::setActiveIfPresent(list[i]->pressedIcon, items[i] == currentInventoryObject);
    }
}

std::vector<std::pair<inventoryBankUISystem::sharedItem, int>> inventoryBankUISystem::bankContents() {
    std::vector<std::pair<sharedItem, int>> contents;
    for (const sharedItem& entry : currentBankInventoryList()) contents.emplace_back(entry, entry->amount);
    return contents;
}

void inventoryBankUISystem::refresh() {
    auto& bankItems = currentBankInventoryList();
    std::erase_if(bankItems, [](const sharedItem& entry) { return entry->amount < 1; });
    const auto& playerItems = playerInventoryManager ? playerInventoryManager->inventoryList : emptyList;
    const auto& chosen = currentInventoryObject;
    if (chosen
            && (chosen->amount < 1
                    || (std::find(bankItems.begin(), bankItems.end(), chosen) == bankItems.end()
                            && std::find(playerItems.begin(), playerItems.end(), chosen) == playerItems.end())))
        setObjectInfo(nullptr);
    showIcons(playerItems, playerIconElementList, playerInventorySlot, playerInventorySlotsContent);
    showIcons(bankItems, bankIconElementList, bankInventorySlot, bankInventorySlotsContent);
    shownBankContents = bankContents();
}

/// What the icon on this element stands for now.
inventoryBankUISystem::sharedItem inventoryBankUISystem::itemOn(const ref<sceneObject>& element, bool& isPlayerItem) {
    const auto icon = element->get<inventoryMenuIconElement>();
    if (!icon) return nullptr;
    const auto itemAt = [&](const icons& list, const std::vector<sharedItem>& items) {
        const auto found = std::find(list.begin(), list.end(), icon);
        const auto index = static_cast<std::size_t>(found - list.begin());
        return found != list.end() && index < items.size() ? items[index] : nullptr;
    };
    const sharedItem playerItem = playerInventoryManager ? itemAt(playerIconElementList, playerInventoryManager->inventoryList) : nullptr;
    isPlayerItem = bool(playerItem);
    return playerItem ? playerItem : itemAt(bankIconElementList, currentBankInventoryList());
}

void inventoryBankUISystem::setObjectInfo(sharedItem chosen) {
    resetAndDisableNumberOfObjectsToUseMenu();
    const bool isNew = currentInventoryObject != chosen;
    currentInventoryObject = chosen;
    if (!chosen) clearPreview();
    else if (isNew) {
        showPreview(*chosen);
        checkResetCameraFov(itemFov());
    }
}

void inventoryBankUISystem::getPressedButton(ref<uiButton> buttonObj) {
    bool isPlayerItem = false;
    const sharedItem pressed = buttonObj ? itemOn(&buttonObj->object(), isPlayerItem) : nullptr;
    if (!pressed || pressed->amount < 1) return;
    setObjectInfo(pressed);
    refresh();
}

// Dragged across

bool inventoryBankUISystem::tryPickIcon(const std::vector<ref<sceneObject>>& elements) {
    for (const auto& element : elements) {
        bool isPlayerItem = false;
        const sharedItem pressed = itemOn(element, isPlayerItem);
        if (!pressed || pressed->amount < 1) continue;
        if (isPlayerItem && !canDropObjectsToInventoryBank) return false;
        draggedFromPlayerInventoryList = isPlayerItem;
        draggedFromBankInventoryList = !isPlayerItem;
        currentSlotToMoveInventoryObject = pressed;
        if (showDebugPrint)
            logInformation(std::string("dragged from ") + (isPlayerItem ? "player" : "bank") + " inventory list " + pressed->Name);
        setObjectInfo(pressed);
        refresh();
        if (const auto image = slotToMove ? slotToMove->getBelow<uiRawImage>(true) : nullptr) image->setTexture(pressed->icon);
        return true;
    }
    return false;
}

void inventoryBankUISystem::checkDroppedObject(const std::vector<ref<sceneObject>>& elements, bool wasDragged) {
    ::setActiveIfPresent(slotToMove, false);
    const sharedItem itemToMove = currentSlotToMoveInventoryObject;
    const bool fromPlayer = draggedFromPlayerInventoryList;
    if (!dragAndDropIcons && itemToMove && !drag.wasScroll()) return moveOrAskAmount(fromPlayer);
    if (!wasDragged || !itemToMove) return resetDragDropElements();
    for (const auto& element : elements) {
        if (slotToMove && element->transform.isSameOrBelow(&slotToMove->transform)) continue;
        bool isPlayerItem = false;
        if (const sharedItem occupant = itemOn(element, isPlayerItem); occupant && occupant->amount > 0)
            currentSlotFoundInventoryObject = occupant, slotFound = element;
        droppedInPlayerInventoryList |= element == playerInventorySlots;
        droppedInBankInventoryList |= element == bankInventorySlots;
    }
    const bool crosses = fromPlayer ? droppedInBankInventoryList : droppedInPlayerInventoryList;
    const sharedItem target = currentSlotFoundInventoryObject;
    if (crosses && target && target != itemToMove) {
        if (showDebugPrint) logInformation(itemToMove->Name + " dropped on top of " + target->Name);
        fromPlayer ? exchangeStacks(itemToMove, target) : exchangeStacks(target, itemToMove);
        return resetDragDropElements();
    }
    if (crosses) return moveOrAskAmount(fromPlayer);
    if (showDebugPrint) logInformation("dropped into the same dragged list or outside of the list");
    const bool isInSameList = fromPlayer ? droppedInPlayerInventoryList : droppedInBankInventoryList;
    if (isInSameList ? useNumberOfElementsWhenIconNotMoved : useNumberOfElementsOnPressUp) return enableNumberOfObjectsToUseMenu();
    resetDragDropElements();
}

void inventoryBankUISystem::moveOrAskAmount(bool toBank) {
    const sharedItem itemToMove = currentSlotToMoveInventoryObject;
    if (!dropFullObjectsAmount && itemToMove->amount > 1) return enableNumberOfObjectsToUseMenu();
    toBank ? moveObjectsToBankInventory(itemToMove, itemToMove->amount) : moveObjectsToPlayerInventory(itemToMove, itemToMove->amount);
    resetDragDropElements();
}

/// Whole stacks. What the player has no room for stays in the bank.
void inventoryBankUISystem::exchangeStacks(sharedItem playerItem, sharedItem bankItem) {
    if (canDropObjectsToInventoryBank && playerItem->Name != bankItem->Name) moveObjectsToBankInventory(playerItem, playerItem->amount);
    moveObjectsToPlayerInventory(bankItem, bankItem->amount);
}

int inventoryBankUISystem::moveObjectsToBankInventory(const sharedItem& stack, int amount) {
    if (!playerInventoryManager || !canDropObjectsToInventoryBank) return 0;
    const auto& playerItems = playerInventoryManager->inventoryList;
    const auto found = std::find(playerItems.begin(), playerItems.end(), stack);
    const int moved = found == playerItems.end()
            ? 0
            : playerInventoryManager->moveObjectToBank(static_cast<int>(found - playerItems.begin()), amount);
    refresh();
    return moved;
}

int inventoryBankUISystem::moveObjectsToPlayerInventory(const sharedItem& stack, int amount) {
    if (!playerInventoryManager) return 0;
    listContainer from = currentBank();
    const int moved = playerInventoryManager->takeFrom(from, stack, amount);
    if (moved < 1) playerInventoryManager->showInventoryFullMessage();
    refresh();
    return moved;
}

void inventoryBankUISystem::resetDragDropElements() {
    drag.end();
    ::setActiveIfPresent(slotToMove, false);
    slotFound = nullptr;
    currentSlotToMoveInventoryObject = currentSlotFoundInventoryObject = nullptr;
    draggedFromPlayerInventoryList = draggedFromBankInventoryList = droppedInPlayerInventoryList = droppedInBankInventoryList = false;
    resetAndDisableNumberOfObjectsToUseMenu();
}

// How many

/// Moves the chosen item to the other side, for those who can't drag it.
void inventoryBankUISystem::enableNumberOfElementsOnPressUp() {
    const sharedItem itemToMove = currentInventoryObject;
    if (!itemToMove) return;
    const auto& bankItems = currentBankInventoryList();
    const bool isPlayerItem = std::find(bankItems.begin(), bankItems.end(), itemToMove) == bankItems.end();
    if (isPlayerItem && !canDropObjectsToInventoryBank) return;
    resetDragDropElements();
    currentSlotToMoveInventoryObject = itemToMove;
    draggedFromPlayerInventoryList = isPlayerItem;
    draggedFromBankInventoryList = !isPlayerItem;
    if (itemToMove->amount > 1 && useNumberOfElementsWhenIconNotMoved) enableNumberOfObjectsToUseMenu();
    else moveOrAskAmount(isPlayerItem);
}

void inventoryBankUISystem::enableNumberOfObjectsToUseMenu() {
    settingAmountObjectsToMove = true;
    ::setActiveIfPresent(numberOfElementsWindow, true);
    resetNumberOfObjectsToUse();
}

void inventoryBankUISystem::resetAndDisableNumberOfObjectsToUseMenu() {
    settingAmountObjectsToMove = false;
    ::setActiveIfPresent(numberOfElementsWindow, false);
    stopToAddObjectToUse();
    stopToRemoveObjectToUse();
    resetNumberOfObjectsToUse();
}

void inventoryBankUISystem::confirmMoveObjects() {
    const sharedItem itemToMove = currentSlotToMoveInventoryObject;
    if (!settingAmountObjectsToMove || !itemToMove) return;
    const int amount = std::min(numberOfObjectsToUse, itemToMove->amount);
    draggedFromPlayerInventoryList ? moveObjectsToBankInventory(itemToMove, amount) : moveObjectsToPlayerInventory(itemToMove, amount);
    resetDragDropElements();
}

void inventoryBankUISystem::confirmMoveAllObjects() {
    if (currentSlotToMoveInventoryObject) numberOfObjectsToUse = currentSlotToMoveInventoryObject->amount;
    confirmMoveObjects();
}

void inventoryBankUISystem::cancelMoveObjects() { resetDragDropElements(); }
