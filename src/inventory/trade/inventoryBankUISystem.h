#pragma once
#include "blocks/iconDrag.h"
#include "inventory/itemContainer.h"
#include "inventory/itemScreen.h"
#include "platform/scene/scene.h"

class inventoryBankManager;
class inventoryBankSystem;
class inventoryManager;

/// The bank's screen: what the player has on one side, what the bank has on the other. Things are dragged across, or tapped.
class inventoryBankUISystem : public itemScreen {
public:
    bool useNumberOfElementsOnPressUp = false;         ///< Dropped nowhere, it asks how many shall go across.
    bool useNumberOfElementsWhenIconNotMoved = false;  ///< Dropped back, it asks, too.
    bool dropFullObjectsAmount = true;                 ///< Otherwise it always asks.
    bool dragAndDropIcons = true;                      ///< Otherwise a tap moves them.
    float timeToDrag = 0.5f;
    bool showDebugPrint = false;
    ref<uiRawImage> inventoryMenuRenderTexture;
    ref<sceneObject> slotToMove, menuBackground, inventoryObjectRenderPanel, inventoryMenu;
    ref<sceneObject> playerInventorySlots, playerInventorySlotsContent, playerInventorySlot;
    ref<uiScrollBar> playerInventoryScrollbar;
    ref<sceneObject> bankInventorySlots, bankInventorySlotsContent, bankInventorySlot;
    ref<uiScrollBar> bankInventoryScrollbar;
    ref<sceneObject> numberOfElementsWindow;
    ref<inventoryManager> playerInventoryManager;

    bool menuOpened = false, canDropObjectsToInventoryBank = true, useInventoryFromThisBank = false;
    bool settingAmountObjectsToMove = false;  ///< It asks how many.
    bool draggedFromPlayerInventoryList = false, draggedFromBankInventoryList = false, droppedInPlayerInventoryList = false,
         droppedInBankInventoryList = false;
    /// What is dragged, and what lies where it is dropped.
    shared<inventoryInfo> currentSlotToMoveInventoryObject, currentSlotFoundInventoryObject;
    std::vector<ref<inventoryMenuIconElement>> playerIconElementList, bankIconElementList;
    ref<inventoryBankSystem> currentInventoryBankSystem;
    ref<inventoryBankManager> mainInventoryBankManager;
    ref<sceneObject> slotFound;

    void setCurrentInventoryBankSystem(ref<sceneObject> inventoryBankSceneObject);
    void openOrCloseInventoryBankMenu(bool state);
    void openOrCloseInventoryBankMenuByButton();  ///< Leaves the bank, which closes it.
    void confirmMoveObjects();
    void confirmMoveAllObjects();
    void cancelMoveObjects();
    void resetAndDisableNumberOfObjectsToUseMenu() override;
    void getPressedButton(ref<uiButton> buttonObj);
    void enableNumberOfElementsOnPressUp();
    void enableNumberOfObjectsToUseMenu();
    void resetDragDropElements();
    listContainer currentBank();  ///< The one that is open.
    std::vector<shared<inventoryInfo>>& currentBankInventoryList();

protected:
    void start() override;
    void frame() override;

    void switchedOff() override {
        if (menuOpened && !world().isClearing()) openOrCloseInventoryBankMenuByButton();
    }

    ref<uiRawImage> previewImage() const override { return inventoryMenuRenderTexture; }

private:
    using sharedItem = shared<inventoryInfo>;
    using icons = std::vector<ref<inventoryMenuIconElement>>;
    void refresh();                                          // both sides, and what is chosen
    std::vector<std::pair<sharedItem, int>> bankContents();  // how much of what: others use the same bank
    std::vector<std::pair<sharedItem, int>> shownBankContents;
    void showIcons(const std::vector<sharedItem>& items, icons& list, const ref<sceneObject>& iconTemplate, const ref<sceneObject>& parent);
    sharedItem itemOn(const ref<sceneObject>& element, bool& isPlayerItem);
    void setObjectInfo(sharedItem chosen);
    bool tryPickIcon(const std::vector<ref<sceneObject>>& elements);
    void checkDroppedObject(const std::vector<ref<sceneObject>>& elements, bool wasDragged);
    void moveOrAskAmount(bool toBank);  // the whole stack, or it asks how many
    int moveObjectsToBankInventory(const sharedItem& stack, int amount);
    int moveObjectsToPlayerInventory(const sharedItem& stack, int amount);
    void exchangeStacks(sharedItem playerItem, sharedItem bankItem);
    iconDrag drag;
    std::vector<sharedItem> emptyList;
};
