#pragma once
#include "melee/damageHitReactionSystem.h"

/// Only for tests: remembers the blow that it should stagger under.
class staggering : public damageHitReactionSystem {
public:
    float blow = 0;
    vector3 from;
    ref<sceneObject> by;

    void checkReactionToTriggerExternally(float damageReceived, vector3 damagePosition, ref<sceneObject> objectBlocked) override {
        if (hitReactionActive) blow = damageReceived, from = damagePosition, by = objectBlocked;
    }
};
