#pragma once
#include "ai/graph/Helpers.h"
#include "ai/graph/elements/AiTaskParams.h"
#include "ai/graph/scorers/scorerBases.h"
#include <future>

namespace PlixModules::PlixCognet {
enum class ValueComparison { Equals, Lower, Higher };
}

// Scorers that read a field or an operation of whom the graph thinks for, by its name: "Health".
namespace PlixModules::PlixCognet::Content::AI::ReflectionBased::Scorers {

float requireNumber(const anyValue&);  ///< Throws when it is none.
std::string toDisplayText(const anyValue&);
bool compare(float number, ValueComparison, float operand);

class GetProperty : public AiScorer, public IForceUpdate {
public:
    std::string property;
    void ForceUpdate() override;

protected:
    void OnContextUpdated() override {
        if (!propertyGetter) ForceUpdate();
    }

    anyValue GetPropertyValue() const;  ///< Nothing when there is no such member; that was reported.

private:
    Helpers::getter propertyGetter;
};

class CompareBool : public GetProperty {
public:
    bool value = false;
    float scoreFalse = 0;
    float Score(float) override;
};

class CompareNumber : public GetProperty {
public:
    PlixCognet::ValueComparison valueComparison = PlixCognet::ValueComparison::Equals;
    float value = 0, scoreFalse = 0;
    float Score(float) override;
};

class CompareString : public GetProperty {
public:
    std::string value;
    float scoreFalse = 0;
    float Score(float) override;
};

class ScoreByNumber : public GetProperty {
public:
    float Score(float) override;
};

class ScoreByNumberCurve : public GetProperty {
public:
    ::curve curve = ::curve::line(0, 0, 1, 1);
    float maxValue = 1;  ///< Where the curve ends.
    float Score(float) override;
};

/// The same of each candidate. A thread builds the getter for the type of the first one, unless it is needed at once; until
/// then there is no value.
namespace Params {

class GetPropertyParams : public AiScorerParams<anyValue>, public IForceUpdate {
public:
    bool immediatePropertyGetterCreation = false;
    std::string property;
    void ForceUpdate() override;

protected:
    anyValue GetPropertyValue(const anyValue& item);

private:
    Helpers::getter propertyGetter;
    bool createdGetter = false, threadRun = false;
    std::future<Helpers::getter> pendingGetter;
};

class CompareBoolParams : public GetPropertyParams {
public:
    bool value = false;
    float scoreFalse = 0;
    float Score(anyValue) override;
};

class CompareNumberParams : public GetPropertyParams {
public:
    PlixCognet::ValueComparison valueComparison = PlixCognet::ValueComparison::Equals;
    float value = 0, scoreFalse = 0;
    float Score(anyValue) override;
};

class CompareStringParams : public GetPropertyParams {
public:
    std::string value;
    float scoreFalse = 0;
    float Score(anyValue) override;
};

class ScoreByNumberParams : public GetPropertyParams {
public:
    float Score(anyValue) override;
};

class ScoreByNumberCurveParams : public GetPropertyParams {
public:
    ::curve curve = ::curve::line(0, 0, 1, 1);
    float maxValue = 1;
    float Score(anyValue) override;
};

}
}
