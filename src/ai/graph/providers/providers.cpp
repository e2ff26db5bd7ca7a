#include "ai/graph/providers/providers.h"

namespace PlixModules::PlixCognet::Content::AI::DataProviders {

void DataProviderBase::created() {
    const auto element = object().get<IAiGraphElement>();
    if (!aiGraph && element) aiGraph = element->AiGraph();
    if (aiGraph) aiGraph->onContextUpdated.add({this, &DataProviderBase::handleContextUpdate});
    OnContextUpdated();
}

AiVariables& DataProviderBase::variables() const {
    if (aiGraph && aiGraph->GraphAiVariables()) return *aiGraph->GraphAiVariables();
    throw std::runtime_error(simpleTypeName(*this) + " belongs to no graph with variables");
}

bool MoveTargetPositionProvider::ValidateData() const {
    const auto provider = ContextAs<Contexts::IMoveTargetProvider>();
    return provider && provider->FollowTarget();
}

}
