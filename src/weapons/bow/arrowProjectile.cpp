#include "weapons/bow/arrowProjectile.h"
#include "blocks/easedMove.h"
#include "character/locomotion/playerController.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "devices/core/spawnObject.h"
#include "melee/meleeAttackSurfaceInfo.h"
#include "platform/physics/rigidBody.h"
#include "weapons/firing/shot.h"
#include "weapons/projectiles/decalManager.h"
#include "weapons/projectiles/projectileSystem.h"
#include "weapons/projectiles/projectilesOnCharacterBodyManager.h"

void arrowProjectile::created() {
    if (!mainProjectileSystem) mainProjectileSystem = object().get<projectileSystem>();
    if (!mainRigidbody) mainRigidbody = object().get<rigidBody>();
    originalSettings = {gravityForceRotationSpeed, gravityForceDownAmount, checkSurfaceTypeDetected, arrowSurfaceTypeInfoList};
    if (!mainProjectileSystem) return;
    mainProjectileSystem->alwaysUsesPhysics = true;
    mainProjectileSystem->disableProjectileMeshOnImpact = false;
}

void arrowProjectile::switchedOn() { resetProjectile(); }

void arrowProjectile::resetProjectile() {
    applyArrowForces = true;
    adjustArrowRoutine.stop();
    gravityForceRotationSpeed = originalSettings.rotationSpeed;
    gravityForceDownAmount = originalSettings.downForce;
    checkSurfaceTypeDetected = originalSettings.checksSurfaces;
    arrowSurfaceTypeInfoList = originalSettings.surfaces;
}

void arrowProjectile::setNewArrowDownForce(float factor) {
    gravityForceRotationSpeed *= factor;
    gravityForceDownAmount *= factor;
}

void arrowProjectile::setArrowSurfaceTypeInfoList(const std::vector<arrowSurfaceTypeInfo>& list) {
    arrowSurfaceTypeInfoList = list;
    checkSurfaceTypeDetected = true;
}

void arrowProjectile::step() {
    if (!applyArrowForces || !mainProjectileSystem || !mainRigidbody || !mainProjectileSystem->isFlying()) return;
    const projectileInfo& info = mainProjectileSystem->currentProjectileInfo;
    if (info.isSeeker || info.isHommingProjectile) {
        applyArrowForces = false;
        return;
    }
    const auto shooter = applyDamage::getPlayerControllerComponent(info.owner);
    const vector3 up = arcUpAxis(info.owner, shooter ? shooter->getCurrentNormal() : vector3::up);
    if (!useGravityOnArrow && gravityForceDownAmount > 0) mainRigidbody->addForce(-up * gravityForceDownAmount, forceMode::acceleration);
    const vector3 heading = mainRigidbody->velocity() - up * extraRotationAmount;
    if (!rotateArrowWithGravity || gravityForceRotationSpeed <= 0 || heading == vector3()) return;
    targetRotation = rotation::looking(heading);
    transform& ownTransform = object().transform;
    ownTransform.setRotation(slerp(ownTransform.rotation(), targetRotation, std::min(1.f, frameTime() * gravityForceRotationSpeed)));
}

void arrowProjectile::checkObjectDetected(ref<sceneObject> objectToDamage) {
    if (!objectToDamage || !mainProjectileSystem) return;
    if (showDebugPrint) logInformation("detected " + objectToDamage->name, this);
    transform& ownTransform = object().transform;
    mainProjectileSystem->markSpent();
    if (mainRigidbody) {
        mainRigidbody->setUseGravity(false);
        mainRigidbody->setKinematic(true);
    }
    bool attached = false, dead = false;
    if (applyDamage::objectCanBeDamaged(objectToDamage)) {
        attached = applyDamage::attachObjectToSurfaceFound(&objectToDamage->transform, &ownTransform, ownTransform.position(), true);
        dead = applyDamage::checkIfDead(objectToDamage);
    }
    if (!attached && !dead && (objectToDamage->hasTag(movingObjectsTag) || objectToDamage->getAbove<rigidBody>()))
        applyDamage::checkParentToAssign(&ownTransform, &objectToDamage->transform);
    if (!ownTransform.parent()) decalManager::setScorchParent(&objectToDamage->transform, &object(), ownTransform.position());
    mainProjectileSystem->objectToDamage = objectToDamage;
    mainProjectileSystem->checkProjectilesParent();
    mainProjectileSystem->enableOrDisableSecondaryMeshCollider(false);  // it would push whom it sticks in
    if (attached) adjustArrowRoutine = adjustArrowToSurfaceDetectedRoutine();
    mainProjectileSystem->currentProjectileInfo.isSeeker = mainProjectileSystem->currentProjectileInfo.isHommingProjectile = false;
    const auto stuckProjectiles = stuckProjectilesOf(objectToDamage);
    if (useEventOnArrowImpact) eventOnArrowImpact();
    if (!tryBounce(objectToDamage) && stuckProjectiles && ownTransform.parent()) stuckProjectiles->addProjectileToCharacterBody(&object());
}

/// Who takes arrows out again: the thing itself, or the character that it belongs to.
ref<projectilesOnCharacterBodyManager> arrowProjectile::stuckProjectilesOf(const ref<sceneObject>& hitObject) {
    if (const auto stuckProjectiles = hitObject->get<projectilesOnCharacterBodyManager>()) return stuckProjectiles;
    const auto character = applyDamage::getCharacter(hitObject);
    const auto components = character ? character->get<playerComponentsManager>() : nullptr;
    return components ? components->getProjectilesOnCharacterBodyManager() : nullptr;
}

bool arrowProjectile::tryBounce(const ref<sceneObject>& hitObject) {
    const auto surface = checkSurfaceTypeDetected && hitObject ? hitObject->get<meleeAttackSurfaceInfo>() : nullptr;
    if (!surface) return false;
    const auto found = std::find_if(arrowSurfaceTypeInfoList.begin(), arrowSurfaceTypeInfoList.end(),
            [&](const auto& s) { return s.Name == surface->surfaceName; });
    if (found == arrowSurfaceTypeInfoList.end() || !found->isObstacle || !found->arrowBounceOnSurface) return false;
    if (found->dropArrowPickupOnBounce) {
        turnIntoPickup(arrowSurfaceTypeInfo(*found));
        return true;
    }
    adjustArrowRoutine.stop();
    object().transform.setParent({});
    mainProjectileSystem->projectileAttachedToSurface = false;
    mainProjectileSystem->enableOrDisableProjectileCollider(true);
    return true;
}

void arrowProjectile::turnIntoPickup(const arrowSurfaceTypeInfo& surface) {
    const vector3 right = object().transform.right(), up = object().transform.up();
    eventToDropArrowPickupOnBounce();  // first: where it is switched off, it goes back to its pool
    const auto pickup = surface.addExtraForceOnBounce && mainSpawnObject ? mainSpawnObject->getLastObjectSpawned() : nullptr;
    if (const auto body = pickup ? pickup->get<rigidBody>() : nullptr) {
        const float side = randomIntBelow(0, 2) == 0 ? -1.f : 1.f;
        body->addForce(-pickup->transform.forward() * surface.extraForceOnBounce, forceMode::impulse);
        body->addTorque(right * (side * 10), forceMode::impulse);
        body->addTorque(up * (side * -5), forceMode::impulse);
    }
    object().setActive(false);
}

/// Bodies are thicker than their limbs: it goes on along its way, until it stands in the bone, or is taken out.
routine arrowProjectile::adjustArrowToSurfaceDetectedRoutine() {
    transform& ownTransform = object().transform;
    const ref<transform> bone = ownTransform.parent();
    const vector3 goal = ownTransform.localRotation() * vector3::forward * -0.15f;
    easedMove easing(adjustToSurfaceSpeed);
    for (float elapsed = 0; bone && ownTransform.parent() == bone && elapsed < 3 && distance(ownTransform.localPosition(), goal) > 0.01f;
            elapsed += frameTime()) {
        ownTransform.setLocalPosition(lerp(ownTransform.localPosition(), goal, easing.nextLerpFactor()));
        co_await nextFrame();
    }
    if (showDebugPrint) logInformation("target reached", this);
}
