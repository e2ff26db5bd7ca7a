#include "blocks/getFrom.h"
#include "blocks/forceModes.h"
#include "core/remoteEventSystem.h"
#include "damage/applyDamage.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"

static bool isSpared(const ref<sceneObject>& object, const applyDamage::explosion& e) {
    if (!e.canDamageProjectileOwner && e.explosionOwner && applyDamage::ownerOrSelf(object) == e.explosionOwner) return true;
    return e.checkObjectsInsideExplosionOwner && e.explosionOwnerTransform && object->transform.isSameOrBelow(e.explosionOwnerTransform);
}

static void damageAndPush(const ref<sceneObject>& object, vector3 direction, const applyDamage::explosion& e) {
    hitInfo hit;
    hit.damageAmount = e.explosionDamage;
    hit.fromDirection = e.killObjectsInRadius ? -direction : direction;
    hit.damagePosition = object->transform.position();
    hit.attacker = e.explosionOwner;
    hit.projectile = e.projectileSceneObject;
    hit.ignoreShield = e.ignoreShield;
    hit.damageTypeID = e.damageTypeID;
    if (e.killObjectsInRadius) return applyDamage::killCharacter(object, hit);
    applyDamage::checkHealth(object, hit);
    if (e.pushCharacters && applyDamage::checkIfCharacterCanBePushedOnExplosions(object)) applyDamage::pushRagdoll(object, direction);
}

static void applyBlast(rigidBody& body, float force, const applyDamage::explosion& e) {
    const forceMode mode = ignoringMass(e.forceMode);
    if (e.isExplosive) body.addExplosionForce(force, e.explosionPosition, e.explosionRadius, 3, mode);
    if (!e.isImplosive) return;
    const vector3 scale = e.projectileSceneObject ? e.projectileSceneObject->transform.localScale() : vector3::one;
    body.addForce(scaled(normalized(e.explosionPosition - body.object().transform.position()), scale) * force, mode);
}

/// Each body once, however many of its colliders lie in the radius: a vehicle that this very blast has wrecked, too.
static void applyBlastOnce(const ref<sceneObject>& object, std::vector<ref<rigidBody>>& pushedBodies, const applyDamage::explosion& e) {
    const auto body = applyDamage::applyForce(object);
    if (!body || contains(pushedBodies, body)) return;
    pushedBodies.push_back(body);
    applyBlast(*body, applyDamage::isVehicle(object) ? e.explosionForce * e.explosionForceToVehiclesMultiplier : e.explosionForce, e);
}

void applyDamage::setExplosion(const explosion& settings) {
    const explosion e = settings;  // whatever bursts may go while it does
    std::vector<ref<rigidBody>> pushedBodies;
    for (const auto& found : overlapSphere(e.explosionPosition, e.explosionRadius, e.userLayerMask ? e.layerToSearch : layerMask::all)) {
        if (!found) continue;
        const ref<sceneObject> object = &found->object();
        if (isSpared(object, e)) continue;
        const vector3 away = normalized(object->transform.position() - e.explosionPosition);
        damageAndPush(object, e.isImplosive ? -away : away, e);
        if (!object) continue;  // it broke
        if (e.checkForRemoteEventsOnObject)
            remoteEventSystem::callEvents(getFrom<remoteEventSystem>(object), {e.remoteEventNameToActivate});
        if (e.applyExplosionForceToVehicles) applyBlastOnce(object, pushedBodies, e);
        else if (!isVehicle(object) && canApplyForce(object)) applyBlast(*getFrom<rigidBody>(object), e.explosionForce, e);
    }
}
