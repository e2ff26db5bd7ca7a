#include "npc/turrets/enemyLaser.h"
#include "damage/applyDamage.h"
#include "platform/graphics/lineDrawer.h"
#include "weapons/firing/shot.h"

void enemyLaser::start() { run(laserAnimation()); }

void enemyLaser::frame() {
    if (frameTime() == 0) return;  // a paused game hurts nobody
    const transform& ownTransform = object().transform;
    rayHit hit;
    const bool hasHit = castLineOfFire({ownTransform.position(), ownTransform.forward()}, owner, hit, endless, layer);
    laserDistance = hasHit ? hit.distance : 1000;
    updateHitEffects(hitSparks, hitParticles, hasHit ? &hit : nullptr, laserDistance * 0.02f);
    if (hasHit) burn(hit);
    if (lRenderer) lRenderer->setPoint(1, {0, 0, laserDistance});
    animateLaser();
}

void enemyLaser::burn(const rayHit& laserHit) {
    const transform& ownTransform = object().transform;
    hitInfo hit;
    hit.damageAmount = damageThisFrame(laserDamage);
    hit.fromDirection = -ownTransform.forward();
    hit.damagePosition = laserHit.point + laserHit.normal * 0.25f;
    hit.attacker = hit.projectile = owner;
    hit.damageConstant = hit.searchClosestWeakSpot = true;
    hit.ignoreShield = ignoreShield;
    hit.damageTypeID = damageTypeID;
    applyDamage::checkHealth(laserHit.object, hit);
}
