#include "ai/character/CharacterAi.h"
#include "ai/character/LookAt.h"
#include "ai/graph/Ai.h"
#include "ai/support/loadBalancing/LB.h"
#include "platform/animation/animator.h"

namespace PlixVorhalAI {

using namespace PlixModules::PlixLoadBalancer;
using aiState = PlixVorhalAI::CharacterState;

// Setting up

void CharacterAi::FindIMovement() { movement = object().getBelow<IMovement>(); }

void CharacterAi::FindScanners() {
    environmentScanner = object().getBelow<Cognet::Content::Scanners::IEnvironmentScanner>();
    movementScanner = object().getBelow<Cognet::Content::Scanners::IMovementScanner>();
}

void CharacterAi::FindCharacter() { character = object().getBelow<ICharacter>(); }

void CharacterAi::FindCharacterAnimation() { CharacterAnimation(object().getBelow<ICharacterAnimation>()); }

void CharacterAi::FindAi() {
    ai = object().getBelow<Cognet::Ai>();
    if (!ai) ai = object().getBelow<Cognet::Ai>(true);  // it wakes later than he
}

void CharacterAi::FindReferences() {
    FindIMovement();
    FindScanners();
    FindCharacter();
    FindCharacterAnimation();
    FindAi();
}

void CharacterAi::created() {
    nearbyObjects.reserve(10);
    FindReferences();
    if (ai && !isEnabled()) ai->setEnabled(false);
    if (std::exchange(useLocalPositionForWaypoints, false))
        for (Waypoint& w : waypoints) w.position += object().transform.position();
}

void CharacterAi::start() {
    MovementSpeed(PlixVorhalAI::MovementSpeed::Walking);
    CharacterState(aiState::Normal);
    const ref<animator> bodyAnimator = lookAtPlayerAndTarget && characterAnimation ? characterAnimation->Animator() : ref<animator>();
    if (!bodyAnimator) return;
    lookAt = bodyAnimator->object().getOrAdd<LookAt>();
    lookAt->head = eyeTransform();
    lookAt->look = false;
}

void CharacterAi::switchedOn() {
    if (lookAtPlayerAndTarget) LB::Register(this, balancedCall::to<&CharacterAi::LookAtLoop>(this), 2);
    if (lookAt) lookAt->setEnabled(true);
    if (ai) ai->setEnabled(true);
}

void CharacterAi::switchedOff() {
    LB::Unregister(this);
    if (lookAt) lookAt->setEnabled(false);
    if (ai) ai->setEnabled(false);
}

// State and speed

void CharacterAi::CharacterState(aiState next) {
    const aiState previousState = state;
    if (next == previousState) return;
    state = next;
    if (next == aiState::Normal) MovementSpeed(PlixVorhalAI::MovementSpeed::Walking);
    else if (next != aiState::None) MovementSpeed(PlixVorhalAI::MovementSpeed::Running);
    const bool spotsEnemy = next == aiState::Combat && previousState == aiState::Normal;
    if (spotsEnemy && movement) movement->Destination(vector3::zero);
    if (characterAnimation) characterAnimation->SetState(static_cast<int>(next));
    onStateChanged(previousState, next);
    if (spotsEnemy) onEnemySpotted();
    if (next == aiState::Flee) onFlee();
    if (next == aiState::Normal && previousState == aiState::Combat) onNoMoreVisibleEnemies();
}

void CharacterAi::MovementSpeed(PlixVorhalAI::MovementSpeed speed) {
    currentMovementSpeed = speed == PlixVorhalAI::MovementSpeed::Walking ? speed : PlixVorhalAI::MovementSpeed::Running;
    if (movement && character)
        movement->MovementSpeed(currentMovementSpeed == PlixVorhalAI::MovementSpeed::Running ? character->RunningSpeed()
                                                                                             : character->WalkingSpeed());
}

// Others

bool CharacterAi::isSelf(const ref<IRelationshipProvider>& other) const { return other == this || other == character; }

bool CharacterAi::IsEnemy(ref<IRelationshipProvider> other, bool ownSideOnly) const {
    if (!other || isSelf(other)) return false;
    if (!ownSideOnly && other->IsEnemy(const_cast<CharacterAi*>(this), true)) return true;
    if (treatNeutralCharactersAsEnemies) return !IsAlly(other);
    const auto otherGroup = other->AiGroup();
    if (!aiGroup || !otherGroup) return false;
    return otherGroup->enemyToAll || contains(aiGroup->enemies, otherGroup) || contains(otherGroup->enemies, aiGroup);
}

bool CharacterAi::IsAlly(ref<IRelationshipProvider> other) const {
    if (isSelf(other)) return true;
    const auto otherGroup = other ? other->AiGroup() : ref<PlixVorhalAI::AiGroup>();
    if (!aiGroup || !otherGroup) return false;
    return otherGroup->allyToAll || otherGroup == aiGroup || contains(aiGroup->allies, otherGroup);
}

ref<PlixVorhalAI::TargetInfo> CharacterAi::TargetInfosDict(const ref<ITarget>& target) const {
    for (const auto& info : targets)
        if (info && info->target == target) return info;
    return {};
}

vector3 CharacterAi::GetWaypointPosition(int index) const {
    const Waypoint& w = waypoints.at(static_cast<std::size_t>(index));
    if (w.radius == 0) return w.position;
    const vector3 r = randomInUnitSphere() * w.radius;
    return w.position + vector3{r.x, 0, r.z};
}

}
