#include "ai/graph/reflected/propertyScorers.h"

namespace PlixModules::PlixCognet::Content::AI::ReflectionBased::Scorers {

float requireNumber(const anyValue& value) {
    if (value.kind == anyValue::integer) return static_cast<float>(value.asInt);
    if (value.kind == anyValue::real) return value.asFloat;
    throw std::invalid_argument("the property is no number");
}

std::string toDisplayText(const anyValue& value) {
    switch (value.kind) {
    case anyValue::text: return value.asText;
    case anyValue::boolean: return toText(value.asBool);
    case anyValue::integer:
        if (value.type) {
            const auto& enumTable = findClass(value.type->name)->table;
            for (int i = 0; i < enumTable.enumeratorCount; ++i)
                if (enumTable.enumerators[i].number == value.asInt) return std::string(enumTable.enumerators[i].name);
        }
        return toText(value.asInt);
    case anyValue::real: return toText(value.asFloat);
    case anyValue::vector: return "(" + toText(value.asVector.x) + ", " + toText(value.asVector.y) + ", " + toText(value.asVector.z) + ")";
    case anyValue::reference: return value.asObject ? value.asObject->label() : "";
    default: return {};
    }
}

bool compare(float number, ValueComparison comparison, float operand) {
    switch (comparison) {
    case ValueComparison::Equals: return number == operand;
    case ValueComparison::Lower: return number < operand;
    case ValueComparison::Higher: return number > operand;
    }
    throw std::out_of_range("valueComparison");
}

static ref<objectBase> contextObject(const ref<IContext>& context) { return as<objectBase>(context); }

void GetProperty::ForceUpdate() { propertyGetter = Helpers::BuildPropertyGetter(contextObject(context), property); }

anyValue GetProperty::GetPropertyValue() const { return propertyGetter ? propertyGetter(contextObject(context)) : anyValue(); }

static bool isNone(const anyValue& value) { return value.kind == anyValue::none; }

// Scores of a value, be it the context's own or a candidate's

template <class Scorer>
static float scoreOfBool(const Scorer& scorer, const anyValue& value) {
    return isNone(value) ? 0 : (value.number() != 0) == scorer.value ? scorer.score : scorer.scoreFalse;
}

template <class Scorer>
static float comparisonScore(const Scorer& scorer, const anyValue& value) {
    return isNone(value) ? 0 : compare(requireNumber(value), scorer.valueComparison, scorer.value) ? scorer.score : scorer.scoreFalse;
}

template <class Scorer>
static float scoreByNumber(const Scorer& scorer, const anyValue& value) {
    return isNone(value) ? 0 : requireNumber(value) * scorer.score;
}

template <class Scorer>
static float scoreByCurve(const Scorer& scorer, const anyValue& value) {
    return isNone(value) ? 0 : scorer.curve.at(requireNumber(value) / scorer.maxValue) * scorer.score;
}

float CompareBool::Score(float) { return scoreOfBool(*this, GetPropertyValue()); }

float CompareNumber::Score(float) { return comparisonScore(*this, GetPropertyValue()); }

float CompareString::Score(float) {
    const anyValue current = GetPropertyValue();
    return isNone(current) ? 0 : toDisplayText(current) == value ? score : scoreFalse;
}

float ScoreByNumber::Score(float) { return scoreByNumber(*this, GetPropertyValue()); }

float ScoreByNumberCurve::Score(float) { return scoreByCurve(*this, GetPropertyValue()); }

namespace Params {

void GetPropertyParams::ForceUpdate() { createdGetter = threadRun = false; }

/// Tables never change, so a worker may read them; that a member is missing is logged here.
anyValue GetPropertyParams::GetPropertyValue(const anyValue& item) {
    if (!item.asObject) return {};
    if (!createdGetter && threadRun && pendingGetter.valid()
            && pendingGetter.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
        propertyGetter = pendingGetter.get();
        createdGetter = true;
        if (!propertyGetter) propertyGetter = Helpers::BuildPropertyGetter(item.asObject, property);
    }
    if (createdGetter) return propertyGetter ? propertyGetter(item.asObject) : anyValue();
    if (threadRun) return {};
    if (immediatePropertyGetterCreation) {
        propertyGetter = Helpers::BuildPropertyGetter(item.asObject, property);
        createdGetter = true;
        return GetPropertyValue(item);
    }
    threadRun = true;
    pendingGetter = std::async(std::launch::async,
            [type = &item.asObject->type(), propertyName = property] { return Helpers::findGetter(*type, propertyName); });
    return {};
}

float CompareBoolParams::Score(anyValue item) { return scoreOfBool(*this, GetPropertyValue(item)); }

float CompareNumberParams::Score(anyValue item) { return comparisonScore(*this, GetPropertyValue(item)); }

float CompareStringParams::Score(anyValue item) {
    const anyValue current = GetPropertyValue(item);
    return !isNone(current) && toDisplayText(current) == value ? score : scoreFalse;
}

float ScoreByNumberParams::Score(anyValue item) { return scoreByNumber(*this, GetPropertyValue(item)); }

float ScoreByNumberCurveParams::Score(anyValue item) { return scoreByCurve(*this, GetPropertyValue(item)); }

}
}
