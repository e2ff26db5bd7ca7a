#pragma once
#include "ai/graph/elements/AiGraphElement.h"
#include <stdexcept>

namespace PlixModules::PlixCognet {

enum class ScorerType { Add, Subtract, Multiply, Divide };  ///< How a score enters the total, which begins at 0.

inline float combine(ScorerType type, float total, float score) {
    switch (type) {
    case ScorerType::Add: return total + score;
    case ScorerType::Subtract: return total - score;
    case ScorerType::Multiply: return total * score;
    case ScorerType::Divide: return total / score;
    }
    throw std::out_of_range("scorerType");
}

/// Turns the situation into a number.
class AiScorer : public AiGraphElement {
public:
    PlixCognet::ScorerType scorerType = PlixCognet::ScorerType::Add;
    float score = 1;      ///< What most of them answer when their condition holds, or the weight of what they measure.
    float lastScore = 0;  ///< For debugging.

    virtual float Score(float deltaTime) = 0;  ///< The time is -1 when it was not measured.

    /// Scores, and combines that with the total.
    float scoreAndCombine(float total, float deltaTime) { return combine(scorerType, total, lastScore = Score(deltaTime)); }
};

class FixedAiScorer : public AiScorer {
public:
    float Score(float) override { return score; }
};

/// All those of a list that are switched on, in its order.
inline float combineScores(const std::vector<ref<AiScorer>>& scorers, float deltaTime) {
    float total = 0;
    for (const auto& s : scorers)
        if (AiScorer* const one = s.get(); one && one->enabled) total = one->scoreAndCombine(total, deltaTime);
    return total;
}

}
