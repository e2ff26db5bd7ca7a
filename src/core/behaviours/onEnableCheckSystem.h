#pragma once
#include "platform/scene/component.h"

/// Raises an event each time its object is switched on.
class onEnableCheckSystem : public component {
public:
    bool checkEnabled = false;
    onlyWith(checkEnabled) event<> eventOnEnabled;

protected:
    void switchedOn() override {
        if (checkEnabled) eventOnEnabled();
    }
};
