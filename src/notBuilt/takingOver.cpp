// Deleted by whoever builds these.
#include "core/overrideElementControlSystem.h"
#include "camera/overrideCameraController.h"
// Refuses every attempt to take over an object and leaves the camera alone. Since the result is
// false, a caller shouldn't go on as if control had passed; the stop calls release nothing.
bool overrideElementControlSystem::overrideElementControl(ref<sceneObject>) { return {}; }
void overrideElementControlSystem::checkElementToControl(ref<transform>) {}
void overrideElementControlSystem::stopCurrentOverrideControl() {}
void overrideElementControlSystem::stopOverride() {}
void overrideElementControlSystem::addNewTemporalObject(ref<sceneObject>) {}
void overrideElementControlSystem::removeNewTemporalObject(ref<sceneObject>) {}
// Stays false even right after addNewTemporalObject was given the same object, because that body
// stores nothing.
bool overrideElementControlSystem::checkIfTemporalObjectOnList(ref<sceneObject>) const { return {}; }
void overrideElementControlSystem::resetValues() {}
void overrideCameraController::setCameraActiveState(bool) {}
void overrideCameraController::setParentState(bool) {}
void overrideCameraController::resetLocalRotationPosition() {}
void overrideCameraController::resetRotation(rotation) {}
// Returns a default vector3, not a place worked out from the camera or the object.
vector3 overrideCameraController::getPositionToReapear() const { return {}; }
void overrideCameraController::start() {}
void overrideCameraController::lateFrame() {}
void overrideCameraController::look() {}
void overrideCameraController::keepOffWalls() {}
