#pragma once
#include "platform/reflection/event.h"

/// A number or a switch that a builder sets on what it has made.
struct builderSetting {
    std::string Name;
    bool useBoolState = false, boolState = false;
    event<bool> eventToSetBoolState;
    bool useFloatValue = false;
    float floatValue = 0;
    event<float> eventToSetFloatValue;

    void apply() const {
        if (useBoolState) eventToSetBoolState(boolState);
        if (useFloatValue) eventToSetFloatValue(floatValue);
    }
};
