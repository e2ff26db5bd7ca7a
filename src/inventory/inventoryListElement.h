#pragma once
#include "platform/scene/ref.h"
#include <string>
#include <vector>

struct persistanceWeaponAttachmentPlaceInfo;

/// So many of an entry of the catalogue: how scenes and saved games name the contents of inventories, shops and banks.
struct inventoryListElement {
    std::string Name;
    int amount = 0;
    bool infiniteAmount = false;  ///< A shop never runs out of it.
    std::string inventoryCategoryName, inventoryObjectName;
    int categoryIndex = 0, elementIndex = 0;
    float vendorPrice = 0, sellPrice = 0;  ///< In a shop; 0: as usual there.
    bool useMinLevelToBuy = false;
    float minLevelToBuy = 0;
    bool addObjectToList = true;
    bool spawnObject = false;
    bool infiniteVendorAmountAvailable = false;
    bool isEquipped = false;
    bool addInventoryObject = true;
    bool isWeapon = false, isMeleeWeapon = false;
    int projectilesInMagazine = -1;                                         ///< Of a firearm that somebody has had …
    std::vector<shared<persistanceWeaponAttachmentPlaceInfo>> attachments;  ///< … and what sits on it.
};

/// For tools: the names in one category.
struct inventoryManagerStringInfo {
    std::string Name;
    std::vector<std::string> inventoryManagerListString;
};
