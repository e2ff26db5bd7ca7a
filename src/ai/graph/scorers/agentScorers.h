#pragma once
#include "ai/graph/scorers/scorerBases.h"

// Scorers that rate how things stand. Most answer their `score` when something holds.
namespace PlixModules::PlixCognet::Content::AI::Scorers {

class AtDestinationScorer : public AiAgentBaseScorer {
public:
    bool not_ = false;  ///< While he is still on his way.

    float Score(float) override { return movement->AtDestination() != not_ ? score : 0; }
};

class DistanceBetweenTwoPositions : public AiScorer {
public:
    bool normalizeCurveInput = true;  ///< The curve runs up to `maxDistance`; otherwise over metres.
    ref<FloatProvider> maxDistance;
    ref<Vector3Provider> firstPosition, secondPosition;
    ref<CurveProvider> curve;
    float Score(float) override;

    float LastDistance() const { return lastDistance; }

private:
    void OnContextUpdated() override { usesRelativeDistance = normalizeCurveInput; }

    bool usesRelativeDistance = true;
    float lastDistance = 0;
};

class FloatProviderScorer : public AiScorer {
public:
    ref<FloatProvider> scoreProvider;

    float Score(float) override { return scoreProvider->GetData() * score; }

private:
    std::string DefaultDescription() const override { return "Returns value from float provider multiplied by score"; }
};

class IsAiJobRunning : public AiAgentBaseScorer {
public:
    std::string jobName;  ///< Jobs without a name are called like their class, "AttackJob".
    float scoreNotRunning = 0;
    float Score(float) override;

private:
    void OnContextUpdated() override;
    ref<TaskHandler> jobHandler;
};

class IsCloserOrFurtherThan : public IsCloserOrFurtherThanAiScorer {
public:
    ref<Vector3Provider> firstPosition, secondPosition;

    float Score(float current) override {
        return firstPosition->ValidateData() && secondPosition->ValidateData() ? IsCloserOrFurtherThanAiScorer::Score(current) : 0;
    }

private:
    vector3 PositionToMeasure() override { return firstPosition->GetData(); }

    vector3 SecondPositionToMeasure() override { return secondPosition->GetData(); }
};

class IsCloserOrFurtherToMoveTargetAiScorer : public IsCloserOrFurtherThanAiScorer {
    vector3 PositionToMeasure() override { return MoveTarget()->position(); }
};

class IsCloserOrFurtherDestinationToMoveTarget : public IsCloserOrFurtherThanAiScorer {
    vector3 PositionToMeasure() override { return MoveTarget()->position(); }

    vector3 SecondPositionToMeasure() override { return movement->Destination(); }
};

class IsMovingAiScorer : public AiAgentBaseScorer {
public:
    float scoreNotMoving = 0;

    float Score(float) override { return length(movement->Velocity()) > 0.15f ? score : scoreNotMoving; }
};

/// Whether one of the things around is whom he follows.
class MoveTargetIsInRangeScorer : public AiAgentBaseScorer {
public:
    float Score(float) override;
};

class MoveTargetIsNullScorer : public AiAgentBaseScorer {
public:
    bool not_ = false;

    float Score(float) override { return bool(MoveTarget()) == not_ ? score : 0; }
};

class ProximityToDestinationScorer : public ProximityToMeAiScorer {
    vector3 PositionToMeasure() override { return movement->AtDestination() ? movement->Position() : movement->Destination(); }
};

class ProximityToMoveTargetScorer : public ProximityToMeAiScorer {
    vector3 PositionToMeasure() override { return MoveTarget()->position(); }
};

/// Now and then, however often it is asked.
class RandomChanceForScore : public AiScorer {
public:
    ref<FloatProvider> chancePerSecond;  ///< Percent.
    float Score(float) override;

private:
    double lastTimeCall = 0;
};

class RandomScoreAiScorer : public AiScorer {
public:
    float range = 0;  ///< Anything up to it; `score` does not count.

    float Score(float) override { return randomFloat(0, range); }
};

class SimpleProximityToMoveTargetAiScorer : public SimpleProximityToMeAiScorer {
    vector3 PositionToMeasure() override { return MoveTarget()->position(); }
};

class VariableBool : public AiScorer {
public:
    std::string variableName;
    bool expectedBoolValue = false;  ///< It asks for this.

    float Score(float) override { return aiGraph->GraphAiVariables()->GetBool(variableName) == expectedBoolValue ? score : 0; }
};

}
