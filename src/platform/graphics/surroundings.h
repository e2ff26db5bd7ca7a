#pragma once
#include "platform/scene/component.h"

/// Sky, light from all sides and haze of a scene. Without one the defaults hold: a clear, soft day.
class surroundings : public component {
public:
    color skyAbove = {0.24f, 0.42f, 0.70f, 1};
    color skyAtHorizon = {0.76f, 0.85f, 0.93f, 1};
    color ground = {0.44f, 0.44f, 0.45f, 1};
    float ambient = 1;  ///< How much of the sky's light reaches every surface.
    color haze = {0.78f, 0.85f, 0.92f, 1};
    float hazeStart = 40, hazeEnd = 600;  ///< Metres from the camera; equal: none.

protected:
    void switchedOn() override;
    void switchedOff() override;
};
