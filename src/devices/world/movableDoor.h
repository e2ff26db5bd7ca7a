#pragma once
#include "platform/scene/component.h"

/// On a door that is swung by hand: how fast it follows, and how far it goes.
class movableDoor : public component {
public:
    float rotationSpeed = 0;
    vector3 doorAxis;
    vector2 limitXAxis, limitYAxis, limitZAxis;  ///< Degrees; `limitXAxis` counts.
};
