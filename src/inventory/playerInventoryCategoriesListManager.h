/*
 * Ties a panel of categories to the slots of mainInventoryManager. The three methods that open,
 * close or toggle the panel all go through setPanelOpen, which stores the state and then calls
 * updateInventoryListPanelPosition; that one reads categoryListPanelActive, so the flag must be
 * set before it is called directly.
 */
#pragma once
#include "platform/scene/component.h"

class inventoryManager;
class uiImage;
class uiRect;
class uiScrollBar;

/// Shows only the things of one category, or of several.
class playerInventoryCategoriesListManager : public component {
public:
    struct categoryInfo {
        std::string Name;  ///< As the catalogue calls it.
        ref<uiImage> categoryButtonIcon;
        ref<sceneObject> categoryLowerIcon;  ///< Marks it as chosen.
        bool categorySelected = false;
    };

    color categorySelectedIconColor, categorUnSelectedIconColor;
    std::vector<shared<categoryInfo>> categoryInfoList;
    // The second flag decides whether a press replaces the choice or toggles one part of it.
    bool categoryListPanelActive = false, selectingMultipleCategories = false;
    std::vector<std::string> categoriesStringList;  ///< The chosen ones while there may be several.
    event<> eventOnCategoriesPanelOpened, eventOnCategoriesPanelClosed;
    ref<sceneObject> categoryListPanel;
    // The last two are only measured, never moved: the first takes over their position and size.
    ref<uiRect> inventoryListPanel, inventoryListPanelScaleOnCategoryOpened, inventoryListPanelScaleOnCategoryClosed;
    ref<inventoryManager> mainInventoryManager;
    ref<uiScrollBar> inventorySlotsScrollbar;
    ref<uiImage> combineCategoriesIcon;

    void selectInventoryCategory(const std::string& categoryName);

    void enableOrDisableCategoryListPanel() { setPanelOpen(!categoryListPanelActive); }

    void enableCategoryListPanel() { setPanelOpen(true); }

    void disableCategoryListPanel() { setPanelOpen(false); }

    void updateInventoryListPanelPosition();
    void enableAllCategories();
    void enableOrDisableSelectingMultipleCategories();
    void disableAllCategoriesIcons();
    void resetScroll();
    void applyFilter();  ///< Again, after the slots have changed.

protected:
    void start() override;

private:
    void setPanelOpen(bool state);
    void setSelected(categoryInfo& category, bool state);
    void hideSlotOptions();
    void replaceHiddenSelection();
    // What the filter compares with: a single name, or in multiple mode a copy of
    // categoriesStringList.
    std::vector<std::string> shownCategories;
    // While false, applyFilter does nothing, whatever shownCategories still holds from an earlier
    // choice.
    bool isFiltered = false;
};
