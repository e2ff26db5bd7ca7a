#pragma once
#include "platform/scene/component.h"

class zeroGravityRoomSystem;

/// On an object that somebody holds, and on one that floats where it was let go: says who to ask for it, and which room it is in.
class grabbedObjectState : public component {
public:
    bool removeComponentOnDropObject = true;
    ref<sceneObject> currentHolder;
    bool insideZeroGravityRoom = false, grabbed = false, carryingObjectPhysically = false;
    ref<zeroGravityRoomSystem> currentZeroGravityRoom;
    bool useEventsOnGrabbedState = false;
    event<> eventOnGrabObject, eventOnDropObject;

    void setGrabbedState(bool state);
    void checkGravityRoomState();  ///< The room learns that it is there.
    void removeGrabbedObjectComponent();

    bool isGrabbed() const { return grabbed; }

    void setCurrentHolder(ref<sceneObject> current) { currentHolder = current; }

    ref<sceneObject> getCurrentHolder() const { return currentHolder; }

    void setInsideZeroGravityRoomState(bool state) { insideZeroGravityRoom = state; }

    bool isInsideZeroGravityRoom() const { return insideZeroGravityRoom; }

    void setCurrentZeroGravityRoom(ref<zeroGravityRoomSystem> gravityRoom) { currentZeroGravityRoom = gravityRoom; }

    ref<zeroGravityRoomSystem> getCurrentZeroGravityRoom() const { return currentZeroGravityRoom; }

    void setCarryingObjectPhysicallyState(bool state) { carryingObjectPhysically = state; }

    bool isCarryingObjectPhysically() const { return carryingObjectPhysically; }
};
