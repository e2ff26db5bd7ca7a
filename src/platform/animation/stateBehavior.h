#pragma once
#include "platform/reflection/classInfo.h"

class animator;

/// What hangs on a state of an animator controller and hears when an animator comes and goes. The controller's data
/// names the class and fills its public fields; one instance serves all animators.
class stateBehavior : public entity {
public:
    virtual void entered(animator&, int /*stateId*/, int /*layer*/) {}
    virtual void left(animator&, int /*stateId*/, int /*layer*/) {}
    const classInfo& type() const final { return *type_; }
    std::string label() const override { return std::string(type_->name); }

private:
    friend class animatorController;
    const classInfo* type_ = nullptr;
};
