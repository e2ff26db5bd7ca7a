#pragma once
#include "platform/reflection/describe.h"

/// A setting that data fills and everybody reads, but that something must follow when it changes: at run time the
/// component's own setter writes it (`radius` and `setRadius`). Laid out like the value alone.
template <class T> class setting {
public:
    constexpr setting() = default;
    constexpr setting(T v) : value_(std::move(v)) {}
    setting(const setting&) = default;
    setting& operator=(const setting&) = delete;
    operator const T&() const { return value_; }
    const T& operator()() const { return value_; }
    void change(T v) { value_ = std::move(v); }   ///< For the component's setter only.

private:
    T value_{};
};
template <class T> struct reflection::describe<setting<T>> { static constexpr valueType is = describe<T>::is; };
