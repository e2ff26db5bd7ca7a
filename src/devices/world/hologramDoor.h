#pragma once
#include "platform/scene/component.h"

/// The panel of light before a door.
class hologramDoor : public component {
public:
    bool openOnTrigger = false;

    void openHologramDoorByExternalInput();
    void lockHologram();
    void unlockHologram();
};
