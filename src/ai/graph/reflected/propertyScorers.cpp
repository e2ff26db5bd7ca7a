#include "ai/graph/reflected/propertyScorers.h"

namespace PlixModules::PlixCognet::Content::AI::ReflectionBased::Scorers {

float numberIn(const argument& value) {
    if (value.kind == argument::integer) return static_cast<float>(value.i);
    if (value.kind == argument::real) return value.f;
    throw std::invalid_argument("the property is no number");
}
std::string textIn(const argument& value) {
    switch (value.kind) {
    case argument::text: return value.s;
    case argument::boolean: return toText(value.b);
    case argument::integer:
        if (value.type) {
            const auto& states = findClass(value.type->name)->table;
            for (int i = 0; i < states.enumeratorCount; ++i) if (states.enumerators[i].number == value.i) return std::string(states.enumerators[i].name);
        }
        return toText(value.i);
    case argument::real: return toText(value.f);
    case argument::vector: return "(" + toText(value.v.x) + ", " + toText(value.v.y) + ", " + toText(value.v.z) + ")";
    case argument::reference: return value.r ? value.r->label() : "";
    default: return {};
    }
}
bool compares(float number, ValueComparison how, float with) {
    switch (how) {
    case ValueComparison::Equals: return number == with;
    case ValueComparison::Lower: return number < with;
    case ValueComparison::Higher: return number > with;
    }
    throw std::out_of_range("valueComparison");
}

static ref<entity> itself(const ref<IContext>& context) { return as<entity>(context); }
void GetProperty::ForceUpdate() { propertyGetter = Helpers::BuildPropertyGetter(itself(context), property); }
argument GetProperty::GetPropertyValue() const { return propertyGetter ? propertyGetter(itself(context)) : argument(); }
static bool isNone(const argument& value) { return value.kind == argument::none; }

// What they make of a value, be it his own or that of a candidate

template <class Scorer> static float scoreOfBool(const Scorer& its, const argument& is) { return isNone(is) ? 0 : (is.number() != 0) == its.value ? its.score : its.scoreFalse; }
template <class Scorer> static float scoreOfNumber(const Scorer& its, const argument& is) {
    return isNone(is) ? 0 : compares(numberIn(is), its.valueComparison, its.value) ? its.score : its.scoreFalse;
}
template <class Scorer> static float scoreByNumber(const Scorer& its, const argument& is) { return isNone(is) ? 0 : numberIn(is) * its.score; }
template <class Scorer> static float scoreByCurve(const Scorer& its, const argument& is) { return isNone(is) ? 0 : its.curve.at(numberIn(is) / its.maxValue) * its.score; }

float CompareBool::Score(float) { return scoreOfBool(*this, GetPropertyValue()); }
float CompareNumber::Score(float) { return scoreOfNumber(*this, GetPropertyValue()); }
float CompareString::Score(float) {
    const argument is = GetPropertyValue();
    return isNone(is) ? 0 : textIn(is) == value ? score : scoreFalse;
}
float ScoreByNumber::Score(float) { return scoreByNumber(*this, GetPropertyValue()); }
float ScoreByNumberCurve::Score(float) { return scoreByCurve(*this, GetPropertyValue()); }

namespace Params {

void GetPropertyParams::ForceUpdate() { createdGetter = threadRun = false; }
/// Tables never change, so a worker may read them; what it has to say of a missing member is said here.
argument GetPropertyParams::GetPropertyValue(const argument& of) {
    if (!of.r) return {};
    if (!createdGetter && threadRun && worker.valid() && worker.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
        propertyGetter = worker.get();
        createdGetter = true;
        if (!propertyGetter) propertyGetter = Helpers::BuildPropertyGetter(of.r, property);
    }
    if (createdGetter) return propertyGetter ? propertyGetter(of.r) : argument();
    if (threadRun) return {};
    if (immediatePropertyGetterCreation) {
        propertyGetter = Helpers::BuildPropertyGetter(of.r, property);
        createdGetter = true;
        return GetPropertyValue(of);
    }
    threadRun = true;
    worker = std::async(std::launch::async, [type = &of.r->type(), named = property] { return Helpers::getterOf(*type, named); });
    return {};
}

float CompareBoolParams::Score(argument of) { return scoreOfBool(*this, GetPropertyValue(of)); }
float CompareNumberParams::Score(argument of) { return scoreOfNumber(*this, GetPropertyValue(of)); }
float CompareStringParams::Score(argument of) {
    const argument is = GetPropertyValue(of);
    return !isNone(is) && textIn(is) == value ? score : scoreFalse;
}
float ScoreByNumberParams::Score(argument of) { return scoreByNumber(*this, GetPropertyValue(of)); }
float ScoreByNumberCurveParams::Score(argument of) { return scoreByCurve(*this, GetPropertyValue(of)); }

}
}
