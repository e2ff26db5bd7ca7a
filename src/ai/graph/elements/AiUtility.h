#pragma once
#include "ai/graph/elements/AiTask.h"

namespace PlixModules::PlixCognet {

class CognetNode;

/// Something that one could do: how much it is worth now, and the tasks that do it.
class AiUtility : public AiGraphElement {
public:
    std::vector<ref<AiScorer>> scorers;  ///< These two follow the children.
    std::vector<ref<AiTask>> tasks;
    float lastScore = 0;
    int portIndex = -1;    ///< Of its node's ports. Its stage assigns it; it stays when another utility goes.
    ref<CognetNode> next;  ///< Where the graph goes on after its tasks; none: it begins anew at its next turn.

    virtual float Score(float deltaTime) = 0;
    elements ChildGraphElements() const override;
    void RemoveNulls() override;
    elements GetChildGraphElements() override;  // itself, tasks, scorers
    std::vector<const classInfo*> GetAssignableSubElementTypes() const override;
    void AssignSubSelement(ref<IAiGraphElement>) override;

protected:
    virtual void AssignScorer(AiScorer& s) { adopt(scorers, s); }

    virtual void AssignTask(AiTask& t) { adopt(tasks, t); }

    void removeFromLists(const ref<IAiGraphElement>&) override;
};

/// Worth what its scorers say together.
class SumAiUtility : public AiUtility {
public:
    float Score(float deltaTime) override { return lastScore = combineScores(scorers, deltaTime); }

    const std::string& ToString() const override;
};

/// Worth nothing as soon as one of its scorers says 0 or less; those behind it are not asked.
class AllOrNothingAiUtility : public AiUtility {
public:
    float threshold = 0;  ///< Nobody reads it: the limit is 0.
    float Score(float deltaTime) override;
    const std::string& ToString() const override;
};

/// Always worth the same.
class FixedScoreAiUtility : public AiUtility {
public:
    float score = 1;

    float Score(float) override { return lastScore = score; }

    const std::string& ToString() const override;
};

/// Chooses one of its utilities.
class Stage : public AiGraphElement {
public:
    std::vector<ref<AiUtility>> utilities;  ///< They follow the children.

    virtual ref<AiUtility> Select(float deltaTime) = 0;  ///< Empty when none wins.
    elements ChildGraphElements() const override;

    void RemoveNulls() override {
        std::erase_if(utilities, [](const auto& u) { return !u; });
    }

    std::vector<const classInfo*> GetAssignableSubElementTypes() const override;
    void AssignSubSelement(ref<IAiGraphElement>) override;

    const std::string& ToString() const override { return simpleTypeName(*this); }

protected:
    void removeFromLists(const ref<IAiGraphElement>&) override;
    float scoreOf(AiUtility&, float deltaTime) const;  ///< Lower than all others when it fails.
};

/// The first that is worth more than nothing.
class FirstUtilityWinsStage : public Stage {
public:
    ref<AiUtility> Select(float deltaTime) override;
};

/// The one that is worth most, of equals the first; -1 is worth nothing.
class HighestUtilityWinsStage : public Stage {
public:
    ref<AiUtility> Select(float deltaTime) override;
};

}
