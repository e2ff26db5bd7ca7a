#pragma once
#include "platform/scene/ref.h"
#include "platform/math/math.h"

class sceneObject;

/// The mouse or a finger, as the callbacks `pointerDown`, `dragged` … of a component receive it.
struct pointerInfo {
    int finger = 11;                 ///< 0 to 9; the mouse is 11.
    vector2 position;                ///< Pixels from the bottom left of the screen.
    vector2 delta;                   ///< Since the last frame.
    vector2 pressPosition;           ///< Where it went down.
    float wheel = 0;                 ///< Notches, up is positive; for `wheelTurned`.
    ref<sceneObject> hoveredObject;  ///< The front element under it.
};
