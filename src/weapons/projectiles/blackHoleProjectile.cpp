#include "weapons/projectiles/blackHoleProjectile.h"
#include "blocks/forceModes.h"
#include "core/behaviours/destroySceneObject.h"
#include "damage/applyDamage.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/trailDrawer.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/sphereCollider.h"

void blackHoleProjectile::created() {
    alwaysUsesPhysics = true;  // it falls on its way
    projectileSystem::created();
}

void blackHoleProjectile::activateProjectileAbility() {
    if (abilityActivated) return;
    for (const auto& other : world().all<blackHoleProjectile>())
        if (other != this && other->abilityActivated) other->end();
    abilityActivated = stopBullet = true;
    currentProjectileInfo.projectilesPoolEnabled = false;  // its collider and trail grow
    lastTimeProjectileFired.setToNow();
    if (mainRigidbody) mainRigidbody->setUseGravity(true);
    if (const auto ball = object().get<sphereCollider>()) ball->setRadius(ball->radius * 5);
    if (mainTrailRenderer) mainTrailRenderer->startWidth = 4, mainTrailRenderer->time = 2, mainTrailRenderer->endWidth = 3;
}

/// Bodies don't stop it, walls do; it opens when its time has come.
bool blackHoleProjectile::flyPastOrHit(ref<collider> col) {
    if (!canActivateEffect(col)) return true;
    const auto source = object().get<soundSource>();
    if (!objectToDamage && source && currentProjectileInfo.impactSoundEffect) source->playOnce(currentProjectileInfo.impactSoundEffect);
    objectToDamage = &col->object();
    if (!col->body()) stopInPlace();
    return isFlying();
}

void blackHoleProjectile::frame() {
    if (!abilityActivated) return;
    if (stopBullet && lastTimeProjectileFired.hasElapsed(stopBulletTimer)) {
        stopInPlace();
        stopBullet = false;
        blackHoleActivated = true;
        lastTimeBlackHoleActive.setToNow();
    }
    if (!blackHoleActivated) return;
    const auto markIfDue = [&](bool& done, float due) { return !done && lastTimeBlackHoleActive.hasElapsed(due) && (done = true); };
    if (markIfDue(openingBlackHoleParticlesCreated, timeToOpenBlackHoleAfterShoot))
        openingBlackHoleParticles = createParticles(openingBlackHoleParticles, timeToDestroyParticles);
    if (isPulling()) {
        if (elementsToAbsorve.empty()) captureTargets();
        if (lastTimeDamage.hasElapsed(damageRate)) {
            lastTimeDamage.advanceToDueTime(damageRate);
            damageTargets(currentProjectileInfo.projectileDamage, true);
        }
    }
    if (markIfDue(openParticlesActivated, timeToActivateOpenParticles) && openingBlackHoleParticles)
        openingBlackHoleParticles->setActive(true);
    if (markIfDue(closingBlackHoleParticlesCreated, timeToActivateCloseParticles)) {
        closingBlackHoleParticles = createParticles(closingBlackHoleParticles, timeToDestroyParticles);
        if (openingBlackHoleParticles) openingBlackHoleParticles->setActive(false);
    }
    if (!blackHoleCloseActivated && lastTimeBlackHoleActive.hasElapsed(timeToCloseBlackHole)) closeBlackHole();
    if (lastTimeBlackHoleActive.hasElapsed(blackHoleDuration)) end();
}

void blackHoleProjectile::captureTargets() {
    const vector3 here = object().transform.position();
    for (const auto& nearby : overlapSphere(here, getObjectsRadius, currentProjectileInfo.targetToDamageLayer)) {
        if (!nearby) continue;
        const auto owner = applyDamage::getCharacterOrVehicle(&nearby->object());
        const ref<sceneObject> target = owner ? owner : ref<sceneObject>(&nearby->object());
        if (target == &object() || contains(handledTargets, target)) continue;
        handledTargets.push_back(target);
        if (applyDamage::checkIfCharacterCanBePushedOnExplosions(target))
            applyDamage::pushRagdoll(target, normalized(here - target->transform.position()));
        if ((!owner && !applyDamage::canApplyForce(target)) || !contains(tagToLocate, target->tag())) continue;
        target->send("pauseAI", true);
        elementsToAbsorve.push_back(target);
        captureBodiesOf(target);
    }
}

/// A ragdoll is pulled by its limbs. Called again after each damage: some have died of it, others have got up.
void blackHoleProjectile::captureBodiesOf(const ref<sceneObject>& target) {
    const auto ragdoll = target->get<ragdollActivator>();
    if (ragdoll && !ragdoll->isRagdollActive() && applyDamage::checkIfCharacterCanBePushedOnExplosions(target))
        applyDamage::pushCharacterWithoutForce(target);  // a push would spare who is just getting up
    for (const auto& body :
            ragdoll && ragdoll->isRagdollActive() ? ragdoll->getBodyRigidbodyList() : std::vector{target->get<rigidBody>()}) {
        if (!body || contains(rigidbodiesToAbsorve, body)) continue;
        body->setKinematic(false);
        rigidbodiesToAbsorve.push_back(body);
    }
}

void blackHoleProjectile::step() {
    projectileSystem::step();
    if (!isPulling()) return;
    const transform& ownTransform = object().transform;
    for (const auto& body : rigidbodiesToAbsorve) {
        if (!body || !body->isEnabled()) continue;  // a limb of who has got up: his next fall would be weightless
        const vector3 toCenter = ownTransform.position() - body->object().transform.position(), scale = ownTransform.localScale();
        const bool arrived = length(toCenter) < minDistanceToStopAttraction;
        if (arrived) {
            if (body->useGravity) weightlessBodies.push_back(body);
            body->setUseGravity(false);
            body->setVelocity({});
        } else {
            const vector3 direction = normalized(toCenter);
            body->addForce(vector3{direction.x * scale.x, direction.y * scale.y, direction.z * scale.z} * blackHoleAttractionForce,
                    ignoringMass(currentProjectileInfo.forceMode));
        }
    }
}

void blackHoleProjectile::damageTargets(float amount, bool mayRepeat) {
    hitInfo hit;
    hit.damageAmount = amount;
    hit.fromDirection = -object().transform.forward();
    hit.attacker = currentProjectileInfo.owner;
    hit.projectile = &object();
    hit.damageConstant = mayRepeat;
    hit.ignoreShield = currentProjectileInfo.ignoreShield;
    hit.damageTypeID = currentProjectileInfo.damageTypeID;
    for (const auto& target : std::vector(elementsToAbsorve)) {
        if (!target) continue;
        hit.damagePosition = target->transform.position();
        applyDamage::checkHealth(target, hit);
        if (target) captureBodiesOf(target);
    }
}

void blackHoleProjectile::closeBlackHole() {
    blackHoleCloseActivated = true;
    damageTargets(currentProjectileInfo.projectileDamage * 10, false);
    ejectTargets(true);
}

void blackHoleProjectile::dropBlackHoleObjects() {
    ejectTargets(false);
    if (openingBlackHoleParticlesCreated && openingBlackHoleParticles) openingBlackHoleParticles->setActive(false);
}

/// The only way out for all that it holds: nobody stays paused.
void blackHoleProjectile::ejectTargets(bool ignoresMass) {
    const auto& info = currentProjectileInfo;
    for (const auto& body : std::exchange(rigidbodiesToAbsorve, {})) {
        if (!body) continue;
        if (contains(weightlessBodies, body)) body->setUseGravity(true);
        body->addExplosionForce(info.explosionForce, object().transform.position(), info.explosionRadius, 3,
                ignoresMass ? ignoringMass(info.forceMode) : info.forceMode);
    }
    weightlessBodies.clear();
    for (const auto& target : std::exchange(elementsToAbsorve, {}))
        if (target) target->send("pauseAI", false);
}

void blackHoleProjectile::end() {
    dropBlackHoleObjects();
    abilityActivated = false;
    destroyProjectile();
}

ref<sceneObject> blackHoleProjectile::createParticles(ref<sceneObject> original, float timeToDestroy) {
    if (!original) return {};
    const auto copy = world().copy(original, object().transform.position(), object().transform.rotation());
    copy->getOrAdd<destroySceneObject>()->setTimer(timeToDestroy);
    return copy;
}

void blackHoleProjectile::switchedOff() {
    if (!world().isClearing()) dropBlackHoleObjects();
    projectileSystem::switchedOff();
}

void blackHoleProjectile::resetProjectile() {
    projectileSystem::resetProjectile();
    abilityActivated = stopBullet = blackHoleActivated = blackHoleCloseActivated = false;
    openingBlackHoleParticlesCreated = closingBlackHoleParticlesCreated = openParticlesActivated = false;
    handledTargets.clear();
    lastTimeDamage.clear();
}
