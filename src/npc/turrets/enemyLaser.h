#pragma once
#include "devices/lasers/laser.h"
#include "platform/math/math.h"
#include "platform/scene/layers.h"

/// A turret's beam: burns whatever it touches, as long as it does.
class enemyLaser : public laser {
public:
    layerMask layer = layersCalled("Can Be Hit");
    ref<sceneObject> hitParticles, hitSparks;  ///< At the place that it burns; the sparks along its normal.
    float laserDamage = 0.2f;                  ///< In 0.02 seconds.
    bool ignoreShield = false;
    int damageTypeID = -1;

    void setOwner(ref<sceneObject> laserOwner) { owner = laserOwner; }

protected:
    void start() override;
    void frame() override;

    void switchedOff() override { updateHitEffects(hitSparks, hitParticles, nullptr); }

private:
    void burn(const rayHit&);
    ref<sceneObject> owner;
};
