#include "damage/breaking/explosiveBarrel.h"
#include "damage/breaking/explosionOf.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/rigidBody.h"

void explosiveBarrel::getBarrelRigidbody() { mainRigidbody = object().get<rigidBody>(); }

void explosiveBarrel::setExplosionValues(float force, float radius) {
    explosionForce = force;
    damageRadius = radius;
}

void explosiveBarrel::collisionEntered(const collision& c) {
    if (canExplode && ownImpactSpeed(c) > minVelocityToExplode) explodeBarrel();
}

void explosiveBarrel::waitToExplode() {
    if (explosionDelay <= 0) explodeBarrel();
    else if (!explodeRoutine.running()) explodeRoutine = explodeLater();  // told again, it does not wait longer
}

routine explosiveBarrel::explodeLater() {
    co_await seconds(explosionDelay);
    explodeBarrel();
}

void explosiveBarrel::explodeBarrel() {
    if (exploded) return;
    exploded = true;  // first: the blast may kill it, and its death often calls this again
    if (!barrelOwner) barrelOwner = &object();
    disableOriginal();
    blast();
    world().copy(explosionParticles, object().transform.position(), object().transform.rotation(), &object());
    if (breakInPieces) scatterPieces();
    dieAndDropFromHands();
}

void explosiveBarrel::blast() {
    applyDamage::explosion e = explosionOf(*this);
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

void explosiveBarrel::scatterPieces() {
    for (const auto& piece : spawnPieces(brokenBarrel, explosionSound)) {
        const auto body = detachPiece(piece->object());
        piece->object().getOrAdd<boxCollider>();
        prepareFade(*piece, transparentShader, rendererParts);
        body->addExplosionForce(explosionForceToBarrelPieces, piece->object().transform.position(), explosionRadiusToBarrelPieces, 1,
                forceModeToBarrelPieces);
    }
}

void explosiveBarrel::frame() {
    if (exploded) fadeAndDestroy(timeToRemove);
}
