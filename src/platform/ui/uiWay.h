#pragma once
#include "platform/ui/uiControl.h"

/// On a control or a list of controls: where keys and gamepads go from there, instead of to the nearest control in that direction.
class uiWay : public component {
public:
    std::vector<ref<sceneObject>> right;  ///< The first control there, or below, that can be used.
};
