#pragma once
#include "ai/character/RagdollCreator.h"
#include "ai/character/TargetInfo.h"
#include "ai/support/common/AudioManager.h"

class soundSource;

namespace PlixModules::PlixLoadBalancer::Tasks {
class TaskHandler;
}

namespace PlixVorhalAI {

using PlixModules::PlixCommonGameLibrary::Audio::SoundConfig;

/// Chances in percent.
struct CharacterSounds {
    ref<SoundConfig> footstepSounds, gotHitSound;
    float chanceToPlayGotHitSound = 0;
    ref<SoundConfig> dieSound, fightSound;
    float chanceToPlayFightSound = 0;  ///< In each second of a fight.
    ref<SoundConfig> attackSound;
    float chanceToPlayAttackSound = 0;
};

class SoundsPreset : public asset {
public:
    PlixVorhalAI::CharacterSounds characterSounds;
};

/// The body of somebody who thinks by graphs: what he takes and deals, how he dies. His brain is a `CharacterAi`.
class Character : public component,
                  public ICharacter,
                  public IAttackAngle,
                  public IAttackRange,
                  public IAttackSoundPlayer,
                  public IAttacker,
                  public Cognet::IJobHandlerProvider,
                  public Cognet::IObjectDetectionCallbacks,
                  public ITargetsDetectionCallbacks {
public:
    RagdollCreator ragdollCreator;
    PlixVorhalAI::CharacterSounds characterSounds;
    event<float> onReceivedDamage;             ///< With what it cost him.
    event<> onAttack;                          ///< After each blow within reach, even if it hurt nobody.
    float walkingSpeed = 1, runningSpeed = 2;  ///< Metres a second.
    float armor = 20;
    float health = 100, maxHealth = 100;
    bool healthRegeneration = false;
    float healthRegenerationSpeed = 1;  ///< A second.
    bool useRagdoll = false;            ///< He falls limp; otherwise his animation dies.
    ref<PlixVorhalAI::Attack> attack;
    bool reserveDestinationPosition = false;
    bool showGuiInfo = false;     ///< A bar over his head.
    ref<transform> aimTransform;  ///< Where others aim; none: his head.
    event<> onKilled;
    bool removeDead = true;
    float removeDeadAfter = 30;  ///< Seconds.
    bool useSoundPreset = false;
    ref<PlixVorhalAI::SoundsPreset> soundsPreset;
    bool debugObjectDetecionEvents = false, debutTargetDetectionEvents = false;  ///< Tells in the log what he notices.
    callbackList<float, ref<objectBase>> onReceivedDamageAction;                 ///< What it cost him, and who it was.
    callbackList<ref<IDamageable>, float> onAttackAction;                        ///< Whom he hit, and what it cost that one.

    // What he is
    float Health() const override { return health; }

    void Health(float value) { health = clamp(value, 0, maxHealth); }  ///< Kills nobody.

    float MaxHealth() const override { return maxHealth; }

    virtual float Armor() const { return armor; }

    virtual void Armor(float value) { armor = value; }

    float WalkingSpeed() const override { return walkingSpeed; }

    void WalkingSpeed(float value) override { walkingSpeed = value; }

    float RunningSpeed() const override { return runningSpeed; }

    void RunningSpeed(float value) override { runningSpeed = value; }

    bool UseRagdoll() const { return useRagdoll; }

    void UseRagdoll(bool value) { useRagdoll = value; }

    bool HealthRegeneration() const { return healthRegeneration; }

    void HealthRegeneration(bool value) { healthRegeneration = value; }

    bool UseSoundPreset() const { return useSoundPreset; }

    void UseSoundPreset(bool value) { useSoundPreset = value; }

    const ref<PlixVorhalAI::SoundsPreset>& SoundsPreset() const { return soundsPreset; }

    void SoundsPreset(ref<PlixVorhalAI::SoundsPreset> value) { soundsPreset = value; }

    event<>& OnKilled() override { return onKilled; }

    event<>& OnAttack() { return onAttack; }

    event<float>& OnReceivedDamage() { return onReceivedDamage; }

    callbackList<float, ref<objectBase>>& OnReceivedDamageAction() { return onReceivedDamageAction; }

    callbackList<ref<IDamageable>, float>& OnAttackAction() { return onAttackAction; }

    ref<PlixVorhalAI::Attack> CurrentAttack() const override { return attack; }

    void CurrentAttack(ref<PlixVorhalAI::Attack> value) { attack = value; }

    virtual float Damage() const;
    virtual float DamagePerSecond() const;
    float AttackRange() const override;
    float AttackAngle() const override;

    float Danger() const override { return health * 0.1f * DamagePerSecond() * 0.1f; }

    ref<transform> Transform() const override;

    ref<objectBase> GetObject() override { return this; }

    ref<transform> HeadTransform() const;
    void HeadTransform(ref<transform>);
    ref<transform> AimTransform() const override;

    void AimTransform(ref<transform> value) { aimTransform = value; }

    ref<transform> VisibilityCheckTransform() const override;
    ref<Cognet::TaskHandler> AiJobHandler() const override;

    virtual ref<ICharacterAi> CharacterAi() const { return characterAi; }

    bool isKilled() const { return killed; }

    // What his brain says
    ref<PlixVorhalAI::AiGroup> AiGroup() const override { return characterAi ? characterAi->AiGroup() : nullptr; }

    void AiGroup(ref<PlixVorhalAI::AiGroup> value) override {
        if (characterAi) characterAi->AiGroup(value);
    }

    bool IsEnemy(ref<IRelationshipProvider> other, bool ownSideOnly) const override {
        return characterAi && characterAi->IsEnemy(other, ownSideOnly);
    }

    bool IsAlly(ref<IRelationshipProvider> other) const override { return characterAi && characterAi->IsAlly(other); }

    ref<ITarget> Target() const override { return characterAi ? characterAi->Target() : nullptr; }

    ref<PlixVorhalAI::TargetInfo> TargetInfo() const override { return characterAi ? characterAi->TargetInfo() : nullptr; }

    void TargetInfo(ref<PlixVorhalAI::TargetInfo> value) override {
        if (characterAi) characterAi->TargetInfo(value);
    }

    // What happens to him, and what he does
    float ReceiveDamage(float damage, ref<objectBase> damageSource = {}, DamageType = DamageType::Physical, vector3 hitPoint = {},
            vector3 hitForce = {}, float forceRadius = 0) override;
    void LookFor(ref<sceneObject> attacker);  ///< Unless he has somebody to fight or to follow: his graph leads him there.

    virtual void Kill() { Kill({}, {}, 0); }

    virtual void Kill(vector3 hitPoint, vector3 hitForce, float forceRadius);  ///< Once.
    virtual void Heal(float amount);
    void Attack() override;  ///< Strikes or shoots, unless his last attack was just now. Clips call it.
    void PlayAttackSound() override;
    virtual void PlayFootstepSound();                    ///< For clips to call.
    virtual void RemoveDeadBody(ref<sceneObject> body);  ///< After a while.

    callbackList<ref<objectBase>>& OnNewObjectDetected() override { return onNewObjectDetected; }

    callbackList<ref<objectBase>>& OnObjectNotDetectedAnymore() override { return onObjectNotDetectedAnymore; }

    callbackList<ref<ITarget>>& OnNewTargetDetected() override { return onNewTargetDetected; }

    callbackList<ref<ITarget>>& OnTargetNotSeenAnymore() override { return onTargetNotSeenAnymore; }

    callbackList<ref<ITarget>>& OnTargetVisibleAgain() override { return onTargetVisibleAgain; }

    callbackList<ref<ITarget>>& OnTargetForget() override { return onTargetForget; }

protected:
    virtual void FindReferences();
    virtual void MeleeAttack();
    virtual void Shoot();
    virtual void PlayAttackHitSound();
    virtual void PlayAttackAttackSound();
    virtual void KilledAnimation();
    virtual void KilledRagdoll(vector3 hitPoint, vector3 hitForce, float forceRadius);
    virtual void SetupRagdoll();
    virtual void SetupMovement();
    virtual void SetupRMHandler();
    virtual void HealthRegenerationLogic();
    void created() override;
    void start() override;
    void switchedOn() override;
    void switchedOff() override;
    void removedFromScene() override;

private:
    void Tick(float deltaTime);
    void letBlowsTurnToHim();
    void playSound(const ref<SoundConfig>&);
    void playVoice(const ref<SoundConfig>&, bool interrupts);
    void addDebugListeners();
    void logNewObject(ref<objectBase>);
    void logLostObject(ref<objectBase>);
    void logNewTarget(ref<ITarget>);
    void logUnseenTarget(ref<ITarget>);
    void logSeenAgain(ref<ITarget>);
    void logForgotten(ref<ITarget>);
    void endAllJobs();
    ref<ICharacterAi> characterAi;
    ref<sceneObject> lastAttacker;    // rewards for his death are his
    ref<transform> followedAttacker;  // whom he follows while he has no leader
    shared<Cognet::TaskHandler> aiJobHandler;
    ref<soundSource> audioSource;
    double lastTimeAttack = -3.4028235e38;
    ref<IMovementRootMotionHandler> movementRootMotionHandler;
    bool killed = false, countedAsActive = false;
    callbackList<ref<objectBase>> onNewObjectDetected, onObjectNotDetectedAnymore;
    callbackList<ref<ITarget>> onNewTargetDetected, onTargetNotSeenAnymore, onTargetVisibleAgain, onTargetForget;
};

}
