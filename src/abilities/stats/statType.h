#pragma once
#include "platform/scene/component.h"

/// Base for components that handle a stat's changes in place of bound listeners.
class statType : public component {
public:
    virtual void eventToInitializeStat(float) {}

    virtual void eventToIncreaseStat(float) {}

    virtual void eventToUseStat(float) {}

    virtual void eventToAddAmount(float) {}

    virtual void eventToInitializeBoolStat(bool) {}

    virtual void eventToActivateBoolStat(bool) {}

    virtual void eventToInitializeStatOnComponent() {}

    virtual void eventToInitializeBoolStatOnComponent() {}
};
