#pragma once
#include "platform/scene/component.h"

/// On a camera's object: mouse and fingers also reach the things that this camera sees. A thing needs a collider; a trigger is
/// nothing to touch. Even switched off, its `layers` say what covers canvases in the world.
class scenePointer : public component {
public:
    layerMask layers = layerMask::all;  ///< Of those that the camera draws.
    float farthest = 1000;              ///< Metres from the camera.

protected:
    void switchedOn() override;
    void switchedOff() override;
};
