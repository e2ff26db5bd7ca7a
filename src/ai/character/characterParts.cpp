/*
 * Fills the refs that graph elements work with: first from the context by casts, then from the
 * object it hangs on. A cast that fails gives null, so a context may implement just some of the
 * interfaces.
 */
#include "ai/character/characterParts.h"

namespace PlixVorhalAI::Content::Ai {

void characterParts::findParts(const ref<Cognet::IContext>& of) {
    agentParts::findParts(of);
    Cognet::IContext* const mind = of.get();
    targetProvider = dynamic_cast<ITargetProvider*>(mind);
    targetInfoProvider = dynamic_cast<ITargetInfosProvider*>(mind);
    ourCharacter = dynamic_cast<IRelationshipProvider*>(mind);
    const auto* const whose = dynamic_cast<ICharacterProvider*>(mind);
    character = whose ? whose->Character() : nullptr;
    const auto* const part = dynamic_cast<component*>(mind);
    // Only a component has an object to ask for the body's parts.
    if (!part) return;
    attacker = part->object().get<IAttacker>();
    attackRange = part->object().get<IAttackRange>();
    const auto jobs = part->object().get<Cognet::IJobHandlerProvider>();
    jobHandler = jobs ? jobs->AiJobHandler() : nullptr;
}

}
