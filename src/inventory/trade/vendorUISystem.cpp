// A shop's screen: opening and closing, its two modes, its slots.
#include "inventory/trade/vendorUISystem.h"
#include "abilities/stats/playerExperienceSystem.h"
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
    prepareStage();
    show(vendorMenu, false);
    show(categorySlotTemplate, false);
    show(objectSlotTemplate, false);
}
void vendorUISystem::frame() {
    if (!menuOpened) return;
    serveStage();
    takeWhatIsLit();
}
/// By keys or a gamepad one goes to a thing, and from there to "Buy".
void vendorUISystem::takeWhatIsLit() {
    const auto lit = chosenElement(handsOn(object()));
    for (const auto& slot : vendorObjectSlotPanelInfoList)
        if (lit && slot != currentVendorObjectSlotPanelInfo && lit == &slot->button->object()) return getObjectPressedButton(slot->button);
}
float vendorUISystem::level() const { return mainPlayerExperienceSystem ? static_cast<float>(mainPlayerExperienceSystem->currentLevel) : 1; }

// Whose stock

void vendorUISystem::setCurrentInventoryBankSystem(ref<sceneObject> inventoryBankSceneObject) {
    currentInventoryBankSceneObject = inventoryBankSceneObject;
    currentInventoryBankSystem = inventoryBankSceneObject ? inventoryBankSceneObject->get<inventoryBankSystem>() : nullptr;
    if (!currentInventoryBankSystem) return;
    currentInventoryBankSystem->build();
    positionToSpawnObjects = currentInventoryBankSystem->positionToSpawnObjects;
    useInventoryBankAsVendorSystem = currentInventoryBankSystem->useAsVendorSystem && currentInventoryBankSystem->useInventoryFromThisBank;
    if (useInventoryBankAsVendorSystem) {
        vendorInventoryList = currentInventoryBankSystem->bankInventoryList;
        return;
    }
    if (!mainVendorSystem) mainVendorSystem = world().first<vendorSystem>();
    if (!mainVendorSystem) return logWarning("WARNING: No Vendor System found in the scene, make sure to add the main inventory manager template to it", this);
    mainVendorSystem->build();
    vendorInventoryList = mainVendorSystem->vendorInventoryList;
}
std::unique_ptr<thingHolder> vendorUISystem::counter() {
    if (!addSoldObjectsToShop) return std::make_unique<elsewhere>();
    return std::make_unique<shelf>(soldObjectList, shelf::counting::boxes);
}
/// They join what it has by now: others may have bought and sold meanwhile. A shop with its own list shows them for this visit only.
void vendorUISystem::updateInventoryListOnVendorSystem() {
    const bool isShared = currentInventoryBankSystem && !useInventoryBankAsVendorSystem && mainVendorSystem;
    auto& stock = isShared ? mainVendorSystem->vendorInventoryList : vendorInventoryList;
    stock.insert(stock.end(), soldObjectList.begin(), soldObjectList.end());
    soldObjectList.clear();
    std::erase_if(stock, [](const goods& what) { return what->isUsed() && what->amount < 1; });  // there was one of it
    joinSameNames(stock, showDebugPrint);
    if (isShared) vendorInventoryList = stock;
}

// Open and closed

void vendorUISystem::openOrCloseVendorMenu(bool state) {
    if (state == menuOpened) return;
    menuOpened = state;
    openMenu("Vendor System", vendorMenu, state, useBlurUIPanel);
    buyingObjects = true;
    sellingObjects = false;
    resetVendorUIState();
    if (state && pauseManager && currentVendorObjectSlotPanelInfo) pauseManager->setSelectedUIElement(&currentVendorObjectSlotPanelInfo->button->object());     // there a gamepad's pointer begins
    eventOnSetBuyMode();
    if (!state && playerInventoryManager) playerInventoryManager->updateAllWeaponSlotAmmo();
}
void vendorUISystem::openOrCloseVendorMenuByButton() {
    if (usingDevicesManager && currentInventoryBankSceneObject && usingDevicesManager->isUsing(currentInventoryBankSceneObject)) usingDevicesManager->letGo();
    if (menuOpened && currentInventoryBankSystem) currentInventoryBankSystem->setUsingInventoryBankState(false);
    openOrCloseVendorMenu(false);
}
void vendorUISystem::resetVendorUIState() {
    if (currentVendorObjectSlotPanelInfo) show(currentVendorObjectSlotPanelInfo->pressedIcon, false);
    if (currentVendorCategorySlotPanelInfo) show(currentVendorCategorySlotPanelInfo->pressedIcon, false);
    currentVendorObjectSlotPanelInfo = nullptr;
    currentVendorCategorySlotPanelInfo = nullptr;
    currentInventoryObject = nullptr;
    clearStage();
    if (buyingObjects) updateInventoryListOnVendorSystem();
    if (!menuOpened) {
        clearSlots();
        return;
    }
    if (vendorCategorySlotPanelInfoList.empty()) createCategorySlots();
    if (vendorObjectSlotPanelInfoList.empty()) createInventoryIcons();
    resetObjectScrollRectAndScrollBarPositions();
    write(currentCategoryNameText, "");
    if (vendorCategorySlotPanelInfoList.empty()) setObjectInfo(-1);
    else getCategoryPressedButton(vendorCategorySlotPanelInfoList.front()->button);
    showMoney();
}
void vendorUISystem::showMoney() { if (mainCurrencySystem) write(totalMoneyAmountAvailable, toText(mainCurrencySystem->getCurrentMoneyAmount()) + currentObjectSelectedPriceExtraText); }

void vendorUISystem::setBuyMode() {
    buyingObjects = true;
    sellingObjects = false;
    clearSlots();
    setCurrentInventoryBankSystem(currentInventoryBankSceneObject);
    resetVendorUIState();
    eventOnSetBuyMode();
}
/// The shop's own prices, or those of the stock that all share.
void vendorUISystem::setSellPrices() {
    const bool isOwn = useInventoryBankAsVendorSystem && currentInventoryBankSystem;
    if (!isOwn && !mainVendorSystem) return;
    const shopPrices& prices = isOwn ? static_cast<const shopPrices&>(*currentInventoryBankSystem) : *mainVendorSystem;
    const auto& entries = isOwn ? currentInventoryBankSystem->inventoryListManagerList : mainVendorSystem->inventoryListManagerList;
    for (const auto& what : vendorInventoryList) {
        const auto its = std::find_if(entries.begin(), entries.end(), [&](const auto& entry) { return entry->inventoryObjectName == what->Name; });
        what->sellPrice = prices.paidFor(*what, its == entries.end() ? 0 : (*its)->sellPrice);
    }
}
/// In whole boxes: a begun one is not for sale. Nor is what never runs out.
void vendorUISystem::setSellMode() {
    if (!playerInventoryManager || playerInventoryManager->isInventoryEmpty()) return;
    buyingObjects = false;
    sellingObjects = true;
    clearSlots();
    for (const auto& s : playerInventoryManager->inventoryList)
        if (s->amount > 0 && s->canBeSold && !s->infiniteAmount) vendorInventoryList.push_back(std::make_shared<inventoryInfo>(playerInventoryManager->asItLeaves(*s)));
    joinSameNames(vendorInventoryList, showDebugPrint);
    const auto all = catalogue();
    for (const auto& what : vendorInventoryList) {
        const auto entry = what->storeTotalAmountPerUnit && all ? all->entryOf(*what) : nullptr;
        if (!entry) continue;
        what->amountPerUnit = entry->amountPerUnit;
        what->amount /= entry->content();
    }
    setSellPrices();
    std::erase_if(vendorInventoryList, [](const auto& what) { return what->amount < 1; });
    resetVendorUIState();
    eventOnSetSellMode();
}

// Slots

void vendorUISystem::clearSlots() {
    for (const auto& slot : vendorObjectSlotPanelInfoList) if (slot->button) world().destroy(&slot->button->object());
    for (const auto& slot : vendorCategorySlotPanelInfoList) if (slot->button) world().destroy(&slot->button->object());
    for (const auto& what : vendorInventoryList) what->currentVendorObjectSlotPanelInfo = nullptr;
    vendorObjectSlotPanelInfoList.clear();
    vendorCategorySlotPanelInfoList.clear();
    vendorInventoryList.clear();
}
void vendorUISystem::createCategorySlots() {
    const auto all = catalogue();
    if (!all) return;
    for (std::size_t i = 0; i < all->inventoryCategoryInfoList.size(); ++i) {
        const inventoryCategoryInfo& category = *all->inventoryCategoryInfoList[i];
        if (std::none_of(vendorInventoryList.begin(), vendorInventoryList.end(), [&](const auto& what) { return what->categoryName == category.Name; })) continue;
        const auto made = oneMore(categorySlotTemplate, categorySlotsParent);
        const auto panel = made ? made->get<vendorCategorySlotPanel>() : nullptr;
        if (!panel || !panel->mainVendorCategorySlotPanelInfo) return;
        made->name = "Vendor Category-" + toText(static_cast<int>(i) + 1);
        const auto slot = panel->mainVendorCategorySlotPanelInfo;
        slot->Name = category.Name;
        if (!slot->button) slot->button = made->get<uiButton>();
        write(slot->categoryNameText, category.Name);
        if (slot->categoryIcon) slot->categoryIcon->setTexture(category.cateogryTexture);
        show(slot->pressedIcon, false);
        vendorCategorySlotPanelInfoList.push_back(slot);
    }
}
void vendorUISystem::createInventoryIcons() {
    for (std::size_t i = 0; i < vendorInventoryList.size(); ++i) {
        const goods what = vendorInventoryList[i];
        const auto made = oneMore(objectSlotTemplate, objectSlotsParent);
        const auto panel = made ? made->get<vendorObjectSlotPanel>() : nullptr;
        if (!panel || !panel->mainVendorObjectSlotPanelInfo) return;
        made->name = "Vendor Object-" + toText(static_cast<int>(i) + 1);
        const auto slot = panel->mainVendorObjectSlotPanelInfo;
        slot->Name = what->Name;
        slot->categoryName = what->categoryName;
        if (!slot->button) slot->button = made->get<uiButton>();
        write(slot->objectNameText, what->Name);
        if (slot->objectLevelText) slot->objectLevelText->object().setActive(what->useMinLevelToBuy);
        write(slot->objectLevelText, "Level: " + toText(what->minLevelToBuy));
        write(slot->objectPriceText, toText(priceOf(*what)) + currentObjectSelectedPriceExtraText);
        show(slot->pressedIcon, false);
        what->currentVendorObjectSlotPanelInfo = slot;
        vendorObjectSlotPanelInfoList.push_back(slot);
    }
    showStock();
}
/// Of all: others buy from the same shelves.
void vendorUISystem::showStock() {
    for (std::size_t i = 0; i < vendorObjectSlotPanelInfoList.size(); ++i) {
        const inventoryInfo& what = *vendorInventoryList[i];
        write(vendorObjectSlotPanelInfoList[i]->objectAmountAvailableText, isEndless(what) ? priceExtraText + "Inf" : what.amount < 1 ? outOfStockText : priceExtraText + toText(what.amount));
    }
}
void vendorUISystem::getCategoryPressedButton(ref<uiButton> buttonObj) {
    const auto its = std::find_if(vendorCategorySlotPanelInfoList.begin(), vendorCategorySlotPanelInfoList.end(), [&](const auto& slot) { return slot->button == buttonObj; });
    if (its == vendorCategorySlotPanelInfoList.end()) return;
    if (currentVendorCategorySlotPanelInfo) show(currentVendorCategorySlotPanelInfo->pressedIcon, false);
    currentVendorCategorySlotPanelInfo = *its;
    ref<uiButton> first;
    for (std::size_t i = 0; i < vendorObjectSlotPanelInfoList.size(); ++i) {
        const inventoryInfo& what = *vendorInventoryList[i];
        const auto& slot = vendorObjectSlotPanelInfoList[i];
        const bool isTooHigh = buyingObjects && what.useMinLevelToBuy && !showObjectsWithHigherLevelThanPlayer && what.minLevelToBuy > level();
        const bool isShown = slot->categoryName == (*its)->Name && !isTooHigh && !(sellingObjects && what.amount < 1);
        slot->button->object().setActive(isShown);
        if (isShown && !first) first = slot->button;
    }
    getObjectPressedButton(first);
    show((*its)->pressedIcon, true);
    write(currentCategoryNameText, (*its)->Name);
    AutoScroll();
}
void vendorUISystem::getObjectPressedButton(ref<uiButton> buttonObj) {
    int index = -1;
    for (std::size_t i = 0; i < vendorObjectSlotPanelInfoList.size(); ++i) if (buttonObj && vendorObjectSlotPanelInfoList[i]->button == buttonObj) index = static_cast<int>(i);
    setObjectInfo(index);
    soldOutAt = -1;
}
void vendorUISystem::setObjectInfo(int index) {
    if (currentVendorObjectSlotPanelInfo) show(currentVendorObjectSlotPanelInfo->pressedIcon, false);
    const bool has = index >= 0 && index < static_cast<int>(vendorInventoryList.size());
    if (!has && showDebugPrint) logInformation("no object selected");
    currentInventoryObject = has ? vendorInventoryList[index] : nullptr;
    currentVendorObjectSlotPanelInfo = has ? vendorObjectSlotPanelInfoList[index] : nullptr;
    if (has) {
        show(currentVendorObjectSlotPanelInfo->pressedIcon, true);
        showOnStage(*currentInventoryObject);
        checkResetCameraFov(restingFov());
    } else {
        clearStage();
        write(currentObjectSelectedPriceText, "0");
        write(totalPriceText, "0");
    }
    write(currentObjectNameText, has ? currentInventoryObject->Name : "");
    write(currentObjectInformationText, has ? currentInventoryObject->objectInfo : "");
    resetNumberOfObjectsToUse();
}
void vendorUISystem::checkResetCameraFov(float targetValue) { if (inventoryCamera) inventoryCamera->fieldOfView = targetValue; }
void vendorUISystem::removeButton() {
    const auto slot = currentVendorObjectSlotPanelInfo;
    const std::string category = slot->categoryName;
    if (slot->button) world().destroy(&slot->button->object());
    std::erase(vendorObjectSlotPanelInfoList, slot);
    std::erase(vendorInventoryList, currentInventoryObject);
    currentVendorObjectSlotPanelInfo = nullptr;
    const auto rest = std::find_if(vendorObjectSlotPanelInfoList.begin(), vendorObjectSlotPanelInfoList.end(), [&](const auto& other) { return other->categoryName == category; });
    if (rest != vendorObjectSlotPanelInfoList.end()) {
        if (showDebugPrint) logInformation("more objects on this category, moving to " + (*rest)->Name);
        return getObjectPressedButton((*rest)->button);
    }
    if (const auto empty = std::exchange(currentVendorCategorySlotPanelInfo, nullptr)) {
        if (empty->button) world().destroy(&empty->button->object());
        std::erase(vendorCategorySlotPanelInfoList, empty);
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
void vendorUISystem::AutoScroll() { if (vendorObjectListScrollbar) vendorObjectListScrollbar->setValue(1); }

// How many, and what that makes

int vendorUISystem::most() const { return !currentInventoryObject ? 1 : isEndless(*currentInventoryObject) ? 99 : currentInventoryObject->amount; }
void vendorUISystem::resetNumberOfObjectsToUse() {
    numberOfObjectsToUse = least();
    setNumberOfObjectsToUseText(numberOfObjectsToUse);
}
void vendorUISystem::setNumberOfObjectsToUseText(int amount) {
    thingScreen::setNumberOfObjectsToUseText(amount);
    if (!currentInventoryObject) return;
    const float price = priceOf(*currentInventoryObject);
    write(currentObjectSelectedPriceText, toText(price) + currentObjectSelectedPriceExtraText);
    write(totalPriceText, (buyingObjects ? "-" : "+") + toText(price * static_cast<float>(amount)) + currentObjectSelectedPriceExtraText);
}

// Buying and selling: only what really changes hands is paid

void vendorUISystem::confirmBuyObject() {
    const goods what = currentInventoryObject;
    if (!what || !buyingObjects || !playerInventoryManager || !mainCurrencySystem) return;
    showStock();
    if (what->amount <= 0 && !isEndless(*what)) return eventOnObjectOutOfStock();
    if (what->useMinLevelToBuy && what->minLevelToBuy > level()) return eventOnNotEnoughLevel();
    const int wanted = clamp(numberOfObjectsToUse, 1, most());     // others buy and sell here, too
    if (!mainCurrencySystem->canSpendMoneyAmount(what->vendorPrice * static_cast<float>(wanted))) return eventOnNotEnoughMoney();
    const int content = what->content();
    std::vector<goods> stock{what};
    shelf from(stock, shelf::counting::boxes);
    int bought = 0;
    if (what->spawnObject || what->cantBeStoredOnInventory) {
        const auto lying = positionToSpawnObjects ? inventoryListManager::spawnInventoryObject(templateOf(*what), positionToSpawnObjects, wanted * content, what) : nullptr;
        elsewhere ground;
        if (lying) bought = moveThings(from, ground, what, wanted * content) / content;
    } else {
        if (showDebugPrint) logInformation("amount to take " + toText(wanted * content));
        const int taken = playerInventoryManager->takeFrom(from, what, wanted * content);
        if (showDebugPrint) logInformation("amount taken " + toText(taken));
        bought = taken / content;
        if (bought < 1) return playerInventoryManager->showInventoryFullMessage();
    }
    if (bought < 1) return;
    mainCurrencySystem->useMoney(what->vendorPrice * static_cast<float>(bought));
    showStock();
    eventOnPurchase();
    showMoney();
    resetNumberOfObjectsToUse();
}
/// The player's slot that is meant: of firearms this very one.
static int slotOf(const inventoryInfo& what, const std::vector<shared<inventoryInfo>>& mine) {
    const auto isIt = [&](const inventoryInfo& s) {
        return s.isEquiped ? what.isEquiped : !what.isEquiped && s.projectilesInMagazine == what.projectilesInMagazine && s.attachments == what.attachments;
    };
    for (std::size_t i = 0; i < mine.size(); ++i) if (mine[i]->amount > 0 && mine[i]->Name == what.Name && (!what.isFireWeapon() || isIt(*mine[i]))) return static_cast<int>(i);
    return -1;
}
void vendorUISystem::confirmSellObject() {
    const goods what = currentInventoryObject;
    if (!what || !sellingObjects || !playerInventoryManager || !mainCurrencySystem) return;
    if (gameTime().realTime - soldOutAt < 0.3) return void(soldOutAt = gameTime().realTime);      // whoever clicks on doesn't mean what comes next
    const int index = slotOf(*what, playerInventoryManager->inventoryList);
    if (index < 0) {
        if (showDebugPrint) logInformation("WARNING: Not inventory object found on player's inventory with name " + what->Name + ", make sure that object exist and is configured properly");
        return;
    }
    const int content = what->content();
    const int sold = playerInventoryManager->sellObjectOnVendorSystem(index, std::min(numberOfObjectsToUse, what->amount) * content) / content;
    if (sold < 1) return;
    what->amount -= sold;
    const float price = what->sellPrice;
    if (what->amount < 1) removeButton(), soldOutAt = gameTime().realTime;
    else showStock();
    mainCurrencySystem->increaseTotalMoneyAmount(price * static_cast<float>(sold));
    eventOnSale();
    showMoney();
    resetNumberOfObjectsToUse();
}
