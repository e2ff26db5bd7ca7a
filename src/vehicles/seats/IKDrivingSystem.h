#pragma once
#include "platform/scene/component.h"

/// Gets characters into a vehicle and out of it.
class IKDrivingSystem : public component {
public:
    void openOrCloseControlsMenu(bool state);
    void setCameraAndWeaponsPauseState(bool state);
    void setPlayerToStartGameOnThisVehicle(ref<sceneObject> player);
};
