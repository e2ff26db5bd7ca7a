// The flight: turning toward a target, moving, finding what it went through, and its time.
#include "damage/applyDamage.h"
#include "damage/healthManagement.h"
#include "platform/physics/collider.h"
#include "platform/physics/collision.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "weapons/firing/shot.h"
#include "weapons/projectiles/projectileSystem.h"

/// Not in the frame of the launch: one from the pool would run ahead of a new one.
void projectileSystem::frame() {
    const auto wasLaunchedEarlier = [this] { return flight != flightState::inactive && gameTime().frame != launchFrame; };
    if (!wasLaunchedEarlier()) return;
    const bool movesItself = isFlying() && mainRigidbody && !mainRigidbody->isEnabled();
    if (isFlying()) steer(frameTime());
    if (movesItself) {
        object().transform.move(mainRigidbody->velocity() * frameTime());
        sweepAndHit();
    }
    if (wasLaunchedEarlier()) updateLifetime(frameTime());  // a hit may have ended it, or sent it off again
}

void projectileSystem::step() {
    if (!isFlying() || !mainRigidbody || !mainRigidbody->isEnabled()) return;
    if (!(mainRigidbody->velocity() == vector3())) velocityDirection = mainRigidbody->velocity();
    sweepAndHit();
}

/// What it has entered since the last sweep, the nearest first. It stands where it hits, since marks are looked for from there.
void projectileSystem::sweepAndHit() {
    transform& ownTransform = object().transform;
    const vector3 here = ownTransform.position(), movement = here - sweepStart;
    const float travelled = length(movement);
    if (travelled < 0.0001f) return;  // in slow motion many such steps add up
    const vector3 from = std::exchange(sweepStart, here);
    const projectileInfo& info = currentProjectileInfo;
    static rayHit hitBuffer[32];
    const int count = castRayAll(from, movement, hitBuffer, travelled, info.targetToDamageLayer);
    if (count == 0) return;  // nearly always
    rayHit hitCopy[32];      // a hit may make others sweep
    std::copy_n(hitBuffer, count, hitCopy);
    std::vector<rayHit> allHits;  // where there was no room for all
    if (count == std::ssize(hitBuffer)) allHits = castRayAll(from, movement, travelled, info.targetToDamageLayer);
    const unsigned flightNumber = flightCount;
    for (const rayHit& hit : allHits.empty() ? std::span<const rayHit>(hitCopy, count) : allHits) {
        if (!hit.collider || hit.collider == mainCollider || contains(listOfColliderImpacts, hit.collider)
                || !stopsShots(hit.collider, ignoredOwner()))
            continue;
        listOfColliderImpacts.push_back(hit.collider);
        ownTransform.setPosition(hit.point);
        const bool fliesOn = flyPastOrHit(hit.collider);
        if (flightCount != flightNumber || !isFlying() || !fliesOn) return;  // it may be on another flight by now
        ownTransform.setPosition(here);
    }
}

bool projectileSystem::flyPastOrHit(ref<collider> col) {
    checkSurface(col);
    return isFlying();
}

/// Its body is wider than the swept ray. What that ray meets on the way is hit first.
void projectileSystem::processContact(const ref<collider>& other) {
    if (!isFlying()) return;
    sweepAndHit();
    if (!isFlying() || !other || contains(listOfColliderImpacts, other) || !stopsShots(other, ignoredOwner())) return;
    listOfColliderImpacts.push_back(other);
    flyPastOrHit(other);
}

/// Back to the contact: by now it has slid on, from a chest to an arm.
void projectileSystem::collisionEntered(const collision& c) {
    if (isFlying()) object().transform.setPosition(c.contacts.front().point);
    processContact(c.other);
}

void projectileSystem::triggerEntered(ref<collider> other) {
    reportedTrigger = other;
    processContact(other);
    reportedTrigger = nullptr;
}

/// Pure pursuit: it turns toward where the target is now. Each 0.8 s level with it doubles the turning rate, or it might orbit for ever.
void projectileSystem::steer(float deltaTime) {
    const projectileInfo& info = currentProjectileInfo;
    if ((!info.isHommingProjectile && !info.isSeeker) || !mainRigidbody || info.useRayCastShoot) return;
    transform& ownTransform = object().transform;
    if (currentTargetTransform) {
        const vector3 toTarget =
                currentTargetTransform->position() + currentTargetTransform->up() * targetPositionOffset - ownTransform.position();
        const float targetDistance = std::max(length(toTarget), 0.01f), angle = angleBetween(ownTransform.up(), toTarget);
        if (angle > 80 && angle < 100) orbitingTargetTime += deltaTime;
        if (orbitingTargetTime > 0.8f) {
            orbitingTargetTime = 0;
            rotationSpeed *= 2;
        }
        ownTransform.setRotation(lerp(ownTransform.rotation(), rotation::looking(toTarget),
                clamp01(deltaTime * (1 / targetDistance + rotationSpeed))));
    } else if (projectileCaptured) targetNearest();
    mainRigidbody->setVelocity(ownTransform.forward() * info.projectileSpeed);
}

/// Thrown back, with nobody to return to, it takes whoever is nearest.
void projectileSystem::targetNearest() {
    const vector3 here = object().transform.position();
    float best = endless;
    for (const auto& nearby : overlapSphere(here, currentProjectileInfo.explosionRadius, currentProjectileInfo.targetToDamageLayer)) {
        const float candidateDistance = distance(here, nearby->object().transform.position());
        if (&nearby->object() == &object() || candidateDistance >= best || !stopsShots(nearby, currentProjectileInfo.owner)) continue;
        best = candidateDistance;
        currentProjectileInfo.target = &nearby->object();
        currentTargetTransform = &nearby->object().transform;
    }
}

/// Of what sticks: a wall that goes leaves nothing in the air.
bool projectileSystem::isSupportLost() const {
    if (!object().transform.parent() || !objectToDamage || !objectToDamage->isActiveInScene()) return true;
    return mainHealthManagement && mainHealthManagement->checkIfDeadWithHealthManagement();
}

void projectileSystem::updateLifetime(float deltaTime) {
    projectileInfo& info = currentProjectileInfo;
    if (flight == flightState::caught && !objectToDamage) return destroyProjectile();  // together with what holds it
    if (projectileAttachedToSurface && isSupportLost()) return parentDestroyed();
    if (!info.useDisableTimer || info.noImpactDisableTimer <= 0 || flight == flightState::caught || staysInPlace) return;
    info.noImpactDisableTimer -= deltaTime;
    if (info.noImpactDisableTimer > 0) return;
    if (isSpent() || (!info.isExplosive && !info.isImplosive)) return destroyProjectile();
    markSpent();
    checkExplodeProjectile();
}
