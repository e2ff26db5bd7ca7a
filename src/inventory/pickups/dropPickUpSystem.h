#pragma once
#include "inventory/pickups/lootEntry.h"
#include "platform/physics/forceMode.h"

class pickUpManager;

/// Leaves pickups behind, when told so: somebody defeated, a crate that breaks. No rounds for a weapon that no player here can have.
class dropPickUpSystem : public component {
public:
    struct dropPickUpTypeElementInfo : lootEntry {};

    struct dropPickUpElementInfo {
        std::string pickUpType;
        int typeIndex = 0;
        std::vector<shared<dropPickUpTypeElementInfo>> dropPickUpTypeList;
    };

    bool dropPickupsEnabled = true;
    std::vector<shared<dropPickUpElementInfo>> dropPickUpList;
    std::vector<shared<pickUpElementInfo>> managerPickUpList;  ///< By default the manager's own.
    float dropDelay = 0;
    bool destroyAfterDropping = false;
    bool setPickupScale = false, randomContent = false;
    onlyWith(setPickupScale) float pickUpScale = 0;
    float maxRadiusToInstantiate = 1;
    vector3 pickUpOffset;
    float extraForceToPickup = 5, extraForceToPickupRadius = 5;
    ::forceMode forceMode = ::forceMode::impulse;
    std::string mainPickupManagerName = "Pickup Manager";
    ref<pickUpManager> mainPickupManager;

    void createDropPickUpObjects();
    vector3 getOffset() const;
    void getManagerPickUpList();

private:
    routine createDropPickUpObjectsRoutine();
    void drop(const ref<sceneObject>& pickupTemplate, int quantity);
};
