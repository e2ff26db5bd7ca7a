#include "weapons/attachments/simpleSniperSightSystem.h"
#include "blocks/screenParts.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/meshRenderer.h"

bool simpleSniperSightSystem::isFirstPerson() const { return mainPlayerCamera->firstPersonActive; }

/// On only where the view allows it; off always.
void simpleSniperSightSystem::enableOrDisableSniperSight(bool state) {
    if (!state) return disableSniperSight();
    if (sniperSightActive || !mainPlayerCamera || !mainPlayerCamera->isCameraTypeFree()
            || !(isFirstPerson() ? sniperSightFirstPersonEnabled : sniperSightThirdPersonEnabled))
        return;
    sniperSightActive = true;
    // it would pull the eye out of the scope
    if (const auto& controller = mainPlayerCamera->playerControllerManager) controller->hold(playerController::held::cameraZoom, this);
    setActiveIfPresent(sniperSightPanelSceneObject, true);
    previuousCameraState = mainPlayerCamera->getCurrentStateName();
    sniperSightRoutine = applyScopeViewLater();
}

void simpleSniperSightSystem::disableSniperSight() {
    sniperSightRoutine.stop();
    if (!std::exchange(sniperSightActive, false)) return;
    if (const auto& controller = mainPlayerCamera->playerControllerManager) controller->letGoAll(this);
    setActiveIfPresent(sniperSightPanelSceneObject, false);
    for (const auto& part : std::exchange(hiddenParts, {}))
        if (part) part->setEnabled(true);
    // false: not yet, or the player has changed the view
    const bool wasInScopeView = std::exchange(scopeStateName, "") == mainPlayerCamera->getCurrentStateName();
    mainPlayerCamera->letGo(this);
    if (wasInScopeView) setCameraStateValues();
}

void simpleSniperSightSystem::switchedOff() {
    if (!world().isClearing()) disableSniperSight();
}

/// Aiming sets a camera state of its own before.
routine simpleSniperSightSystem::applyScopeViewLater() {
    co_await seconds(0.001);
    applyScopeView();
}

void simpleSniperSightSystem::applyScopeView() {
    playerCamera& cameraRig = *mainPlayerCamera;
    const vector3 pivotOffset = cameraRig.lerpState->pivotPositionOffset;
    const float previousFov = cameraRig.getMainCameraCurrentFov();
    cameraRig.hold(scopeStateName = isFirstPerson() ? sniperCameraFirstPersonStateName : sniperCameraThirdPersonStateName, this);
    if (isFirstPerson()) {
        cameraRig.configureCurrentLerpState(pivotOffset, cameraRig.lerpState->camPositionOffset);  // keeps his eye height
        hideWeapon();
    }
    setCameraStateValues();
    cameraRig.stopFovChangeRoutine();
    cameraRig.quickChangeFovValue(changeFovSmoothly ? previousFov : newCameraFovValue);
    if (changeFovSmoothly) cameraRig.setMainCameraFov(newCameraFovValue, changeFovSpeed);
}

/// Arms and weapon: a camera of their own draws them, or they hang before this one.
void simpleSniperSightSystem::hideWeapon() {
    if (!hiddenParts.empty()) return;
    if (weaponsCamera) hiddenParts.push_back(weaponsCamera);
    else
        for (const auto& mesh : mainPlayerCamera->mainCamera->object().allBelow<meshRenderer>()) hiddenParts.push_back(mesh);
    std::erase_if(hiddenParts, [](const auto& part) { return !part->isEnabled(); });
    for (const auto& part : hiddenParts) part->setEnabled(false);
}

/// Who crouches or changes shoulders meanwhile goes on looking through it, and comes back to that.
void simpleSniperSightSystem::frame() {
    if (scopeStateName.empty() || mainPlayerCamera->getCurrentStateName() == scopeStateName) return;
    previuousCameraState = mainPlayerCamera->getCurrentStateName();
    applyScopeView();
}

void simpleSniperSightSystem::setCameraStateValues() {
    mainPlayerCamera->resetCurrentCameraStateAtOnce();
    mainPlayerCamera->configureCameraAndPivotPositionAtOnce();
    mainPlayerCamera->stopFovChangeRoutine();
    mainPlayerCamera->quickChangeFovValue(mainPlayerCamera->getOriginalCameraFov());
}
