#pragma once
#include "platform/animation/stateBehavior.h"

/// Calls an operation of the animator's object when its state begins.
class animatorTriggerEvent : public stateBehavior {
public:
    std::string eventMessage;
    bool useMessageParameter = true;
    std::string eventMessageParameter;

    void entered(ref<animator>, int layer) override;

    void exited(ref<animator>, int) override {}
};
