#include "ai/character/Attack.h"
#include "ai/character/Character.h"
#include "ai/character/VorhalAIManager.h"
#include "ai/graph/agent/scanners.h"
#include "ai/support/common/PoolManager.h"
#include "ai/support/loadBalancing/LB.h"
#include "platform/graphics/particles.h"
#include "platform/graphics/trailDrawer.h"
#include "platform/physics/collider.h"
#include "platform/physics/collision.h"
#include "platform/physics/rigidBody.h"

namespace PlixVorhalAI {

using namespace PlixModules::PlixLoadBalancer;
using Pools = PlixModules::PlixCommonGameLibrary::Pooling::PoolSceneObjectExtensions;

/// One for all, so that they share a balancer that stays.
static const LoadBalancerConfig& loadBalancerConfig() {
    static const LoadBalancerConfig config = [] {
        LoadBalancerConfig c(LoadBalancerType::EveryXFrames, 0);
        c.dontRemoveWhenEmpty = true;
        return c;
    }();
    return config;
}

void Projectile::created() {
    rigidbody = object().get<rigidBody>();
    trailRenderer = object().get<trailDrawer>();
    if (trailEffect) Pools::CreatePoolIfDoesntExist(&trailEffect->object());
    if (!rigidbody) {
        rigidbody = object().add<rigidBody>();
        rigidbody->setUseGravity(false);
    }
    const auto ownColliders = object().allBelow<collider>(true);
    for (const auto& other : world().all<Projectile>())  // two who shoot at each other would never hit
        if (other != this)
            for (const auto& otherCollider : other->object().allBelow<collider>(true))
                for (const auto& c : ownColliders) c->ignore(otherCollider, true);
    OnSpawn.add({this, &Projectile::handleSpawn});
    OnDespawn.add({this, &Projectile::handleDespawn});
}

void Projectile::handleSpawn() {
    if (trailEffect) spawnedTrail = Pools::GetFromPool(trailEffect);
    object().setActive(true);
    rigidbody->setKinematic(false);
    rigidbody->setVelocity({});
    rigidbody->setAngularVelocity({});
    rigidbody->setKinematic(guidedMissile);
    // or it would plough into whom it hits
    if (guidedMissile)
        for (const auto& c : object().allBelow<collider>(true)) c->setTrigger(true);
}

void Projectile::handleDespawn() {
    isFlying = false;
    LB::Unregister(this);
    setShooterIgnored(false);
    if (trailRenderer) trailRenderer->clear();
    if (spawnedTrail)
        for (const auto& p : spawnedTrail->ParticleSystems())
            if (p) p->stop();
    spawnedTrail = {};
    object().setActive(false);
    onHit = {};
}

/// A shot begins inside who shoots.
void Projectile::setShooterIgnored(bool ignored) {
    if (ignored) shooterColliders = shooter->object().allBelow<collider>(true);
    for (const auto& ownCollider : object().allBelow<collider>(true))
        for (const auto& shooterCollider : shooterColliders)
            if (shooterCollider) ownCollider->ignore(shooterCollider, ignored);
    if (!ignored) shooterColliders.clear();
}

void Projectile::Shoot(Character& newShooter, vector3 position, vector3 direction, const ref<ITarget>& newTarget) {
    target = newTarget;
    shooter = &newShooter;
    damage = VorhalAIManager::CalculateAttack(newShooter);
    launchTime = gameTime().time;
    isFlying = true;
    setShooterIgnored(true);
    object().transform.setPose(position, rotation::looking(direction));
    if (trailRenderer) trailRenderer->clear();
    SetParticlePos(0);  // or it would draw a line from where the last one ended
    if (!guidedMissile) rigidbody->setVelocity(normalized(direction) * speed);
    LB::Register(this, balancedCall::to<&Projectile::despawnIfExpired>(this), loadBalancerConfig());
    if (guidedMissile) LB::Register(this, balancedCall::to<&Projectile::GuidedMissile>(this), loadBalancerConfig());
    if (spawnedTrail) LB::Register(this, balancedCall::to<&Projectile::SetParticlePos>(this), loadBalancerConfig());
}

void Projectile::despawnIfExpired(float) {
    if (gameTime().time > launchTime + 10) OnDespawn();
}

void Projectile::SetParticlePos(float) {
    if (spawnedTrail && !spawnedTrail->object().isActive()) spawnedTrail = {};  // it has run out and is back: the next shot gets it
    if (spawnedTrail) spawnedTrail->object().transform.setPosition(object().transform.position());
}

void Projectile::GuidedMissile(float) {
    if (!target || !target->Transform()->object().isActiveInScene()) return OnDespawn();
    const vector3 aim = target->AimTransform()->position();
    object().transform.setPosition(moveToward(object().transform.position(), aim, speed * frameTime()));
    if (distance(object().transform.position(), aim) < 0.1f) Hit(target->Transform(), nullptr);
}

void Projectile::collisionEntered(const collision& hit) { Hit(hit.otherObject ? &hit.otherObject->transform : nullptr, &hit); }

void Projectile::Hit(const ref<transform>& hitTransform, const collision* hit) {
    if (!std::exchange(isFlying, false)) return;
    onHit(hitTransform, hit);
    const auto victim =
            hitTransform ? Cognet::Content::Scanners::driverOrSelf(&hitTransform->object())->getAbove<IDamageable>() : ref<IDamageable>();
    if (victim) victim->ReceiveDamage(damage, shooter, damageType, {}, {}, 0);
    OnDespawn();
}

}
