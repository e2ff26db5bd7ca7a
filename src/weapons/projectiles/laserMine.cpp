#include "weapons/projectiles/laserMine.h"
#include "platform/physics/collider.h"

void laserMine::created() {
    projectileSystem::created();
    shine(false);
}
void laserMine::shine(bool state) { if (laserBeam) laserBeam->setActive(state); }
bool laserMine::contact(ref<collider> col) {
    checkObjectDetected(col);
    return isFlying();
}
void laserMine::checkObjectDetected(ref<collider> col) {
    if (!meets(col)) return;
    waitHere();
    if (currentProjectileInfo.adhereToSurface) attachProjectileToSurface();
    if (disableByTime) endIn(timeToDisable);
    shine(true);
}
void laserMine::increaseNumberOfContacts() {
    if (infiniteEnergy || ++currentNumberOfContacts != numberOfContactsToDisable) return;
    shine(false);                                       // its sound may keep the mine for a while
    endIn(0);
    disableBullet(currentProjectileInfo.noImpactDisableTimer);
}
/// Its time runs again, whatever its record says of others; none at all would never run out.
void laserMine::endIn(float time) {
    spend();
    currentProjectileInfo.useDisableTimer = true;
    currentProjectileInfo.noImpactDisableTimer = std::max(time, 0.001f);
}
void laserMine::resetProjectile() {
    projectileSystem::resetProjectile();
    currentNumberOfContacts = 0;
    shine(false);
}
