#include "weapons/projectiles/plasmaCutterProjectile.h"
#include "damage/applyDamage.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

void plasmaCutterProjectile::checkObjectDetected(ref<collider> col) {
    if (!meets(col)) return;
    processObject(objectToDamage, col, placeOf(cutPositionTransform).position());
    if (!cutMultipleTimesActive || currentNumberOfCuts >= cutLimit) destroyProjectile();
}
void plasmaCutterProjectile::processObject(ref<sceneObject> obj, ref<collider>, vector3 slicePosition) {
    if (!obj) return;
    if (activateDamageOnSlice) {
        hitInfo hit;
        hit.damageAmount = damageAmountToApplyOnSlice;
        hit.fromDirection = -placeOf(cutPositionTransform).forward();
        hit.damagePosition = applyDamage::checkIfDead(obj) ? obj->transform.position() : slicePosition;
        hit.attacker = currentProjectileInfo.owner;
        hit.projectile = &object();
        hit.damageConstant = hit.searchClosestWeakSpot = true;
        hit.ignoreShield = ignoreShieldOnDamage;
        hit.canActivateReactionSystemTemporally = canActivateReactionSystemTemporally;
        hit.damageReactionID = damageReactionID;
        hit.damageTypeID = damageTypeID;
        applyDamage::checkCanBeDamaged(obj, hit);
    }
    if (!obj || !applyForcesOnObjectsDetected) return;
    if (!checkObjectLayerAndTagToApplyForces || (targetToApplyForceLayer.has(obj->layer()) && contains(tagetToApplyForceTagList, obj->tag()))) checkForceToApplyOnObject(obj);
}
void plasmaCutterProjectile::checkForceToApplyOnObject(ref<sceneObject> obj) {
    vector3 force = placeOf(cutDirectionTransform).forward() * addForceMultiplier;
    ref<rigidBody> body;
    if (applyImpactForceToVehicles) {
        body = applyDamage::applyForce(obj);
        if (applyDamage::isVehicle(obj)) force = force * impactForceToVehiclesMultiplier;
    } else if (applyDamage::canApplyForce(obj)) body = obj->get<rigidBody>();
    if (body) body->addForce(force * body->mass, forceMode);
}
void plasmaCutterProjectile::resetProjectile() {
    projectileSystem::resetProjectile();
    currentNumberOfCuts = 0;
}
const transform& plasmaCutterProjectile::placeOf(const ref<transform>& place) const { return place ? *place : object().transform; }
