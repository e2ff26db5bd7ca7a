#pragma once
#include "platform/reflection/event.h"
#include "platform/scene/component.h"

class uiRect;

/// Puts a panel onto another part of the screen.
class setCanvasParentSystem : public component {
public:
    ref<uiRect> panelToChange, newPanelParent;
    bool setNewPanelScale = false;  ///< Otherwise it is 1.
    vector3 newPanelScale;
    bool useEventOnParentChanged = false;
    event<> eventOnParentChanged;

    void activateParentChange();
};
