#pragma once
#include "platform/scene/component.h"

/// On a thing that fits a place made for it.
class objectToPlaceSystem : public component {
public:
    void setObjectInGrabbedState(bool state);
};
