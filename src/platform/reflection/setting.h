#pragma once
#include "platform/reflection/describe.h"
#include <cstring>

/// A setting that data fills and everybody reads, but that something must follow when it changes: at run time the
/// component's own setter writes it (`radius` and `setRadius`). Laid out like the value alone.
template <class T>
class setting {
public:
    constexpr setting() = default;

    constexpr setting(T v) : value_(std::move(v)) {}

    setting(const setting&) = default;
    setting& operator=(const setting&) = delete;

    operator const T&() const { return value_; }

    const T& operator()() const { return value_; }

    /// For the component's setter only. Answers whether it is another value now; a NaN changes nothing.
    bool change(T v) {
        if (isSame(v, value_) || isNan(v)) return false;
        value_ = std::move(v);
        return true;
    }

private:
    /// Exactly, unlike vectors and colours compare: a slow fade moves by tiny steps.
    static bool isSame(const T& a, const T& b) {
        if constexpr (std::is_class_v<T> && std::is_trivially_copyable_v<T>) return !std::memcmp(&a, &b, sizeof a);
        else if constexpr (std::equality_comparable<T>) return a == b;
        else return false;
    }

    static bool isNan(const T& v) {
        const T& itself = v;
        if constexpr (std::equality_comparable<T>) return !(v == itself);
        else return false;
    }

    T value_{};
};

template <class T>
struct reflection::describe<setting<T>> {
    static constexpr valueType value = describe<T>::value;
};
