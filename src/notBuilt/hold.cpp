// Not built yet: whoever builds a thing deletes its line here.
#include "devices/world/objectToPlaceSystem.h"
#include "devices/world/railMechanism.h"
#include "melee/grab/grabObjects.h"

void grabObjects::inputGrabObject() {}
void grabObjects::inputSetRotateObjectState(bool) {}
void grabObjects::inputZoomObject(bool) {}
void grabObjects::inputResetFixedGrabedTransformPosition() {}
void grabObjects::grabObject() {}
void grabObjects::grabPhysicalObjectExternally(ref<sceneObject>) {}
void grabObjects::grabCurrenObject(ref<sceneObject>) {}
bool grabObjects::checkTypeObject(ref<sceneObject>) { return {}; }
void grabObjects::dropObject() {}
void grabObjects::checkIfDropObject(ref<sceneObject>) {}
void grabObjects::checkIfDropObject() {}
void grabObjects::checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon() {}
void grabObjects::checkIfDropObjectIfNotPhysical(bool) {}
void grabObjects::checkIfDropObjectIfPhysical() {}
void grabObjects::setAimingState(bool) {}
bool grabObjects::isFirstPersonActive() const { return {}; }
bool grabObjects::isCarryingMeleeWeapon() const { return {}; }
bool grabObjects::isCurrentObjectToGrabFound(ref<sceneObject>) const { return {}; }
bool grabObjects::objectInphysicalObjectToGrabFoundList(ref<sceneObject>) const { return {}; }
void grabObjects::addCurrentPhysicalObjectToGrabFound(ref<sceneObject>) {}
void grabObjects::removeCurrentPhysicalObjectToGrabFound(ref<sceneObject>) {}
void grabObjects::clearPhysicalObjectToGrabFoundList() {}
int grabObjects::getClosestPhysicalObjectToGrab() { return {}; }
void grabObjects::checkIfSetNewShaderToObjectToGrabFound(ref<sceneObject>) {}
void grabObjects::checkIfSetOriginalShaderToPreviousObjectToGrabFound() {}
void grabObjects::checkObjectWeight(ref<sceneObject>) {}
void grabObjects::checkDisableWeightPanel() {}
void grabObjects::enableOrDisableGrabObjectCursor(bool) {}
void grabObjects::enableOrDisableGeneralCursor(bool) {}
void grabObjects::enableOrDisableFoundObjectToGrabCursor(bool) {}
void grabObjects::enableOrDisableIconButton(bool) {}
void grabObjects::setKeyText(bool) {}
void grabObjects::changeGrabbedZoom(int) {}
void grabObjects::resetFixedGrabedTransformPosition() {}
void grabObjects::setUsedByAIState(bool) {}
void grabObjects::increaseStrengthAmountAndUpdateStat(float) {}
void grabObjects::created() {}
void grabObjects::start() {}
void grabObjects::frame() {}
void grabObjects::step() {}
void grabObjects::beforeDrawing() {}
void grabObjects::switchedOff() {}
void grabObjects::letGo() {}
void grabObjects::forgetDestroyed() {}
void grabObjects::hold(holdings) {}
void grabObjects::holdBeforeView() {}
void grabObjects::slideOnRail() {}
void grabObjects::swingDoor() {}
void grabObjects::turnByHand() {}
routine grabObjects::resetFixedGrabedTransformPositionRoutine() { co_return; }
void grabObjects::scan() {}
void grabObjects::loseFocus() {}
void objectToPlaceSystem::setObjectInGrabbedState(bool) {}
void railMechanism::setUsingRailState(bool) {}
