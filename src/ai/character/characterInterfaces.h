/*
 * Declares the contracts by which bodies, brains and graph elements reach each other without
 * knowing the concrete classes. The body interfaces meet in `ICharacter`, the brain interfaces in
 * `ICharacterAi`. Graph elements cast their context to the one interface they need, and may cast a
 * target or a nearby object the same way. Targets and relationships are offered on both sides, so
 * such a question can be put to a body or to a brain.
 */
#pragma once
#include "ai/graph/contexts.h"
#include "platform/reflection/event.h"

class animator;

namespace PlixModules::PlixCognet {
class Ai;
}

// What characters who think by graphs know of each other, and what their graphs know of them.
namespace PlixVorhalAI {

namespace Cognet = PlixModules::PlixCognet;
namespace Contexts = PlixModules::PlixCognet::Content::AI::Contexts;
using Cognet::Content::IMovement, Cognet::Content::Scanners::IScannable;

// Declarations are enough here, since these types are named only in refs, references and
// signatures. Whoever uses their members must include the full definitions.
class AiGroup;
class Attack;
class TargetInfo;
struct Waypoint;

enum class DamageType { Physical, Magic };  ///< Armour does not help against magic.
enum class AttackType { Melee, Shooting };
// The values run from 0 for `None` to 3 for `Flee`. A new state put between two others would shift
// the numbers of those after it.
enum class CharacterState { None, Normal, Combat, Flee };  ///< Its animator knows them by these numbers.
enum class MovementSpeed { Walking, Running };

// Bodies

class IDangerProvider {
public:
    virtual ~IDangerProvider() = default;
    // `DangerScorer` adds these up for known enemies and for nearby allies, then divides one sum
    // by the other, so all characters need the same scale.
    virtual float Danger() const = 0;
};

class IVisibilityCheckTransformProvider {
public:
    virtual ~IVisibilityCheckTransformProvider() = default;
    virtual ref<transform> VisibilityCheckTransform() const = 0;  ///< Who sees it, sees him.
};

class ITarget : public IVisibilityCheckTransformProvider, public IDangerProvider {
public:
    virtual ref<transform> Transform() const = 0;
    virtual ref<transform> AimTransform() const = 0;  ///< Where shots go.

    // The default ignores the given point and answers the target's own position, so `Transform()`
    // must not be empty. A wide body can override it: range checks measure to this point, and
    // would otherwise demand that the attacker reach its middle.
    virtual vector3 NearestPoint(vector3) const { return Transform()->position(); }  ///< Where blows from there meet it.
};

class IMovingTarget : public ITarget {
public:
    virtual vector3 Velocity() const = 0;
};

class IHealth {
public:
    virtual ~IHealth() = default;
    virtual float Health() const = 0;
    // Used as a divisor for the share of health left, so it must not be 0.
    virtual float MaxHealth() const = 0;
};

class IDamageable {
public:
    virtual ~IDamageable() = default;
    /// Answers what it has really cost him.
    virtual float ReceiveDamage(float damage, ref<objectBase> damageSource, DamageType, vector3 hitPoint, vector3 hitForce,
            float forceRadius) = 0;
};

class IRelationshipProvider {
public:
    virtual ~IRelationshipProvider() = default;
    // With `ownSideOnly` true the answer needs no question back to `other`, so two sides that
    // consult each other do not go round forever.
    virtual bool IsEnemy(ref<IRelationshipProvider> other, bool ownSideOnly) const = 0;  ///< `ownSideOnly`: only what this side says.
    // `DangerScorer` passes the asker's context here, which may be a brain and not a body.
    virtual bool IsAlly(ref<IRelationshipProvider> other) const = 0;
    // The type is written with its namespace because the method of the same name hides it inside
    // the class. The same holds for the other getters named after their type.
    virtual ref<PlixVorhalAI::AiGroup> AiGroup() const = 0;
    virtual void AiGroup(ref<PlixVorhalAI::AiGroup>) = 0;
};

// Bodies offer this as well as brains, so a scorer can cast a target to it and learn whom that
// target is after.
class ITargetProvider {
public:
    virtual ~ITargetProvider() = default;
    // May be empty when he has no target; callers test it before use.
    virtual ref<ITarget> Target() const = 0;
    virtual ref<PlixVorhalAI::TargetInfo> TargetInfo() const = 0;
    virtual void TargetInfo(ref<PlixVorhalAI::TargetInfo>) = 0;
};

// All that a body offers, in one type. Since `ITarget` brings `IDangerProvider` with it, an object
// found nearby can be cast to ask for its danger and its relationships alike.
class ICharacter : public IHealth,
                   public ITarget,
                   public IScannable,
                   public IDamageable,
                   public IRelationshipProvider,
                   public ITargetProvider {
public:
    virtual event<>& OnKilled() = 0;
    virtual float RunningSpeed() const = 0;
    virtual void RunningSpeed(float) = 0;
    virtual float WalkingSpeed() const = 0;
    virtual void WalkingSpeed(float) = 0;
};

class IAttackAngle {
public:
    virtual ~IAttackAngle() = default;
    // Measured from straight ahead to either side, so 30 covers an arc of 60. A target exactly on
    // the edge counts as outside.
    virtual float AttackAngle() const = 0;
};

class IAttackRange {
public:
    virtual ~IAttackRange() = default;
    // Distances are divided by this to get the share of range used, so it must not be 0.
    virtual float AttackRange() const = 0;
};

class IAttackSoundPlayer {
public:
    virtual ~IAttackSoundPlayer() = default;
    virtual void PlayAttackSound() = 0;
};

class IAttacker {
public:
    virtual ~IAttacker() = default;
    virtual void Attack() = 0;
    // May be empty; `HasRangedWeapon` then rates him as one without a ranged weapon.
    virtual ref<PlixVorhalAI::Attack> CurrentAttack() const = 0;
};

// Each getter hands out the list itself, so that a listener can add itself to just the change it
// cares about.
class ITargetsDetectionCallbacks {
public:
    virtual ~ITargetsDetectionCallbacks() = default;
    virtual callbackList<ref<ITarget>>& OnNewTargetDetected() = 0;
    virtual callbackList<ref<ITarget>>& OnTargetNotSeenAnymore() = 0;
    virtual callbackList<ref<ITarget>>& OnTargetVisibleAgain() = 0;
    virtual callbackList<ref<ITarget>>& OnTargetForget() = 0;
};

/// Lets the animation move the body.
class IMovementRootMotionHandler {
public:
    // Pure, so that the class stays abstract although it has no other method. Its body stands in
    // VorhalAIManager.cpp.
    virtual ~IMovementRootMotionHandler() = 0;
};

class ICharacterAnimation {
public:
    virtual ~ICharacterAnimation() = default;
    virtual bool UseRootMotion() const = 0;
    virtual ref<animator> Animator() const = 0;
    virtual void Moving(bool) = 0;
    virtual void Rotating(bool) = 0;
    virtual void RotatingSpeed(float) = 0;
    virtual void SetState(int state) = 0;
    virtual void PlayAttackAnim() = 0;
    virtual void PlayDeathAnimation() = 0;
};

// Brains

class ICharacterProvider {
public:
    virtual ~ICharacterProvider() = default;
    // The way from brain to body. Scorers compare the result with other characters' targets,
    // because it is the body that others aim at.
    virtual ref<ICharacter> Character() const = 0;
};

class IFovMaskProvider {
public:
    virtual ~IFovMaskProvider() = default;
    virtual layerMask FovMask() const = 0;
};

class IDetectionRangeProvider {
public:
    virtual ~IDetectionRangeProvider() = default;
    virtual float DetectionRange() const = 0;
};

class IFovPositionProvider {
public:
    virtual ~IFovPositionProvider() = default;
    virtual vector3 FovPosition() const = 0;
};

class ICharacterStateProvider {
public:
    virtual ~ICharacterStateProvider() = default;
    virtual PlixVorhalAI::CharacterState CharacterState() const = 0;
    virtual void CharacterState(PlixVorhalAI::CharacterState) = 0;
};

class IMovementSpeedProvider {
public:
    virtual ~IMovementSpeedProvider() = default;
    virtual PlixVorhalAI::MovementSpeed MovementSpeed() const = 0;
    virtual void MovementSpeed(PlixVorhalAI::MovementSpeed) = 0;
};

class ICharacterAnimationProvider {
public:
    virtual ~ICharacterAnimationProvider() = default;
    virtual ref<ICharacterAnimation> CharacterAnimation() const = 0;
};

class ICourageProvider {
public:
    virtual ~ICourageProvider() = default;
    virtual float Courage() const = 0;
    virtual void Courage(float) = 0;
};

class ITargetInfosProvider {
public:
    virtual ~ITargetInfosProvider() = default;
    // Hands out the brain's own list, so changes made through it stay. Entries can be empty or
    // lack a target; readers that only count or add up test for both.
    virtual std::vector<ref<TargetInfo>>& TargetInfos() = 0;
    virtual ref<TargetInfo> TargetInfosDict(const ref<ITarget>&) const = 0;  ///< What he knows of that one; empty: nothing.
};

class IDangerPositionProvider {
public:
    virtual ~IDangerPositionProvider() = default;
    virtual vector3 DangerPosition() const = 0;
    virtual void DangerPosition(vector3) = 0;
};

class ITargetListProvider {
public:
    virtual ~ITargetListProvider() = default;
    virtual std::vector<ref<ITarget>>& Targets() = 0;
};

// All that a graph can ask of a character's brain. Health is not among these, so scorers take it
// from the body or from a component on the same object. A class that implements this can be cast
// from any one of these interfaces to the others.
class ICharacterAi : public Contexts::IMovementProvider,
                     public Contexts::IMovementScannerProvider,
                     public Contexts::IEnvironmentScannerProvider,
                     public Contexts::IMoveTargetProvider,
                     public Contexts::IWaypointsProvider,
                     public Contexts::INearbyObjectsProvider,
                     public ICharacterProvider,
                     public ITargetProvider,
                     public IFovMaskProvider,
                     public IDetectionRangeProvider,
                     public IFovPositionProvider,
                     public ICharacterStateProvider,
                     public IMovementSpeedProvider,
                     public ICharacterAnimationProvider,
                     public ICourageProvider,
                     public ITargetInfosProvider,
                     public IRelationshipProvider {
public:
    virtual ref<transform> HeadTransform() const = 0;
    virtual void HeadTransform(ref<transform>) = 0;
    virtual bool Enabled() const = 0;
    virtual void Enabled(bool) = 0;
    virtual ref<Cognet::Ai> Ai() const = 0;
    // A reference to the brain's own list, not a copy of it.
    virtual std::vector<Waypoint>& Waypoints() = 0;
};

}
