#pragma once
#include "platform/physics/forceMode.h"
#include "platform/scene/component.h"

/// Gives things to a character without anybody picking them up: a chest's event, a reward.
class getInventoryObjectSystem : public component {
public:
    struct inventoryElementInfo {
        std::string Name;
        int inventoryObjectAmount = 0;
    };

    std::string inventoryObjectName;  ///< Required with a list, too, though not given then.
    int objectAmount = 0;
    bool giveInventoryObjectList = false;
    onlyWith(giveInventoryObjectList) std::vector<shared<inventoryElementInfo>> inventoryElementInfoList;
    bool useEventIfObjectStored = false;
    event<> eventIfObjectStored;
    ref<transform> positionToPlaceInventoryObject;  ///< Of what does not fit; by default its own.
    float maxRadiusToInstantiate = 0, forceAmount = 0, forceRadius = 0;
    forceMode inventoryObjectForceMode = forceMode::force;
    ref<sceneObject> currentPlayer;

    void getCurrentPlayer(ref<sceneObject> player) { currentPlayer = player; }

    void giveObjectToPlayer();
};
