#pragma once
#include "weapons/projectiles/projectileSystem.h"

/// Whom it hits changes sides and follows the shooter, unless he is a player. Its `abilityFunctionName` is "checkObjectDetected".
class brainwashAIProjectile : public projectileSystem {
public:
    std::string factionToConfigure = "Friend Soldiers", newTag = "friend";
    bool useRemoteEvents = false;  ///< `remoteEventNameList`, on the convert.

    void checkObjectDetected(ref<collider> col);
};
