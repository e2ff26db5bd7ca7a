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
        bool b;
        int i;
        float f;
        vector3 v;
    };

    std::string s;
    ref<objectBase> r;
    const reflection::valueType* type = nullptr;  ///< Of `data`: a list, a colour, whatever has no kind of its own.
    std::shared_ptr<const void> data;

    anyValue() : i(0) {}

    anyValue(bool x) : kind(boolean), b(x) {}

    anyValue(int x) : kind(integer), i(x) {}

    anyValue(float x) : kind(real), f(x) {}

    anyValue(vector3 x) : kind(vector), v(x) {}

    anyValue(std::string x) : kind(text), i(0), s(std::move(x)) {}

    anyValue(const char* x) : anyValue(std::string(x)) {}

    template <class T>
    anyValue(const ref<T>& x) : kind(reference),
                                i(0) {
        r.id = x.id;
        r.pointer = resolve(x.id);
    }

    template <class T>
        requires std::is_enum_v<T>
    anyValue(T x) : anyValue(static_cast<int>(x)) {}

    /// Anything else that data can describe, shared and not changed.
    template <class T>
        requires std::is_class_v<T>
    explicit anyValue(const T& x) : kind(other),
                                    i(0),
                                    type(&reflection::describe<T>::value),
                                    data(std::make_shared<const T>(x)) {}

    float number() const;  ///< Of the kinds boolean, integer and real; otherwise 0.
};
