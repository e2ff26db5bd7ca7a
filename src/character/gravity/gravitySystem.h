#pragma once
#include "platform/scene/component.h"

/// Which way is down for a character.
class gravitySystem : public component {
public:
    bool isCurcumnavigating();                 ///< It walks around a curved body.
    ref<sceneObject> getCurrentSurfaceBelowPlayer();
    void stopGravityPower();
};
