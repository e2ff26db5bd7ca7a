// Deleted by whoever builds these.
#include "input/overrideInputManager.h"
#include "core/overrideController.h"
// Takes control requests for an overridden object without handing control over or back. Nothing is
// kept between calls, so stopOverride has no earlier state to return to, and start and frame don't
// build or refresh the axes lists. Input calls on overrideController end there without moving
// anything.
void overrideInputManager::overrideControlState(bool, ref<sceneObject>) {}
void overrideInputManager::setPreOverrideControlState(bool) {}
void overrideInputManager::stopOverride() {}
void overrideInputManager::removeNewTemporalObjectFromOverrideControlSystem(ref<sceneObject>) {}
// Returns a default vector2, as the raw axis and both mouse getters do, without reading a device
// or a stored axis.
vector2 overrideInputManager::getCustomMovementAxis() const { return {}; }
vector2 overrideInputManager::getCustomRawMovementAxis() const { return {}; }
vector2 overrideInputManager::getCustomMouseAxis() const { return {}; }
vector2 overrideInputManager::getCustomMouseMotion() const { return {}; }
// Neither string is looked up, so a name that matches no action passes without a sign of it.
void overrideInputManager::setPlayerInputActionState(bool, const std::string&, const std::string&) {}
void overrideInputManager::setPlayerInputMultiAxesState(bool, const std::string&) {}
void overrideInputManager::setMultiAxesEnabledState(bool) {}
void overrideInputManager::setAllActionsEnabledState(int, bool) {}
void overrideInputManager::addNewAxes() {}
void overrideInputManager::addNewAction(int) {}
void overrideInputManager::updateMultiAxesList() {}
void overrideInputManager::updateAxesList(int) {}
void overrideInputManager::setAllAxesList(int) {}
void overrideInputManager::start() {}
void overrideInputManager::frame() {}
void overrideController::inputJump() {}
void overrideController::inputSetBrakeState(bool) {}
void overrideController::inputImpulse() {}
void overrideController::inputRunState(bool) {}
void overrideController::changeControllerState(bool) {}
// Doesn't keep the mesh, so removeControllerMesh has nothing to remove and the two needn't be
// paired.
void overrideController::setControllerMesh(ref<sceneObject>) {}
void overrideController::removeControllerMesh() {}
