// What the brain tells its graphs, and where the head looks.
#include "ai/character/CharacterAi.h"
#include "ai/character/LookAt.h"
#include "ai/character/characterTasks.h"
#include "ai/graph/Ai.h"
#include "platform/animation/animator.h"

namespace PlixVorhalAI {

void CharacterAi::SetupGraphVariables() {
    const auto main = ai && ai->IsInitialized() ? ai->MainAiGraph() : ref<Cognet::AiGraph>();
    if (!main) return;
    const auto all = main->GetAllGraphElements(true);
    const auto others = ai->SecondaryGraphs();
    const bool looks = !others.empty() && others.front();
    if (!looks) logWarning("There is no secondary AI graph responsible for scanning attached to this Character!", dynamic_cast<const entity*>(character.get()));
    const auto variables = main->GraphAiVariables();
    variables->SetBool("RandomWaypoints", randomWaypoints);
    variables->SetBool("WaypointsLoop", waypointsLoop);
    variables->SetBool("AnimationEventBasedAttack", animationEventBasedAttack);
    if (looks) for (const auto& e : others.front()->GetAllGraphElements(false)) {
        if (auto* const sees = dynamic_cast<Content::Ai::Tasks::CheckVisibleObjects*>(e.get())) {
            sees->enabled = useFieldOfView;
            sees->checkVisibilityWithRaycast = useRaycastsForFov;
        } else if (auto* const notices = dynamic_cast<Cognet::Content::AI::Tasks::AiScanSurrounding*>(e.get())) notices->enabled = !useFieldOfView;
    }
    if (neverFlee) for (const auto& e : all)
        if (auto* const element = dynamic_cast<Cognet::AiGraphElement*>(e.get()); element && element->graphElementName == "Too dangerous?") element->enabled = false;
}

ref<transform> CharacterAi::eyes() const {
    if (headTransform) return headTransform;
    const auto body = characterAnimation ? characterAnimation->Animator() : ref<animator>();
    const auto head = body ? body->bone(bodyBone::head) : ref<transform>();
    return head ? head : ref<transform>(&object().transform);
}
bool CharacterAi::canLookAt(const ref<transform>& what, float maxAngle, float maxDistance) const {
    const vector3 point = what->position();
    return distance(object().transform.position(), point) < maxDistance && angleBetween(object().transform.forward(), point - eyes()->position()) < maxAngle;
}
void CharacterAi::LookAtLoop(float) {
    if (!lookAt) return;
    ref<transform> at;
    if (state == PlixVorhalAI::CharacterState::Combat) {
        const auto target = Target();
        if (!target) {
            lookAt->look = false;
            return;
        }
        if (canLookAt(target->AimTransform(), 180, 15)) at = target->AimTransform();
    } else for (const auto& near : nearbyObjects) {
        const auto* const who = at ? nullptr : dynamic_cast<ICharacter*>(near.get());
        if (who && who->Transform()->object().hasTag(playerTag) && canLookAt(who->VisibilityCheckTransform(), 85, 6)) at = who->VisibilityCheckTransform();
    }
    lookAt->look = bool(at);
    lookAt->LookAtTransform(at);
    lookAt->bodyWeight = 0.1f;
}

}
