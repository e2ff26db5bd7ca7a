#include "platform/scene/loading.h"

// What data calls by name: `--check-data` reports a thing that is in no catalogue, and a pickup that nobody has registered.

static const nameReferences items({"inventoryListManager.inventoryCategoryInfoList.inventoryList.Name"},
        {"inventoryObject.inventoryObjectInfo.Name", "inventoryManager.inventoryListManagerList.inventoryObjectName",
                "inventoryBankManager.inventoryListManagerList.inventoryObjectName",
                "inventoryBankSystem.inventoryListManagerList.inventoryObjectName",
                "vendorSystem.inventoryListManagerList.inventoryObjectName", "getInventoryObjectSystem.inventoryObjectName",
                "getInventoryObjectSystem.inventoryElementInfoList.Name", "getObjectFromInventorySystem.inventoryObjectName",
                "useInventoryObject.inventoryObjectNeededList.objectNeededName", "playerWeaponSystem.weaponSettings.ammoName",
                "objectExperienceSystem.inventoryObjectName", "objectExperienceSystem.inventoryElementInfoList.Name"});
static const nameReferences categories({"inventoryListManager.inventoryCategoryInfoList.Name"},
        {"playerInventoryCategoriesListManager.categoryInfoList.Name", "playerInventoryCategoriesListManager.selectInventoryCategory()"});
static const nameReferences pickupGroups({"pickUpManager.mainPickUpList.pickUpType"},
        {"chestSystem.chestPickUpList.pickUpType", "dropPickUpSystem.dropPickUpList.pickUpType"});
static const nameReferences pickups({"pickUpManager.mainPickUpList.pickUpTypeList.Name"},
        {"chestSystem.chestPickUpList.chestPickUpTypeList.name", "dropPickUpSystem.dropPickUpList.dropPickUpTypeList.name"});
