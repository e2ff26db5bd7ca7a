// The marks in the middle of the picture.
#include "blocks/named.h"
#include "camera/playerCamera.h"

// Switches between the camera's own reticle and custom ones chosen by name: a change to the custom
// side flips two opposite flags, and updateReticleActive then shows the camera's own where the
// view is free and its first or third person setting allows it.
void playerCamera::checkUpdateReticleActiveState(bool state) {
    if (!updateReticleActiveState) return;
    externalReticleCurrentlyActive = state;
    cameraReticleCurrentlyActive = !state;
    updateReticleActive();
}

void playerCamera::updateReticleActive() {
    if (!updateReticleActiveState || !cameraReticleSceneObject) return;
    cameraReticleSceneObject->setActive(isCameraTypeFree() && cameraReticleCurrentlyActive
            && (firstPersonActive ? useCameraReticleFirstPerson : useCameraReticleThirdPerson));
}

void playerCamera::enableOrDisableMainCameraReticle(bool state) {
    if (mainCameraReticleSceneObject) mainCameraReticleSceneObject->setActive(state);
}

static void setReticleActive(playerCameraLockOn::customReticleInfo& reticle, bool state) {
    if (reticle.customReticleObject) reticle.customReticleObject->setActive(state);
    reticle.isCurrentReticle = state;
}

void playerCamera::enableOrDisableCustomReticle(bool state, const std::string& reticleName) {
    const auto chosen = firstNamed(customReticleInfoList, reticleName);
    // Switching off hides every custom reticle, whichever listed name is given, and so does an
    // empty name; any other unknown name changes nothing.
    if (!chosen && (state || !reticleName.empty())) return;
    for (const auto& reticle : customReticleInfoList) setReticleActive(*reticle, state && reticle == chosen);
    checkUpdateReticleActiveState(state);
}
