#pragma once
#include "platform/reflection/describe.h"

/// True while something goes on: everybody reads it, its component switches it, and data cannot. Laid out like a bool.
class liveFlag {
public:
    liveFlag& operator=(bool isOn) {
        isOn_ = isOn;
        return *this;
    }

    operator bool() const { return isOn_; }

private:
    bool isOn_ = false;
};

template <>
struct reflection::describe<liveFlag> {
    static constexpr valueType value{valueType::boolean, 1, "nothing, since the game alone switches it"};
};
