#pragma once
#include "platform/scene/component.h"

class inventoryManager;
class texture;
class uiImage;
class uiText;

/// Counts a character's arrows in the inventory, and shows them.
class arrowManager : public component {
public:
    bool useArrowsEnabled = true;
    std::string currentArrowInventoryObjectName = "Regular Arrow";
    event<> eventOnArrowsFoundOnInventory, eventOnArrowsNotFoundOnInventory;
    ref<sceneObject> arrowInfoPanel;
    ref<uiText> arrowAmountText;
    ref<uiImage> arrowTypeIcon;
    ref<sceneObject> infiniteArrowsIcon;
    ref<inventoryManager> mainInventoryManager;
    int currentArrowAmount = 0;  ///< -1 when there is not even an empty place for them.

    void updateArrowAmountText();
    void enableOrDisableArrowInfoPanel(bool state);
    void checkIfArrowsFoundOnInventory();
    void useArrowFromInventory(int amountToUse);

    void setCurrentArrowInventoryObjectName(const std::string& newName) { currentArrowInventoryObjectName = newName; }

    void setArrowTypeIcon(ref<texture> newIcon, bool useInfiniteArrows);

protected:
    void start() override;

private:
    void countArrows();
};
