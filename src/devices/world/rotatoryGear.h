#pragma once
#include "platform/scene/component.h"

/// On a gear: it fits a `putGear`. Whoever takes hold of it carries it, or turns it in its place.
class rotatoryGear : public component {
public:
    bool rotationEnabled = false;  ///< It is turned.

    void setRotationEnabledState(bool state) { rotationEnabled = state; }
};
