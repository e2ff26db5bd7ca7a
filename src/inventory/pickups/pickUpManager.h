#pragma once
#include "inventory/pickups/pickUpElementInfo.h"

class playerPickupIconManager;

/// Knows all pickups that the scene has, and all that it may have. Each player's screen shows the same icons.
class pickUpManager : public component {
public:
    bool showIconsActive = true;
    std::vector<shared<pickUpElementInfo>> mainPickUpList;
    std::vector<shared<pickUpIconInfo>> pickUpIconList;
    std::vector<ref<playerPickupIconManager>> playerPickupIconManagerList;
    int currentID = 0;

    void setPickUpIcon(ref<sceneObject> target, const std::string& pickupIconGeneralName, const std::string& pickupIconName);
    void removeTarget(ref<sceneObject> target);
    void removeAtTarget(int objectID, int objectIndex);
    void removeElementFromPickupListCalledByPlayer(int objectID);
    void setPauseState(bool state, ref<sceneObject> target);
    void addNewPlayer(ref<playerPickupIconManager> newPlayer);

    void removePlayer(ref<playerPickupIconManager> player) { std::erase(playerPickupIconManagerList, player); }

    void addNewPickup();
    void addNewPickupToList(int index);

    void udpateComponent() {}
};
