#pragma once
#include "ai/character/TargetInfo.h"
#include "ai/graph/agent/agentComponents.h"

namespace PlixVorhalAI::Content::Ai {

/// What elements of a graph use of a character beside his `agentComponents`: of his brain, and of his body on the same object.
class characterComponents : protected Cognet::Content::AI::agentComponents {
protected:
    void findComponents(const ref<Cognet::IContext>& context);

    ref<TargetInfo> currentTargetInfo() const { return targetProvider ? targetProvider->TargetInfo() : ref<TargetInfo>(); }

    ref<ITarget> currentTarget() const { return targetProvider ? targetProvider->Target() : ref<ITarget>(); }

    ref<ITargetProvider> targetProvider;
    ref<ITargetInfosProvider> targetInfoProvider;
    ref<IRelationshipProvider> ourCharacter;
    ref<ICharacter> character;
    ref<IAttacker> attacker;
    ref<IAttackRange> attackRange;
    ref<Cognet::TaskHandler> jobHandler;
};

}
