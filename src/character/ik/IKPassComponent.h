#pragma once
#include "platform/scene/component.h"

/// A part of the body that has its own turn in the IK pass of its character's IKSystem.
class IKPassComponent : public component {
public:
    bool updateIKEnabled = true;

    void setUpdateIKEnabledState(bool state) { updateIKEnabled = state; }

    virtual void updateIKPassState() {}
};
