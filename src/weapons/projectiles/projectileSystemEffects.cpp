// Blasts, marks and sounds, and what is left of a projectile where it has hit.
#include "blocks/repeatedHits.h"
#include "core/MVX_PoolingSystem.h"
#include "core/behaviours/audioClipBip.h"
#include "damage/applyDamage.h"
#include "damage/healthManagement.h"
#include "platform/audio/soundClip.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "weapons/firing/effects.h"
#include "weapons/firing/shot.h"
#include "weapons/projectiles/decalManager.h"
#include "weapons/projectiles/projectileImpactSystem.h"
#include "weapons/projectiles/projectileSystem.h"
#include "world/map/mapObjectInformation.h"

void projectileSystem::checkExplodeProjectile() {
    if (currentProjectileInfo.useExplosionDelay) {
        if (!explosionRoutine.running()) explosionRoutine = explodeLater();
    } else explodeProjectileFunction();
}

routine projectileSystem::explodeLater() {
    const float delay = currentProjectileInfo.explosionDelay;
    currentProjectileInfo.noImpactDisableTimer = delay + 0.1f;
    if (audioClipBipManager) audioClipBipManager->increasePlayTime(delay);
    co_await seconds(delay);
    explodeProjectileFunction();
}

void projectileSystem::explodeProjectileFunction() {
    if (!currentProjectileInfo.isExplosive && !currentProjectileInfo.isImplosive) return;
    const unsigned flightNumber = flightCount;
    explodeProjectile();
    if (!isSameFlight(flightNumber)) return;
    setProjectileScorch();
    checkMapIcon();
    disableBullet(currentProjectileInfo.impactDisableTimer);
}

void projectileSystem::explodeProjectile() {
    if (std::exchange(explosionActivatedd, true)) return;
    creatImpactParticles();
    const projectileInfo& info = currentProjectileInfo;
    applyDamage::explosion blast;
    blast.explosionPosition = object().transform.position();
    blast.explosionRadius = info.explosionRadius;
    blast.userLayerMask = true;
    blast.layerToSearch = info.targetToDamageLayer;
    blast.explosionOwner = info.owner;
    blast.canDamageProjectileOwner = info.canDamageProjectileOwner;
    blast.projectileSceneObject = &object();
    blast.killObjectsInRadius = info.killInOneShot;
    blast.isExplosive = info.isExplosive;
    blast.isImplosive = info.isImplosive;
    blast.explosionDamage = info.explosionDamage;
    blast.pushCharacters = info.pushCharacters;
    blast.applyExplosionForceToVehicles = info.applyExplosionForceToVehicles;
    blast.explosionForceToVehiclesMultiplier = info.explosionForceToVehiclesMultiplier;
    blast.explosionForce = info.explosionForce;
    blast.forceMode = info.forceMode;
    blast.explosionOwnerTransform = info.owner ? &info.owner->transform : &object().transform;
    blast.ignoreShield = info.ignoreShield;
    blast.checkForRemoteEventsOnObject = info.useRemoteEventOnObjectsFoundOnExplosion;
    blast.remoteEventNameToActivate = info.remoteEventNameOnExplosion;
    blast.damageTypeID = info.damageTypeID;
    forgetPastHits(&object());  // whoever it has hit feels the blast, too
    applyDamage::setExplosion(blast);
    if (useEventOnExplosion) evenOnExplosion();
}

// Marks, sparks and sounds

/// The surface is looked for in the direction of flight. What sticks has been turned since.
void projectileSystem::setProjectileScorch() {
    transform& ownTransform = object().transform;
    const rotation attachedRotation = ownTransform.rotation();
    if (projectileAttachedToSurface) ownTransform.setRotation(attachedRotation * arrivalRotationOffset);
    spawnImpactEffects();
    if (projectileAttachedToSurface) ownTransform.setRotation(attachedRotation);
}

/// The surface's own, if it has any; otherwise the projectile's.
void projectileSystem::spawnImpactEffects() {
    const projectileInfo& info = currentProjectileInfo;
    const transform& ownTransform = object().transform;
    const bool hasSurfaceDecal = objectToDamage
            && decalManager::setImpactDecal(decalManager::checkIfHasDecalImpact(objectToDamage), &object().transform, objectToDamage,
                    info.scorchRayCastDistance, info.targetForScorchLayer, true, info.projectilesPoolEnabled);
    if (info.impactSoundEffect && (!hasSurfaceDecal || info.isExplosive || info.isImplosive)) createImpactSound(info.impactSoundEffect);
    if (hasSurfaceDecal) return;
    rayHit hit;
    if (objectToDamage && info.scorch
            && findImpactPoint(&object().transform, objectToDamage, 0.4f, hit, info.scorchRayCastDistance, info.targetForScorchLayer))
        decalManager::setScorch(ownTransform.rotation(), info.scorch, hit, objectToDamage, info.projectilesPoolEnabled);
    creatImpactParticles();
}

void projectileSystem::createImpactSound(ref<soundClip> impactSoundEffect) {
    if (!mainProjectileImpactSystem) return;
    auto impactSystem = mainProjectileImpactSystem;
    const transform& ownTransform = object().transform;
    if (currentProjectileInfo.projectilesPoolEnabled) {
        const auto copy = MVX_PoolingSystem::Spawn(&impactSystem->object(), ownTransform.position(), ownTransform.rotation(), 30);
        impactSystem = copy ? copy->get<projectileImpactSystem>() : nullptr;
        if (!impactSystem) return;
        impactSystem->setSendObjectToPoolSystemToDisableState(true);
    }
    impactSystem->activateImpactElements(ownTransform.position(), impactSoundEffect);
}

void projectileSystem::creatImpactParticles() {
    const projectileInfo& info = currentProjectileInfo;
    const transform& ownTransform = object().transform;
    if (info.impactParticles && !std::exchange(impactParticlesCreated, true))
        spawnEffect(info.impactParticles, ownTransform.position(), ownTransform.rotation(), info.projectilesPoolEnabled,
                info.maxAmountOfPoolElementsOnWeapon);
}

void projectileSystem::checkMapIcon() {
    if (mainMapObjectInformation) mainMapObjectInformation->removeMapObject();
}

// Afterwards

/// It stays for so long, at least until its sound is over. One that breaks through things flies on.
void projectileSystem::disableBullet(float time) {
    projectileInfo& info = currentProjectileInfo;
    info.noImpactDisableTimer = info.impactSoundEffect ? std::max(time, info.impactSoundEffect->length()) : time;
    if (isFlying()) {
        if (info.breakThroughObjects) return;
        markSpent();
    }
    if (!shouldFall()) setPhysicsActive(false);
    if (bulletMesh && disableProjectileMeshOnImpact) bulletMesh->setActive(false);
}

void projectileSystem::attachProjectileToSurface() {
    const transform& ownTransform = object().transform;
    rayHit hit;
    if (!findImpactPoint(&object().transform, objectToDamage, 0.7f, hit, currentProjectileInfo.scorchRayCastDistance,
                currentProjectileInfo.targetToDamageLayer))
        return;
    const rotation rotationBefore = ownTransform.rotation();
    if (secondaryBulletMesh) secondaryBulletMesh->setActive(true);
    const bool placed = decalManager::placeProjectileInSurface(ownTransform.rotation(), &object().transform, hit, objectToDamage,
            currentProjectileInfo.adhereToLimbs);
    arrivalRotationOffset = inverse(ownTransform.rotation()) * rotationBefore;
    if (placed) checkProjectilesParent();
    enableOrDisableProjectileCollider(!placed);
}

void projectileSystem::attachToTarget() {
    transform& ownTransform = object().transform;
    applyDamage::attachObjectToSurfaceFound(&objectToDamage->transform, &ownTransform, ownTransform.position(), true);
    if (!ownTransform.parent()) ownTransform.setParent(&objectToDamage->transform);
    checkProjectilesParent();
}

void projectileSystem::checkProjectilesParent() {
    transform& ownTransform = object().transform;
    ownTransform.setOutlivesParent(true);
    projectileAttachedToSurface = true;
    mainHealthManagement = ownTransform.parent() ? ownTransform.parent()->object().get<healthManagement>() : nullptr;
}

/// What it stuck in is gone or dead: it falls, or goes too, unless it is still to burst.
void projectileSystem::parentDestroyed() {
    projectileAttachedToSurface = false;
    if (!secondaryBulletMeshCollider && !explosionRoutine.running()) return destroyProjectile();
    object().transform.setParent({});
    enableOrDisableProjectileCollider(true);
}

void projectileSystem::enableOrDisableProjectileCollider(bool state) {
    setPhysicsActive(state);
    setUsesWorldGravity(state);
    enableOrDisableSecondaryMeshCollider(state);
}

void projectileSystem::enableOrDisableSecondaryMeshCollider(bool state) {
    if (secondaryBulletMeshCollider) secondaryBulletMeshCollider->setEnabled(state);
}
