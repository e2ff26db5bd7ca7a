#pragma once
#include "platform/scene/component.h"

struct inventoryInfo;

/// The catalogue of all that inventories know.
class inventoryListManager : public component {
public:
    std::shared_ptr<inventoryInfo> getInventoryInfoFromName(const std::string& objectName);
    ref<sceneObject> getInventoryTemplateByName(const std::string& objectName);
    static ref<sceneObject> spawnInventoryObject(ref<sceneObject> currentInventoryObjectTemplate, ref<transform> positionToInstantiate, int amount, std::shared_ptr<inventoryInfo> newInventoryInfo);
};
