#pragma once
#include "platform/ui/uiControl.h"

/// On a control, or a list of them, from which keys and gamepads don't go on to the nearest one, but to what comes next in use.
class uiWay : public component {
public:
    std::vector<ref<sceneObject>> right;      ///< The first control there, or below, that can be used.
};
