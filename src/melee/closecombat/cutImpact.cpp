/*
 * Works out what a blade does to something it has met: damage if that is switched on, then a push
 * if one is due. damageAndPush fills a hitInfo from the settings and the cut and hands it to
 * applyDamage, while push looks for a body to carry the force.
 */
#include "melee/closecombat/cutImpact.h"
#include "blocks/forceModes.h"
#include "damage/applyDamage.h"
#include "melee/closecombat/surfaceToSlice.h"
#include "platform/physics/rigidBody.h"

void cutImpact::damageAndPush(const ref<sceneObject>& target, const cutInfo& cut) const {
    const auto surface = target->get<surfaceToSlice>();
    const bool isPushable = !checkObjectLayerAndTagToApplyForces
            || (targetToApplyForceLayer.has(target->layer()) && contains(tagetToApplyForceTagList, target->tag()));
    // Settled before the damage, since the hit may destroy the target along with its surface. That
    // is also why the target is tested again before the push.
    const bool isPushed = applyForcesOnObjectsDetected && isPushable && (!surface || surface->cutSurfaceEnabled);
    if (activateDamageOnSlice) {
        hitInfo hit;
        hit.damageAmount = damageAmountToApplyOnSlice;
        hit.fromDirection = -cut.forward;
        hit.damagePosition = applyDamage::checkIfDead(target) ? target->transform.position() : cut.position;
        hit.attacker = cut.attacker;
        hit.projectile = cut.blade;
        hit.damageConstant = hit.searchClosestWeakSpot = true;
        hit.ignoreShield = ignoreShieldOnDamage;
        hit.canActivateReactionSystemTemporally = canActivateReactionSystemTemporally;
        hit.damageReactionID = damageReactionID;
        hit.damageTypeID = damageTypeID;
        applyDamage::checkCanBeDamaged(target, hit);
    }
    if (isPushed && target) push(target, cut.pushDirection);
}

void cutImpact::push(const ref<sceneObject>& target, vector3 direction) const {
    vector3 force = direction * addForceMultiplier;
    ref<rigidBody> body;
    if (applyImpactForceToVehicles) {
        body = applyDamage::applyForce(target);
        // Comes on top of addForceMultiplier: with 5 there and 10 here, a direction of length 1
        // gives a force of 50.
        if (applyDamage::isVehicle(target)) force = force * impactForceToVehiclesMultiplier;
    } else if (applyDamage::canApplyForce(target)) body = target->get<rigidBody>();
    if (body) body->addForce(force, ignoringMass(forceMode));
}
