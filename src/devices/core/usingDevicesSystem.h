#pragma once
#include "platform/scene/component.h"

/// Finds and uses the devices around a character.
class usingDevicesSystem : public component {
public:
    void useDevice();
    bool existInDeviceList(ref<sceneObject> objecToCheck);
    bool isCurrentDeviceToUseFound(ref<sceneObject> objectToCheck);    ///< It is the one that the key would use.
    void removeDeviceFromList(ref<sceneObject> objectToRemove);
    void updateClosestDeviceList();
    bool hasDeviceToUse();
    void checkIfStopUseDevice();               ///< Leaves whatever is in use.
};
