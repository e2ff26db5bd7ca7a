#pragma once
#include "platform/scene/component.h"

/// A way into another scene, and the place where players from there arrive.
class levelManagerIngame : public component {
public:
    int levelManagerID = 0;
    ref<transform> spawPlayerPositionTransform;
};
