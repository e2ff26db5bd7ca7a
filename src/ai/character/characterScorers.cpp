/*
 * Computes the longer scores: how the character stands, how one known target rates, and how one
 * place rates. They read the refs that were filled at the last context update. Scorers with a
 * curve divide a measured value by a reference value, look the quotient up on the curve and
 * multiply by `score`. A missing target gives 0 in those that measure the current one.
 */
#include "ai/character/characterScorers.h"
#include "ai/character/Attack.h"
#include "ai/support/tasks/TaskHandler.h"

namespace PlixVorhalAI::Content::Ai {
namespace Scorers {

// The comparison is strict: with `higherThan` 2, a priority of 2 still gets `scoreIfLower`.
float BusyHigherThan::Score(float) { return jobHandler->BusyPriority() > higherThan ? score : static_cast<float>(scoreIfLower); }

float BusyScorer::Score(float) { return static_cast<float>(jobHandler->BusyPriority()) * score; }

float DangerScorer::Score(float) {
    float enemyDanger = 0, allyDanger = 0;
    for (const auto& info : targetInfoProvider->TargetInfos())
        if (info && info->target) enemyDanger += info->target->Danger();
    for (const auto& nearby : NearbyObjects()) {
        const auto* const relationships = dynamic_cast<IRelationshipProvider*>(nearby.get());
        const auto* const dangerProvider = relationships ? dynamic_cast<IDangerProvider*>(nearby.get()) : nullptr;
        // The neighbour is asked whether he counts us as an ally, so the answer comes from his
        // side.
        if (dangerProvider && relationships->IsAlly(ourCharacter)) allyDanger += dangerProvider->Danger();
    }
    // Both sums count as at least 1, which also rules out division by zero. Enemies 6 against
    // allies 2 gives 3; no enemies against allies 4 gives 0.25; nobody at all gives 1, each times
    // `score`.
    return std::max(enemyDanger, 1.f) / std::max(allyDanger, 1.f) * score;
}

float DistanceToTargetVsWeaponRangeScorer::Score(float) {
    const auto target = currentTarget();
    return target
            ? GetScoreFromCurve(distance(movement->Position(), target->NearestPoint(movement->Position())) / attackRange->AttackRange())
            : 0;
}

float HasRangedWeapon::Score(float) {
    const auto currentAttack = attacker->CurrentAttack();
    return currentAttack && currentAttack->AttackType() == AttackType::Shooting ? score : scoreNoRangedWeapon;
}

float IsTargetInAttackAngle::Score(float) {
    const auto target = currentTarget();
    if (!target) return 0;
    vector3 toTarget = target->Transform()->position() - movement->Position();
    // Height is dropped so that a target up a slope straight ahead does not seem to be off to one
    // side.
    toTarget.y = 0;
    return angleBetween(movement->Rotation() * vector3::forward, toTarget) < GetComponentFromContext<IAttackAngle>()->AttackAngle()
            ? score
            : notInAttackAngleScore;
}

float IsTargetInAttackRange::Score(float) {
    const auto target = currentTarget();
    if (!target) return 0;
    const vector3 toTarget = target->NearestPoint(movement->Position()) - movement->Position();
    // Only the ground distance counts: an offset of 3, 5 and 4 has length 5 and lies within a
    // range of 6, though the full distance is about 7.1.
    return length(vector2{toTarget.x, toTarget.z}) < attackRange->AttackRange() ? score : scoreNotInRange;
}

static bool hasAnyTarget(const std::vector<ref<TargetInfo>>& infos) {
    // An entry that has lost its target does not count as knowing somebody.
    return std::any_of(infos.begin(), infos.end(), [](const auto& info) { return info && info->target; });
}

bool KnowsAboutTargets::knowsAny() const { return hasAnyTarget(targetInfoProvider->TargetInfos()); }

float SeeAnyTargets::Score(float) { return hasAnyTarget(targetInfoProvider->TargetInfos()) ? score : falseScore; }

template <class T>
static T* targetAs(const targetInfoRef& info) {
    // A null pointer casts to null, so an empty `info`, an empty target and a target of the wrong
    // kind all come out alike, and callers need one test.
    return info ? dynamic_cast<T*>(info->target.get()) : nullptr;
}

/// Courage and the like belong to the brain; the body is what one sees.
static ICourageProvider* courageProviderOf(const targetInfoRef& info) {
    // The target itself is tried first. Failing that, a character's object is searched with
    // `getBelow`.
    if (auto* const provider = targetAs<ICourageProvider>(info)) return provider;
    const auto* const body = targetAs<ICharacter>(info);
    return body ? body->Transform()->object().getBelow<ICourageProvider>().get() : nullptr;
}

float CourageAiScorerParams::Score(targetInfoRef info) {
    const auto* const courageProvider = courageProviderOf(info);
    // Courage 30 against a reference of 60 goes to the curve as 0.5.
    return courageProvider ? GetScoreFromCurve(courageProvider->Courage() / courage->GetData()) : 0;
}

float CurrentTargetTargetsMe::Score(targetInfoRef info) {
    const auto* const infoTargetProvider = currentTarget() ? targetAs<ITargetProvider>(info) : nullptr;
    // The other's target is tested before the comparison, since an empty one would equal an empty
    // `character`.
    return infoTargetProvider && infoTargetProvider->Target() && infoTargetProvider->Target() == character ? score : 0;
}

float HealthScorerCurve::Score(targetInfoRef info) {
    const auto* const healthProvider = targetAs<IHealth>(info);
    return healthProvider ? GetScoreFromCurve(healthProvider->Health() / health) : 0;
}

}

namespace Tasks {

float ProximityToTargetScorerParams::Score(vector3 position) {
    const auto target = currentTarget();
    // The Manhattan distance adds up the differences along the axes: 3 along one and 4 along
    // another make 7, not 5, and with `distance` 10 the curve gets 0.7.
    return target ? GetScoreFromCurve(Scorers::manhattanDistance(position, target->Transform()->position()) / distance) : 0;
}

float DistToPositionVsRangeScorerParams::Score(vector3 position) {
    // The provider is checked first, so that a position it cannot give is not measured as if it
    // were real.
    return positionProvider->ValidateData()
            ? GetScoreFromCurve(::distance(positionProvider->GetData(), position) / attackRange->AttackRange())
            : 0;
}

float ProximityToRangeScorerParams::Score(vector3 position) {
    const auto target = currentTarget();
    return target
            ? GetScoreFromCurve(std::fabs(::distance(target->Transform()->position(), position) - attackRange->AttackRange()) / distance)
            : 0;
}

}
}
