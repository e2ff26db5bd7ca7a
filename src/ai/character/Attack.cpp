#include "ai/character/Attack.h"
#include "ai/character/Character.h"
#include "ai/character/VorhalAIManager.h"
#include "ai/graph/agent/scanners.h"
#include "ai/support/common/PoolManager.h"
#include "platform/physics/queries.h"
#include "platform/scene/rules.h"

namespace PlixVorhalAI {

using PlixModules::PlixCommonGameLibrary::Audio::AudioManager;
using PlixModules::PlixCommonGameLibrary::Pooling::PoolManager;
using Pools = PlixModules::PlixCommonGameLibrary::Pooling::PoolSceneObjectExtensions;

static const advice muzzleAdvice[] = {
        {[](const ShootingAttack& attack) { return !attack.projectileSpawnParent && attack.object().get<Character>(); },
                "his shots begin at his feet: name a projectileSpawnParent, such as \"hips/spine/chest\""}};

void ShootingAttack::created() {
    if (!projectileSpawnParent) projectileSpawnParent = &object().transform;
}

void ShootingAttack::start() {
    onHit = {this, &ShootingAttack::playHitEffect};
    for (const auto& original : {hitEffect, shootEffect, projectileTemplate})
        if (original) Pools::CreatePoolIfDoesntExist(original);
}

void ShootingAttack::Shoot(Character& shooter, const ref<ITarget>& target) {
    switch (shootingWeaponType) {
    case ShootingWeaponType::Template: ShootTemplate(shooter, target->AimTransform()->position(), target); break;
    case ShootingWeaponType::Raycast: ShootRaycast(shooter, target); break;
    case ShootingWeaponType::ImmediateHit: ShootAlwaysHit(shooter, target); break;
    }
    if (const auto sounds = attackSound ? AudioManager::Instance() : ref<AudioManager>())
        sounds->PlaySound(object().transform.position(), attackSound);
    ref<ParticleEffect> flash;
    if (shootEffect && shootEffectPositionTransform && Pools::TryGetFromPool(shootEffect, flash)) {
        transform& flashTransform = flash->object().transform;
        flashTransform.setPose(shootEffectPositionTransform->position(), shootEffectPositionTransform->rotation());
        if (parentShootEffect) {
            flashTransform.setOutlivesParent(true);
            flashTransform.setParent(shootEffectPositionTransform);
        }
    }
    onShoot();
}

void ShootingAttack::ShootTemplate(Character& shooter, vector3 aim, const ref<ITarget>& target) {
    const auto projectile = Pools::GetFromPool<Projectile>(projectileTemplate);
    if (!projectile)
        return logError("There's no projectile '" + (projectileTemplate ? projectileTemplate->name : "") + "' added to pool manager!",
                &object());
    projectile->onHit = onHit;
    const vector3 from = projectileSpawnParent->position();
    const vector3 direction = normalized(normalized(aim - from) * 1000 + randomInUnitSphere() * dispersionAt1km);
    projectile->Shoot(shooter, from + direction * 0.2f, direction, target);
}

// Rays

bool ShootingAttack::missesByChance() const { return randomFloat(0, 100) > baseHitChance; }

void ShootingAttack::dealDamage(Character& shooter, const ref<ITarget>& target) const {
    if (auto* const victim = dynamic_cast<IDamageable*>(target.get()))
        victim->ReceiveDamage(VorhalAIManager::CalculateAttack(shooter), &shooter, damageType, {}, {}, 0);
}

/// Whose body a ray has met.
static ref<ITarget> targetOfHit(const rayHit& hit) {
    return hit.object ? Cognet::Content::Scanners::driverOrSelf(hit.object)->getAbove<ITarget>() : ref<ITarget>();
}

void ShootingAttack::ShootRaycast(Character& shooter, const ref<ITarget>& target) {
    const vector3 from = projectileSpawnParent->position();
    rayHit hit;
    if (missesByChance()
            || !findSolid(from, target->AimTransform()->position() - from, hit, range, raycastShootingHitMask, {shooter.Transform()}))
        return;
    const bool atHitPosition = hitEffectPlacement == HitEffectPlacement::HitPosition;
    if (atHitPosition) CreateHitFx(&hit.object->transform, hit.point, hit.normal);
    if (targetOfHit(hit) != target) return;  // something else took the shot
    if (!atHitPosition) CreateHitFx(target->Transform(), hit.point, hit.normal);
    dealDamage(shooter, target);
}

void ShootingAttack::ShootAlwaysHit(Character& shooter, const ref<ITarget>& target) {
    if (missesByChance()) return;
    const vector3 from = projectileSpawnParent->position();
    rayHit hit;
    hit.point = target->Transform()->position();
    hit.normal = hit.point - from;
    if (hitEffectPlacement == HitEffectPlacement::HitPosition)
        findSolid(from, target->AimTransform()->position() - from, hit, range, raycastShootingHitMask, {shooter.Transform()});
    CreateHitFx(target->Transform(), hit.point, hit.normal);
    dealDamage(shooter, target);
}

// What one sees

void ShootingAttack::playHitEffect(ref<transform> hitTransform, const collision* hit) {
    if (hit && !hit->contacts.empty()) CreateHitFx(&hit->otherObject->transform, hit->contacts.front().point, hit->contacts.front().normal);
    else if (hitTransform) CreateHitFx(hitTransform, hitTransform->position(), hitTransform->forward());
}

void ShootingAttack::CreateHitFx(const ref<transform>& hitTransform, vector3 point, vector3 normal, ref<ITarget> target) {
    if (!hitEffect || !hitTransform) return;
    if (!target) target = hitTransform->object().get<ITarget>();
    if (hitEffectPlacement != HitEffectPlacement::HitPosition) {
        const bool atAimPosition = hitEffectPlacement == HitEffectPlacement::AimPosition && target;
        point = atAimPosition ? target->AimTransform()->position() : hitTransform->position();
        normal = hitTransform->forward();
    }
    const auto pools = PoolManager::Instance();
    const auto effect = pools ? pools->TryGetObject<ParticleEffect>(hitEffect->name) : ref<ParticleEffect>();
    if (effect) effect->object().transform.setPose(point + hitEffectPositionOffset, rotation::looking(normal));
}

}
