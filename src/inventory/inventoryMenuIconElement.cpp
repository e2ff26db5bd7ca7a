/*
 * Draws one inventory slot from a record: show sets the name, picture, content and equipped mark,
 * and leaves the number to showAmount, which can also be called alone.
 */
#include "inventory/inventoryMenuIconElement.h"
#include "inventory/inventoryInfo.h"
#include "blocks/screenParts.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiText.h"

void inventoryMenuIconElement::show(const inventoryInfo& item, bool showsName, bool showsAmountOfOne) {
    writeText(iconName, showsName ? item.Name : "");
    if (icon) icon->setTexture(item.icon);
    ::setActiveIfPresent(activeSlotContent, item.amount >= 1);
    ::setActiveIfPresent(emptySlotContent, item.amount < 1);
    showAmount(item, item.amount, showsAmountOfOne);
    ::setActiveIfPresent(equipedIcon, item.isEquiped);
}

void inventoryMenuIconElement::showAmount(const inventoryInfo& item, int displayedAmount, bool showsAmountOfOne) {
    const bool isPackaged = item.amountPerUnit >= 1, showsTotal = isPackaged && item.showAmountPerUnitInAmountText;
    ::setActiveIfPresent(amountPerUnitPanel, isPackaged && !showsTotal);
    ::setActiveIfPresent(infiniteAmountIcon, item.infiniteAmount && !showsTotal);
    // Returns so that the plain count below can't overwrite the total: 3 units of 30 read as 90.
    if (showsTotal) return writeText(amount, toText(displayedAmount * item.amountPerUnit));
    if (isPackaged) writeText(amountPerUnitText, toText(item.amountPerUnit));
    // The item's real amount decides whether a number appears, but displayedAmount is what it
    // says.
    writeText(amount, !item.infiniteAmount && (item.amount > 1 || showsAmountOfOne) ? toText(displayedAmount) : "");
}
