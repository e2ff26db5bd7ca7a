#include "melee/grab/grabbedObjectState.h"
#include "character/gravity/zeroGravityRoomSystem.h"

void grabbedObjectState::setGrabbedState(bool state) {
    grabbed = state;
    if (useEventsOnGrabbedState) (state ? eventOnGrabObject : eventOnDropObject)();
}

void grabbedObjectState::checkGravityRoomState() {
    if (insideZeroGravityRoom && currentZeroGravityRoom) currentZeroGravityRoom->setObjectInsideState(&object());
}

void grabbedObjectState::removeGrabbedObjectComponent() {
    if (removeComponentOnDropObject) world().destroy(this);
}
