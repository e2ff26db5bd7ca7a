/*
 * Fills a graph's variable stores from the lists in its data, merges in what another store has and
 * writes everything out as text. The lists are starting values only: created() copies them into
 * the dictionaries, and from then on reads and writes go to the dictionaries. A later change to a
 * list therefore counts only if created() runs again, which also drops the values set in between
 * for the kinds that have lists.
 */
#include "ai/graph/AiVariables.h"

namespace PlixModules::PlixCognet {

void AiVariables::created() {
    const auto fill = [](auto& to, const auto& from, auto convert) {
        to.entries.clear();
        // add() throws when a name stands twice in one list. The same name in bools and ints is
        // fine, since each kind has its own dictionary.
        for (const auto& v : from) to.add(v.name, convert(v.value));
    };
    const auto identity = [](const auto& v) { return v; };
    fill(boolsDictionary, bools, identity);
    fill(intsDictionary, ints, identity);
    fill(floatsDictionary, floats, identity);
    fill(stringsDictionary, strings, identity);
    fill(vector2sDictionary, vectors2, identity);
    fill(vector3sDictionary, vectors3, identity);
    // Each list is copied into a vector of its own, so changes made through the shared pointer
    // leave vectors3Lists as it was.
    fill(vector3ListsDictionary, vectors3Lists, [](const auto& v) { return std::make_shared<std::vector<vector3>>(v); });
    fill(layerMasksDictionary, layerMasks, identity);
    fill(animationCurvesDictionary, animationCurves, [](const auto& v) { return std::make_shared<const curve>(v); });
    fill(engineObjectsDictionary, engineObjects, identity);
    // Last, so that a derived store finds the standard kinds filled.
    InitializeOwnDictionaries();
}

void AiVariables::AddEngineObjectVariable(const std::string& variable, const ref<objectBase>& value) {
    if (HasEngineObject(variable)) return logError("There is already EngineObject variable named " + variable, this);
    // Goes into the list as well as the dictionary, so another created() brings it back. The inner
    // braces fill the GraphVariable base.
    engineObjects.push_back({{variable, value}});
    SetEngineObject(variable, value);
}

void AiVariables::AddObjectVariable(const std::string& variable, const anyValue& value) {
    if (HasObject(variable)) return logError("There is already object variable named " + variable, this);
    // There is no list for this kind, so the value lives in the dictionary alone, which created()
    // does not clear.
    SetObject(variable, value);
}

// Works kind by kind: if both stores have an int of the same name, 3 here and 7 there, it stays 3.
// Lists of vectors and curves are taken over as shared pointers, so both stores then refer to the
// same list.
void AiVariables::addMissing(const AiVariables& from) {
    boolsDictionary.addMissing(from.boolsDictionary);
    intsDictionary.addMissing(from.intsDictionary);
    floatsDictionary.addMissing(from.floatsDictionary);
    stringsDictionary.addMissing(from.stringsDictionary);
    vector2sDictionary.addMissing(from.vector2sDictionary);
    vector3sDictionary.addMissing(from.vector3sDictionary);
    vector3ListsDictionary.addMissing(from.vector3ListsDictionary);
    layerMasksDictionary.addMissing(from.layerMasksDictionary);
    animationCurvesDictionary.addMissing(from.animationCurvesDictionary);
    engineObjectsDictionary.addMissing(from.engineObjectsDictionary);
    objectsDictionary.addMissing(from.objectsDictionary);
}

static std::string asText(bool v) { return toText(v); }

static std::string asText(int v) { return toText(v); }

static std::string asText(float v) { return toText(v); }

static std::string asText(const std::string& v) { return v; }

static std::string asText(vector2 v) { return "(" + toText(v.x) + ", " + toText(v.y) + ")"; }

static std::string asText(vector3 v) { return "(" + toText(v.x) + ", " + toText(v.y) + ", " + toText(v.z) + ")"; }

// The mask as one decimal number: with bits 0 and 3 set it reads 9.
static std::string asText(layerMask v) { return std::to_string(v.bits); }

static std::string asText(const AiVariables::sharedCurve& v) { return v ? std::to_string(v->keys.size()) + " keys" : "none"; }

static std::string asText(const ref<objectBase>& v) { return v ? v->label() : "none"; }

static std::string asText(const anyValue& v) {
    // Whatever is not text, vector, reference or none is written as a number.
    return v.kind == anyValue::text         ? v.asText
            : v.kind == anyValue::vector    ? asText(v.asVector)
            : v.kind == anyValue::reference ? asText(v.asObject)
            : v.kind == anyValue::none      ? "none"
                                            : toText(v.number());
}

std::vector<std::string> AiVariables::GetAllVariablesAsStrings() const {
    std::vector<std::string> lines;
    // Only room to begin with; more lines make the vector grow.
    lines.reserve(55);
    const auto appendEntries = [&](const auto& source) {
        for (const auto& e : source.entries) lines.push_back(e.name + ": " + asText(e.value));
    };
    appendEntries(boolsDictionary);
    appendEntries(intsDictionary);
    appendEntries(floatsDictionary);
    appendEntries(stringsDictionary);
    appendEntries(vector2sDictionary);
    appendEntries(vector3sDictionary);
    // A list takes one line for its name and one for each vector, so two vectors make three lines.
    // A list that is none leaves just the name.
    for (const auto& e : vector3ListsDictionary.entries) {
        lines.push_back(e.name + ":");
        if (e.value)
            for (const vector3 v : *e.value) lines.push_back(asText(v));
    }
    appendEntries(layerMasksDictionary);
    appendEntries(animationCurvesDictionary);
    appendEntries(engineObjectsDictionary);
    appendEntries(objectsDictionary);
    return lines;
}

}
