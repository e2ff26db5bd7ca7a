#pragma once
#include "platform/scene/component.h"

/// An object that wants to be photographed.
class eventObjectFoundOnCaptureSystem : public component {
public:
    void callEventOnCapture();
};
