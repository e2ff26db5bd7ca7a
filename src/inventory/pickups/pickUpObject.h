#pragma once
#include "platform/scene/component.h"

/// What can be taken along.
class pickUpObject : public component {
public:
    int amount = 0;
    bool ignoreExamineObjectBeforeStoreEnabled = false;        ///< Taken at once, not looked at first.
};
