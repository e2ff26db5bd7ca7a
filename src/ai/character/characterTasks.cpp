/*
 * Turns what a character knows of his enemies into movement, a choice of target and actions. The
 * tasks finish in one call: they read the remembered records from the target info provider, and
 * SelectBestTarget stores the chosen one for those that move or aim. The jobs run over many
 * frames: they fetch their components when the context comes, set themselves up in OnJobStart and
 * count frame time in OnJobUpdate until they call FinishJob. OnJobFinish then resets what must not
 * leak into the next run, such as the clocks of striking and fleeing.
 */
#include "ai/character/characterTasks.h"
#include "ai/character/Attack.h"

namespace PlixVorhalAI::Content::Ai::Tasks {

// Follows the live position while the target is visible and the remembered one afterwards. Only a
// visible record needs its target, so a hidden one still leads him on when the target is gone.
void MoveToTarget::Execute(float) {
    const auto info = currentTargetInfo();
    if (info && (info->target || !info->visible))
        movement->Destination(Cognet::Content::AI::nonZeroDestination(info->visible ? info->target->Transform()->position()
                                                                                    : info->lastSeenPosition));
}

void SetTargetAsMoveTarget::Execute(float) {
    if (const auto target = currentTarget()) MoveTarget(target->Transform());
}

// Records without a target are left out before scoring. The outcome is stored in every run,
// replacing the former choice.
void SelectBestTarget::Execute(float) {
    candidates.clear();
    for (const auto& info : targetInfoProvider->TargetInfos())
        if (info && info->target) candidates.push_back(info);
    targetProvider->TargetInfo(GetBest(candidates));
}

void CalculateDangerPosition::Execute(float) {
    // The starting value of lastCallTime lies far in the past, so the first call gets through.
    if (gameTime().time - lastCallTime < static_cast<double>(callInterval)) return;
    lastCallTime = gameTime().time;
    vector3 weightedSum, sum;
    float totalWeight = 0, count = 0;
    for (const auto& info : targetInfoProvider->TargetInfos()) {
        if (!info || !info->target) continue;
        // A negative danger counts as 0; otherwise it would push the point away from that enemy
        // and could spoil the divisor.
        const float weight = std::max(info->target->Danger(), 0.f);
        weightedSum += info->lastSeenPosition * weight;
        sum += info->lastSeenPosition;
        totalWeight += weight;
        ++count;
    }
    // Enemies last seen at x = 0 with danger 1 and at x = 10 with danger 3 give 30 / 4 = 7.5. If
    // no danger is above 0, the plain mean of 5 is used instead of dividing by zero. Without
    // enemies the old position stays.
    if (count > 0) ContextAs<IDangerPositionProvider>()->DangerPosition(totalWeight > 0 ? weightedSum / totalWeight : sum / count);
}

// Aiming

void AimTowardTarget::OnContextUpdated() {
    AiJob::OnContextUpdated();
    targetProvider = ContextAs<ITargetProvider>();
    const auto provider = ContextAs<ICharacterAnimationProvider>();
    characterAnimation = provider ? provider->CharacterAnimation() : ref<ICharacterAnimation>();
}

void AimTowardTarget::OnJobStart() {
    timeInRightAngle = 0;
    overridesRotation = true;
    if (movement) movement->UpdateRotation(false);
}

void AimTowardTarget::OnJobUpdate(float) {
    const auto target = targetProvider ? targetProvider->Target() : ref<ITarget>();
    if (!target || !movement) return FinishJob();
    movement->UpdateRotation(false);  // another one that aimed may just have ended
    transform& body = *movement->Transform();
    vector3 toTarget = target->Transform()->position() - body.position();
    // Only the turn about the upright axis matters, so a target on higher ground must not add to
    // the angle.
    toTarget.y = 0;
    const float angle = signedAngle(body.forward(), toTarget, vector3::up), dt = frameTime();
    // A proportional controller that saturates: full speed from 25° on (1 / 0.04), smoothed over some 0.2 s.
    currentRotationSpeed = lerp(currentRotationSpeed, std::min(std::fabs(angle) * 0.04f, 1.f) * signOf(angle), dt * 5);
    const bool isMoving = lengthSquared(movement->Velocity()) > 1;
    if (characterAnimation) {
        characterAnimation->Moving(isMoving);
        characterAnimation->Rotating(!isMoving);
        characterAnimation->RotatingSpeed(currentRotationSpeed);
    }
    // currentRotationSpeed is a share of full speed from -1 to 1. Held at 10° off it settles at
    // 0.4, which at 160 makes 64° a second. When he stands and the clip uses root motion, the
    // turning is left to the clip.
    if (isMoving || !characterAnimation || !characterAnimation->UseRootMotion())
        body.turn({0, currentRotationSpeed * rotationSpeed * dt, 0});
    // Time within 10° adds up over the whole job; turning away halts the count but does not clear
    // it.
    if (std::fabs(angle) < 10) timeInRightAngle += dt;
    if (timeInRightAngle > timeInRightAngleToFinishAiming) FinishJob();
}

/// However it ends; but who is dead turns no more.
void AimTowardTarget::releaseRotation() {
    // OnJobFinish and OnDestroy both come here. The exchange lets only the first give the rotation
    // back, so a later call cannot disturb another job that has taken it since.
    if (std::exchange(overridesRotation, false) && context && movement) movement->UpdateRotation(true);
}

void AimTowardTarget::OnJobFinish() {
    if (characterAnimation) {
        characterAnimation->Rotating(false);
        characterAnimation->Moving(false);
    }
    releaseRotation();
}

void AimTowardTarget::OnDestroy() {
    AiJob::OnDestroy();
    releaseRotation();
}

// Striking

void AttackJob::OnContextUpdated() {
    AiJob::OnContextUpdated();
    const auto provider = GetComponentFromContext<ICharacterAnimationProvider>();
    characterAnimation = provider ? provider->CharacterAnimation() : ref<ICharacterAnimation>();
    hasAnimation = bool(characterAnimation);
    attackSoundPlayer = GetComponentFromContext<IAttackSoundPlayer>();
    attacker = GetComponentFromContext<IAttacker>();
}

// The job's own provider decides if there is one. Otherwise the graph's variable does, and a graph
// without that variable counts as no.
bool AttackJob::isClipDriven() const {
    if (animationEventBasedAttack) return animationEventBasedAttack->GetData();
    const auto variables = aiGraph ? aiGraph->GraphAiVariables() : ref<Cognet::AiVariables>();
    return variables && variables->HasBool("AnimationEventBasedAttack") && variables->GetBool("AnimationEventBasedAttack");
}

void AttackJob::OnJobStart() {
    attacked = false;
    attackDuration = 2;
    const auto attack = attacker ? attacker->CurrentAttack() : ref<Attack>();
    // Ends before animation and sound, so without an attack nothing is played.
    if (!attack) return FinishJob();
    attackDuration = attack->AttackInterval();
    if (hasAnimation && characterAnimation) characterAnimation->PlayAttackAnim();
    if (attackSoundPlayer) attackSoundPlayer->PlayAttackSound();
}

void AttackJob::OnJobUpdate(float) {
    attackTime += frameTime();
    // a short attack strikes at its end at the latest
    if (!attacked && !isClipDriven() && attackTime >= std::min(valueOrDefault(damageTime), attackDuration)) {
        // With damageTime 0.5 and a duration of 2 the blow falls at 0.5; with damageTime 3 it
        // falls at 2. The flag is set before the call and allows one blow per job.
        attacked = true;
        if (attacker) attacker->Attack();
    }
    // One frame beyond the duration, and checked after the blow, so that a blow due at the very
    // end still falls.
    if (attackTime > attackDuration + frameTime()) FinishJob();
}

void FleeJob::OnContextUpdated() {
    AiJob::OnContextUpdated();
    characterStateProvider = ContextAs<ICharacterStateProvider>();
}

void FleeJob::OnJobStart() {
    if (characterStateProvider) characterStateProvider->CharacterState(CharacterState::Flee);
}

void FleeJob::OnJobUpdate(float) {
    currentFleeTime += frameTime();
    if (fleeTime < currentFleeTime) FinishJob();
}

// He goes back to Normal whatever his state was before fleeing.
void FleeJob::OnJobFinish() {
    currentFleeTime = 0;
    if (characterStateProvider) characterStateProvider->CharacterState(CharacterState::Normal);
}

}
