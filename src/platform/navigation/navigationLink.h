#pragma once
#include "platform/scene/component.h"

/// A way that is no ground: a jump, a ladder, a drop. It leads from its object to another one.
class navigationLink : public component {
public:
    ref<transform> end;
    bool bothWays = true;

protected:
    void switchedOn() override;
    void switchedOff() override;
};
