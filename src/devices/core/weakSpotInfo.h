#pragma once
#include "platform/ui/uiText.h"

/// A mark on the screen over a weak spot.
struct healthElementInfo {
    bool used = false;
    ref<sceneObject> healthElementSceneObject;
    ref<uiText> healthSpot;
    ref<transform> target;  ///< What it follows.
    ref<uiRect> healthElementRectTransform;
};

/// On the template of those marks: its parts.
class weakSpotInfo : public component {
public:
    healthElementInfo elementInfo;
};
