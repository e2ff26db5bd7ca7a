/*
 * Gives a graph the numbers by which it chooses. One family rates how things stand and ignores the
 * value passed to it; the other is built on templates and rates the target record or place it is
 * given. Both fill their refs through `findComponents` when the context is updated, which must
 * happen before a score is asked for. Many scores then follow those refs without a test, so the
 * context has to offer the interfaces they use.
 */
#pragma once
#include "ai/character/characterComponents.h"
#include "ai/graph/scorers/scorerBases.h"

// Scorers for who fights: his target, the danger around him, his health and what he can reach. Where there is no living
// target, those that measure it answer 0.
class CharacterScorerCurveBase : public PlixModules::PlixCognet::AiScorer, protected PlixVorhalAI::Content::Ai::characterComponents {
public:
    ::curve curve = ::curve::line(0, 0, 1, 1);

    // The curve shapes the value and `score` sets its size: on the default line, 0.5 with a
    // `score` of 20 gives 10.
    float GetScoreFromCurve(float x) const { return curve.at(x) * score; }

protected:
    // A subclass that overrides this must still call `findComponents`, or its refs stay unfilled.
    void OnContextUpdated() override { findComponents(context); }
};

namespace PlixVorhalAI::Content::Ai::Scorers {

using namespace Cognet::Content::AI::DataProviders;
using Cognet::AiScorer, Cognet::AiScorerParams;
using Cognet::Content::AI::Scorers::manhattanDistance;

class CharacterScorer : public AiScorer, protected characterComponents {
protected:
    void OnContextUpdated() override { findComponents(context); }
};

// Brings the base, which is declared outside the namespaces, in among the other scorers.
class CharacterScorerCurve : public CharacterScorerCurveBase {};

/// The same for scorers that rate one of many.
template <class T>
class characterScorerParams : public AiScorerParams<T>, protected characterComponents {
protected:
    // `this->` is needed because the base depends on `T`, and the compiler does not look there for
    // a bare name.
    void OnContextUpdated() override { findComponents(this->context); }
};

template <class T>
class characterScorerCurveParams : public characterScorerParams<T> {
public:
    ::curve curve = ::curve::line(0, 0, 1, 1);

    // Repeated from the other curve base because this family descends from a different scorer
    // class.
    float GetScoreFromCurve(float x) const { return curve.at(x) * this->score; }
};

// How things stand

/// Busy with a priority above `higherThan`.
class BusyHigherThan : public CharacterScorer {
public:
    // `scoreIfLower` is also the answer when the priority equals `higherThan`.
    int higherThan = 0, scoreIfLower = 0;
    float Score(float) override;
};

class BusyScorer : public CharacterScorer {
public:
    // Grows with the priority and has no upper limit: priority 3 with a `score` of 2 gives 6.
    float Score(float) override;

private:
    std::string DefaultDescription() const override { return "Returns IJobHandlerProvider.AiJobHandler.BusyPriority multiplied by score"; }
};

class CanSeeTarget : public CharacterScorer {
public:
    // The underscore is there because `not` is an operator word in C++.
    float not_ = 0;  ///< When he does not.

    // The record is tested before its flag, so having no target at all also gives `not_`.
    float Score(float) override { return currentTargetInfo() && currentTargetInfo()->visible ? score : not_; }

private:
    std::string DefaultDescription() const override { return "Returns set score if we can see current target"; }
};

class CharacterState : public CharacterScorer {
public:
    // The full name is needed, since inside this class `CharacterState` means the scorer itself.
    PlixVorhalAI::CharacterState state = PlixVorhalAI::CharacterState::None;
    float falseScore = 0;

    // The context is cast at each call and used at once, so it must be an
    // `ICharacterStateProvider`.
    float Score(float) override { return ContextAs<ICharacterStateProvider>()->CharacterState() == state ? score : falseScore; }
};

class CourageScorer : public CharacterScorer {
public:
    float Score(float) override { return ContextAs<ICourageProvider>()->Courage() * score; }
};

/// How much stronger his enemies are than he and his friends: 1 is even.
class DangerScorer : public CharacterScorer {
public:
    // Needs a context that offers both target records and nearby objects.
    float Score(float) override;

private:
    std::string DefaultDescription() const override {
        return "Calculated danger value using IDangerProvider from nearby objects \nRequired context: INearbyObjectsProvider, IRelationshipProvider";
    }
};

class DistanceToTargetVsWeaponRangeScorer : public CharacterScorerCurveBase {
public:
    float Score(float) override;

private:
    std::string DefaultDescription() const override {
        return "Returns percentage of used range to current target\n Required context: IAttackRange, IMovement, ITargetProvider";
    }
};

class HasRangedWeapon : public CharacterScorer {
public:
    // Also the answer when he has no current attack.
    float scoreNoRangedWeapon = 0;
    float Score(float) override;
};

class HasTarget : public CharacterScorer {
public:
    float not_ = 0;

    float Score(float) override { return currentTarget() ? score : not_; }
};

class HealthPercentScorer : public CharacterScorerCurveBase {
public:
    // Health 30 of 120 goes to the curve as 0.25. The context must have provided a character.
    float Score(float) override { return GetScoreFromCurve(character->Health() / character->MaxHealth()); }
};

class HealthScorer : public CharacterScorer {
public:
    // Uses the plain amount, not the share: 30 points count the same for somebody with at most 40
    // as for somebody with at most 400. The health is looked for as a component, not through
    // `character`.
    float Score(float) override { return GetComponentFromContext<IHealth>()->Health() * score; }

private:
    std::string DefaultDescription() const override { return "Returns IHealth.Health multiplied by score.\nRequired context: IHealth"; }
};

class IsTargetInAttackAngle : public CharacterScorer {
public:
    // Given only when there is a target outside the angle; without a target the answer is 0.
    float notInAttackAngleScore = 0;
    float Score(float) override;

private:
    std::string DefaultDescription() const override {
        return "Make sure ITargetProvider.Target won't be null before using this scorer\n Required context: ITargetProvider, IAttackAngle, IMovement";
    }
};

class IsTargetInAttackRange : public CharacterScorer {
public:
    // Also given when the target is exactly at the limit of the range. Without a target the answer
    // is 0, not this.
    float scoreNotInRange = 0;
    float Score(float) override;

private:
    std::string DefaultDescription() const override { return "Required context: IMovement, ITargetProvider, IAttackRange"; }
};

/// Also those that he only remembers.
class KnowsAboutTargets : public CharacterScorer {
public:
    float not_ = 0;

    float Score(float) override { return knowsAny() ? score : not_; }

protected:
    // True as soon as one record has a target, whether or not that target is visible.
    bool knowsAny() const;

private:
    std::string DefaultDescription() const override {
        return "Returns score when ITargetInfosProvider.TargetInfos has any entries\n Required context: ITargetInfosProvider";
    }
};

class SeeAnyTargets : public CharacterScorer {
public:
    float falseScore = 0;
    float Score(float) override;

private:
    std::string DefaultDescription() const override {
        return "Returns score when ITargetListProvider.Targets has any entries.\n Required context: ITargetListProvider";
    }
};

// One of those whom he knows

using targetInfoRef = ref<TargetInfo>;

class CourageAiScorerParams : public characterScorerCurveParams<targetInfoRef> {
public:
    // Read at each score and used as the divisor, so it must not give 0. A target for whom no
    // courage is found scores 0.
    ref<FloatProvider> courage;  ///< Where the curve ends.
    float Score(targetInfoRef) override;
};

class CurrentTargetTargetsMe : public characterScorerParams<targetInfoRef> {
public:
    // Compares the other's target with our body, not with our brain.
    float Score(targetInfoRef) override;
};

class HealthScorerCurve : public characterScorerCurveParams<targetInfoRef> {
public:
    // A fixed yardstick, not the target's own maximum: 50 health gives 0.5 whether he could have
    // 50 or 500.
    float health = 100;
    float Score(targetInfoRef) override;

private:
    std::string DefaultDescription() const override { return "Target must have IHealth implemented"; }
};

class IsCurrentTarget : public characterScorerParams<targetInfoRef> {
public:
    // The test for an empty `info` comes first, since it would otherwise equal an empty current
    // record. Records are compared, not their targets.
    float Score(targetInfoRef info) override { return info && info == currentTargetInfo() ? score : 0; }
};

class TargetDanger : public characterScorerParams<targetInfoRef> {
public:
    // Needs a record that has a target.
    float Score(targetInfoRef info) override { return info->target->Danger() * score; }
};

class TargetDangerCurve : public characterScorerCurveParams<targetInfoRef> {
public:
    float danger = 0;  ///< The curve's end; 0: always that.

    // At 0 the curve is read at 1 without a division or a look at the target. Otherwise a target
    // of danger 3 with the end at 4 gives 0.75.
    float Score(targetInfoRef info) override { return GetScoreFromCurve(danger == 0 ? 1 : info->target->Danger() / danger); }
};

class TargetProximity : public characterScorerCurveParams<targetInfoRef> {
public:
    ref<FloatProvider> distance;
    ref<Vector3Provider> positionToMeasure;

    // Measured from the provider's point, which need not be where the character stands. A
    // Manhattan distance of 12 with `distance` giving 30 goes to the curve as 0.4.
    float Score(targetInfoRef info) override {
        return GetScoreFromCurve(manhattanDistance(info->target->Transform()->position(), positionToMeasure->GetData())
                / distance->GetData());
    }
};

class TargetVisible : public characterScorerParams<targetInfoRef> {
public:
    float not_ = 0;

    // Goes by the flag of the last look, so a target that has since hidden can still count as
    // visible.
    float Score(targetInfoRef info) override { return info->visible ? score : not_; }
};

// One of many places

class SimpleDistanceToPosition : public Cognet::Content::AI::Scorers::SimpleProximityAiScorerParams {
public:
    ref<Vector3Provider> position;

private:
    // Supplies only the point to measure from; the rating itself is left to the base class.
    vector3 PositionToMeasure() override { return position->GetData(); }
};

}

namespace PlixVorhalAI::Content::Ai::Tasks {

using namespace Cognet::Content::AI::DataProviders;
using Scorers::characterScorerCurveParams;

class ProximityToTargetScorerParams : public characterScorerCurveParams<vector3> {
public:
    // The Manhattan distance at which the curve is read at 1; places farther off go beyond that.
    float distance = 10;
    float Score(vector3 position) override;
};

class DistToPositionVsRangeScorerParams : public characterScorerCurveParams<vector3> {
public:
    // Any position will do, not just the target's. While it is not valid, each place scores 0.
    ref<Vector3Provider> positionProvider;
    float Score(vector3 position) override;

private:
    std::string DefaultDescription() const override {
        return "Distance to position divided by attack range. Reuqired context: ITargetProvider, IAttackRange";
    }
};

/// Likes places from which his weapon just reaches the target.
class ProximityToRangeScorerParams : public characterScorerCurveParams<vector3> {
public:
    // Scales the gap between distance and range, not the distance itself. With range 6 and this at
    // 10, places 1 and 11 away from the target both give 0.5.
    float distance = 10;
    float Score(vector3 position) override;

private:
    std::string DefaultDescription() const override {
        return "Distance to target minus range divided distance. Reuqired context: ITargetProvider, IAttackRange";
    }
};

}
