#pragma once
#include "platform/scene/component.h"

/// On a camera's object: mouse and fingers also reach the things that this camera sees. A thing needs a collider; a trigger is
/// nothing to touch. Switched off, too, it says what keeps them from canvases in the world that stand behind.
class scenePointer : public component {
public:
    layerMask layers = layerMask::all;        ///< Of those that the camera draws.
    float farthest = 1000;                    ///< Metres from the camera.

protected:
    void switchedOn() override;
    void switchedOff() override;
};
