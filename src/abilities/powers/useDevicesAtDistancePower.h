#pragma once
#include "platform/scene/component.h"

class playerInputManager;
class usingDevicesSystem;

/// Uses the device in view as if the player stood before it.
class useDevicesAtDistancePower : public component {
public:
    bool powerEnabled = false;
    layerMask layer{1};
    ref<usingDevicesSystem> usingDevicesManager;
    ref<transform> mainCameraTransform;
    ref<playerInputManager> playerInput;
    ref<collider> playerCollider;
    std::vector<std::string> tagToCheck;
    ref<sceneObject> player;
    ref<sceneObject> currentDeviceToUse;

    void activatePower();

private:
    ref<sceneObject> findDevice() const;
};
