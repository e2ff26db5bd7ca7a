#pragma once
#include "platform/scene/component.h"

class uiButton;
class uiRawImage;

/// One photograph in the gallery.
struct captureButtonInfo {
    ref<sceneObject> slotSceneObject;
    ref<uiButton> button;
    ref<uiRawImage> capture;  ///< Shows it.
    std::string fileName;
};

class captureSlot : public component {
public:
    shared<captureButtonInfo> captureInfo;
};
