#pragma once
#include "ai/character/characterInterfaces.h"
#include "ai/support/common/AudioManager.h"
#include "ai/support/common/ParticleEffect.h"
#include "platform/scene/layers.h"

class rigidBody;
class trailDrawer;

namespace PlixVorhalAI {

using PlixModules::PlixCommonGameLibrary::Audio::SoundConfig;
using PlixModules::PlixCommonGameLibrary::Effects::ParticleEffect;

class Character;
class Projectile;

enum class ShootingWeaponType { Template, Raycast, ImmediateHit };  ///< A projectile, a ray that walls stop, or a hit through them.
enum class HitEffectPlacement { RootTransform, AimPosition, HitPosition };

class IAttack {
public:
    virtual ~IAttack() = default;
    virtual PlixVorhalAI::DamageType DamageType() const = 0;
    virtual float Damage() const = 0;
    virtual float Range() const = 0;
    virtual float AttackInterval() const = 0;
    virtual float AttackAngle() const = 0;
    virtual PlixVorhalAI::AttackType AttackType() const = 0;
};

/// A blow with whatever he has. It hangs on him or below, and his `Character` names it.
class Attack : public component, public IAttack {
public:
    float damage = 40;         ///< Before armour and luck.
    float range = 2;           ///< Metres.
    float attackInterval = 2;  ///< Seconds from one to the next.
    float attackAngle = 20;    ///< Degrees to either side, for his graph to look at.
    ref<SoundConfig> attackSound, hitSound;
    PlixVorhalAI::DamageType damageType = PlixVorhalAI::DamageType::Physical;

    PlixVorhalAI::DamageType DamageType() const override { return damageType; }

    float Damage() const override { return damage; }

    float Range() const override { return range; }

    float AttackInterval() const override { return attackInterval; }

    float AttackAngle() const override { return attackAngle; }

    PlixVorhalAI::AttackType AttackType() const override { return PlixVorhalAI::AttackType::Melee; }
};

/// Shots and their effects. Projectiles and effects come from pools.
class ShootingAttack : public Attack {
public:
    PlixVorhalAI::ShootingWeaponType shootingWeaponType = PlixVorhalAI::ShootingWeaponType::Template;
    layerMask raycastShootingHitMask = layersCalled("Can Be Hit");  ///< What rays can hit.
    float dispersionAt1km = 0;                                      ///< Metres; of projectiles.
    float baseHitChance = 100;                                      ///< Percent; of the two other kinds.
    ref<sceneObject> hitEffect;                                     ///< Where it hits: a template with a `ParticleEffect`.
    PlixVorhalAI::HitEffectPlacement hitEffectPlacement = PlixVorhalAI::HitEffectPlacement::AimPosition;
    vector3 hitEffectPositionOffset;
    ref<sceneObject> shootEffect;  ///< At the muzzle.
    ref<transform> shootEffectPositionTransform;
    bool parentShootEffect = false;  ///< It goes along with the muzzle.
    event<> onShoot;
    ref<sceneObject> projectileTemplate;   ///< With a `Projectile`.
    ref<transform> projectileSpawnParent;  ///< Where shots begin; none: here.

    PlixVorhalAI::AttackType AttackType() const override { return PlixVorhalAI::AttackType::Shooting; }

    PlixVorhalAI::ShootingWeaponType ShootingWeaponType() const { return shootingWeaponType; }

    const ref<transform>& ProjectileSpawnParent() const { return projectileSpawnParent; }

    void Shoot(Character& shooter, const ref<ITarget>& target);

protected:
    void created() override;
    void start() override;
    virtual void ShootRaycast(Character& shooter, const ref<ITarget>& target);
    virtual void ShootAlwaysHit(Character& shooter, const ref<ITarget>& target);
    virtual void ShootTemplate(Character& shooter, vector3 aim, const ref<ITarget>& target);
    virtual void CreateHitFx(const ref<transform>& hitTransform, vector3 point, vector3 normal, ref<ITarget> target = {});

private:
    bool missesByChance() const;
    void dealDamage(Character& shooter, const ref<ITarget>& target) const;
    void playHitEffect(ref<transform> hitTransform, const collision* hit);
    ::delegate<ref<transform>, const collision*> onHit;
};

/// Flies until it hits something, or for ten seconds, and goes back to its pool.
class Projectile : public component, public PlixModules::PlixUtilities::IPoolable {
public:
    float speed = 20;  ///< Metres a second.
    PlixVorhalAI::DamageType damageType = PlixVorhalAI::DamageType::Physical;
    ref<ParticleEffect> trailEffect;  ///< A template; it follows.
    bool guidedMissile = false;       ///< Finds its target wherever that goes.
    ::delegate<ref<transform>, const collision*> onHit;

    void Shoot(Character& newShooter, vector3 position, vector3 direction, const ref<ITarget>& newTarget);

protected:
    void created() override;
    void collisionEntered(const collision&) override;

private:
    void handleSpawn();
    void handleDespawn();
    void SetParticlePos(float);
    void GuidedMissile(float);
    void despawnIfExpired(float);
    void Hit(const ref<transform>& hitTransform, const collision* hit);
    void setShooterIgnored(bool ignored);
    float damage = 0;
    double launchTime = 0;
    bool isFlying = false;
    ref<ParticleEffect> spawnedTrail;
    ref<rigidBody> rigidbody;
    ref<trailDrawer> trailRenderer;
    ref<Character> shooter;
    std::vector<ref<collider>> shooterColliders;
    ref<ITarget> target;
};

}
