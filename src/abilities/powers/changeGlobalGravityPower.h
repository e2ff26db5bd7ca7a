#pragma once
#include "platform/scene/component.h"

class gravitySystem;
class otherPowers;
class vehicleGravityControl;

/// Gravity points to the surface in view: for all loose things, optionally for characters and vehicles.
class changeGlobalGravityPower : public component {
public:
    bool powerEnabled = true;
    ref<otherPowers> powersManager;
    ref<transform> mainCameraTransform;
    layerMask layer{1};
    ref<gravitySystem> gravityManager;

    // The secondary power
    bool changeGlobalGravityOnSecondaryPowerActive = false, changeGravityOnVehicles = false, changeGravityOnCharacter = false;
    bool pushNPCS = false;
    std::string messageNameToSend = "pushCharacter";
    std::vector<std::string> ignoreTagList;
    std::vector<ref<vehicleGravityControl>> vehicleGravityControlList;  ///< Of the last use.

    void activatePower();
    void activateSecondaryPower();

private:
    bool tryShootAtSurface(vector3& normal);
};
