#pragma once
#include "inventory/inventoryListElement.h"
#include "save/records/inventoryRecords.h"

// Inventory elements, as characters, the bank and shops save them: by their
// places in the catalogue, and by their names in case that changes.

/// What an inventory, the bank or a shop begins with, as a record; `withEquipment`: also what only characters have.
inline shared<persistanceInventoryObjectInfo> recordOf(const inventoryListElement& element, bool withEquipment = false) {
    const auto record = std::make_shared<persistanceInventoryObjectInfo>();
    record->Name = element.Name.empty() ? element.inventoryObjectName : element.Name;
    record->amount = element.amount;
    record->infiniteAmount = element.infiniteAmount;
    record->inventoryObjectName = element.inventoryObjectName;
    record->categoryIndex = element.categoryIndex;
    record->elementIndex = element.elementIndex;
    if (!withEquipment) return record;
    record->isEquipped = element.isEquipped;
    record->isWeapon = element.isWeapon;
    record->isMeleeWeapon = element.isMeleeWeapon;
    record->projectilesInMagazine = element.projectilesInMagazine;
    return record;
}

/// And back. A price or a level that is no number is left out.
inline shared<inventoryListElement> inventoryElementOf(const persistanceInventoryObjectInfo& record) {
    const auto element = std::make_shared<inventoryListElement>();
    element->Name = record.Name;
    element->amount = record.amount;
    element->infiniteAmount = record.infiniteAmount;
    element->inventoryObjectName = record.inventoryObjectName;
    element->categoryIndex = record.categoryIndex;
    element->elementIndex = record.elementIndex;
    element->isEquipped = record.isEquipped;
    element->isWeapon = record.isWeapon;
    element->isMeleeWeapon = record.isMeleeWeapon;
    element->projectilesInMagazine = std::max(record.projectilesInMagazine, -1);
    element->vendorPrice = finiteOrZero(record.vendorPrice);
    element->sellPrice = finiteOrZero(record.sellPrice);
    element->useMinLevelToBuy = record.useMinLevelToBuy;
    element->minLevelToBuy = finiteOrZero(record.minLevelToBuy);
    element->spawnObject = record.spawnObject;
    return element;
}
