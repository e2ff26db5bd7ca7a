#pragma once
#include "platform/scene/component.h"

/// Finds and uses the devices around a character.
class usingDevicesSystem : public component {
public:
    void useDevice();
    void checkIfStopUseDevice();               ///< Leaves whatever is in use.
};
