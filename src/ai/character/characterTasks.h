#pragma once
#include "ai/character/characterComponents.h"
#include "ai/graph/tasks/agentTasks.h"

// What a character who fights does. A graph that looks (the first secondary one) checks what he sees, keeps the list of his
// enemies and chooses one; another one acts.
namespace PlixVorhalAI::Content::Ai::Tasks {

using namespace Cognet::Content::AI::DataProviders;
using Cognet::AiTask, Cognet::AiTaskParams, Cognet::LoadBalancerConfig;
using Cognet::Content::AI::Tasks::AiJob, Cognet::Content::AI::Tasks::AiScanSurrounding;

class CharacterTask : public AiTask, protected characterComponents {
protected:
    void OnContextUpdated() override { findComponents(context); }
};

template <class T>
class CharacterTaskParams : public AiTaskParams<T>, protected characterComponents {
protected:
    void OnContextUpdated() override { findComponents(this->context); }
};

class AimingJob {};

// Seeing and remembering

/// Lists what he sees of what is around. What it is not told it takes from his brain.
class CheckVisibleObjects : public AiScanSurrounding {
public:
    bool checkVisibilityWithRaycast = false;  ///< Set by his brain.
    ref<FloatProvider> fovAngle;              ///< Degrees to either side; none: half of the brain's.
    ref<FloatProvider> alwaysVisibleDistance;
    bool drawFovRaycastsDebugLines = false;  ///< For editors.
    float debugLinesDuration = 0.5f;
    bool loadBalancedTask = false;  ///< Some of them in each turn, while the graph waits.
    LoadBalancerConfig loadBalancerConfig;
    int checksPerTick = 5;

    bool IsRunningTask() const override { return loadBalancedTask; }

    void Execute(float) override;

private:
    void OnContextUpdated() override;

    LoadBalancerConfig RunningTaskLbc() const override { return loadBalancerConfig; }

    bool StartExecuting() override;
    void Executing(float) override;

    /// Where he stands and looks, worked out once for all that he checks.
    struct fieldOfView {
        vector3 position, eye;
        float heading = 0, halfAngle = 0, alwaysVisibleRange = 0, range = 0;
        layerMask mask;
        ref<transform> body;
    };

    static float headingOf(vector3 direction) { return std::atan2(direction.z, direction.x) * 180 / 3.1415f; }

    void updateFieldOfView();
    bool canSee(objectBase&) const;
    void addIfVisible(const ref<objectBase>&);
    fieldOfView fov;
    ref<IFovMaskProvider> fovMaskProvider;
    ref<IFovPositionProvider> fovPositionProvider;
    ref<objectBase> ourChar, controlledCharacter;
    std::vector<ref<objectBase>> visibleObjects, nearbyTemp;
    std::size_t currentObjectId = 0;
};

/// Keeps what he knows of his enemies: who is new, who is out of sight, who is forgotten.
class UpdateTargetList : public CharacterTask {
public:
    ref<FloatProvider> targetNotSeenMemorySpan;  ///< Seconds.
    void Execute(float) override;
    ~UpdateTargetList() override;

private:
    void OnContextUpdated() override;
    void registerSighting(const ref<objectBase>&);
    void addTargetInfo(const ref<ITarget>&);
    void updateKnownTargets();
    ref<ITargetsDetectionCallbacks> targetsDetectionCallbacks;
    std::vector<ref<ITarget>> newTargets;
    std::vector<ref<TargetInfo>> tisToRemove;
    std::vector<std::unique_ptr<TargetInfo>> pooledInfos;  // owns what the pool lends
    std::unique_ptr<PlixModules::PlixUtilities::ObjectPool<TargetInfo>> targetInfoPool;
};

class UpdateTargetListSimple : public CharacterTask {
public:
    void Execute(float) override;
};

/// Of those whom he knows, the one that its scorers like best.
class SelectBestTarget : public CharacterTaskParams<ref<TargetInfo>> {
public:
    void Execute(float) override;

private:
    std::string DefaultDescription() const override {
        return "Sets ITargetProvider.TargetInfo to the highest scored one from ITargetInfosProvider.TargetInfos\n Required context: ITargetInfosProvider, ITargetProvider";
    }

    std::vector<ref<TargetInfo>> candidates;
};

/// Where danger comes from: amid his enemies, nearest to the strongest.
class CalculateDangerPosition : public CharacterTask {
public:
    float callInterval = 1;  ///< Seconds.
    void Execute(float) override;

private:
    double lastCallTime = -1e9;
};

// Moving

class MoveToTarget : public CharacterTask {
public:
    void Execute(float) override;

private:
    std::string DefaultDescription() const override { return "Moves  to target position or it's last seen position if it is not visible"; }
};

/// To so many metres a second, and what its own scorers add.
class SetCharacterSpeed : public CharacterTask, public Cognet::ITaskWithScorers {
public:
    float speed = 0;

    void Execute(float deltaTime) override { movement->MovementSpeed(speed + Score(deltaTime)); }
};

class SetCharacterState : public CharacterTask {
public:
    PlixVorhalAI::CharacterState state = PlixVorhalAI::CharacterState::None;

    void Execute(float) override { ContextAs<ICharacterStateProvider>()->CharacterState(state); }
};

class SetMoveTargetToNull : public CharacterTask {
public:
    void Execute(float) override { MoveTarget({}); }
};

class SetMovementSpeed : public CharacterTask {
public:
    PlixVorhalAI::MovementSpeed movementSpeed = PlixVorhalAI::MovementSpeed::Walking;

    void Execute(float) override { ContextAs<IMovementSpeedProvider>()->MovementSpeed(movementSpeed); }
};

class SetTargetAsMoveTarget : public CharacterTask {
public:
    void Execute(float) override;
};

class StopMoving : public CharacterTask {
public:
    void Execute(float) override { movement->Destination(movement->Position()); }
};

// Jobs. Their time is that of frames, so they want a turn in each.

/// Turns to his target until he has had it before him for a while. Among the jobs it is called "rotateTowardTarget".
class AimTowardTarget : public AiJob {
public:
    float rotationSpeed = 160;                 ///< Degrees a second.
    float timeInRightAngleToFinishAiming = 2;  ///< Seconds.

private:
    void switchedOn() override {
        if (name.empty()) name = "rotateTowardTarget";
    }

    void OnContextUpdated() override;
    void OnJobStart() override;
    void OnJobUpdate(float) override;
    void OnJobFinish() override;
    void OnDestroy() override;
    void releaseRotation();
    float currentRotationSpeed = 0, timeInRightAngle = 0;
    bool overridesRotation = false;
    ref<ITargetProvider> targetProvider;
    ref<ICharacterAnimation> characterAnimation;
};

class AttackJob : public AiJob {
public:
    ref<BoolProvider> animationEventBasedAttack;  ///< The clip deals the blow; none: as his brain has it.
    ref<FloatProvider> damageTime;                ///< Otherwise after so many seconds, or when the next attack is due.

private:
    void OnContextUpdated() override;
    void OnJobStart() override;
    void OnJobUpdate(float) override;

    void OnJobFinish() override { attackTime = 0; }

    std::string DefaultDescription() const override {
        return "Plays attack animation, plays attack sound and deal damage to current target";
    }

    bool isClipDriven() const;
    bool attacked = false, hasAnimation = false;
    float attackTime = 0, attackDuration = 2;
    ref<ICharacterAnimation> characterAnimation;
    ref<IAttackSoundPlayer> attackSoundPlayer;
    ref<IAttacker> attacker;
};

/// He is afraid for a while. Where he runs is for his graph to say.
class FleeJob : public AiJob {
public:
    float fleeTime = 5;  ///< Seconds.

private:
    void OnContextUpdated() override;
    void OnJobStart() override;
    void OnJobUpdate(float) override;
    void OnJobFinish() override;
    float currentFleeTime = 0;
    ref<ICharacterStateProvider> characterStateProvider;
};

}
