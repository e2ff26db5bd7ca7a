/*
 * Stores named values for graphs in one small dictionary per kind. Starting values lie in the
 * public lists, created() copies them over, and the Has, Assure, Get and Set methods then work on
 * the dictionaries alone through find, assure, at and set. Engine objects and references inside an
 * anyValue can also be asked for as a certain type, which resolveAs looks up. What a getter
 * returns by reference lies inside the store and is good only until the store changes.
 */
#pragma once
#include "platform/math/curve.h"
#include "platform/scene/component.h"
#include "platform/scene/sceneObject.h"

namespace PlixModules::PlixCognet {

// Serves both as an item of the starting lists and, through dictionary, as a stored entry.
template <class T>
struct GraphVariable {
    std::string name;
    // The braces give plain types a defined start: false for a bool, 0 for an int.
    T value{};
};

// A derived struct rather than an alias, so each kind in the lists is a type of its own. Brace
// initialisation therefore needs an inner pair for the base, as in AddEngineObjectVariable.
struct GraphVariableBool : GraphVariable<bool> {};

struct GraphVariableInt : GraphVariable<int> {};

struct GraphVariableFloat : GraphVariable<float> {};

struct GraphVariableString : GraphVariable<std::string> {};

struct GraphVariableVector2 : GraphVariable<vector2> {};

struct GraphVariableVector3 : GraphVariable<vector3> {};

// Holds its vectors by value, while the dictionary for this kind holds a shared pointer to a copy.
struct GraphVariableVector3List : GraphVariable<std::vector<vector3>> {};

struct GraphVariableLayerMask : GraphVariable<layerMask> {};

struct GraphVariableAnimationCurve : GraphVariable<curve> {};

struct GraphVariableEngineObject : GraphVariable<ref<objectBase>> {};

using GraphVariableObject = GraphVariable<anyValue>;

/// What a graph remembers by name. Each kind has names of its own; nested graphs may share the store of the one around them.
class AiVariables : public component {
public:
    // Names must be unique within each of these lists, or created() throws std::invalid_argument.
    // They may repeat from one list to another.
    std::vector<GraphVariableBool> bools;
    std::vector<GraphVariableInt> ints;
    std::vector<GraphVariableFloat> floats;
    std::vector<GraphVariableString> strings;
    std::vector<GraphVariableVector2> vectors2;
    std::vector<GraphVariableVector3> vectors3;
    std::vector<GraphVariableVector3List> vectors3Lists;
    std::vector<GraphVariableLayerMask> layerMasks;
    std::vector<GraphVariableAnimationCurve> animationCurves;
    // Also grows at run time, through AddEngineObjectVariable.
    std::vector<GraphVariableEngineObject> engineObjects;

    using vector3List = shared<std::vector<vector3>>;  ///< Shared with whoever has it; may be none.
    using sharedCurve = shared<const curve>;

    // Reading a name that does not exist throws; writing it adds it. `Assure…` adds it with nothing in it, and tells
    // whether it was there.
    bool HasBool(const std::string& n) const { return boolsDictionary.find(n); }

    bool AssureBoolExist(const std::string& n) { return boolsDictionary.assure(n); }

    bool GetBool(const std::string& n) const { return boolsDictionary.at(n); }

    void SetBool(const std::string& n, bool v) { boolsDictionary.set(n, v); }

    bool HasInt(const std::string& n) const { return intsDictionary.find(n); }

    // For a new name it stores 0 and returns false; a second call returns true and leaves the
    // value alone.
    bool AssureIntExist(const std::string& n) { return intsDictionary.assure(n); }

    int GetInt(const std::string& n) const { return intsDictionary.at(n); }

    void SetInt(const std::string& n, int v) { intsDictionary.set(n, v); }

    bool HasFloat(const std::string& n) const { return floatsDictionary.find(n); }

    bool AssureFloatExist(const std::string& n) { return floatsDictionary.assure(n); }

    float GetFloat(const std::string& n) const { return floatsDictionary.at(n); }

    void SetFloat(const std::string& n, float v) { floatsDictionary.set(n, v); }

    bool HasString(const std::string& n) const { return stringsDictionary.find(n); }

    bool AssureStringExist(const std::string& n) { return stringsDictionary.assure(n); }

    // Refers to the string inside the store. Adding another string can move the entries, so copy
    // the result if it has to outlast that.
    const std::string& GetString(const std::string& n) const { return stringsDictionary.at(n); }

    void SetString(const std::string& n, const std::string& v) { stringsDictionary.set(n, v); }

    bool HasVector2(const std::string& n) const { return vector2sDictionary.find(n); }

    bool AssureVector2Exist(const std::string& n) { return vector2sDictionary.assure(n); }

    vector2 GetVector2(const std::string& n) const { return vector2sDictionary.at(n); }

    void SetVector2(const std::string& n, vector2 v) { vector2sDictionary.set(n, v); }

    bool HasVector3(const std::string& n) const { return vector3sDictionary.find(n); }

    bool AssureVector3Exist(const std::string& n) { return vector3sDictionary.assure(n); }

    vector3 GetVector3(const std::string& n) const { return vector3sDictionary.at(n); }

    void SetVector3(const std::string& n, vector3 v) { vector3sDictionary.set(n, v); }

    // What it adds is an empty pointer, not an empty list, so GetVector3List can give none
    // afterwards and needs a check before use.
    bool AssureVector3ListExist(const std::string& n) { return vector3ListsDictionary.assure(n); }

    const vector3List& GetVector3List(const std::string& n) const { return vector3ListsDictionary.at(n); }

    // Keeps the pointer itself: vectors that the caller adds to the list later are seen by
    // everyone who reads this variable.
    void SetVector3List(const std::string& n, const vector3List& v) { vector3ListsDictionary.set(n, v); }

    bool HasLayerMask(const std::string& n) const { return layerMasksDictionary.find(n); }

    bool AssureLayerMaskExist(const std::string& n) { return layerMasksDictionary.assure(n); }

    layerMask GetLayerMask(const std::string& n) const { return layerMasksDictionary.at(n); }

    void SetLayerMask(const std::string& n, layerMask v) { layerMasksDictionary.set(n, v); }

    bool HasAnimationCurve(const std::string& n) const { return animationCurvesDictionary.find(n); }

    // As with lists, a new name gets no curve at all rather than one without keys.
    bool AssureAnimationCurveExist(const std::string& n) { return animationCurvesDictionary.assure(n); }

    const sharedCurve& GetAnimationCurve(const std::string& n) const { return animationCurvesDictionary.at(n); }

    // The curve is const to its holders, so a change means setting another one.
    void SetAnimationCurve(const std::string& n, const sharedCurve& v) { animationCurvesDictionary.set(n, v); }

    bool HasEngineObject(const std::string& n) const { return engineObjectsDictionary.find(n); }

    bool AssureEngineObjectExist(const std::string& n) { return engineObjectsDictionary.assure(n); }

    const ref<objectBase>& GetEngineObject(const std::string& n) const { return engineObjectsDictionary.at(n); }

    // An empty reference is stored like any other value: the name then exists, and HasEngineObject
    // gives true.
    void SetEngineObject(const std::string& n, const ref<objectBase>& v) { engineObjectsDictionary.set(n, v); }

    bool HasObject(const std::string& n) const { return objectsDictionary.find(n); }

    bool AssureObjectExist(const std::string& n) { return objectsDictionary.assure(n); }

    const anyValue& GetObject(const std::string& n) const { return objectsDictionary.at(n); }

    void SetObject(const std::string& n, const anyValue& v) { objectsDictionary.set(n, v); }

    /// The T that it is, or that hangs on it; empty when there is none.
    template <class T>
    ref<T> GetEngineObjectAs(const std::string& n) const {
        // An unknown name throws here, whereas a known one whose object does not fit gives an
        // empty result.
        return resolveAs<T>(GetEngineObject(n));
    }

    template <class T>
    ref<T> GetObjectAs(const std::string& n) const {
        // Only the reference within the value is used; its kind is not asked.
        return resolveAs<T>(GetObject(n).asObject);
    }

    void AddEngineObjectVariable(const std::string& variable, const ref<objectBase>&);  ///< Only under a new name.
    // Logs an error and changes nothing when the name is taken; SetObject is the way to replace a
    // value.
    void AddObjectVariable(const std::string& variable, const anyValue&);
    void addMissing(const AiVariables& from);                   ///< What it has already stays as it is.
    std::vector<std::string> GetAllVariablesAsStrings() const;  ///< For debugging.

protected:
    // Copies the lists into the dictionaries, so values from the lists can be read only after it
    // has run.
    void created() override;

    // Called at the end of each created(), so an override has to cope with being run again.
    virtual void InitializeOwnDictionaries() {}  ///< For stores with more kinds.

private:
    /// Few names: a list is quicker than a tree, and keeps their order.
    template <class T>
    struct dictionary {
        // No name stands twice here: assure, set, add and addMissing each look for it before they
        // append.
        std::vector<GraphVariable<T>> entries;

        // Compares names one after another and gives null when none fits, which the Has methods
        // turn into false. The pointer leads into entries and may dangle once something is
        // appended.
        const GraphVariable<T>* find(const std::string& n) const {
            for (const auto& e : entries)
                if (e.name == n) return &e;
            return nullptr;
        }

        const T& at(const std::string& n) const {
            if (const auto* const e = find(n)) return e->value;
            // Throws instead of returning a default, so a misspelt name does not pass for a value
            // of 0.
            throw std::out_of_range("there is no variable '" + n + "'");
        }

        bool assure(const std::string& n) {
            if (find(n)) return true;
            entries.push_back({n, T{}});
            return false;
        }

        void set(const std::string& n, const T& value) {
            // The cast only undoes the const that find() adds; the entry itself can be written
            // here, as set() is not const. Replacing in place also keeps the entry's position.
            if (const auto* const e = find(n)) const_cast<GraphVariable<T>*>(e)->value = value;
            else entries.push_back({n, value});
        }

        void addMissing(const dictionary& from) {
            for (const auto& e : from.entries)
                if (!find(e.name)) entries.push_back(e);
        }

        void add(const std::string& n, const T& value) {
            // Stricter than set(): a list with the same name for 1 and for 2 is refused, where
            // set() would quietly keep the 2.
            if (find(n)) throw std::invalid_argument("the variable '" + n + "' stands twice");
            entries.push_back({n, value});
        }
    };

    // Tries the value itself first and then one step between object and component. It does not go
    // from one component to another on the same object: that gives an empty result, as does an
    // empty reference.
    template <class T>
    static ref<T> resolveAs(const ref<objectBase>& value) {
        if (const ref<T> itself = as<T>(value)) return itself;
        // Chosen at compile time, so get<sceneObject>() is never instantiated. A component that is
        // asked for its sceneObject gives the one it hangs on.
        if constexpr (std::is_same_v<T, sceneObject>) {
            const auto* const part = dynamic_cast<component*>(value.get());
            return part ? ref<T>(&part->object()) : ref<T>();
        } else {
            // Null if the value is no sceneObject; otherwise the wanted part is looked up on that
            // object.
            const auto* const object = dynamic_cast<sceneObject*>(value.get());
            return object ? object->template get<T>() : ref<T>();
        }
    }

    dictionary<bool> boolsDictionary;
    dictionary<int> intsDictionary;
    dictionary<float> floatsDictionary;
    dictionary<std::string> stringsDictionary;
    dictionary<vector2> vector2sDictionary;
    dictionary<vector3> vector3sDictionary;
    // Copying an entry copies the pointer only, so stores merged by addMissing share their lists.
    dictionary<vector3List> vector3ListsDictionary;
    dictionary<layerMask> layerMasksDictionary;
    dictionary<sharedCurve> animationCurvesDictionary;
    dictionary<ref<objectBase>> engineObjectsDictionary;
    // The one dictionary here without a starting list: it is filled through SetObject,
    // AssureObjectExist, AddObjectVariable and addMissing.
    dictionary<anyValue> objectsDictionary;
};

}
