#pragma once
#include "platform/scene/component.h"

/// Splits the screen between two players along the line between them.
class dynamicSplitScreenSystem : public component {
public:
    void setDynamicSplitScreenActiveState(bool state, ref<sceneObject> player1, ref<sceneObject> player2, bool fromEditor);
    void setDynamicSplitScreenActiveState(bool state);
};
