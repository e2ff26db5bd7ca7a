// Bodies to come; each goes when the real one stands.
#include "camera/playerCamera.h"

// Answers the camera's lock-on, reticle and shader calls with bodies that have no effect. Both
// searches report that no target was found, so a caller that goes on only after true stops there.
// Objects handed in are neither stored nor altered, and lookAtTarget doesn't turn the camera.
void playerCamera::setLookAtTargetState(bool state, ref<transform> objectToLook) {}
void playerCamera::setLookAtTargetStateInput(bool state) {}
void playerCamera::setLookAtTargetStateManual(bool state, ref<transform> objectToLook) {}
void playerCamera::inputLookAtTarget() {}
void playerCamera::inputCheckActivateStrafeModeIfNoTargetsToLookFound() {}
bool playerCamera::getClosestTargetToLook() { return {}; }
bool playerCamera::getClosestTargetToLookOnLockedCamera() { return {}; }
void playerCamera::lookAtTarget() {}
void playerCamera::checkChangeCurrentTargetToLook() {}
// Gives 0 for every pair. Read as a three-way comparison, that ranks all targets equal, so a sort
// built on it says nothing about which one is nearest.
int playerCamera::sortTargetsListToLookTransformByDistance(ref<transform> a, ref<transform> b) const { return {}; }
vector2 playerCamera::getScreenCenter() const { return {}; }
void playerCamera::checkIfPlayerIsLookingAtDeadTarget(bool state) {}
void playerCamera::activateShowCameraCursorWhenNotAimingState() {}
void playerCamera::checkTargetToLookShader(ref<transform> newObjectFound) {}
void playerCamera::checkRemoveEventOnLockedOnStart(ref<transform> objectToCheck) {}
void playerCamera::checkRemoveEventOnLockOnEnd() {}
void playerCamera::setLookAtTargetEnabledStateDuration(bool currentState, float duration, bool nextState) {}
void playerCamera::setMaxDistanceToCameraCenter(bool useMaxDistance, float maxDistance) {}
void playerCamera::checkUpdateReticleActiveState(bool state) {}
void playerCamera::updateReticleActive() {}
void playerCamera::enableOrDisableMainCameraReticle(bool state) {}
void playerCamera::enableOrDisableCustomReticle(bool state, const std::string& reticleName) {}
// Ends without waiting for duration or applying either state, so nextState doesn't take hold
// afterwards.
routine playerCamera::setLookAtTargetEnabledStateDurationRoutine(bool currentState, float duration, bool nextState) { co_return; }
void playerCamera::checkIfSetOriginalShaderToPreviousObjectToGrabFound() {}
void playerCamera::checkIfSetNewShaderToObjectToGrabFound(ref<sceneObject> objectToCheck) {}
