// Not built yet: whoever builds a thing deletes its line here.
#include "melee/grab/grabObjects.h"

// Takes the hold, release and throw calls of grabObjects without building up force, so a long hold
// and a short one end the same way.
void grabObjects::inputHoldToLaunchObject() {}
void grabObjects::inputReleaseToLaunchObject() {}
void grabObjects::addForceToLaunchObject() {}
void grabObjects::launchObject() {}
void grabObjects::checkJointsInObject(ref<sceneObject>, float) {}
// The float isn't applied, so the object keeps its motion.
void grabObjects::addForceToThrownRigidbody(ref<sceneObject>, float) {}
void grabObjects::checkIfEnableNoiseOnCollision(ref<sceneObject>, float) {}
void grabObjects::checkGrabbedObjectAction() {}
void grabObjects::throwRealisticGrabbedObject() {}
void grabObjects::findThrowDirection() {}
void grabObjects::showCharge() {}
