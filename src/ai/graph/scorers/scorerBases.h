/*
 * Holds the arithmetic that concrete scorers share: a ground distance becomes a score through a
 * curve, a plain factor or a threshold. Each kind comes in two forms, one that rates a single
 * situation and one, ending in Params, that rates a candidate handed to Score. Subclasses supply
 * PositionToMeasure and inherit Score. The agent's components are looked up when the context is
 * updated, which has to happen before a Score that reads them.
 */
#pragma once
#include "ai/graph/agent/agentComponents.h"
#include "ai/graph/elements/AiTaskParams.h"
#include "ai/graph/providers/DataProvider.h"
#include "ai/support/tools/Utilities.h"

// What scorers begin with. Distances are those on the ground, along x plus along z: quick, and height does not count.
namespace PlixModules::PlixCognet::Content::AI::Scorers {

using DataProviders::BoolProvider, DataProviders::CurveProvider, DataProviders::FloatProvider, DataProviders::StringProvider,
        DataProviders::Vector3Provider, DataProviders::valueOrDefault;

// From (0, 0, 0) to (3, 9, 4) this is 3 + 4 = 7, where the straight line on the ground would be 5.
// Limits and curve lengths must be chosen in this measure.
inline float manhattanDistance(vector3 a, vector3 b) { return PlixUtilities::VectorUtilities::ManhattanDistance2d(a, b); }

/// Knows the parts of whom the graph thinks for.
class AiAgentBaseScorer : public AiScorer, protected agentComponents {
protected:
    // A subclass that overrides this must call it too, or its components are not looked up for the
    // new context.
    void OnContextUpdated() override { findComponents(context); }
};

class AiAgentBaseScorerCurve : public AiAgentBaseScorer {
public:
    ::curve curve = ::curve::line(0, 0, 1, 1);  ///< Over a ratio; beyond its end the last value holds.

    // With the default line and a score of 4, x = 0.25 gives 1, and x = 3 gives 4 because the
    // curve holds its end value.
    float GetScoreFromCurve(float x) const { return curve.at(x) * score; }
};

class AiScorerCurve : public AiScorer {
public:
    ::curve curve = ::curve::line(0, 0, 1, 1);

    float GetScoreFromCurve(float x) const { return curve.at(x) * score; }
};

template <class T>
class AiAgentScorerParams : public AiScorerParams<T>, protected agentComponents {
protected:
    // `this->` is needed because the base depends on T, so the compiler would not look for a plain
    // `context` there.
    void OnContextUpdated() override { findComponents(this->context); }
};

template <class T>
class AiAgentBaseScorerCurveParams : public AiAgentScorerParams<T> {
public:
    ::curve curve = ::curve::line(0, 0, 1, 1);

    float GetScoreFromCurve(float x) const { return curve.at(x) * this->score; }
};

template <class T>
class AiScorerCurveParams : public AiScorerParams<T> {
public:
    ::curve curve = ::curve::line(0, 0, 1, 1);

    float GetScoreFromCurve(float x) const { return curve.at(x) * this->score; }
};

/// Answers its score when something is nearer than a distance, or farther.
inline float thresholdScore(float d, float limit, bool closerThan, bool furtherThan, float score) {
    // closerThan is asked first, so with both flags on furtherThan has no effect. With a limit of
    // 5 and closerThan on, 4 earns the score while 5 and 6 earn 0; with only furtherThan on, 6
    // earns it. With both off the result is 0.
    return (closerThan ? d < limit : furtherThan && d > limit) ? score : 0;
}

class IsCloserOrFurtherThanAiScorer : public AiAgentBaseScorer {
public:
    bool closerThan = true;  ///< Decides alone; off, the next one counts.
    bool furtherThan = false;
    float distance = 5;  ///< Exactly so far is neither.

    // The float argument is not used. Subclasses can replace either end of the measurement or the
    // measure itself.
    float Score(float) override {
        return thresholdScore(MeasureDistance(SecondPositionToMeasure()), distance, closerThan, furtherThan, score);
    }

protected:
    virtual vector3 PositionToMeasure() = 0;

    virtual vector3 SecondPositionToMeasure() { return movement->Position(); }

    virtual float MeasureDistance(vector3 to) { return manhattanDistance(PositionToMeasure(), to); }
};

class ProximityToMeAiScorer : public AiAgentBaseScorerCurve {
public:
    float distance = 10;  ///< Where the curve ends.

    // On the default rising line, farther rates higher up to `distance`. To favour what is near,
    // use a falling curve or a negative score.
    float Score(float) override { return GetScoreFromCurve(manhattanDistance(movement->Position(), PositionToMeasure()) / distance); }

protected:
    virtual vector3 PositionToMeasure() = 0;
};

class SimpleProximityToMeAiScorer : public AiAgentBaseScorer {
public:
    // Has no upper bound, unlike the curve: 8 away with a score of -0.5 gives -4, so a negative
    // score favours what is near.
    float Score(float) override { return manhattanDistance(movement->Position(), PositionToMeasure()) * score; }

protected:
    virtual vector3 PositionToMeasure() = 0;
};

class IsCloserOrFurtherThanAiScorerParams : public AiAgentScorerParams<vector3> {
public:
    bool closerThan = true, furtherThan = false;
    float distance = 5;

    // The candidate takes the place that the agent's own position has by default in
    // IsCloserOrFurtherThanAiScorer.
    float Score(vector3 position) override { return thresholdScore(MeasureDistance(position), distance, closerThan, furtherThan, score); }

protected:
    virtual vector3 PositionToMeasure() = 0;

    virtual float MeasureDistance(vector3 to) { return manhattanDistance(PositionToMeasure(), to); }
};

class ProximityAiScorerParams : public AiAgentBaseScorerCurveParams<vector3> {
public:
    float distance = 10;

    // `distance` divides, so it must not be 0. At the default 10, a candidate 5 away enters the
    // curve at 0.5.
    float Score(vector3 position) override { return GetScoreFromCurve(manhattanDistance(position, PositionToMeasure()) / distance); }

protected:
    virtual vector3 PositionToMeasure() = 0;
};

class SimpleProximityAiScorerParams : public AiAgentScorerParams<vector3> {
public:
    float Score(vector3 position) override { return manhattanDistance(PositionToMeasure(), position) * score; }

protected:
    virtual vector3 PositionToMeasure() = 0;

    std::string DefaultDescription() const override {
        return "Returned score is distance multiplied by score. Useful for creating simple logic like moving away or toward something";
    }
};

}
