#pragma once
#include "weapons/projectiles/projectileSystem.h"

/// Slows down whom it hits, for a while.
class slowDownTarget : public projectileSystem {
public:
    std::string characterStateAffectedName = "Character Freeze Velocity";
    float slowDownDuration = 6, slowValue = 0.2f;
    bool useSlowObjectColor = true;
    color slowObjectsColor{0, 0, 1, 1};

protected:
    bool flyPastOrHit(ref<collider> col) override;
};
