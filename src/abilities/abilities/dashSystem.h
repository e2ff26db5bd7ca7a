#pragma once
#include "platform/scene/component.h"

/// A character's quick step or roll aside.
class dashSystem : public component {
public:
    void activateDashStateWithCustomDirection(vector3 dashDirection);      ///< x: to the right, y: forward.
};
