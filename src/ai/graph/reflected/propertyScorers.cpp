#include "ai/graph/reflected/propertyScorers.h"

namespace PlixModules::PlixCognet::Content::AI::ReflectionBased::Scorers {

float toNumber(const argument& value) {
    if (value.kind == argument::integer) return static_cast<float>(value.i);
    if (value.kind == argument::real) return value.f;
    throw std::invalid_argument("the property is no number");
}

std::string toDisplayText(const argument& value) {
    switch (value.kind) {
    case argument::text: return value.s;
    case argument::boolean: return toText(value.b);
    case argument::integer:
        if (value.type) {
            const auto& enumTable = findClass(value.type->name)->table;
            for (int i = 0; i < enumTable.enumeratorCount; ++i)
                if (enumTable.enumerators[i].number == value.i) return std::string(enumTable.enumerators[i].name);
        }
        return toText(value.i);
    case argument::real: return toText(value.f);
    case argument::vector: return "(" + toText(value.v.x) + ", " + toText(value.v.y) + ", " + toText(value.v.z) + ")";
    case argument::reference: return value.r ? value.r->label() : "";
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

argument GetProperty::GetPropertyValue() const { return propertyGetter ? propertyGetter(contextObject(context)) : argument(); }

static bool isNone(const argument& value) { return value.kind == argument::none; }

// What they make of a value, be it his own or that of a candidate

template <class Scorer>
static float scoreOfBool(const Scorer& scorer, const argument& value) {
    return isNone(value) ? 0 : (value.number() != 0) == scorer.value ? scorer.score : scorer.scoreFalse;
}

template <class Scorer>
static float comparisonScore(const Scorer& scorer, const argument& value) {
    return isNone(value) ? 0 : compare(toNumber(value), scorer.valueComparison, scorer.value) ? scorer.score : scorer.scoreFalse;
}

template <class Scorer>
static float scoreByNumber(const Scorer& scorer, const argument& value) {
    return isNone(value) ? 0 : toNumber(value) * scorer.score;
}

template <class Scorer>
static float scoreByCurve(const Scorer& scorer, const argument& value) {
    return isNone(value) ? 0 : scorer.curve.at(toNumber(value) / scorer.maxValue) * scorer.score;
}

float CompareBool::Score(float) { return scoreOfBool(*this, GetPropertyValue()); }

float CompareNumber::Score(float) { return comparisonScore(*this, GetPropertyValue()); }

float CompareString::Score(float) {
    const argument current = GetPropertyValue();
    return isNone(current) ? 0 : toDisplayText(current) == value ? score : scoreFalse;
}

float ScoreByNumber::Score(float) { return scoreByNumber(*this, GetPropertyValue()); }

float ScoreByNumberCurve::Score(float) { return scoreByCurve(*this, GetPropertyValue()); }

namespace Params {

void GetPropertyParams::ForceUpdate() { createdGetter = threadRun = false; }

/// Tables never change, so a worker may read them; what it has to say of a missing member is said here.
argument GetPropertyParams::GetPropertyValue(const argument& item) {
    if (!item.r) return {};
    if (!createdGetter && threadRun && worker.valid() && worker.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
        propertyGetter = worker.get();
        createdGetter = true;
        if (!propertyGetter) propertyGetter = Helpers::BuildPropertyGetter(item.r, property);
    }
    if (createdGetter) return propertyGetter ? propertyGetter(item.r) : argument();
    if (threadRun) return {};
    if (immediatePropertyGetterCreation) {
        propertyGetter = Helpers::BuildPropertyGetter(item.r, property);
        createdGetter = true;
        return GetPropertyValue(item);
    }
    threadRun = true;
    worker = std::async(std::launch::async,
            [type = &item.r->type(), propertyName = property] { return Helpers::getterOf(*type, propertyName); });
    return {};
}

float CompareBoolParams::Score(argument item) { return scoreOfBool(*this, GetPropertyValue(item)); }

float CompareNumberParams::Score(argument item) { return comparisonScore(*this, GetPropertyValue(item)); }

float CompareStringParams::Score(argument item) {
    const argument current = GetPropertyValue(item);
    return !isNone(current) && toDisplayText(current) == value ? score : scoreFalse;
}

float ScoreByNumberParams::Score(argument item) { return scoreByNumber(*this, GetPropertyValue(item)); }

float ScoreByNumberCurveParams::Score(argument item) { return scoreByCurve(*this, GetPropertyValue(item)); }

}
}
