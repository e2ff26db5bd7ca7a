// What the brain tells its graphs, and where the head looks.
#include "ai/character/CharacterAi.h"
#include "ai/character/LookAt.h"
#include "ai/character/characterTasks.h"
#include "ai/graph/Ai.h"
#include "platform/animation/animator.h"

namespace PlixVorhalAI {

ref<Cognet::IContext> CharacterAi::GetContext() {
    SetupGraphVariables();
    return this;
}

void CharacterAi::SetupGraphVariables() {
    const auto mainGraph = ai && ai->IsInitialized() ? ai->MainAiGraph() : ref<Cognet::AiGraph>();
    if (!mainGraph) return;
    const auto mainElements = mainGraph->GetAllGraphElements(true);
    const auto secondaryGraphs = ai->SecondaryGraphs();
    const bool hasScanGraph = !secondaryGraphs.empty() && secondaryGraphs.front();
    if (!hasScanGraph)
        logWarning("There is no secondary AI graph responsible for scanning attached to this Character!",
                dynamic_cast<const objectBase*>(character.get()));
    const auto variables = mainGraph->GraphAiVariables();
    variables->SetBool("RandomWaypoints", randomWaypoints);
    variables->SetBool("WaypointsLoop", waypointsLoop);
    variables->SetBool("AnimationEventBasedAttack", animationEventBasedAttack);
    if (hasScanGraph)
        for (const auto& e : secondaryGraphs.front()->GetAllGraphElements(false)) {
            if (auto* const visionTask = dynamic_cast<Content::Ai::Tasks::CheckVisibleObjects*>(e.get())) {
                visionTask->enabled = useFieldOfView;
                visionTask->checkVisibilityWithRaycast = useRaycastsForFov;
            } else if (auto* const scanTask = dynamic_cast<Cognet::Content::AI::Tasks::AiScanSurrounding*>(e.get()))
                scanTask->enabled = !useFieldOfView;
        }
    if (neverFlee)
        for (const auto& e : mainElements)
            if (auto* const element = dynamic_cast<Cognet::AiGraphElement*>(e.get());
                    element && element->graphElementName == "Too dangerous?")
                element->enabled = false;
}

ref<transform> CharacterAi::eyeTransform() const {
    if (headTransform) return headTransform;
    const auto bodyAnimator = characterAnimation ? characterAnimation->Animator() : ref<animator>();
    const auto head = bodyAnimator ? bodyAnimator->bone(bodyBone::head) : ref<transform>();
    return head ? head : ref<transform>(&object().transform);
}

bool CharacterAi::canLookAt(const ref<transform>& target, float maxAngle, float maxDistance) const {
    const vector3 point = target->position();
    return distance(object().transform.position(), point) < maxDistance
            && angleBetween(object().transform.forward(), point - eyeTransform()->position()) < maxAngle;
}

void CharacterAi::LookAtLoop(float) {
    if (!lookAt) return;
    ref<transform> lookTarget;
    if (state == PlixVorhalAI::CharacterState::Combat) {
        const auto target = Target();
        if (!target) {
            lookAt->look = false;
            return;
        }
        if (canLookAt(target->AimTransform(), 180, 15)) lookTarget = target->AimTransform();
    } else
        for (const auto& nearby : nearbyObjects) {
            const auto* const nearbyCharacter = lookTarget ? nullptr : dynamic_cast<ICharacter*>(nearby.get());
            if (nearbyCharacter && nearbyCharacter->Transform()->object().hasTag(playerTag)
                    && canLookAt(nearbyCharacter->VisibilityCheckTransform(), 85, 6))
                lookTarget = nearbyCharacter->VisibilityCheckTransform();
        }
    lookAt->look = bool(lookTarget);
    lookAt->LookAtTransform(lookTarget);
    lookAt->bodyWeight = 0.1f;
}

}
