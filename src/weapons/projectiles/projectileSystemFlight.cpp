// The flight: turning toward a target, moving, finding what it went through, and its time.
#include "damage/applyDamage.h"
#include "damage/healthManagement.h"
#include "platform/physics/collider.h"
#include "platform/physics/collision.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "weapons/firing/inside/shot.h"
#include "weapons/projectiles/projectileSystem.h"

/// Not in the frame of the launch: one from the pool would run ahead of a new one.
void projectileSystem::frame() {
    const auto isUnderWay = [this] { return flight != flights::gone && gameTime().frame != launchFrame; };
    if (!isUnderWay()) return;
    const bool byItself = isFlying() && mainRigidbody && !mainRigidbody->isEnabled();
    if (isFlying()) steer(frameTime());
    if (byItself) {
        object().transform.move(mainRigidbody->velocity() * frameTime());
        lookBack();
    }
    if (isUnderWay()) age(frameTime());                 // a hit may have ended it, or sent it off again
}
void projectileSystem::step() {
    if (!isFlying() || !mainRigidbody || !mainRigidbody->isEnabled()) return;
    if (!(mainRigidbody->velocity() == vector3())) velocityDirection = mainRigidbody->velocity();
    lookBack();
}
/// What it has entered since the last sweep, the nearest first. It stands where it hits, since marks are looked for from there.
void projectileSystem::lookBack() {
    transform& own = object().transform;
    const vector3 here = own.position(), way = here - lastSeen;
    const float far = length(way);
    if (far < 0.0001f) return;                          // in slow motion many such steps make a way
    const vector3 from = std::exchange(lastSeen, here);
    const projectileInfo& info = currentProjectileInfo;
    static rayHit seen[32];
    const int count = castRayAll(from, way, seen, far, info.targetToDamageLayer);
    if (count == 0) return;                             // nearly always
    rayHit few[32];                                     // a hit may make others sweep
    std::copy_n(seen, count, few);
    std::vector<rayHit> many;                           // where there was no room for all
    if (count == std::ssize(seen)) many = castRayAll(from, way, far, info.targetToDamageLayer);
    const unsigned launch = launches;
    for (const rayHit& hit : many.empty() ? std::span<const rayHit>(few, count) : many) {
        if (!hit.collider || hit.collider == mainCollider || contains(listOfColliderImpacts, hit.collider) || !meetsShots(hit.collider, spared())) continue;
        listOfColliderImpacts.push_back(hit.collider);
        own.setPosition(hit.point);
        const bool fliesOn = contact(hit.collider);
        if (launches != launch || !isFlying() || !fliesOn) return;  // it may be on another flight by now
        own.setPosition(here);
    }
}
bool projectileSystem::contact(ref<collider> col) {
    checkSurface(col);
    return isFlying();
}
/// Its body is wider than its way. Whatever lies before what it touches hears of it first.
void projectileSystem::touch(const ref<collider>& other) {
    if (!isFlying()) return;
    lookBack();
    if (!isFlying() || !other || contains(listOfColliderImpacts, other) || !meetsShots(other, spared())) return;
    listOfColliderImpacts.push_back(other);
    contact(other);
}
/// By now it has slid along what it met, from a chest to an arm.
void projectileSystem::collisionEntered(const collision& c) {
    if (isFlying()) object().transform.setPosition(c.contacts.front().point);
    touch(c.other);
}
void projectileSystem::triggerEntered(ref<collider> other) {
    toldByPhysics = other;
    touch(other);
    toldByPhysics = nullptr;
}

/// Pure pursuit: its nose turns toward where the target is now. Each 0.8 s level with it doubles the turning rate, or it might orbit for ever.
void projectileSystem::steer(float deltaTime) {
    const projectileInfo& info = currentProjectileInfo;
    if ((!info.isHommingProjectile && !info.isSeeker) || !mainRigidbody || info.useRayCastShoot) return;
    transform& own = object().transform;
    if (currentTargetTransform) {
        const vector3 way = currentTargetTransform->position() + currentTargetTransform->up() * targetPositionOffset - own.position();
        const float far = std::max(length(way), 0.01f), angle = angleBetween(own.up(), way);
        if (angle > 80 && angle < 100) orbitingTargetTime += deltaTime;
        if (orbitingTargetTime > 0.8f) {
            orbitingTargetTime = 0;
            rotationSpeed *= 2;
        }
        own.setRotation(lerp(own.rotation(), rotation::looking(way), clamp01(deltaTime * (1 / far + rotationSpeed))));
    } else if (projectileCaptured) findNewTarget();
    mainRigidbody->setVelocity(own.forward() * info.projectileSpeed);
}
/// Thrown back, with nobody to return to, it takes whoever is nearest.
void projectileSystem::findNewTarget() {
    const vector3 here = object().transform.position();
    float best = endless;
    for (const auto& near : overlapSphere(here, currentProjectileInfo.explosionRadius, currentProjectileInfo.targetToDamageLayer)) {
        const float far = distance(here, near->object().transform.position());
        if (&near->object() == &object() || far >= best || !meetsShots(near, currentProjectileInfo.owner)) continue;
        best = far;
        currentProjectileInfo.target = &near->object();
        currentTargetTransform = &near->object().transform;
    }
}

/// Of what sticks: a wall that goes leaves nothing in the air.
bool projectileSystem::isHoldGone() const {
    if (!object().transform.parent() || !objectToDamage || !objectToDamage->isActiveInScene()) return true;
    return mainHealthManagement && mainHealthManagement->checkIfDeadWithHealthManagement();
}
void projectileSystem::age(float deltaTime) {
    projectileInfo& info = currentProjectileInfo;
    if (flight == flights::caught && !objectToDamage) return destroyProjectile();      // together with what holds it
    if (projectileAttachedToSurface && isHoldGone()) return parentDestroyed();
    if (!info.useDisableTimer || info.noImpactDisableTimer <= 0 || flight == flights::caught || waits) return;
    info.noImpactDisableTimer -= deltaTime;
    if (info.noImpactDisableTimer > 0) return;
    if (isUsed() || (!info.isExplosive && !info.isImplosive)) return destroyProjectile();
    spend();
    checkExplodeProjectile();
}
