#include "ai/graph/AiGraph.h"
#include <limits>

namespace PlixModules::PlixCognet {

template <class T>
static void dropNulls(std::vector<ref<T>>& list) {
    std::erase_if(list, [](const auto& e) { return !e; });
}

template <class T>
static void append(IAiGraphElement::elements& to, const std::vector<ref<T>>& list) {
    to.insert(to.end(), list.begin(), list.end());
}

template <class T>
static void removeFrom(std::vector<ref<T>>& from, const ref<IAiGraphElement>& element) {
    std::erase_if(from, [&](const auto& e) { return e == element; });
}

void AiUtility::RemoveNulls() {
    dropNulls(scorers);
    dropNulls(tasks);
}

AiUtility::elements AiUtility::ChildGraphElements() const {
    elements all(scorers.begin(), scorers.end());
    append(all, tasks);
    return all;
}

AiUtility::elements AiUtility::GetChildGraphElements() {
    RemoveNulls();
    elements all{this};
    append(all, tasks);
    append(all, scorers);
    return all;
}

std::vector<const classInfo*> AiUtility::GetAssignableSubElementTypes() const { return {&classOf<AiScorer>(), &classOf<AiTask>()}; }

void AiUtility::AssignSubSelement(ref<IAiGraphElement> element) {
    if (auto* const task = dynamic_cast<AiTask*>(element.get())) AssignTask(*task);
    else if (auto* const scorer = dynamic_cast<AiScorer*>(element.get())) AssignScorer(*scorer);
    else return;
    passContextTo(element);
}

void AiUtility::removeFromLists(const ref<IAiGraphElement>& element) {
    removeFrom(scorers, element);
    removeFrom(tasks, element);
}

const std::string& SumAiUtility::ToString() const {
    static const std::string text = "Sum utility";
    return text;
}

const std::string& AllOrNothingAiUtility::ToString() const {
    static const std::string text = "All or nothing utility";
    return text;
}

const std::string& FixedScoreAiUtility::ToString() const {
    static const std::string text = "Fixed score utility";
    return text;
}

float AllOrNothingAiUtility::Score(float deltaTime) {
    float sum = 0;
    for (const auto& s : scorers) {
        AiScorer* const one = s.get();
        if (!one || !one->enabled) continue;
        sum = one->scoreAndCombine(sum, deltaTime);
        if (one->lastScore <= 0) return lastScore = 0;
    }
    return lastScore = sum;
}

// Stages

Stage::elements Stage::ChildGraphElements() const { return {utilities.begin(), utilities.end()}; }

std::vector<const classInfo*> Stage::GetAssignableSubElementTypes() const { return {&classOf<AiUtility>()}; }

void Stage::AssignSubSelement(ref<IAiGraphElement> element) {
    auto* const utility = dynamic_cast<AiUtility*>(element.get());
    if (!utility) return;
    RemoveNulls();
    utility->portIndex = utilities.empty() ? 0 : utilities.back()->portIndex + 1;
    adopt(utilities, *utility);
    passContextTo(element);
}

void Stage::removeFromLists(const ref<IAiGraphElement>& element) { removeFrom(utilities, element); }

static constexpr float lowestScore = std::numeric_limits<float>::lowest();

float Stage::scoreOf(AiUtility& utility, float deltaTime) const {
    try {
        return utility.Score(deltaTime);
    } catch (...) { AiGraph::logExceptionOnce(utility); }
    return utility.lastScore = lowestScore;
}

ref<AiUtility> FirstUtilityWinsStage::Select(float deltaTime) {
    for (const auto& u : utilities)
        if (AiUtility* const one = u.get(); one && one->enabled && scoreOf(*one, deltaTime) > 0) return one;
    return {};
}

ref<AiUtility> HighestUtilityWinsStage::Select(float deltaTime) {
    float best = -1;
    ref<AiUtility> winner;
    for (const auto& u : utilities) {
        AiUtility* const one = u.get();
        if (!one || !one->enabled) continue;
        if (const float score = scoreOf(*one, deltaTime); score > best) best = score, winner = one;
    }
    return winner;
}

// Tasks

AiTask::elements AiTask::ChildGraphElements() const { return {taskScorers.begin(), taskScorers.end()}; }

void AiTask::RemoveNulls() { dropNulls(taskScorers); }

std::vector<const classInfo*> AiTask::GetAssignableSubElementTypes() const { return {&classOf<AiScorer>()}; }

void AiTask::AssignSubSelement(ref<IAiGraphElement> element) {
    if (!element) return logError("Cannot assign null graph element!", this);
    if (auto* const scorer = dynamic_cast<AiScorer*>(element.get())) adopt(taskScorers, *scorer);
    passContextTo(element);
}

void AiTask::removeFromLists(const ref<IAiGraphElement>& element) { removeFrom(taskScorers, element); }

}
