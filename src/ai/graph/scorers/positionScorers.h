/*
 * Rates candidate places by height, by chance or by ground distance to the agent, its move target
 * or a given place. Most of the distance classes only supply PositionToMeasure; the Score of their
 * base calls back into it and applies the curve, the factor or the threshold.
 */
#pragma once
#include "ai/graph/scorers/scorerBases.h"

// Scorers that rate one of many places, for tasks that choose the best.
namespace PlixModules::PlixCognet::Content::AI::Scorers {

class PositionHeight : public AiScorerParams<vector3> {
public:
    ref<FloatProvider> heightMultiplier;  ///< Instead of `score`.

    float Score(vector3 position) override { return position.y * heightMultiplier->GetData(); }
};

class PositionHeightCurve : public AiScorerCurveParams<vector3> {
public:
    ref<FloatProvider> height;  ///< Where the curve ends.

    // With a height of 20 and the default line, y = 5 gives 5 / 20 = 0.25 of the score. The height
    // divides, so it must not be 0.
    float Score(vector3 position) override { return GetScoreFromCurve(position.y / height->GetData()); }
};

class ProximityToMeAiScorerParams : public ProximityAiScorerParams {
    vector3 PositionToMeasure() override { return movement->Position(); }
};

class ProximityToMoveTargetScorerParams : public ProximityAiScorerParams {
    vector3 PositionToMeasure() override { return MoveTarget()->position(); }
};

class ProximityToPosition : public AiAgentBaseScorerCurveParams<vector3> {
public:
    ref<FloatProvider> distance;
    ref<Vector3Provider> positionToMeasure;  ///< Without such a place all are worth 0.

    float Score(vector3 position) override {
        // The place is validated before it is read. With a distance of 10, a candidate 4 away
        // enters the curve at 0.4.
        return positionToMeasure->ValidateData()
                ? GetScoreFromCurve(manhattanDistance(position, positionToMeasure->GetData()) / distance->GetData())
                : 0;
    }
};

class RandomScoreVector3 : public AiScorerParams<vector3> {
public:
    float range = 0;

    // Ignores both the place and `score`. Each call draws anew, so the same place can rate
    // differently twice.
    float Score(vector3) override { return randomFloat(0, range); }
};

class SimpleProximityToMeAiScorerParams : public SimpleProximityAiScorerParams {
    vector3 PositionToMeasure() override { return movement->Position(); }
};

class SimpleProximityToMoveTargetAiScorerParams : public SimpleProximityAiScorerParams {
    vector3 PositionToMeasure() override { return MoveTarget()->position(); }
};

class IsCloserOrFurtherToMeAiScorerParams : public IsCloserOrFurtherThanAiScorerParams {
    vector3 PositionToMeasure() override { return movement->Position(); }
};

class IsCloserOrFurtherToMoveTargetAiScorerParams : public IsCloserOrFurtherThanAiScorerParams {
    vector3 PositionToMeasure() override { return MoveTarget()->position(); }
};

}
