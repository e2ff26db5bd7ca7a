/*
 * Declares the screen on which the player trades with a shop, in a buy mode and a sell mode that
 * share one set of lists, slots and texts. The helpers priceOf and isEndless look at buyingObjects
 * to tell from which side of the trade a record is read. The amount to trade is bounded by
 * minAmountToUse and maxAmountToUse. When the component is switched off with the menu open, it
 * closes the menu the same way the button does.
 */
#pragma once
#include "inventory/itemContainer.h"
#include "inventory/itemScreen.h"
#include "inventory/trade/vendorSlotPanels.h"
#include "platform/scene/scene.h"

class currencySystem;
class inventoryBankSystem;
class inventoryManager;
class playerExperienceSystem;
class uiScrollBar;
class uiScrollView;
class vendorSystem;

/// The screen of a shop: what it has, by categories, or what the player could sell.
class vendorUISystem : public itemScreen {
public:
    bool showObjectsWithHigherLevelThanPlayer = true;
    bool addSoldObjectsToShop = true;
    // They start as opposites. The helpers below ask buyingObjects alone, so this is the flag that
    // decides price and endlessness, whatever sellingObjects says.
    bool buyingObjects = true, sellingObjects = false;
    std::string currentObjectSelectedPriceExtraText, priceExtraText = "Available: ", outOfStockText = "OUT OF STOCK";
    bool showDebugPrint = false;
    event<> eventOnSetBuyMode, eventOnSetSellMode, eventOnPurchase, eventOnSale, eventOnObjectOutOfStock, eventOnNotEnoughMoney,
            eventOnNotEnoughLevel;
    ref<sceneObject> vendorMenu;
    ref<uiScrollView> categoryScrollRect, objectScrollRect;
    ref<sceneObject> categorySlotsParent, categorySlotTemplate, objectSlotsParent, objectSlotTemplate;
    ref<uiScrollBar> vendorObjectListScrollbar;
    ref<uiText> currentObjectSelectedPriceText, totalPriceText, totalMoneyAmountAvailable, currentCategoryNameText, currentObjectNameText,
            currentObjectInformationText;
    ref<uiRawImage> inventoryMenuRenderTexture;
    ref<inventoryManager> playerInventoryManager;
    ref<currencySystem> mainCurrencySystem;
    ref<playerExperienceSystem> mainPlayerExperienceSystem;

    bool menuOpened = false;
    std::vector<shared<inventoryInfo>> vendorInventoryList;  ///< What it shows: the stock's own records, or copies of the player's.
    std::vector<shared<vendorObjectSlotPanelInfo>> vendorObjectSlotPanelInfoList;
    std::vector<shared<vendorCategorySlotPanelInfo>> vendorCategorySlotPanelInfoList;
    std::vector<shared<inventoryInfo>> soldObjectList;  ///< In this visit; they join the stock.
    shared<vendorObjectSlotPanelInfo> currentVendorObjectSlotPanelInfo;
    shared<vendorCategorySlotPanelInfo> currentVendorCategorySlotPanelInfo;
    ref<inventoryBankSystem> currentInventoryBankSystem;
    ref<sceneObject> currentInventoryBankSceneObject;
    bool useInventoryBankAsVendorSystem = false;
    ref<transform> positionToSpawnObjects;
    ref<vendorSystem> mainVendorSystem;

    void setCurrentInventoryBankSystem(ref<sceneObject> inventoryBankSceneObject);
    void openOrCloseVendorMenu(bool state);
    void openOrCloseVendorMenuByButton();  ///< Leaves the counter, which closes it.
    void setBuyMode();
    void setSellMode();
    void confirmBuyObject();
    void confirmSellObject();
    void getCategoryPressedButton(ref<uiButton> buttonObj);
    void getObjectPressedButton(ref<uiButton> buttonObj);
    void setObjectInfo(int index);
    void setNumberOfObjectsToUseText(int amount) override;
    void resetNumberOfObjectsToUse() override;
    void checkResetCameraFov(float targetValue) override;
    void resetObjectScrollRectAndScrollBarPositions();

    void callEventOnSetBuyMode() { eventOnSetBuyMode(); }

    void callEventOnSetSellMode() { eventOnSetSellMode(); }

    std::unique_ptr<itemContainer> soldItemsContainer();  ///< Where sold things go.

protected:
    void start() override;
    void frame() override;

    // The close takes the button's path, so whatever leaving the counter does happens here too. It
    // is skipped while the world is being cleared, when a closing menu would work on objects that
    // are being torn down.
    void switchedOff() override {
        if (menuOpened && !world().isClearing()) openOrCloseVendorMenuByButton();
    }

    ref<uiRawImage> previewImage() const override { return inventoryMenuRenderTexture; }

    int maxAmountToUse() const override;

    // Follows the maximum, so that the range does not turn over: with a maximum of 5 the lower end
    // is 1, with a maximum of 0 both ends are 0.
    int minAmountToUse() const override { return maxAmountToUse() > 0 ? 1 : 0; }

private:
    using sharedItem = shared<inventoryInfo>;

    // The record's flag counts only in buy mode. In sell mode the answer is false even for a
    // record that carries it.
    bool isEndless(const inventoryInfo& item) const { return buyingObjects && item.infiniteVendorAmountAvailable; }

    void setSellPrices();

    // The mode has to be set before prices are read: a record with a vendorPrice of 10 and a
    // sellPrice of 4 yields 10 while buying and 4 otherwise.
    float priceOf(const inventoryInfo& item) const { return buyingObjects ? item.vendorPrice : item.sellPrice; }

    float playerLevel() const;
    void resetVendorUIState();
    void createCategorySlots();
    void createInventoryIcons();
    void showAmountsLeft();
    void showMoney();
    void clearSlotsAndItems();
    void removeButton();
    void updateInventoryListOnVendorSystem();
    void AutoScroll();  // the goods to their top
    void selectFocusedItem();
    double sellPauseStart = -1;  // the last of a ware went: quick clicks don't mean the next
};
