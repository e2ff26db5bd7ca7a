#pragma once
#include "platform/scene/component.h"

class zeroGravityRoomSystem;

/// On an object that somebody holds.
class grabbedObjectState : public component {
public:
    ref<sceneObject> currentHolder;
    bool grabbed = false, carryingObjectPhysically = false;
    bool insideZeroGravityRoom = false;
    ref<zeroGravityRoomSystem> currentZeroGravityRoom;

    void checkGravityRoomState();
    void setGrabbedState(bool state);
};
