#pragma once
#include "platform/scene/component.h"

class health;

/// Heals whoever has run into it. Data calls `TryAddHealth`.
class healthPowerUp : public component {
public:
    ref<sceneObject> collidedPlayer;
    float healAmount = 0;
    ref<health> playerHealthScript;

    void TryAddHealth();
};
