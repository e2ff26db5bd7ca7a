#pragma once
#include "platform/scene/component.h"

/// Sky, light from all sides and haze of a scene. Without one the defaults hold: a clear, soft day.
class surroundings : public component {
public:
    color skyAbove = {0.24f, 0.42f, 0.70f, 1};
    color skyAtHorizon = {0.74f, 0.82f, 0.90f, 1};
    color ground = {0.36f, 0.35f, 0.34f, 1};
    float ambient = 1;                        ///< How much of the sky's light reaches every surface.
    color haze = {0.70f, 0.78f, 0.87f, 1};
    float hazeStart = 40, hazeEnd = 600;      ///< Metres from the camera; equal: none.

protected:
    void switchedOn() override;
    void switchedOff() override;
};
