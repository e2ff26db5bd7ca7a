#include "damage/breaking/explosiveBarrel.h"
#include "damage/applyDamage.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/scene.h"

void explosiveBarrel::getBarrelRigidbody() { mainRigidbody = object().get<rigidBody>(); }
void explosiveBarrel::setExplosionValues(float force, float radius) {
    explosionForce = force;
    damageRadius = radius;
}

void explosiveBarrel::collisionEntered(const collision& c) {
    if (canExplode && speedBefore(c) > minVelocityToExplode) explodeBarrel();
}
void explosiveBarrel::waitToExplode() {
    if (explosionDelay <= 0) explodeBarrel();
    else if (!explodeRoutine.running()) explodeRoutine = explodeLater();     // told again, it does not wait longer
}
routine explosiveBarrel::explodeLater() {
    co_await seconds(explosionDelay);
    explodeBarrel();
}
void explosiveBarrel::explodeBarrel() {
    if (exploded) return;
    exploded = true;                           // first: its death, which the blast may bring, is often bound to this
    if (!barrelOwner) barrelOwner = &object();
    hideWhole();
    blast();
    world().copy(explosionParticles, object().transform.position(), object().transform.rotation(), &object());
    if (breakInPieces) scatter();
    dieAndBeDropped();
}
void explosiveBarrel::blast() {
    applyDamage::explosion e;
    e.explosionPosition = object().transform.position();
    e.explosionRadius = damageRadius;
    e.userLayerMask = userLayerMask;
    e.layerToSearch = layer;
    e.explosionOwner = barrelOwner;
    e.canDamageProjectileOwner = canDamageToExplosiveBarrelOwner;
    e.projectileSceneObject = &object();
    e.killObjectsInRadius = killObjectsInRadius;
    e.explosionDamage = explosionDamage;
    e.pushCharacters = pushCharacters;
    e.applyExplosionForceToVehicles = applyExplosionForceToVehicles;
    e.explosionForceToVehiclesMultiplier = explosionForceToVehiclesMultiplier;
    e.explosionForce = explosionForce;
    e.forceMode = explosionForceMode;
    e.checkObjectsInsideExplosionOwner = true;
    e.explosionOwnerTransform = &barrelOwner->transform;
    e.ignoreShield = ignoreShield;
    e.checkForRemoteEventsOnObject = useRemoteEventOnObjectsFound;
    e.remoteEventNameToActivate = remoteEventName;
    e.damageTypeID = damageTypeID;
    applyDamage::setExplosion(e);
}
void explosiveBarrel::scatter() {
    for (const auto& piece : placePieces(brokenBarrel, explosionSound)) {
        const auto body = setLoose(piece->object());
        piece->object().getOrAdd<boxCollider>();
        letFade(*piece);
        body->addExplosionForce(explosionForceToBarrelPieces, piece->object().transform.position(), explosionRadiusToBarrelPieces, 1, forceModeToBarrelPieces);
    }
}

void explosiveBarrel::frame() { if (exploded) fadeAndVanish(timeToRemove); }
