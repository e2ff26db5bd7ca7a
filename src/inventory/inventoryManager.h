#pragma once
#include "platform/scene/component.h"

struct inventoryInfo;

/// What a character carries.
class inventoryManager : public component {
public:
    void addInventoryExtraSpace(int amount);
    bool existInventoryInfoFromName(const std::string& objectName);
    std::shared_ptr<inventoryInfo> getInventoryInfoByName(const std::string& objectName);   ///< The catalogue's own record.
    ref<sceneObject> getInventoryTemplate(ref<sceneObject> inventorySceneObject);
    bool checkIfObjectCanBeStored(ref<sceneObject> inventoryObjectMesh, int amountToStore);
    int getInventoryObjectAmountByName(const std::string& objectName);                       ///< Of all slots; -1 without any.
    void removeObjectAmountFromInventoryByName(const std::string& objectName, int amountToMove);
    int tryToPickUpObject(std::shared_ptr<inventoryInfo> inventoryObjectToPickup);           ///< Answers how many it took.
};
