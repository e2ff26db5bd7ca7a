#pragma once
#include "platform/scene/component.h"

/// A kind of object that inventories know, and how many of it somebody holds.
struct inventoryInfo {
    std::string Name = "New Object";
    ref<sceneObject> inventorySceneObject;     ///< Its model; also says which kind it is.
    int amount = 0;
};
