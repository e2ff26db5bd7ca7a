/*
 * Narrows the inventory to chosen categories by switching the icons of its slots on and off. A
 * pressed category updates the selected flags, these become shownCategories, and applyFilter
 * compares the category of each slot with that list. isFiltered remembers that a filter is on, so
 * that it can be applied again later. Closing the panel undoes the filter, the multiple mode and
 * the marks.
 */
#include "inventory/playerInventoryCategoriesListManager.h"
#include "blocks/screenParts.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryMenuIconElement.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiRect.h"
#include "platform/ui/uiScrollBar.h"

void playerInventoryCategoriesListManager::start() { setActiveIfPresent(categoryListPanel, false); }

// Keeps the flag and both icons in step, so the flag should change only through here. Either icon
// may be missing.
void playerInventoryCategoriesListManager::setSelected(categoryInfo& category, bool state) {
    category.categorySelected = state;
    setActiveIfPresent(category.categoryLowerIcon, state);
    if (category.categoryButtonIcon) category.categoryButtonIcon->setColor(state ? categorySelectedIconColor : categorUnSelectedIconColor);
}

void playerInventoryCategoriesListManager::selectInventoryCategory(const std::string& categoryName) {
    // A copy, because the argument may refer to a string inside categoriesStringList, which is
    // cleared before the name is read for the last time.
    const std::string name = categoryName;
    // In single mode the pressed category becomes the only one. In multiple mode a press toggles
    // just that one: with A and B chosen, pressing B leaves A.
    for (const auto& category : categoryInfoList)
        if (!selectingMultipleCategories) setSelected(*category, category->Name == name);
        else if (category->Name == name) setSelected(*category, !category->categorySelected);
    // Rebuilt from the flags, so its order is that of categoryInfoList and not that of the
    // presses.
    categoriesStringList.clear();
    if (selectingMultipleCategories)
        for (const auto& category : categoryInfoList)
            if (category->categorySelected) categoriesStringList.push_back(category->Name);
    // In multiple mode this is empty once the last category is switched off, and the filter then
    // hides every slot icon.
    shownCategories = selectingMultipleCategories ? categoriesStringList : std::vector<std::string>{name};
    isFiltered = true;
    applyFilter();
    // Has to follow applyFilter, since it tells visible slots by their active icons.
    replaceHiddenSelection();
    resetScroll();
    hideSlotOptions();
}

/// Nobody drops what he doesn't see. Who combines may look for the second thing elsewhere.
void playerInventoryCategoriesListManager::replaceHiddenSelection() {
    const auto inventory = mainInventoryManager;
    if (!inventory || !inventory->inventoryOpened || inventory->combiningObjects) return;
    // A slot with nothing in it doesn't count, even if its icon is active.
    const auto isVisible = [](const auto& s) {
        return s && s->amount > 0 && s->menuIconElement && s->menuIconElement->object().isActive();
    };
    if (isVisible(inventory->getCurrentInventoryObjectInfo())) return;
    const auto& slots = inventory->inventoryList;
    const auto first = std::find_if(slots.begin(), slots.end(), isVisible);
    // Acts as if the first visible slot had been pressed, so the selection changes in the usual
    // way.
    first != slots.end() ? inventory->getPressedButton((*first)->button) : inventory->chooseNothing();
}

void playerInventoryCategoriesListManager::applyFilter() {
    if (!mainInventoryManager || !isFiltered) return;
    for (const auto& s : mainInventoryManager->inventoryList)
        if (s->menuIconElement) s->menuIconElement->object().setActive(contains(shownCategories, s->categoryName));
}

// Lifts the filter only; the categories keep their marks and flags until disableAllCategoriesIcons
// runs.
void playerInventoryCategoriesListManager::enableAllCategories() {
    isFiltered = false;
    if (mainInventoryManager)
        for (const auto& s : mainInventoryManager->inventoryList)
            if (s->menuIconElement) s->menuIconElement->object().setActive(true);
    hideSlotOptions();
}

void playerInventoryCategoriesListManager::hideSlotOptions() {
    if (mainInventoryManager) mainInventoryManager->setInventoryOptionsOnSlotPanelActiveState(false);
}

// Runs the whole update even if the panel was in that state already, so the event is raised again.
void playerInventoryCategoriesListManager::setPanelOpen(bool state) {
    categoryListPanelActive = state;
    updateInventoryListPanelPosition();
}

void playerInventoryCategoriesListManager::updateInventoryListPanelPosition() {
    (categoryListPanelActive ? eventOnCategoriesPanelOpened : eventOnCategoriesPanelClosed)();
    setActiveIfPresent(categoryListPanel, categoryListPanelActive);
    // The target rect only lends its position and size. If it or the list panel is missing,
    // nothing moves.
    if (const auto& targetRect =
                    categoryListPanelActive ? inventoryListPanelScaleOnCategoryOpened : inventoryListPanelScaleOnCategoryClosed;
            targetRect && inventoryListPanel) {
        inventoryListPanel->setAnchoredPosition(targetRect->anchoredPosition());
        inventoryListPanel->setSize(targetRect->size());
    }
    if (!categoryListPanelActive) {
        enableAllCategories();
        // The call toggles, so it is made only while the mode is on and can only switch it off.
        if (selectingMultipleCategories) enableOrDisableSelectingMultipleCategories();
        disableAllCategoriesIcons();
        categoriesStringList.clear();
    }
    resetScroll();
    hideSlotOptions();
}

void playerInventoryCategoriesListManager::enableOrDisableSelectingMultipleCategories() {
    selectingMultipleCategories = !selectingMultipleCategories;
    if (combineCategoriesIcon)
        combineCategoriesIcon->setColor(selectingMultipleCategories ? categorySelectedIconColor : categorUnSelectedIconColor);
    if (selectingMultipleCategories) {
        // What was chosen in single mode is carried over as the first of several. The slots shown
        // don't change until the next press.
        for (const auto& category : categoryInfoList)
            if (category->categorySelected && !contains(categoriesStringList, category->Name))
                categoriesStringList.push_back(category->Name);
    } else if (!categoryListPanelActive) {
        enableAllCategories();
        disableAllCategoriesIcons();
    }
    hideSlotOptions();
}

void playerInventoryCategoriesListManager::disableAllCategoriesIcons() {
    for (const auto& category : categoryInfoList) setSelected(*category, false);
}

void playerInventoryCategoriesListManager::resetScroll() {
    if (inventorySlotsScrollbar) inventorySlotsScrollbar->setValue(1);
}
