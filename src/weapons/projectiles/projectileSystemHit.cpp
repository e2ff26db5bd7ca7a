// What a projectile does to whom it meets.
#include "abilities/powers/armorSurfaceSystem.h"
#include "blocks/forceModes.h"
#include "blocks/getFrom.h"
#include "core/behaviours/checkCollisionType.h"
#include "core/remoteEventSystem.h"
#include "damage/applyDamage.h"
#include "damage/externalDamageProperties.h"
#include "devices/world/doorSystem.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/trailDrawer.h"
#include "platform/physics/characterJoint.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/layers.h"
#include "weapons/firing/shot.h"
#include "weapons/projectiles/projectileSystem.h"

bool projectileSystem::canActivateEffect(ref<collider> col) {
    const projectileInfo& info = currentProjectileInfo;
    if (!col || isSpent() || isPaused()) return false;
    const sceneObject& hitObject = col->object();
    if (!info.targetToDamageLayer.has(hitObject.layer())) return false;
    if (info.useCustomIgnoreTags && contains(info.customTagsToIgnoreList, hitObject.tag())) return false;
    return stopsShots(col, ignoredOwner());
}

bool projectileSystem::tryBeginHit(ref<collider> col) {
    if (!canActivateEffect(col)) return false;
    const auto source = object().get<soundSource>();
    if (source && currentProjectileInfo.impactSoundEffect) source->playOnce(currentProjectileInfo.impactSoundEffect);
    objectToDamage = &col->object();
    return true;
}

bool projectileSystem::tryBeginHitAndSpend(ref<collider> col) {
    if (!tryBeginHit(col)) return false;
    markSpent();
    return true;
}

void projectileSystem::checkSurface(ref<collider> col) {
    projectileInfo& info = currentProjectileInfo;
    if (info.projectileWithAbility) {  // its kind decides everything
        if (!abilityFunctionName.empty()) object().send(abilityFunctionName, col);
        return;
    }
    if (!canActivateEffect(col)) return;
    objectToDamage = &col->object();
    const auto armor = objectToDamage->layer() == layerIndexNamed(armorSurfaceLayer) ? objectToDamage->get<armorSurfaceSystem>() : nullptr;
    if (armor && projectileCaptured) return;
    if (armor) {
        projectileCaptured = true;
        setFlightState(flightState::caught);
        if (mainTrailRenderer) mainTrailRenderer->setEnabled(false);
        object().transform.setParent(objectToDamage->transform.parent());
        return armor->addProjectile(this);
    }
    const unsigned flightNumber = flightCount;
    const bool hasEffect = registerImpact(col), isBlast = info.isExplosive || info.isImplosive;
    if (isSpent() && (info.useGravityOnLaunch || info.useGraivtyOnImpact || info.useExplosionDelay)) {
        if (secondaryBulletMesh) secondaryBulletMesh->setActive(true);
        enableOrDisableSecondaryMeshCollider(true);
    }
    if (const auto listener = objectToDamage->get<checkCollisionType>(); listener && col != reportedTrigger)
        listener->checkTriggerWithSceneObject(&object(), true);
    if (const auto door = objectToDamage ? objectToDamage->getAbove<doorSystem>() : nullptr; door && hasEffect)
        door->doorsShooted(&object());
    if (!isSameFlight(flightNumber)) return;
    // its body has bounced off by now
    if (!(velocityDirection == vector3())) object().transform.setRotation(rotation::looking(velocityDirection));
    if (hasEffect) applyHit();
    if (!isSameFlight(flightNumber)) return;
    if (isBlast) checkExplodeProjectile();
    if (!isSameFlight(flightNumber)) return;
    if (info.adhereToSurface && isSpent()) attachProjectileToSurface();
    else if (info.useGraivtyOnImpact && (isFlying() || shouldFall())) {
        setPhysicsActive(true);  // it may fly on
        setUsesWorldGravity(true);
    }
    if (hasEffect && !isBlast) {
        setProjectileScorch();
        disableBullet(info.impactDisableTimer);
        checkMapIcon();
    }
    if (++loop > 100) logWarning("WARNING: loop in projectile system, stopping" + std::to_string(loop), this);
    else projectimeImpactState(objectToDamage);
    if (isSameFlight(flightNumber) && isFlying() && info.useRayCastShoot) continueRay();
}

bool projectileSystem::isSameFlight(unsigned flightNumber) const { return flight != flightState::inactive && flightCount == flightNumber; }

/// Whether this contact does something: who goes through things does it once to each.
bool projectileSystem::registerImpact(const ref<collider>& col) {
    const projectileInfo& info = currentProjectileInfo;
    if (!info.breakThroughObjects) {
        markSpent();
        return true;
    }
    const auto target = applyDamage::ownerOrSelf(objectToDamage);
    const bool hasEffect = info.canDamageSameObjectMultipleTimes || !contains(listOfSceneObjectImpacts, target);
    if (hasEffect) {
        listOfSceneObjectImpacts.push_back(target);
        ++currentNumberOfImpacts;
    }
    if (!contains(listOfColliderImpacts, col)) listOfColliderImpacts.push_back(col);
    if (!info.infiniteNumberOfImpacts && currentNumberOfImpacts >= info.numberOfImpacts) markSpent();
    // back onto the line of the shot
    else if (hasEffect && currentNumberOfImpacts == 1 && !info.useRayCastShoot && !(info.forwardDirection == vector3())) {
        object().transform.setRotation(rotation::looking(info.forwardDirection));
        if (mainRigidbody) mainRigidbody->setVelocity(info.forwardDirection * info.projectileSpeed);
    }
    return hasEffect;
}

void projectileSystem::applyHit() {
    const shotSettings info = currentProjectileInfo;  // what it hits may send it off again, with other info
    const ref<sceneObject> owner = currentProjectileInfo.owner;
    const ref<sceneObject> target = objectToDamage;
    const vector3 here = object().transform.position(), forward = object().transform.forward();
    hitInfo hit = info.withHitSettings({.damageAmount = info.projectileDamage,
            .fromDirection = -forward,
            .damagePosition = here,
            .attacker = owner,
            .projectile = &object(),
            .searchClosestWeakSpot = true});
    if (info.killInOneShot) {
        if (info.launchProjectile) hit.fromDirection = normalized(here - target->transform.position());
        applyDamage::killCharacter(target, hit);
    } else {
        hit.damageConstant = info.breakThroughObjects && info.canDamageSameObjectMultipleTimes;
        if (info.projectileDamage > 0) applyDamage::checkHealth(target, hit);
        if (info.damageTargetOverTime)
            applyDamage::setDamageTargetOverTimeState(target, info.damageOverTimeDelay, info.damageOverTimeDuration,
                    info.damageOverTimeAmount, info.damageOverTimeRate, info.damageOverTimeToDeath, info.damageTypeID);
        if (info.removeDamageOverTimeState) applyDamage::removeDamagetTargetOverTimeState(target);
        if (info.sedateCharacters)
            applyDamage::sedateCharacter(target, here, info.sedateDelay, info.useWeakSpotToReduceDelay, info.sedateUntilReceiveDamage,
                    info.sedateDuration);
        if (info.pushCharacter) applyDamage::pushAnyCharacter(target, info.pushCharacterForce, info.pushCharacterRagdollForce, forward);
    }
    if (!target) return;
    if (currentProjectileInfo.useRemoteEventOnObjectsFound) checkRemoteEvents(target);
    if (target) pushTarget();
    if (const auto properties = target ? target->get<externalDamageProperties>() : nullptr) properties->setDamageOwner(owner);
}

void projectileSystem::pushTarget() {
    const projectileInfo& info = currentProjectileInfo;
    vector3 force = object().transform.forward() * info.impactForceApplied;
    ref<rigidBody> body;
    if (info.applyImpactForceToVehicles) {
        body = applyDamage::applyForce(objectToDamage);
        if (applyDamage::isVehicle(objectToDamage)) force = force * info.impactForceToVehiclesMultiplier;
    } else if (applyDamage::canApplyForce(objectToDamage)) body = objectToDamage->get<rigidBody>();
    if (body) body->addForceAt(force, object().transform.position(), ignoringMass(info.forceMode));
}

/// A ray that goes through things: what comes next on its way is hit at once, too.
void projectileSystem::continueRay() {
    const transform& ownTransform = object().transform;
    const vector3 from = ownTransform.position(), direction = ownTransform.forward();
    for (const rayHit& hit : castRayAll(from, direction, endless, currentProjectileInfo.targetToDamageLayer)) {
        if (contains(listOfColliderImpacts, hit.collider) || hit.object->get<characterJoint>()
                || !stopsShots(hit.collider, currentProjectileInfo.owner))
            continue;
        return rayCastShoot(hit.collider, hit.point, direction);
    }
}

void projectileSystem::checkRemoteEvents(ref<sceneObject> objectToCheck) {
    remoteEventSystem::callEvents(getFrom<remoteEventSystem>(objectToCheck ? objectToCheck : objectToDamage),
            currentProjectileInfo.remoteEventNameList);
}

void projectileSystem::projectimeImpactState(ref<sceneObject> objectFound) {
    if (useEventOnImpact && (!useLayerMaskImpact || (objectFound && layerMaskImpact.has(objectFound->layer())))) callEventOnImpact();
}

void projectileSystem::callEventOnImpact() {
    if (sendObjectDetectedOnImpactEvent && objectToDamage) objectDetectedOnImpactEvent(objectToDamage);
    eventOnImpact();
}

/// What has caught it throws it back at whoever fired it.
void projectileSystem::returnBullet(vector3 fallbackTarget, ref<sceneObject> owner) {
    projectileInfo& info = currentProjectileInfo;
    transform& ownTransform = object().transform;
    const auto aimPoint = info.owner ? applyDamage::getPlaceToShoot(info.owner) : nullptr;
    if (aimPoint) {
        info.target = info.owner;
        currentTargetTransform = aimPoint;
    }
    if (aimPoint || !info.owner) ownTransform.lookAt(aimPoint ? aimPoint->position() : fallbackTarget);
    info.owner = owner;
    info.projectileSpeed = 15;
    info.useRayCastShoot = false;
    if (mainTrailRenderer) mainTrailRenderer->setEnabled(true);
    if (bulletMesh) bulletMesh->setActive(true);  // caught before it was seen
    ownTransform.setParent({});
    listOfColliderImpacts.clear();
    setIgnoredCharacter({});
    resumeFlight(ownTransform.forward() * info.projectileSpeed);
}
