#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"
#include <memory>

namespace reflection {
struct valueType;
template <class T>
struct describe;
}

/// What an event, a message or an operation called by name hands over: nothing or one value.
struct anyValue {
    enum kinds : std::uint8_t { none, boolean, integer, real, text, vector, reference, other };

    kinds kind = none;

    union {
        bool asBool;
        int asInt;
        float asFloat;
        vector3 asVector;
    };

    std::string asText;
    ref<objectBase> asObject;
    const reflection::valueType* type = nullptr;  ///< Of `data`, and of an integer that is an enumerator.
    std::shared_ptr<const void> data;

    anyValue() : asInt(0) {}

    anyValue(bool x) : kind(boolean), asBool(x) {}

    anyValue(int x) : kind(integer), asInt(x) {}

    anyValue(float x) : kind(real), asFloat(x) {}

    anyValue(vector3 x) : kind(vector), asVector(x) {}

    anyValue(std::string x) : kind(text), asInt(0), asText(std::move(x)) {}

    anyValue(const char* x) : anyValue(std::string(x)) {}

    template <class T>
    anyValue(const ref<T>& x) : kind(reference),
                                asInt(0) {
        asObject.id = x.id;
        asObject.pointer = resolve(x.id);
    }

    template <class T>
        requires std::is_enum_v<T>
    anyValue(T x) : anyValue(static_cast<int>(x)) {}

    /// Anything else that data can describe, shared and not changed.
    template <class T>
        requires std::is_class_v<T>
    explicit anyValue(const T& x) : kind(other),
                                    asInt(0),
                                    type(&reflection::describe<T>::value),
                                    data(std::make_shared<const T>(x)) {}

    float number() const;  ///< Of the kinds boolean, integer and real; otherwise 0.
};
