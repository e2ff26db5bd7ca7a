#include "weapons/projectiles/fakeProjectileTrailSystem.h"
#include "platform/graphics/trailDrawer.h"

void fakeProjectileTrailSystem::resetFakeProjectileTrail() {
    if (!trailActive) return;
    trailActive = destroyTrailAfterTime = false;
    movementActive = true;
    timerSpeed = 0;
    if (!mainTrail) return;
    mainTrail->time = 1;
    mainTrail->clear();
}

void fakeProjectileTrailSystem::instantiateFakeProjectileTrail(vector3 newTargetPosition) {
    if (!trailEnabled) return object().setActive(false);
    object().setActive(true);
    transform& ownTransform = object().transform;
    originalPosition = ownTransform.position();
    ownTransform.setParent({});  // the projectile has arrived already
    trailActive = movementActive = true;
    ownTransform.lookAt(newTargetPosition);
    targetPosition = newTargetPosition;
    timerSpeed = age = 0;
}

void fakeProjectileTrailSystem::frame() {
    if (!trailActive) return;
    age += frameTime();
    if (destroyTrailAfterTime && age > maxSpawnTime) return removeTrail();
    if (movementActive) {
        timerSpeed = speedMultiplier > 0 ? timerSpeed + frameTime() / speedMultiplier : 1;
        object().transform.setPosition(lerp(originalPosition, targetPosition, clamp01(timerSpeed)));
        if (timerSpeed >= 1 && !destroyTrailAfterTime) stopTrailMovement();  // or `maxSpawnTime` ends it
    } else if (!mainTrail || (mainTrail->time -= frameTime() * reduceTrailTimeSpeed) <= 0) removeTrail();
}

void fakeProjectileTrailSystem::removeTrail() {
    resetFakeProjectileTrail();
    disableInsteadOfDestroyActive ? object().setActive(false) : world().destroy(&object());
}
