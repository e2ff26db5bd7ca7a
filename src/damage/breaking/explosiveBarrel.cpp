#include "damage/breaking/explosiveBarrel.h"
#include "damage/breaking/blastOf.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/rigidBody.h"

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
    applyDamage::explosion e = blastOf(*this);
    e.explosionRadius = damageRadius;
    e.userLayerMask = userLayerMask;
    e.explosionOwner = barrelOwner;
    e.explosionOwnerTransform = &barrelOwner->transform;
    e.canDamageProjectileOwner = canDamageToExplosiveBarrelOwner;
    e.pushCharacters = pushCharacters;
    e.forceMode = explosionForceMode;
    e.remoteEventNameToActivate = remoteEventName;
    applyDamage::setExplosion(e);
}
void explosiveBarrel::scatter() {
    for (const auto& piece : placePieces(brokenBarrel, explosionSound)) {
        const auto body = setLoose(piece->object());
        piece->object().getOrAdd<boxCollider>();
        letFade(*piece, transparentShader, rendererParts);
        body->addExplosionForce(explosionForceToBarrelPieces, piece->object().transform.position(), explosionRadiusToBarrelPieces, 1, forceModeToBarrelPieces);
    }
}

void explosiveBarrel::frame() { if (exploded) fadeAndVanish(timeToRemove); }
