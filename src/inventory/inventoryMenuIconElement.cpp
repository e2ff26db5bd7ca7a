#include "inventory/inventoryMenuIconElement.h"
#include "inventory/inventoryInfo.h"
#include "blocks/screenParts.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiText.h"

void inventoryMenuIconElement::show(const inventoryInfo& what, bool showsName, bool showsOne) {
    write(iconName, showsName ? what.Name : "");
    if (icon) icon->setTexture(what.icon);
    ::show(activeSlotContent, what.amount >= 1);
    ::show(emptySlotContent, what.amount < 1);
    showAmount(what, what.amount, showsOne);
    ::show(equipedIcon, what.isEquiped);
}
void inventoryMenuIconElement::showAmount(const inventoryInfo& what, int shown, bool showsOne) {
    const bool hasBoxes = what.amountPerUnit >= 1, countsContent = hasBoxes && what.showAmountPerUnitInAmountText;
    ::show(amountPerUnitPanel, hasBoxes && !countsContent);
    ::show(infiniteAmountIcon, what.infiniteAmount && !countsContent);
    if (countsContent) return write(amount, toText(shown * what.amountPerUnit));
    if (hasBoxes) write(amountPerUnitText, toText(what.amountPerUnit));
    write(amount, !what.infiniteAmount && (what.amount > 1 || showsOne) ? toText(shown) : "");
}
