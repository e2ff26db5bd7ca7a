#include "ai/character/Character.h"
#include "ai/character/Attack.h"
#include "ai/character/CharacterAnimation.h"
#include "ai/character/LookAt.h"
#include "ai/character/VorhalAIManager.h"
#include "ai/graph/Ai.h"
#include "ai/graph/tasks/taskBases.h"
#include "ai/support/tasks/TaskHandler.h"
#include "ai/support/tools/Utilities.h"
#include "damage/health.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"

namespace PlixVorhalAI {

using PlixModules::PlixUtilities::RandomChance;

float Character::Damage() const { return attack ? attack->Damage() : 0; }

float Character::DamagePerSecond() const { return attack ? attack->Damage() / attack->AttackInterval() : 0; }

float Character::AttackRange() const { return attack ? attack->Range() : 0; }

float Character::AttackAngle() const { return attack ? attack->AttackAngle() : 0; }

ref<transform> Character::Transform() const { return &object().transform; }

ref<transform> Character::HeadTransform() const { return characterAi ? characterAi->HeadTransform() : ref<transform>(); }

void Character::HeadTransform(ref<transform> value) {
    if (characterAi) characterAi->HeadTransform(value);
}

ref<transform> Character::VisibilityCheckTransform() const {
    const auto head = HeadTransform();
    return head ? head : Transform();
}

ref<transform> Character::AimTransform() const { return aimTransform ? aimTransform : VisibilityCheckTransform(); }

ref<Cognet::TaskHandler> Character::AiJobHandler() const { return aiJobHandler.get(); }

// Damage

float Character::ReceiveDamage(float damage, ref<objectBase> damageSource, DamageType type, vector3 hitPoint, vector3 hitForce,
        float forceRadius) {
    if (killed || isRemoved()) return 0;
    if (RandomChance::Get(characterSounds.chanceToPlayGotHitSound)) playVoice(characterSounds.gotHitSound, true);
    const float damageTaken = std::max(VorhalAIManager::CalculateDamage(*this, damage, type), 0.f);
    Health(health - damageTaken);
    if (damageTaken > 0) {
        if (const auto* const attacker = dynamic_cast<component*>(damageSource.get())) LookFor(&attacker->object());
        onReceivedDamageAction(damageTaken, damageSource);
        onReceivedDamage(damageTaken);
    }
    if (health <= 0) Kill(hitPoint, hitForce, forceRadius);
    return damageTaken;
}

void Character::LookFor(ref<sceneObject> attacker) {
    if (!attacker || attacker == &object()) return;  // fire and poison hurt him in his own name
    lastAttacker = attacker;
    if (!characterAi || killed || Target()) return;
    const auto leader = characterAi->FollowTarget();
    if (!leader || leader == followedAttacker) characterAi->FollowTarget(followedAttacker = &attacker->transform);
}

void Character::Heal(float amount) { Health(health + std::max(amount, 0.f)); }

/// Skips their finish callbacks by default: a `FleeJob` would set his state to `Normal` as he dies.
void Character::endAllJobs() {
    aiJobHandler->ClearQueue();
    for (const auto& task : aiJobHandler->RunningTasks()) {
        if (!task) continue;
        const auto* const job = dynamic_cast<const Cognet::Content::AI::Tasks::AiJob*>(task.get());
        if (!job || !job->CallOnJobFinishWhenNullContext()) task->OnTaskFinish().clear();
        task->FinishTask();
    }
}

void Character::Kill(vector3 hitPoint, vector3 hitForce, float forceRadius) {
    if (std::exchange(killed, true) || isRemoved()) return;
    if (!aiJobHandler) {  // he has never been awake: nobody will look for a body
        onKilled();
        return world().destroy(&object());
    }
    endAllJobs();
    if (characterAi) characterAi->Enabled(false);
    if (audioSource) audioSource->stop();
    playSound(characterSounds.dieSound);
    if (const auto mainHealth = object().get<::health>()) {  // for all others, too
        hitInfo deadlyHit;
        deadlyHit.attacker = lastAttacker;
        deadlyHit.damagePosition = AimTransform()->position();
        mainHealth->killCharacter(deadlyHit);
    }
    onKilled();
    if (isRemoved()) return;
    if (useRagdoll) KilledRagdoll(hitPoint, hitForce, forceRadius);
    else KilledAnimation();
}

void Character::KilledRagdoll(vector3 hitPoint, vector3 hitForce, float forceRadius) {
    const auto movement = characterAi ? characterAi->Movement() : ref<IMovement>();
    const auto body = ragdollCreator.Create(movement ? movement->Velocity() : vector3(), object().transform.localScale());
    ragdollCreator.ApplyPointForce(hitForce, hitPoint, forceRadius);
    if (removeDead && body) RemoveDeadBody(body);
    world().destroy(&object());
}

template <class T>
static void destroyPart(const ref<T>& part) {
    world().destroy(ref<objectBase>(dynamic_cast<objectBase*>(part.get())));
}

void Character::KilledAnimation() {
    if (removeDead) RemoveDeadBody(&object());
    const auto animation = characterAi ? characterAi->CharacterAnimation() : ref<ICharacterAnimation>();
    if (animation) animation->PlayDeathAnimation();
    destroyPart(movementRootMotionHandler);
    if (characterAi) destroyPart(characterAi->Movement());
    destroyPart(object().get<LookAt>());
    if (auto* const part = dynamic_cast<component*>(animation.get())) part->setEnabled(false);
    world().destroy(this);
    if (const auto ai = characterAi ? characterAi->Ai() : ref<Cognet::Ai>()) {
        if (&ai->object() == &object()) world().destroy(ai);  // the body stays
        else world().destroy(&ai->object());
    }
    destroyPart(characterAi);
    if (object().get<rigidBody>()) object().add<DisableRigidbodyOnSleep>()->removeColliders = true;  // he may have died in the air
    else destroyPart(object().get<collider>());
}

void Character::RemoveDeadBody(ref<sceneObject> body) {
    if (body) body->add<DestroySceneObjectAfter>()->destroyAfter = removeDeadAfter;
}

// Attacks

void Character::Attack() {
    if (killed || !attack || gameTime().time - lastTimeAttack < static_cast<double>(attack->AttackInterval())) return;
    lastTimeAttack = gameTime().time;
    if (attack->AttackType() == AttackType::Melee) MeleeAttack();
    else if (attack->AttackType() == AttackType::Shooting) Shoot();
}

/// Who is switched off lies in a pool or sleeps: nobody hits him there.
static bool isActiveTarget(const ref<ITarget>& target) { return target && target->Transform()->object().isActiveInScene(); }

void Character::MeleeAttack() {
    const auto target = Target();
    PlayAttackAttackSound();
    if (!isActiveTarget(target)
            || distance(object().transform.position(), target->NearestPoint(object().transform.position())) > AttackRange())
        return;
    const ref<IDamageable> victim = as<IDamageable>(target);
    const float damageDealt = victim ? victim->ReceiveDamage(VorhalAIManager::CalculateAttack(*this), this,
                                      attack ? attack->DamageType() : DamageType::Physical, {}, {}, 0)
                                     : 0;
    if (isRemoved() || killed) return;
    if (damageDealt > 0) PlayAttackHitSound();
    onAttackAction(victim, damageDealt);
    onAttack();
}

void Character::Shoot() {
    const auto target = Target();
    if (auto* const gun = dynamic_cast<ShootingAttack*>(attack.get()); gun && isActiveTarget(target)) gun->Shoot(*this, target);
}

}
