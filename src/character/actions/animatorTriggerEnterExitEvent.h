#pragma once
#include "platform/animation/stateBehavior.h"

/// Calls operations of the animator's object when its state begins and when it ends.
class animatorTriggerEnterExitEvent : public stateBehavior {
public:
    std::string enterEventMessage, enterEventMessageParameter;
    std::string exitEventMessage, exitEventMessageParameter;

    void entered(ref<animator>, int layer) override;
    void exited(ref<animator>, int layer) override;
};
