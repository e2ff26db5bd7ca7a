#pragma once
#include "platform/scene/component.h"

/// On a thing that slides along a rail when somebody takes hold of it.
class railMechanism : public component {
public:
    float displaceRailSpeed = 1;                        ///< Metres a second.

    void setUsingRailState(bool state);
};
/// On a gear that somebody who takes hold of it turns.
class rotatoryGear : public component {
public:
    bool rotationEnabled = false;
};
