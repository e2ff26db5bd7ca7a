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
    prepareStage();
    ::show(inventoryMenu, false);
    ::show(playerInventorySlot, false);
    ::show(bankInventorySlot, false);
    ::show(numberOfElementsWindow, false);
}
void inventoryBankUISystem::frame() {
    if (!menuOpened) return;
    serveStage();
    if (contents() != shown) refresh();
    if (settingAmountObjectsToMove) return;
    drag.serve(clock(), timeToDrag, [this](const auto& elements) { return pick(elements); },
        [this](vector2 pixels) {
            if (!dragAndDropIcons || !slotToMove) return;
            slotToMove->setActive(true);
            slotToMove->transform.setPosition({pixels.x, pixels.y, 0});
        },
        [this](const auto& elements, bool dragged) { checkDroppedObject(elements, dragged); });
}

// Which bank

void inventoryBankUISystem::setCurrentInventoryBankSystem(ref<sceneObject> inventoryBankSceneObject) {
    currentInventoryBankSystem = inventoryBankSceneObject ? inventoryBankSceneObject->get<inventoryBankSystem>() : nullptr;
    if (!currentInventoryBankSystem) return;
    currentInventoryBankSystem->build();
    useInventoryFromThisBank = currentInventoryBankSystem->useInventoryFromThisBank;
    canDropObjectsToInventoryBank = !useInventoryFromThisBank;
    if (!useInventoryFromThisBank && !mainInventoryBankManager) {
        catalogue();
        mainInventoryBankManager = world().first<inventoryBankManager>();
        if (!mainInventoryBankManager) logWarning("WARNING: No Inventory Bank Manager found in the scene, make sure to add the main inventory manager template to it", this);
    }
    if (mainInventoryBankManager) mainInventoryBankManager->build();
    ::show(menuBackground, canDropObjectsToInventoryBank);
    ::show(inventoryObjectRenderPanel, canDropObjectsToInventoryBank);
}
std::vector<shared<inventoryInfo>>& inventoryBankUISystem::currentBankInventoryList() {
    if (useInventoryFromThisBank && currentInventoryBankSystem) return currentInventoryBankSystem->bankInventoryList;
    return mainInventoryBankManager ? mainInventoryBankManager->bankInventoryList : nothing;
}
shelf inventoryBankUISystem::bank() { return shelf(currentBankInventoryList()); }

// Open and closed

void inventoryBankUISystem::openOrCloseInventoryBankMenu(bool state) {
    if (state == menuOpened) return;
    menuOpened = state;
    openMenu("Inventory Bank Manager", inventoryMenu, state, useBlurUIPanel);
    setObjectInfo(nullptr);
    resetDragDropElements();
    if (!state) return;
    refresh();
    resetScroll(bankInventoryScrollbar);
    resetScroll(playerInventoryScrollbar);
}
void inventoryBankUISystem::openOrCloseInventoryBankMenuByButton() {
    const ref<sceneObject> counter = currentInventoryBankSystem ? ref<sceneObject>(&currentInventoryBankSystem->object()) : nullptr;
    if (usingDevicesManager && counter && usingDevicesManager->isUsing(counter)) usingDevicesManager->letGo();
    if (menuOpened && currentInventoryBankSystem) currentInventoryBankSystem->setUsingInventoryBankState(false);
    openOrCloseInventoryBankMenu(false);
}

// Icons: those of the player's slots in their order, and of all that the bank has

void inventoryBankUISystem::show(const std::vector<thing>& things, icons& list, const ref<sceneObject>& pattern, const ref<sceneObject>& below) {
    while (list.size() < things.size()) {
        const auto made = oneMore(pattern, below);
        const auto icon = made ? made->get<inventoryMenuIconElement>() : nullptr;
        if (!icon) return;
        made->name = "Inventory Object-" + toText(static_cast<int>(list.size()) + 1);
        list.push_back(icon);
    }
    for (std::size_t i = 0; i < list.size(); ++i) {
        list[i]->object().setActive(i < things.size());
        if (i >= things.size()) continue;
        list[i]->show(*things[i], true, true);
        ::show(list[i]->pressedIcon, things[i] == currentInventoryObject);
    }
}
std::vector<std::pair<inventoryBankUISystem::thing, int>> inventoryBankUISystem::contents() {
    std::vector<std::pair<thing, int>> all;
    for (const thing& what : currentBankInventoryList()) all.emplace_back(what, what->amount);
    return all;
}
void inventoryBankUISystem::refresh() {
    auto& theirs = currentBankInventoryList();
    std::erase_if(theirs, [](const thing& what) { return what->amount < 1; });
    const auto& mine = playerInventoryManager ? playerInventoryManager->inventoryList : nothing;
    const auto& chosen = currentInventoryObject;
    if (chosen && (chosen->amount < 1 || (std::find(theirs.begin(), theirs.end(), chosen) == theirs.end() && std::find(mine.begin(), mine.end(), chosen) == mine.end()))) setObjectInfo(nullptr);
    show(mine, playerIconElementList, playerInventorySlot, playerInventorySlotsContent);
    show(theirs, bankIconElementList, bankInventorySlot, bankInventorySlotsContent);
    shown = contents();
}
/// What the icon on this element stands for now.
inventoryBankUISystem::thing inventoryBankUISystem::thingOn(const ref<sceneObject>& element, bool& isMine) {
    const auto icon = element->get<inventoryMenuIconElement>();
    if (!icon) return nullptr;
    const auto among = [&](const icons& list, const std::vector<thing>& things) {
        const auto its = std::find(list.begin(), list.end(), icon);
        const auto index = static_cast<std::size_t>(its - list.begin());
        return its != list.end() && index < things.size() ? things[index] : nullptr;
    };
    const thing mine = playerInventoryManager ? among(playerIconElementList, playerInventoryManager->inventoryList) : nullptr;
    isMine = bool(mine);
    return mine ? mine : among(bankIconElementList, currentBankInventoryList());
}
void inventoryBankUISystem::setObjectInfo(thing chosen) {
    resetAndDisableNumberOfObjectsToUseMenu();
    const bool isNew = currentInventoryObject != chosen;
    currentInventoryObject = chosen;
    if (!chosen) clearStage();
    else if (isNew) {
        showOnStage(*chosen);
        checkResetCameraFov(restingFov());
    }
}
void inventoryBankUISystem::getPressedButton(ref<uiButton> buttonObj) {
    bool isMine = false;
    const thing what = buttonObj ? thingOn(&buttonObj->object(), isMine) : nullptr;
    if (!what || what->amount < 1) return;
    setObjectInfo(what);
    refresh();
}

// Dragged across

bool inventoryBankUISystem::pick(const std::vector<ref<sceneObject>>& elements) {
    for (const auto& element : elements) {
        bool isMine = false;
        const thing what = thingOn(element, isMine);
        if (!what || what->amount < 1) continue;
        if (isMine && !canDropObjectsToInventoryBank) return false;
        draggedFromPlayerInventoryList = isMine;
        draggedFromBankInventoryList = !isMine;
        currentSlotToMoveInventoryObject = what;
        if (showDebugPrint) logInformation(std::string("dragged from ") + (isMine ? "player" : "bank") + " inventory list " + what->Name);
        setObjectInfo(what);
        refresh();
        if (const auto image = slotToMove ? slotToMove->getBelow<uiRawImage>(true) : nullptr) image->setTexture(what->icon);
        return true;
    }
    return false;
}
void inventoryBankUISystem::checkDroppedObject(const std::vector<ref<sceneObject>>& elements, bool dragged) {
    ::show(slotToMove, false);
    const thing moved = currentSlotToMoveInventoryObject;
    const bool fromPlayer = draggedFromPlayerInventoryList;
    if (!dragAndDropIcons && moved && !drag.wasStroke()) return cross(fromPlayer);
    if (!dragged || !moved) return resetDragDropElements();
    for (const auto& element : elements) {
        if (slotToMove && element->transform.isSameOrBelow(&slotToMove->transform)) continue;
        bool isMine = false;
        if (const thing there = thingOn(element, isMine); there && there->amount > 0) currentSlotFoundInventoryObject = there, slotFound = element;
        droppedInPlayerInventoryList |= element == playerInventorySlots;
        droppedInBankInventoryList |= element == bankInventorySlots;
    }
    const bool crosses = fromPlayer ? droppedInBankInventoryList : droppedInPlayerInventoryList;
    const thing below = currentSlotFoundInventoryObject;
    if (crosses && below && below != moved) {
        if (showDebugPrint) logInformation(moved->Name + " dropped on top of " + below->Name);
        fromPlayer ? swap(moved, below) : swap(below, moved);
        return resetDragDropElements();
    }
    if (crosses) return cross(fromPlayer);
    if (showDebugPrint) logInformation("dropped into the same dragged list or outside of the list");
    const bool isAtHome = fromPlayer ? droppedInPlayerInventoryList : droppedInBankInventoryList;
    if (isAtHome ? useNumberOfElementsWhenIconNotMoved : useNumberOfElementsOnPressUp) return enableNumberOfObjectsToUseMenu();
    resetDragDropElements();
}
void inventoryBankUISystem::cross(bool toBank) {
    const thing moved = currentSlotToMoveInventoryObject;
    if (!dropFullObjectsAmount && moved->amount > 1) return enableNumberOfObjectsToUseMenu();
    toBank ? moveObjectsToBankInventory(moved, moved->amount) : moveObjectsToPlayerInventory(moved, moved->amount);
    resetDragDropElements();
}
/// Whole stacks. What the player has no room for stays in the bank.
void inventoryBankUISystem::swap(thing mine, thing theirs) {
    if (canDropObjectsToInventoryBank && mine->Name != theirs->Name) moveObjectsToBankInventory(mine, mine->amount);
    moveObjectsToPlayerInventory(theirs, theirs->amount);
}
int inventoryBankUISystem::moveObjectsToBankInventory(const thing& what, int amount) {
    if (!playerInventoryManager || !canDropObjectsToInventoryBank) return 0;
    const auto& mine = playerInventoryManager->inventoryList;
    const auto its = std::find(mine.begin(), mine.end(), what);
    const int moved = its == mine.end() ? 0 : playerInventoryManager->moveObjectToBank(static_cast<int>(its - mine.begin()), amount);
    refresh();
    return moved;
}
int inventoryBankUISystem::moveObjectsToPlayerInventory(const thing& what, int amount) {
    if (!playerInventoryManager) return 0;
    shelf from = bank();
    const int moved = playerInventoryManager->takeFrom(from, what, amount);
    if (moved < 1) playerInventoryManager->showInventoryFullMessage();
    refresh();
    return moved;
}
void inventoryBankUISystem::resetDragDropElements() {
    drag.end();
    ::show(slotToMove, false);
    slotFound = nullptr;
    currentSlotToMoveInventoryObject = currentSlotFoundInventoryObject = nullptr;
    draggedFromPlayerInventoryList = draggedFromBankInventoryList = droppedInPlayerInventoryList = droppedInBankInventoryList = false;
    resetAndDisableNumberOfObjectsToUseMenu();
}

// How many

/// Across with what is chosen, for those who can't drag it.
void inventoryBankUISystem::enableNumberOfElementsOnPressUp() {
    const thing moved = currentInventoryObject;
    if (!moved) return;
    const auto& theirs = currentBankInventoryList();
    const bool isMine = std::find(theirs.begin(), theirs.end(), moved) == theirs.end();
    if (isMine && !canDropObjectsToInventoryBank) return;
    resetDragDropElements();
    currentSlotToMoveInventoryObject = moved;
    draggedFromPlayerInventoryList = isMine;
    draggedFromBankInventoryList = !isMine;
    if (moved->amount > 1 && useNumberOfElementsWhenIconNotMoved) enableNumberOfObjectsToUseMenu();
    else cross(isMine);
}
void inventoryBankUISystem::enableNumberOfObjectsToUseMenu() {
    settingAmountObjectsToMove = true;
    ::show(numberOfElementsWindow, true);
    resetNumberOfObjectsToUse();
}
void inventoryBankUISystem::resetAndDisableNumberOfObjectsToUseMenu() {
    settingAmountObjectsToMove = false;
    ::show(numberOfElementsWindow, false);
    stopToAddObjectToUse();
    stopToRemoveObjectToUse();
    resetNumberOfObjectsToUse();
}
void inventoryBankUISystem::confirmMoveObjects() {
    const thing moved = currentSlotToMoveInventoryObject;
    if (!settingAmountObjectsToMove || !moved) return;
    const int amount = std::min(numberOfObjectsToUse, moved->amount);
    draggedFromPlayerInventoryList ? moveObjectsToBankInventory(moved, amount) : moveObjectsToPlayerInventory(moved, amount);
    resetDragDropElements();
}
void inventoryBankUISystem::confirmMoveAllObjects() {
    if (currentSlotToMoveInventoryObject) numberOfObjectsToUse = currentSlotToMoveInventoryObject->amount;
    confirmMoveObjects();
}
void inventoryBankUISystem::cancelMoveObjects() { resetDragDropElements(); }
