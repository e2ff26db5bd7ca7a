#pragma once
#include "platform/scene/component.h"

/// Lets a character fall limp, and gets it up again.
class ragdollActivator : public component {
public:
    void checkIfDisableRagdollActivatorComponent();
};
