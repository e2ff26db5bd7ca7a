#pragma once
#include "platform/scene/component.h"

class camera;

/// The player's photographs.
class cameraCaptureSystem : public component {
public:
    void takeCapture(ref<camera> currentCamera);
};
