#include "weapons/projectiles/laserMine.h"
#include "platform/physics/collider.h"

void laserMine::created() {
    projectileSystem::created();
    setBeamActive(false);
}

void laserMine::setBeamActive(bool state) {
    if (laserBeam) laserBeam->setActive(state);
}

bool laserMine::flyPastOrHit(ref<collider> col) {
    checkObjectDetected(col);
    return isFlying();
}

void laserMine::checkObjectDetected(ref<collider> col) {
    if (!tryBeginHit(col)) return;
    stopInPlace();
    if (currentProjectileInfo.adhereToSurface) attachProjectileToSurface();
    if (disableByTime) expireIn(timeToDisable);
    setBeamActive(true);
}

void laserMine::increaseNumberOfContacts() {
    if (infiniteEnergy || ++currentNumberOfContacts != numberOfContactsToDisable) return;
    setBeamActive(false);  // its sound may keep the mine for a while
    expireIn(0);
    disableBullet(currentProjectileInfo.noImpactDisableTimer);
}

/// Its time runs again, even if its info has no timer; 0 would never run out.
void laserMine::expireIn(float time) {
    markSpent();
    currentProjectileInfo.useDisableTimer = true;
    currentProjectileInfo.noImpactDisableTimer = std::max(time, 0.001f);
}

void laserMine::resetProjectile() {
    projectileSystem::resetProjectile();
    currentNumberOfContacts = 0;
    setBeamActive(false);
}
