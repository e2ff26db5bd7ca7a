#pragma once
#include "platform/scene/component.h"

/// The line around a thing that somebody looks at.
class outlineObjectSystem : public component {
public:
    void disableOutlineAndRemoveUsers();
};
