// Not built yet: whoever builds a thing deletes its line here.
#include "melee/grab/grabObjects.h"

// Defines the members of grabObjects and grabPhysicalObjectSystem for taking, holding and dropping
// an object. The two classes do not call each other here, so a grab on one side is not seen by the
// other, and a drop with nothing held is as harmless as one after a grab. The four routines finish
// without a pause.
void grabObjects::grabPhysicalObject(const grabPhysicalObjectSystem::grabPhysicalObjectInfo&) {}
void grabObjects::dropPhysicalObject() {}
void grabObjects::setGrabbedObjectClonnedColliderEnabledState(bool) {}
void grabObjects::translatePhysicalObject(vector3) {}
void grabObjects::checkPhysicalObjectGrabbedPosition(bool) {}
void grabObjects::keepOrCarryGrabbebObject(bool) {}
void grabObjects::keepHands() {}
// Completes without calling keepHands or moving the object, so the grab takes no time.
routine grabObjects::grabPhysicalObjectRoutine() { co_return; }
routine grabObjects::dropObjectRoutine() { co_return; }
// The vector3 is held by value in the coroutine frame, so it does not depend on the caller's
// variable.
routine grabObjects::translatePhysicalObjectRoutine(vector3) { co_return; }
routine grabObjects::setGrabbedObjectClonnedColliderEnabledStateRoutine() { co_return; }
void grabPhysicalObjectSystem::setCurrentPlayer(ref<sceneObject>) {}
void grabPhysicalObjectSystem::grabObject(ref<sceneObject>) {}
void grabPhysicalObjectSystem::dropObject() {}
void grabPhysicalObjectSystem::removeAllGrabObjectsFound() {}
void grabPhysicalObjectSystem::disableGrabPhysicalObject() {}
void grabPhysicalObjectSystem::disableGrabPhysicalObjectComponent() {}
void grabPhysicalObjectSystem::setActiveOrInactiveObjectState(bool) {}
void grabPhysicalObjectSystem::setKeepOrCarryGrabbebObjectState(bool) {}
void grabPhysicalObjectSystem::checkEventsOnGrabDrop(bool) {}
void grabPhysicalObjectSystem::checkRemoteEvents(bool) {}
void grabPhysicalObjectSystem::setRigidbodyList() {}
void grabPhysicalObjectSystem::created() {}
void grabPhysicalObjectSystem::switchedOff() {}
// Enter and exit are treated alike: the collider is only borrowed by const reference, and no
// player is noted from it.
void grabPhysicalObjectSystem::checkTriggerInfo(const ref<collider>&, bool) {}
void grabPhysicalObjectSystem::checkRemoteEventOnStart() {}
void grabPhysicalObjectSystem::checkRemoteEventOnEnd() {}
