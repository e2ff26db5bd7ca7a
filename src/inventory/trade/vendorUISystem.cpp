// A shop's screen: opening and closing, its two modes, its slots.
#include "inventory/trade/vendorUISystem.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "blocks/named.h"
#include "blocks/screenParts.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryObject.h"
#include "inventory/trade/currencySystem.h"
#include "inventory/trade/inventoryBankSystem.h"
#include "inventory/trade/vendorSystem.h"
#include "platform/graphics/camera.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiScrollView.h"
#include "ui/menuPause.h"

void vendorUISystem::start() {
    preparePreview();
    setActiveIfPresent(vendorMenu, false);
    setActiveIfPresent(categorySlotTemplate, false);
    setActiveIfPresent(objectSlotTemplate, false);
}

void vendorUISystem::frame() {
    if (!menuOpened) return;
    updatePreviewAndAmount();
    selectFocusedItem();
}

/// By keys or a gamepad one goes to a thing, and from there to "Buy".
void vendorUISystem::selectFocusedItem() {
    const auto focused = selectedOrPointedElement(inputDeviceOf(object()));
    for (const auto& slot : vendorObjectSlotPanelInfoList)
        if (focused && slot != currentVendorObjectSlotPanelInfo && focused == &slot->button->object())
            return getObjectPressedButton(slot->button);
}

float vendorUISystem::playerLevel() const {
    return mainPlayerExperienceSystem ? static_cast<float>(mainPlayerExperienceSystem->currentLevel) : 1;
}

// Whose stock

void vendorUISystem::setCurrentInventoryBankSystem(ref<sceneObject> inventoryBankSceneObject) {
    currentInventoryBankSceneObject = inventoryBankSceneObject;
    currentInventoryBankSystem = inventoryBankSceneObject ? inventoryBankSceneObject->get<inventoryBankSystem>() : nullptr;
    if (!currentInventoryBankSystem) return;
    currentInventoryBankSystem->ensureBuilt();
    positionToSpawnObjects = currentInventoryBankSystem->positionToSpawnObjects;
    useInventoryBankAsVendorSystem = currentInventoryBankSystem->useAsVendorSystem && currentInventoryBankSystem->useInventoryFromThisBank;
    if (useInventoryBankAsVendorSystem) {
        vendorInventoryList = currentInventoryBankSystem->bankInventoryList;
        return;
    }
    if (!mainVendorSystem) mainVendorSystem = world().first<vendorSystem>();
    if (!mainVendorSystem)
        return logWarning("WARNING: No Vendor System found in the scene, make sure to add the main inventory manager template to it", this);
    mainVendorSystem->ensureBuilt();
    vendorInventoryList = mainVendorSystem->vendorInventoryList;
}

std::unique_ptr<itemContainer> vendorUISystem::soldItemsContainer() {
    if (!addSoldObjectsToShop) return std::make_unique<infiniteContainer>();
    return std::make_unique<listContainer>(soldObjectList, listContainer::counting::boxes);
}

/// They join what it has by now: others may have bought and sold meanwhile. A shop with its own list shows them for this visit only.
void vendorUISystem::updateInventoryListOnVendorSystem() {
    const bool isShared = currentInventoryBankSystem && !useInventoryBankAsVendorSystem && mainVendorSystem;
    auto& stock = isShared ? mainVendorSystem->vendorInventoryList : vendorInventoryList;
    for (const auto& item : soldObjectList) item->vendorPrice = std::max(item->vendorPrice, item->sellPrice);
    stock.insert(stock.end(), soldObjectList.begin(), soldObjectList.end());
    soldObjectList.clear();
    std::erase_if(stock, [](const sharedItem& item) { return item->hasWeaponState() && item->amount < 1; });  // there was one of it
    mergeStacks(stock, showDebugPrint);
    if (isShared) vendorInventoryList = stock;
}

// Open and closed

void vendorUISystem::openOrCloseVendorMenu(bool state) {
    if (state == menuOpened) return;
    menuOpened = state;
    openOrCloseMenu("Vendor System", vendorMenu, state, useBlurUIPanel);
    buyingObjects = true;
    sellingObjects = false;
    resetVendorUIState();
    if (state && pauseManager && currentVendorObjectSlotPanelInfo)
        pauseManager->setSelectedUIElement(&currentVendorObjectSlotPanelInfo->button->object());  // there a gamepad's pointer begins
    eventOnSetBuyMode();
    if (!state && playerInventoryManager) playerInventoryManager->updateAllWeaponSlotAmmo();
}

void vendorUISystem::openOrCloseVendorMenuByButton() {
    if (usingDevicesManager && currentInventoryBankSceneObject && usingDevicesManager->isUsing(currentInventoryBankSceneObject))
        usingDevicesManager->letGo();
    if (menuOpened && currentInventoryBankSystem) currentInventoryBankSystem->setUsingInventoryBankState(false);
    openOrCloseVendorMenu(false);
}

void vendorUISystem::resetVendorUIState() {
    if (currentVendorObjectSlotPanelInfo) setActiveIfPresent(currentVendorObjectSlotPanelInfo->pressedIcon, false);
    if (currentVendorCategorySlotPanelInfo) setActiveIfPresent(currentVendorCategorySlotPanelInfo->pressedIcon, false);
    currentVendorObjectSlotPanelInfo = nullptr;
    currentVendorCategorySlotPanelInfo = nullptr;
    currentInventoryObject = nullptr;
    clearPreview();
    if (buyingObjects) updateInventoryListOnVendorSystem();
    if (!menuOpened) {
        clearSlotsAndItems();
        return;
    }
    if (vendorCategorySlotPanelInfoList.empty()) createCategorySlots();
    if (vendorObjectSlotPanelInfoList.empty()) createInventoryIcons();
    resetObjectScrollRectAndScrollBarPositions();
    writeText(currentCategoryNameText, "");
    if (vendorCategorySlotPanelInfoList.empty()) setObjectInfo(-1);
    else getCategoryPressedButton(vendorCategorySlotPanelInfoList.front()->button);
    showMoney();
}

void vendorUISystem::showMoney() {
    if (mainCurrencySystem)
        writeText(totalMoneyAmountAvailable, toText(mainCurrencySystem->getCurrentMoneyAmount()) + currentObjectSelectedPriceExtraText);
}

void vendorUISystem::setBuyMode() {
    buyingObjects = true;
    sellingObjects = false;
    clearSlotsAndItems();
    setCurrentInventoryBankSystem(currentInventoryBankSceneObject);
    resetVendorUIState();
    eventOnSetBuyMode();
}

/// The shop's own prices, or those of the stock that all share, but never more than it asks for the same thing.
void vendorUISystem::setSellPrices() {
    const bool hasOwnPrices = useInventoryBankAsVendorSystem && currentInventoryBankSystem;
    if (!hasOwnPrices && !mainVendorSystem) return;
    const shopPriceRules& prices = hasOwnPrices ? static_cast<const shopPriceRules&>(*currentInventoryBankSystem) : *mainVendorSystem;
    const auto& entries = hasOwnPrices ? currentInventoryBankSystem->inventoryListManagerList : mainVendorSystem->inventoryListManagerList;
    const auto& stock = hasOwnPrices ? currentInventoryBankSystem->bankInventoryList : mainVendorSystem->vendorInventoryList;
    for (const auto& item : vendorInventoryList) {
        const auto listed =
                std::find_if(entries.begin(), entries.end(), [&](const auto& entry) { return entry->inventoryObjectName == item->Name; });
        item->sellPrice = prices.sellPriceOf(*item, listed == entries.end() ? 0 : (*listed)->sellPrice);
        if (const auto offered = firstNamed(stock, item->Name)) item->sellPrice = std::min(item->sellPrice, offered->vendorPrice);
    }
}

/// In whole boxes: a begun one is not for sale. Nor is what never runs out.
void vendorUISystem::setSellMode() {
    if (!playerInventoryManager || playerInventoryManager->isInventoryEmpty()) return;
    buyingObjects = false;
    sellingObjects = true;
    clearSlotsAndItems();
    for (const auto& s : playerInventoryManager->inventoryList)
        if (s->amount > 0 && s->canBeSold && !s->infiniteAmount)
            vendorInventoryList.push_back(std::make_shared<inventoryInfo>(playerInventoryManager->copyWithContents(*s)));
    mergeStacks(vendorInventoryList, showDebugPrint);
    const auto itemCatalogue = findOrCreateCatalogue();
    for (const auto& item : vendorInventoryList) {
        const auto entry = item->storeTotalAmountPerUnit && itemCatalogue ? itemCatalogue->entryOf(*item) : nullptr;
        if (!entry) continue;
        item->amountPerUnit = entry->amountPerUnit;
        item->amount /= entry->piecesPerBox();
    }
    setSellPrices();
    std::erase_if(vendorInventoryList, [](const auto& item) { return item->amount < 1; });
    resetVendorUIState();
    eventOnSetSellMode();
}

// Slots

void vendorUISystem::clearSlotsAndItems() {
    for (const auto& slot : vendorObjectSlotPanelInfoList)
        if (slot->button) world().destroy(&slot->button->object());
    for (const auto& slot : vendorCategorySlotPanelInfoList)
        if (slot->button) world().destroy(&slot->button->object());
    for (const auto& item : vendorInventoryList) item->currentVendorObjectSlotPanelInfo = nullptr;
    vendorObjectSlotPanelInfoList.clear();
    vendorCategorySlotPanelInfoList.clear();
    vendorInventoryList.clear();
}

void vendorUISystem::createCategorySlots() {
    const auto itemCatalogue = findOrCreateCatalogue();
    if (!itemCatalogue) return;
    for (std::size_t i = 0; i < itemCatalogue->inventoryCategoryInfoList.size(); ++i) {
        const inventoryCategoryInfo& category = *itemCatalogue->inventoryCategoryInfoList[i];
        if (std::none_of(vendorInventoryList.begin(), vendorInventoryList.end(),
                    [&](const auto& item) { return item->categoryName == category.Name; }))
            continue;
        const auto slotObject = copyTemplate(categorySlotTemplate, categorySlotsParent);
        const auto panel = slotObject ? slotObject->get<vendorCategorySlotPanel>() : nullptr;
        if (!panel || !panel->mainVendorCategorySlotPanelInfo) return;
        slotObject->name = "Vendor Category-" + toText(static_cast<int>(i) + 1);
        const auto slot = panel->mainVendorCategorySlotPanelInfo;
        slot->Name = category.Name;
        if (!slot->button) slot->button = slotObject->get<uiButton>();
        writeText(slot->categoryNameText, category.Name);
        if (slot->categoryIcon) slot->categoryIcon->setTexture(category.cateogryTexture);
        setActiveIfPresent(slot->pressedIcon, false);
        vendorCategorySlotPanelInfoList.push_back(slot);
    }
}

void vendorUISystem::createInventoryIcons() {
    for (std::size_t i = 0; i < vendorInventoryList.size(); ++i) {
        const sharedItem item = vendorInventoryList[i];
        const auto slotObject = copyTemplate(objectSlotTemplate, objectSlotsParent);
        const auto panel = slotObject ? slotObject->get<vendorObjectSlotPanel>() : nullptr;
        if (!panel || !panel->mainVendorObjectSlotPanelInfo) return;
        slotObject->name = "Vendor Object-" + toText(static_cast<int>(i) + 1);
        const auto slot = panel->mainVendorObjectSlotPanelInfo;
        slot->Name = item->Name;
        slot->categoryName = item->categoryName;
        if (!slot->button) slot->button = slotObject->get<uiButton>();
        writeText(slot->objectNameText, item->Name);
        if (slot->objectLevelText) slot->objectLevelText->object().setActive(item->useMinLevelToBuy);
        writeText(slot->objectLevelText, "Level: " + toText(item->minLevelToBuy));
        writeText(slot->objectPriceText, toText(priceOf(*item)) + currentObjectSelectedPriceExtraText);
        setActiveIfPresent(slot->pressedIcon, false);
        item->currentVendorObjectSlotPanelInfo = slot;
        vendorObjectSlotPanelInfoList.push_back(slot);
    }
    showAmountsLeft();
}

/// Of all: others buy from the same shelves.
void vendorUISystem::showAmountsLeft() {
    for (std::size_t i = 0; i < vendorObjectSlotPanelInfoList.size(); ++i) {
        const inventoryInfo& item = *vendorInventoryList[i];
        writeText(vendorObjectSlotPanelInfoList[i]->objectAmountAvailableText,
                isEndless(item)           ? priceExtraText + "Inf"
                        : item.amount < 1 ? outOfStockText
                                          : priceExtraText + toText(item.amount));
    }
}

void vendorUISystem::getCategoryPressedButton(ref<uiButton> buttonObj) {
    const auto found = std::find_if(vendorCategorySlotPanelInfoList.begin(), vendorCategorySlotPanelInfoList.end(),
            [&](const auto& slot) { return slot->button == buttonObj; });
    if (found == vendorCategorySlotPanelInfoList.end()) return;
    if (currentVendorCategorySlotPanelInfo) setActiveIfPresent(currentVendorCategorySlotPanelInfo->pressedIcon, false);
    currentVendorCategorySlotPanelInfo = *found;
    ref<uiButton> first;
    for (std::size_t i = 0; i < vendorObjectSlotPanelInfoList.size(); ++i) {
        const inventoryInfo& item = *vendorInventoryList[i];
        const auto& slot = vendorObjectSlotPanelInfoList[i];
        const bool isHiddenByLevel =
                buyingObjects && item.useMinLevelToBuy && !showObjectsWithHigherLevelThanPlayer && item.minLevelToBuy > playerLevel();
        const bool isShown = slot->categoryName == (*found)->Name && !isHiddenByLevel && !(sellingObjects && item.amount < 1);
        slot->button->object().setActive(isShown);
        if (isShown && !first) first = slot->button;
    }
    getObjectPressedButton(first);
    setActiveIfPresent((*found)->pressedIcon, true);
    writeText(currentCategoryNameText, (*found)->Name);
    AutoScroll();
}

void vendorUISystem::getObjectPressedButton(ref<uiButton> buttonObj) {
    int index = -1;
    for (std::size_t i = 0; i < vendorObjectSlotPanelInfoList.size(); ++i)
        if (buttonObj && vendorObjectSlotPanelInfoList[i]->button == buttonObj) index = static_cast<int>(i);
    setObjectInfo(index);
    sellPauseStart = -1;
}

void vendorUISystem::setObjectInfo(int index) {
    if (currentVendorObjectSlotPanelInfo) setActiveIfPresent(currentVendorObjectSlotPanelInfo->pressedIcon, false);
    const bool hasItem = index >= 0 && index < static_cast<int>(vendorInventoryList.size());
    if (!hasItem && showDebugPrint) logInformation("no object selected");
    currentInventoryObject = hasItem ? vendorInventoryList[index] : nullptr;
    currentVendorObjectSlotPanelInfo = hasItem ? vendorObjectSlotPanelInfoList[index] : nullptr;
    if (hasItem) {
        setActiveIfPresent(currentVendorObjectSlotPanelInfo->pressedIcon, true);
        showPreview(*currentInventoryObject);
        checkResetCameraFov(itemFov());
    } else {
        clearPreview();
        writeText(currentObjectSelectedPriceText, "0");
        writeText(totalPriceText, "0");
    }
    writeText(currentObjectNameText, hasItem ? currentInventoryObject->Name : "");
    writeText(currentObjectInformationText, hasItem ? currentInventoryObject->objectInfo : "");
    resetNumberOfObjectsToUse();
}

void vendorUISystem::checkResetCameraFov(float targetValue) {
    if (inventoryCamera) inventoryCamera->fieldOfView = targetValue;
}

void vendorUISystem::removeButton() {
    const auto slot = currentVendorObjectSlotPanelInfo;
    const std::string category = slot->categoryName;
    if (slot->button) world().destroy(&slot->button->object());
    std::erase(vendorObjectSlotPanelInfoList, slot);
    std::erase(vendorInventoryList, currentInventoryObject);
    currentVendorObjectSlotPanelInfo = nullptr;
    const auto next = std::find_if(vendorObjectSlotPanelInfoList.begin(), vendorObjectSlotPanelInfoList.end(),
            [&](const auto& other) { return other->categoryName == category; });
    if (next != vendorObjectSlotPanelInfoList.end()) {
        if (showDebugPrint) logInformation("more objects on this category, moving to " + (*next)->Name);
        return getObjectPressedButton((*next)->button);
    }
    if (const auto emptyCategory = std::exchange(currentVendorCategorySlotPanelInfo, nullptr)) {
        if (emptyCategory->button) world().destroy(&emptyCategory->button->object());
        std::erase(vendorCategorySlotPanelInfoList, emptyCategory);
    }
    if (vendorCategorySlotPanelInfoList.empty()) return setBuyMode();
    if (showDebugPrint) logInformation("no more objects on this category, setting the first one");
    getCategoryPressedButton(vendorCategorySlotPanelInfoList.front()->button);
}

void vendorUISystem::resetObjectScrollRectAndScrollBarPositions() {
    if (categoryScrollRect) {
        categoryScrollRect->setHorizontalPosition(0);
        categoryScrollRect->setVerticalPosition(1);
    }
    AutoScroll();
}

void vendorUISystem::AutoScroll() {
    if (vendorObjectListScrollbar) vendorObjectListScrollbar->setValue(1);
}

// How many, and what that makes

int vendorUISystem::maxAmountToUse() const {
    return !currentInventoryObject ? 1 : isEndless(*currentInventoryObject) ? 99 : currentInventoryObject->amount;
}

void vendorUISystem::resetNumberOfObjectsToUse() {
    numberOfObjectsToUse = minAmountToUse();
    setNumberOfObjectsToUseText(numberOfObjectsToUse);
}

void vendorUISystem::setNumberOfObjectsToUseText(int amount) {
    itemScreen::setNumberOfObjectsToUseText(amount);
    if (!currentInventoryObject) return;
    const float price = priceOf(*currentInventoryObject);
    writeText(currentObjectSelectedPriceText, toText(price) + currentObjectSelectedPriceExtraText);
    writeText(totalPriceText,
            (buyingObjects ? "-" : "+") + toText(price * static_cast<float>(amount)) + currentObjectSelectedPriceExtraText);
}

// Buying and selling: only what really changes hands is paid

void vendorUISystem::confirmBuyObject() {
    const sharedItem item = currentInventoryObject;
    if (!item || !buyingObjects || !playerInventoryManager || !mainCurrencySystem) return;
    showAmountsLeft();
    if (item->amount <= 0 && !isEndless(*item)) return eventOnObjectOutOfStock();
    if (item->useMinLevelToBuy && item->minLevelToBuy > playerLevel()) return eventOnNotEnoughLevel();
    const int wantedAmount = clamp(numberOfObjectsToUse, 1, maxAmountToUse());  // others buy and sell here, too
    if (!mainCurrencySystem->canSpendMoneyAmount(item->vendorPrice * static_cast<float>(wantedAmount))) return eventOnNotEnoughMoney();
    const int boxSize = item->piecesPerBox();
    std::vector<sharedItem> stock{item};
    listContainer from(stock, listContainer::counting::boxes);
    int bought = 0;
    if (item->spawnObject || item->cantBeStoredOnInventory) {
        const auto spawned = positionToSpawnObjects
                ? inventoryListManager::spawnInventoryObject(worldTemplateOf(*item), positionToSpawnObjects, wantedAmount * boxSize, item)
                : nullptr;
        infiniteContainer ground;
        if (spawned) bought = moveItems(from, ground, item, wantedAmount * boxSize) / boxSize;
    } else {
        if (showDebugPrint) logInformation("amount to take " + toText(wantedAmount * boxSize));
        const int taken = playerInventoryManager->takeFrom(from, item, wantedAmount * boxSize);
        if (showDebugPrint) logInformation("amount taken " + toText(taken));
        bought = taken / boxSize;
        if (bought < 1) return playerInventoryManager->showInventoryFullMessage();
    }
    if (bought < 1) return;
    mainCurrencySystem->useMoney(item->vendorPrice * static_cast<float>(bought));
    showAmountsLeft();
    eventOnPurchase();
    showMoney();
    resetNumberOfObjectsToUse();
}

/// The player's slot that is meant: of firearms this very one.
static int playerSlotIndexOf(const inventoryInfo& item, const std::vector<shared<inventoryInfo>>& playerItems) {
    const auto isSameWeapon = [&](const inventoryInfo& s) {
        return s.isEquiped ? item.isEquiped
                           : !item.isEquiped && s.projectilesInMagazine == item.projectilesInMagazine && s.attachments == item.attachments;
    };
    for (std::size_t i = 0; i < playerItems.size(); ++i)
        if (playerItems[i]->amount > 0 && playerItems[i]->Name == item.Name && (!item.isFireWeapon() || isSameWeapon(*playerItems[i])))
            return static_cast<int>(i);
    return -1;
}

void vendorUISystem::confirmSellObject() {
    const sharedItem item = currentInventoryObject;
    if (!item || !sellingObjects || !playerInventoryManager || !mainCurrencySystem) return;
    // whoever clicks on doesn't mean what comes next
    if (gameTime().realTime - sellPauseStart < 0.3) return void(sellPauseStart = gameTime().realTime);
    const int index = playerSlotIndexOf(*item, playerInventoryManager->inventoryList);
    if (index < 0) {
        if (showDebugPrint)
            logInformation("WARNING: Not inventory object found on player's inventory with name " + item->Name
                    + ", make sure that object exist and is configured properly");
        return;
    }
    const int boxSize = item->piecesPerBox();
    const int sold =
            playerInventoryManager->sellObjectOnVendorSystem(index, std::min(numberOfObjectsToUse, item->amount) * boxSize) / boxSize;
    if (sold < 1) return;
    item->amount -= sold;
    const float price = item->sellPrice;
    if (item->amount < 1) removeButton(), sellPauseStart = gameTime().realTime;
    else showAmountsLeft();
    mainCurrencySystem->increaseTotalMoneyAmount(price * static_cast<float>(sold));
    eventOnSale();
    showMoney();
    resetNumberOfObjectsToUse();
}
