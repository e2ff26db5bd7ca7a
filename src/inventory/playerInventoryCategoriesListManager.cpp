#include "inventory/playerInventoryCategoriesListManager.h"
#include "blocks/screenParts.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryMenuIconElement.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiRect.h"
#include "platform/ui/uiScrollBar.h"

void playerInventoryCategoriesListManager::start() { show(categoryListPanel, false); }

void playerInventoryCategoriesListManager::mark(categoryInfo& category, bool state) {
    category.categorySelected = state;
    show(category.categoryLowerIcon, state);
    if (category.categoryButtonIcon) category.categoryButtonIcon->setColor(state ? categorySelectedIconColor : categorUnSelectedIconColor);
}
void playerInventoryCategoriesListManager::selectInventoryCategory(const std::string& categoryName) {
    const std::string name = categoryName;
    for (const auto& category : categoryInfoList)
        if (!selectingMultipleCategories) mark(*category, category->Name == name);
        else if (category->Name == name) mark(*category, !category->categorySelected);
    categoriesStringList.clear();
    if (selectingMultipleCategories) for (const auto& category : categoryInfoList) if (category->categorySelected) categoriesStringList.push_back(category->Name);
    shown = selectingMultipleCategories ? categoriesStringList : std::vector<std::string>{name};
    isFiltering = true;
    applyFilter();
    chooseWhatIsSeen();
    resetScroll();
    hideOptions();
}
/// Nobody drops what he doesn't see. Who combines may look for the second thing elsewhere.
void playerInventoryCategoriesListManager::chooseWhatIsSeen() {
    const auto pockets = mainInventoryManager;
    if (!pockets || !pockets->inventoryOpened || pockets->combiningObjects) return;
    const auto isSeen = [](const auto& s) { return s && s->amount > 0 && s->menuIconElement && s->menuIconElement->object().isActive(); };
    if (isSeen(pockets->getCurrentInventoryObjectInfo())) return;
    const auto& all = pockets->inventoryList;
    const auto first = std::find_if(all.begin(), all.end(), isSeen);
    first != all.end() ? pockets->getPressedButton((*first)->button) : pockets->chooseNothing();
}
void playerInventoryCategoriesListManager::applyFilter() {
    if (!mainInventoryManager || !isFiltering) return;
    for (const auto& s : mainInventoryManager->inventoryList) if (s->menuIconElement) s->menuIconElement->object().setActive(contains(shown, s->categoryName));
}
void playerInventoryCategoriesListManager::enableAllCategories() {
    isFiltering = false;
    if (mainInventoryManager) for (const auto& s : mainInventoryManager->inventoryList) if (s->menuIconElement) s->menuIconElement->object().setActive(true);
    hideOptions();
}
void playerInventoryCategoriesListManager::hideOptions() { if (mainInventoryManager) mainInventoryManager->setInventoryOptionsOnSlotPanelActiveState(false); }

void playerInventoryCategoriesListManager::openOrClose(bool state) {
    categoryListPanelActive = state;
    updateInventoryListPanelPosition();
}
void playerInventoryCategoriesListManager::updateInventoryListPanelPosition() {
    (categoryListPanelActive ? eventOnCategoriesPanelOpened : eventOnCategoriesPanelClosed)();
    show(categoryListPanel, categoryListPanelActive);
    if (const auto& as = categoryListPanelActive ? inventoryListPanelScaleOnCategoryOpened : inventoryListPanelScaleOnCategoryClosed; as && inventoryListPanel) {
        inventoryListPanel->setAnchoredPosition(as->anchoredPosition());
        inventoryListPanel->setSize(as->size());
    }
    if (!categoryListPanelActive) {
        enableAllCategories();
        if (selectingMultipleCategories) enableOrDisableSelectingMultipleCategories();
        disableAllCategoriesIcons();
        categoriesStringList.clear();
    }
    resetScroll();
    hideOptions();
}
void playerInventoryCategoriesListManager::enableOrDisableSelectingMultipleCategories() {
    selectingMultipleCategories = !selectingMultipleCategories;
    if (combineCategoriesIcon) combineCategoriesIcon->setColor(selectingMultipleCategories ? categorySelectedIconColor : categorUnSelectedIconColor);
    if (selectingMultipleCategories) {
        for (const auto& category : categoryInfoList) if (category->categorySelected && !contains(categoriesStringList, category->Name)) categoriesStringList.push_back(category->Name);
    } else if (!categoryListPanelActive) {
        enableAllCategories();
        disableAllCategoriesIcons();
    }
    hideOptions();
}
void playerInventoryCategoriesListManager::disableAllCategoriesIcons() { for (const auto& category : categoryInfoList) mark(*category, false); }
void playerInventoryCategoriesListManager::resetScroll() { if (inventorySlotsScrollbar) inventorySlotsScrollbar->setValue(1); }
