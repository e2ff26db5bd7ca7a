#pragma once
#include "inventory/inventoryListElement.h"
#include "save/records/inventoryRecords.h"

// Lists of things, as the pockets, the bank and shops save them: by their places in the catalogue, and by their names, if that has changed since.

/// What pockets, bank or shop begin with, as a record; with `asPockets` also what only pockets know.
inline shared<persistanceInventoryObjectInfo> recordOf(const inventoryListElement& its, bool asPockets = false) {
    const auto made = std::make_shared<persistanceInventoryObjectInfo>();
    made->Name = its.Name.empty() ? its.inventoryObjectName : its.Name;
    made->amount = its.amount;
    made->infiniteAmount = its.infiniteAmount;
    made->inventoryObjectName = its.inventoryObjectName;
    made->categoryIndex = its.categoryIndex;
    made->elementIndex = its.elementIndex;
    if (!asPockets) return made;
    made->isEquipped = its.isEquipped;
    made->isWeapon = its.isWeapon;
    made->isMeleeWeapon = its.isMeleeWeapon;
    made->projectilesInMagazine = its.projectilesInMagazine;
    return made;
}
/// And back. A price or a level that is no number is left out.
inline shared<inventoryListElement> referenceTo(const persistanceInventoryObjectInfo& its) {
    const auto made = std::make_shared<inventoryListElement>();
    made->Name = its.Name;
    made->amount = its.amount;
    made->infiniteAmount = its.infiniteAmount;
    made->inventoryObjectName = its.inventoryObjectName;
    made->categoryIndex = its.categoryIndex;
    made->elementIndex = its.elementIndex;
    made->isEquipped = its.isEquipped;
    made->isWeapon = its.isWeapon;
    made->isMeleeWeapon = its.isMeleeWeapon;
    made->projectilesInMagazine = std::max(its.projectilesInMagazine, -1);
    made->vendorPrice = numberOrZero(its.vendorPrice);
    made->sellPrice = numberOrZero(its.sellPrice);
    made->useMinLevelToBuy = its.useMinLevelToBuy;
    made->minLevelToBuy = numberOrZero(its.minLevelToBuy);
    made->spawnObject = its.spawnObject;
    return made;
}
