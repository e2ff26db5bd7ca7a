/*
 * Gathers what graph elements need from one context. The brain's interfaces come from casts of the
 * context itself, and each is null where the context does not implement it. The body's interfaces
 * come from the object that the context hangs on, so they are looked up only when it is a
 * component.
 */
#include "ai/character/characterComponents.h"

namespace PlixVorhalAI::Content::Ai {

void characterComponents::findComponents(const ref<Cognet::IContext>& context) {
    agentComponents::findComponents(context);
    Cognet::IContext* const brain = context.get();
    targetProvider = dynamic_cast<ITargetProvider*>(brain);
    targetInfoProvider = dynamic_cast<ITargetInfosProvider*>(brain);
    ourCharacter = dynamic_cast<IRelationshipProvider*>(brain);
    const auto* const characterProvider = dynamic_cast<ICharacterProvider*>(brain);
    // The body comes through the brain; a context that knows no character leaves this null.
    character = characterProvider ? characterProvider->Character() : nullptr;
    const auto* const brainComponent = dynamic_cast<component*>(brain);
    if (!brainComponent) return;
    attacker = brainComponent->object().get<IAttacker>();
    attackRange = brainComponent->object().get<IAttackRange>();
    const auto jobHandlerProvider = brainComponent->object().get<Cognet::IJobHandlerProvider>();
    jobHandler = jobHandlerProvider ? jobHandlerProvider->AiJobHandler() : nullptr;
}

}
