/*
 * Keeps the scorers of a parameter task and combines their ratings of one candidate. The list
 * takes any graph element, and totalScore passes over those that are switched off or are no
 * IAiScorer.
 */
#include "ai/graph/elements/AiTaskParams.h"

namespace PlixModules::PlixCognet {

void AiTaskParamsBase::SetScorers(const std::vector<ref<objectBase>>& list) {
    scorers.clear();
    // What is no AiGraphElement is dropped without a message.
    for (const auto& e : list)
        if (auto* const element = dynamic_cast<AiGraphElement*>(e.get())) scorers.push_back(element);
}

void AiTaskParamsBase::RemoveNulls() {
    AiTask::RemoveNulls();
    std::erase_if(scorers, [](const auto& s) { return !s; });
}

std::vector<const classInfo*> AiTaskParamsBase::GetAssignableSubElementTypes() const { return {&classOf<IAiScorer>()}; }

void AiTaskParamsBase::AssignSubSelement(ref<IAiGraphElement> element) {
    if (!element) return logError("Cannot assign null graph element!", this);
    if (auto* const scorer = dynamic_cast<AiGraphElement*>(element.get())) adopt(scorers, *scorer);
    AiTask::AssignSubSelement(element);
}

void AiTaskParamsBase::removeFromLists(const ref<IAiGraphElement>& element) {
    AiTask::removeFromLists(element);
    std::erase_if(scorers, [&](const auto& s) { return s == element; });
}

float AiTaskParamsBase::totalScore(const anyValue& item) const {
    float sum = 0;
    // The order counts: adding 2 and then multiplying by 3 gives 6, while the other way round 0 *
    // 3 + 2 gives 2.
    for (const auto& s : scorers) {
        AiGraphElement* const element = s.get();
        if (!element || !element->enabled) continue;
        if (auto* const scorer = dynamic_cast<IAiScorer*>(element)) sum = combine(scorer->ScorerType(), sum, scorer->Score_(item));
    }
    return sum;
}

}
