#pragma once
#include "platform/scene/component.h"
#include "platform/scene/layers.h"

class gravitySystem;
class otherPowers;

/// Swaps the places of the player and the character, vehicle or thing in view.
class changeObjectsPositionPower : public component {
public:
    bool powerEnabled = true;
    ref<otherPowers> powersManager;
    ref<transform> mainCameraTransform;
    layerMask layer = layersCalled("Can Be Hit"), groundLayer{1};  ///< Of what one can aim at; of what one stands on.
    ref<transform> playerTransform, playerCameraTransform;
    ref<gravitySystem> gravityManager;

    void activatePower();
};
