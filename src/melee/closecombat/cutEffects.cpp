#include "melee/closecombat/cutEffects.h"
#include "blocks/pushOnce.h"
#include "damage/applyDamage.h"
#include "melee/closecombat/surfaceToSlice.h"
#include "platform/physics/rigidBody.h"

void cutEffects::strike(const ref<sceneObject>& whole, const stroke& how) const {
    const auto surface = whole->get<surfaceToSlice>();
    const bool isMeant = !checkObjectLayerAndTagToApplyForces || (targetToApplyForceLayer.has(whole->layer()) && contains(tagetToApplyForceTagList, whole->tag()));
    const bool isPushed = applyForcesOnObjectsDetected && isMeant && (!surface || surface->cutSurfaceEnabled);
    if (activateDamageOnSlice) {
        hitInfo hit;
        hit.damageAmount = damageAmountToApplyOnSlice;
        hit.fromDirection = -how.forward;
        hit.damagePosition = applyDamage::checkIfDead(whole) ? whole->transform.position() : how.position;
        hit.attacker = how.attacker;
        hit.projectile = how.blade;
        hit.damageConstant = hit.searchClosestWeakSpot = true;
        hit.ignoreShield = ignoreShieldOnDamage;
        hit.canActivateReactionSystemTemporally = canActivateReactionSystemTemporally;
        hit.damageReactionID = damageReactionID;
        hit.damageTypeID = damageTypeID;
        applyDamage::checkCanBeDamaged(whole, hit);
    }
    if (isPushed && whole) push(whole, how.push);
}
void cutEffects::push(const ref<sceneObject>& whole, vector3 way) const {
    vector3 force = way * addForceMultiplier;
    ref<rigidBody> body;
    if (applyImpactForceToVehicles) {
        body = applyDamage::applyForce(whole);
        if (applyDamage::isVehicle(whole)) force = force * impactForceToVehiclesMultiplier;
    } else if (applyDamage::canApplyForce(whole)) body = whole->get<rigidBody>();
    if (body) body->addForce(force, forEveryMass(forceMode));
}
