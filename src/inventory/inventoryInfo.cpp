#include "inventory/inventoryInfo.h"
#include "inventory/inventoryMenuIconElement.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiText.h"

void inventoryInfo::resetInventoryInfo() {
    static_cast<itemDefinition&>(*this) = {};
    Name = "Empty Slot";
    objectInfo = "It is an empty slot";
    amount = amountPerUnit = 0;
    projectilesInMagazine = -1;
    attachments.clear();
    mainWeaponObjectInfo = nullptr;
    if (!menuIconElement) return;
    if (menuIconElement->icon) menuIconElement->icon->setTexture({});
    if (menuIconElement->iconName) menuIconElement->iconName->setText(Name);
    if (menuIconElement->amount) menuIconElement->amount->setText("0");
}

shared<inventoryInfo> inventoryInfo::copyInventoryObject(shared<inventoryInfo> objectToStore, shared<inventoryInfo> objectToCopy) {
    static_cast<itemDefinition&>(*objectToStore) = *objectToCopy;
    const auto& iconElement = objectToStore->menuIconElement;
    if (iconElement && iconElement->icon) iconElement->icon->setTexture(objectToStore->icon);
    return objectToStore;
}
