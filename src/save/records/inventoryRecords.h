#pragma once
#include "platform/scene/ref.h"
#include <string>
#include <vector>

// Inventories, the bank and a shop's stock, as saved games hold them.

struct persistanceInventoryObjectInfo {
    std::string Name = "New Object";
    int amount = 0;
    bool infiniteAmount = false;              ///< In shops: they never run out of it.
    std::string inventoryObjectName;          ///< In the catalogue …
    int categoryIndex = 0, elementIndex = 0;  ///< … and where it stood there.
    bool isEquipped = false;
    float vendorPrice = 0, sellPrice = 0;
    bool useMinLevelToBuy = false;
    float minLevelToBuy = 0;
    bool spawnObject = false;
    bool isWeapon = false, isMeleeWeapon = false;
    int projectilesInMagazine = -1;  ///< Of a firearm; -1: as it comes.
};

struct persistanceInventoryListByPlayerInfo {
    int playerID = 0;
    int inventorySlotAmount = 0;
    bool infiniteSlots = false;
    std::vector<shared<persistanceInventoryObjectInfo>> inventoryObjectList;
};

struct persistanceInventoryListBySaveSlotInfo {
    int saveNumber = 0;
    std::vector<shared<persistanceInventoryListByPlayerInfo>> playerInventoryList;
};
