#include "weapons/projectiles/removeGravityFromCharactersProjectile.h"
#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "damage/areas/applyEffectOnArea.h"

void removeGravityFromCharactersProjectile::checkObjectDetected(ref<collider> col) {
    if (!tryBeginHitAndSpend(col)) return;
    setAreaActive(true);
    creatImpactParticles();
    disableBullet(currentProjectileInfo.impactDisableTimer);
}

void removeGravityFromCharactersProjectile::setAreaActive(bool state) {
    if (!mainAreaEffectOnArea) return;
    if (state) mainAreaEffectOnArea->object().setActive(true);
    mainAreaEffectOnArea->setEffectActiveState(state);
    if (!state) mainAreaEffectOnArea->object().setActive(false);
}

void removeGravityFromCharactersProjectile::applyEffect(ref<sceneObject> objectToAffect) {
    remoteEventSystem::callEvents(partOf(objectToAffect, &playerComponentsManager::mainRemoteEventSystem), {remoteEventName});
}

void removeGravityFromCharactersProjectile::resetProjectile() {
    projectileSystem::resetProjectile();
    setAreaActive(false);
}
