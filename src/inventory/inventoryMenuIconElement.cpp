#include "inventory/inventoryMenuIconElement.h"
#include "inventory/inventoryInfo.h"
#include "blocks/screenParts.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiText.h"

void inventoryMenuIconElement::show(const inventoryInfo& item, bool showsName, bool showsAmountOfOne) {
    writeText(iconName, showsName ? item.Name : "");
    if (icon) icon->setTexture(item.icon);
    ::setVisible(activeSlotContent, item.amount >= 1);
    ::setVisible(emptySlotContent, item.amount < 1);
    showAmount(item, item.amount, showsAmountOfOne);
    ::setVisible(equipedIcon, item.isEquiped);
}

void inventoryMenuIconElement::showAmount(const inventoryInfo& item, int displayedAmount, bool showsAmountOfOne) {
    const bool hasBoxes = item.amountPerUnit >= 1, countsContent = hasBoxes && item.showAmountPerUnitInAmountText;
    ::setVisible(amountPerUnitPanel, hasBoxes && !countsContent);
    ::setVisible(infiniteAmountIcon, item.infiniteAmount && !countsContent);
    if (countsContent) return writeText(amount, toText(displayedAmount * item.amountPerUnit));
    if (hasBoxes) writeText(amountPerUnitText, toText(item.amountPerUnit));
    writeText(amount, !item.infiniteAmount && (item.amount > 1 || showsAmountOfOne) ? toText(displayedAmount) : "");
}
