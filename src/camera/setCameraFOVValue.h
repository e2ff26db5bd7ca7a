#pragma once
#include "platform/scene/component.h"

class camera;

/// Widens and narrows a camera's view in steps, for keys and events.
class setCameraFOVValue : public component {
public:
    bool cameraFOVChangeEnabled = true;
    ref<camera> mainCamera;
    float changeFOVAmount = 0.4f;  ///< Degrees a step.
    vector2 FOVClampValue;         ///< The least and the most; no limits without a most.

    void increaseFov() {
        if (cameraFOVChangeEnabled) changeFOV(1);
    }

    void decreaseFOV() {
        if (cameraFOVChangeEnabled) changeFOV(-1);
    }

    void changeFOV(float changeDirection);
    void setCameraFOV(float newValue);
    void clampFOVValue();

    void enableOrDisableCameraFOVChange(bool state) { cameraFOVChangeEnabled = state; }
};
