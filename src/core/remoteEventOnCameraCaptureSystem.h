#pragma once
#include "platform/scene/component.h"

/// Tells the object in front of the camera that it has been photographed.
class remoteEventOnCameraCaptureSystem : public component {
public:
    bool checkObjectFoundOnCaptureEnabled = true;
    ref<transform> cameraTransform;
    layerMask layermaskToUse{1};
    float maxRaycastDistance = 20;

    void checkCapture();

    void setNewCameraTransform(ref<transform> t) { cameraTransform = t; }
};
