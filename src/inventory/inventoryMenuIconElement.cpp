#include "inventory/inventoryMenuIconElement.h"
#include "inventory/inventoryInfo.h"
#include "blocks/screenParts.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiText.h"

void inventoryMenuIconElement::show(const inventoryInfo& what, bool showsName, bool showsOne) {
    writeText(iconName, showsName ? what.Name : "");
    if (icon) icon->setTexture(what.icon);
    ::setVisible(activeSlotContent, what.amount >= 1);
    ::setVisible(emptySlotContent, what.amount < 1);
    showAmount(what, what.amount, showsOne);
    ::setVisible(equipedIcon, what.isEquiped);
}
void inventoryMenuIconElement::showAmount(const inventoryInfo& what, int shown, bool showsOne) {
    const bool hasBoxes = what.amountPerUnit >= 1, countsContent = hasBoxes && what.showAmountPerUnitInAmountText;
    ::setVisible(amountPerUnitPanel, hasBoxes && !countsContent);
    ::setVisible(infiniteAmountIcon, what.infiniteAmount && !countsContent);
    if (countsContent) return writeText(amount, toText(shown * what.amountPerUnit));
    if (hasBoxes) writeText(amountPerUnitText, toText(what.amountPerUnit));
    writeText(amount, !what.infiniteAmount && (what.amount > 1 || showsOne) ? toText(shown) : "");
}
