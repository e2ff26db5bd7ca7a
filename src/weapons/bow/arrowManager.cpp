#include "weapons/bow/arrowManager.h"
#include "inventory/inventoryManager.h"
#include "platform/graphics/texture.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiText.h"

void arrowManager::start() {
    if (useArrowsEnabled) updateArrowAmountText();
    else if (arrowInfoPanel) arrowInfoPanel->setActive(false);
}

void arrowManager::countArrows() {
    currentArrowAmount = mainInventoryManager ? mainInventoryManager->getInventoryObjectAmountByName(currentArrowInventoryObjectName) : -1;
}

void arrowManager::checkIfArrowsFoundOnInventory() {
    if (!useArrowsEnabled) return;
    countArrows();
    (currentArrowAmount < 1 ? eventOnArrowsNotFoundOnInventory : eventOnArrowsFoundOnInventory)();
}

void arrowManager::updateArrowAmountText() {
    if (!useArrowsEnabled) return;
    countArrows();
    if (!arrowAmountText) return;
    currentArrowAmount = std::max(currentArrowAmount, 0);
    arrowAmountText->setText(std::to_string(currentArrowAmount));
}

void arrowManager::useArrowFromInventory(int amountToUse) {
    if (!useArrowsEnabled) return;
    checkIfArrowsFoundOnInventory();
    if (currentArrowAmount > 0) mainInventoryManager->removeObjectAmountFromInventoryByName(currentArrowInventoryObjectName, amountToUse);
    updateArrowAmountText();
}

void arrowManager::enableOrDisableArrowInfoPanel(bool state) {
    if (useArrowsEnabled && arrowInfoPanel) arrowInfoPanel->setActive(state);
}

void arrowManager::setArrowTypeIcon(ref<texture> newIcon, bool useInfiniteArrows) {
    if (!useArrowsEnabled || !arrowTypeIcon) return;
    arrowTypeIcon->object().setActive(newIcon != nullptr);
    if (newIcon) arrowTypeIcon->setPicture(newIcon);
    if (infiniteArrowsIcon) infiniteArrowsIcon->setActive(useInfiniteArrows);
    if (arrowAmountText) arrowAmountText->object().setActive(!useInfiniteArrows);
}
