#include "weapons/projectiles/spearProjectile.h"
#include "damage/applyDamage.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"

void spearProjectile::checkObjectDetected(ref<collider> col) {
    const vector3 velocity = mainRigidbody ? mainRigidbody->velocity() : vector3();
    if (!tryBeginHitAndSpend(col)) return;
    previousVelocity = velocity;
    const auto character = applyDamage::getCharacter(objectToDamage);
    const auto ragdoll = character ? character->get<ragdollActivator>() : nullptr;
    if (ragdoll && applyDamage::checkIfDead(objectToDamage)) {
        resumeFlight(velocity);
        return applyHit();
    }
    const bool killsInOneShot = currentProjectileInfo.killInOneShot;
    applyHit();
    if (!isSpent() || !objectToDamage) return;
    if (killsInOneShot && ragdoll && ragdoll->getRootMotion() && applyDamage::checkIfDead(objectToDamage)) return carryRagdoll(ragdoll);
    attachToTarget();
}

void spearProjectile::carryRagdoll(ref<ragdollActivator> ragdoll) {
    setPhysicsActive(false);  // it flies on, and its time may end before a wall comes
    currentRagdoll = ragdoll;
    currentRagdollRootMotion = ragdoll->getRootMotion();
    currentRagdollRootMotion->setParent(&object().transform);
    if (const auto hips = ragdoll->getHipsRigidbody()) hips->setKinematic(true);
    ragdoll->setRagdollOnExternalParent(&object().transform);
    carryingRagdoll = true;
}

/// The body must not vanish with the spear.
void spearProjectile::dropRagdoll() {
    const bool isStillCarried = carryingRagdoll && currentRagdollRootMotion && currentRagdollRootMotion->parent() == &object().transform;
    if (isStillCarried && !currentRagdoll) world().destroy(&currentRagdollRootMotion->object());
    else if (isStillCarried && currentRagdoll->skeleton) {
        currentRagdollRootMotion->setParent(&currentRagdoll->skeleton->transform);
        if (const auto hips = currentRagdoll->getHipsRigidbody()) hips->setKinematic(false);
        currentRagdoll->setRagdollOnExternalParent({});
    }
    carryingRagdoll = surfaceFound = firstSurfaceDetected = false;
    currentRagdoll = nullptr;
    currentRagdollRootMotion = nullptr;
}

void spearProjectile::frame() {
    projectileSystem::frame();
    if (!carryingRagdoll) return;
    transform& ownTransform = object().transform;
    const bool isStillCarried = currentRagdollRootMotion && currentRagdollRootMotion->parent() == &ownTransform;
    // he was removed or put away, or got up again
    if (!isStillCarried || !currentRagdoll || !currentRagdoll->object().isActiveInScene()) return destroyProjectile();
    if (surfaceFound) return;
    const float freeDistance = wallDistance();
    if (!firstSurfaceDetected && freeDistance < extraDistanceRaycast) {
        firstSurfaceDetected = true;
        surfacePoint = currentRagdollRootMotion->position() + ownTransform.forward() * freeDistance;
    }
    surfaceFound = freeDistance <= rayDistance
            || (firstSurfaceDetected && distance(currentRagdollRootMotion->position(), surfacePoint) <= rayDistance);
    if (surfaceFound) return stopInPlace();
    const float speed = length(previousVelocity) * (firstSurfaceDetected ? 1 : carryinRagdollSpeedMultiplier);
    ownTransform.move(ownTransform.forward() * std::min(speed * frameTime(), freeDistance - rayDistance));
}

/// How far the body can go; limbs and loose things don't count.
float spearProjectile::wallDistance() const {
    for (const rayHit& hit : castRayAll(currentRagdollRootMotion->position(), object().transform.forward(),
                 std::max(extraDistanceRaycast, rayDistance) + 2, layer))
        if (!hit.body && !hit.collider->isTrigger) return hit.distance;
    return endless;
}

void spearProjectile::resetProjectile() {
    dropRagdoll();
    projectileSystem::resetProjectile();
}

void spearProjectile::switchedOff() {
    if (!world().isClearing()) dropRagdoll();
    projectileSystem::switchedOff();
}
