#include "ai/character/characterScorers.h"
#include "ai/character/Attack.h"
#include "ai/support/tasks/TaskHandler.h"

namespace PlixVorhalAI::Content::Ai {
namespace Scorers {

float BusyHigherThan::Score(float) { return jobHandler->BusyPriority() > higherThan ? score : static_cast<float>(scoreIfLower); }
float BusyScorer::Score(float) { return static_cast<float>(jobHandler->BusyPriority()) * score; }
float DangerScorer::Score(float) {
    float enemies = 0, allies = 0;
    for (const auto& info : targetInfoProvider->TargetInfos()) if (info && info->target) enemies += info->target->Danger();
    for (const auto& near : NearbyObjects()) {
        const auto* const who = dynamic_cast<IRelationshipProvider*>(near.get());
        const auto* const strength = who ? dynamic_cast<IDangerProvider*>(near.get()) : nullptr;
        if (strength && who->IsAlly(ourCharacter)) allies += strength->Danger();
    }
    return std::max(enemies, 1.f) / std::max(allies, 1.f) * score;
}
float DistanceToTargetVsWeaponRangeScorer::Score(float) {
    const auto target = liveTarget();
    return target ? GetScoreFromCurve(distance(movement->Position(), target->NearestPoint(movement->Position())) / attackRange->AttackRange()) : 0;
}
float HasRangedWeapon::Score(float) {
    const auto weapon = attacker->CurrentAttack();
    return weapon && weapon->AttackType() == AttackType::Shooting ? score : scoreNoRangedWeapon;
}
float IsTargetInAttackAngle::Score(float) {
    const auto target = liveTarget();
    if (!target) return 0;
    vector3 way = target->Transform()->position() - movement->Position();
    way.y = 0;
    return angleBetween(movement->Rotation() * vector3::forward, way) < GetComponentFromContext<IAttackAngle>()->AttackAngle() ? score : notInAttackAngleScore;
}
float IsTargetInAttackRange::Score(float) {
    const auto target = liveTarget();
    if (!target) return 0;
    const vector3 way = target->NearestPoint(movement->Position()) - movement->Position();
    return length(vector2{way.x, way.z}) < attackRange->AttackRange() ? score : scoreNotInRange;
}
static bool anyLives(const std::vector<ref<TargetInfo>>& infos) { return std::any_of(infos.begin(), infos.end(), [](const auto& info) { return info && info->target; }); }
bool KnowsAboutTargets::knowsAny() const { return anyLives(targetInfoProvider->TargetInfos()); }
float SeeAnyTargets::Score(float) { return anyLives(targetInfoProvider->TargetInfos()) ? score : falseScore; }

template <class T> static T* itsOwn(const record& of) { return of ? dynamic_cast<T*>(of->target.get()) : nullptr; }
/// Courage and the like belong to the brain; the body is what one sees.
static ICourageProvider* courageOf(const record& of) {
    if (auto* const own = itsOwn<ICourageProvider>(of)) return own;
    const auto* const body = itsOwn<ICharacter>(of);
    return body ? body->Transform()->object().getBelow<ICourageProvider>().get() : nullptr;
}
float CourageAiScorerParams::Score(record of) {
    const auto* const who = courageOf(of);
    return who ? GetScoreFromCurve(who->Courage() / courage->GetData()) : 0;
}
float CurrentTargetTargetsMe::Score(record of) {
    const auto* const who = liveTarget() ? itsOwn<ITargetProvider>(of) : nullptr;
    return who && who->Target() && who->Target() == character ? score : 0;
}
float HealthScorerCurve::Score(record of) {
    const auto* const who = itsOwn<IHealth>(of);
    return who ? GetScoreFromCurve(who->Health() / health) : 0;
}

}
namespace Tasks {

float ProximityToTargetScorerParams::Score(vector3 of) {
    const auto target = liveTarget();
    return target ? GetScoreFromCurve(Scorers::groundDistance(of, target->Transform()->position()) / distance) : 0;
}
float DistToPositionVsRangeScorerParams::Score(vector3 of) {
    return positionProvider->ValidateData() ? GetScoreFromCurve(::distance(positionProvider->GetData(), of) / attackRange->AttackRange()) : 0;
}
float ProximityToRangeScorerParams::Score(vector3 of) {
    const auto target = liveTarget();
    return target ? GetScoreFromCurve(std::fabs(::distance(target->Transform()->position(), of) - attackRange->AttackRange()) / distance) : 0;
}

}
}
