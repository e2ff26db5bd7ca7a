// Field of view, zoom, and the distance that the mouse wheel chooses.
#include "abilities/powers/otherPowers.h"
#include "camera/inside/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "devices/core/scannerSystem.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/camera.h"
#include "weapons/attachments/simpleSniperSightSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void playerCamera::setMainCameraFovStartAndEnd(float startTargetValue, float endTargetValue, float speed) {
    inner->fieldOfViewTarget = startTargetValue;
    inner->nextFieldOfViewTarget = endTargetValue;
    inner->fieldOfViewSpeed = speed;
    fieldOfViewChanging = true;
    inner->updateFieldOfView(0);  // without speed it is there at once
}

void playerCamera::internals::updateFieldOfView(float deltaTime) {
    if (!rig.fieldOfViewChanging || !rig.mainCamera) return;
    float& fieldOfView = rig.mainCamera->fieldOfView;
    fieldOfView = fieldOfViewSpeed > 0 ? moveToward(fieldOfView, fieldOfViewTarget, deltaTime * fieldOfViewSpeed) : fieldOfViewTarget;
    if (fieldOfView == fieldOfViewTarget)
        rig.fieldOfViewChanging = std::exchange(fieldOfViewTarget, nextFieldOfViewTarget) != nextFieldOfViewTarget;
}

float playerCamera::getOriginalCameraFov() const {
    const auto& view = previousLockedCameraAxisInfo;
    if (view && view->useDifferentCameraFov && view->fovValue > 0) return view->fovValue;
    return lerpState ? lerpState->initialFovValue : 60;  // of the state it is on its way to
}

void playerCamera::quickChangeFovValue(float newValue) {
    if (mainCamera) mainCamera->fieldOfView = newValue;
}

float playerCamera::getMainCameraCurrentFov() const { return mainCamera ? mainCamera->fieldOfView : 0; }

static bool isScopeActive(const ref<playerWeaponsManager>& weapons) {
    return weapons && weapons->mainSimpleSniperSightSystem && weapons->mainSimpleSniperSightSystem->sniperSightActive;
}

void playerCamera::changeCameraFov(bool widens) {
    if (!settings.enableMoveAwayInAir || !lerpState) return;
    if (playerControllerManager && playerControllerManager->aimingInFirstPerson) return;
    if (weaponsManager && weaponsManager->playerRunningWithNewFov) return;
    usingZoomOff = widens;
    if (isOnFixedView() || isScopeActive(weaponsManager)) return;                   // both have their own, whether one runs or falls
    const float target = widens ? lerpState->maxFovValue : getOriginalCameraFov();  // `currentState` may stand still
    if (usingZoomOn && weaponsManager && weaponsManager->carryingWeaponInFirstPerson)
        weaponsManager->changeWeaponsCameraFov(false, target, zoomSpeed);
    setMainCameraFov(target, usingZoomOn ? zoomSpeed : fovChangeSpeed);
    disableZoom();
}

// Zoom

void playerCamera::setZoom(bool state) {
    if (!lerpState) return;
    if (isOnFixedView()) return inner->zoomFixedView(state);
    if (playerControllerManager && playerControllerManager->aimingInFirstPerson) return;
    usingZoomOn = state;
    if (state)
        changeRotationSpeedValue(firstPersonActive ? firstPersonVerticalRotationSpeedZoomIn : thirdPersonVerticalRotationSpeedZoomIn,
                firstPersonActive ? firstPersonHorizontalRotationSpeedZoomIn : thirdPersonHorizontalRotationSpeedZoomIn);
    else setOriginalRotationSpeed();  // of both views: it may have changed meanwhile
    const float target = state ? lerpState->minFovValue : getOriginalCameraFov();
    setMainCameraFov(target, zoomSpeed);
    setScannerManagerState(state);
    if (weaponsManager && weaponsManager->carryingWeaponInFirstPerson)
        weaponsManager->changeWeaponsCameraFov(usingZoomOn, target, zoomSpeed);
}

/// As far as the view allows it.
void playerCamera::internals::zoomFixedView(bool zoomsIn) {
    const cameraAxis& view = *rig.currentLockedCameraAxisInfo;
    if (zoomsIn == rig.usingLockedZoomOn || (zoomsIn && (!view.canUseZoom || view.useZoomByMovingCamera))) return;
    rig.usingLockedZoomOn = zoomsIn;
    const float zoomedFieldOfView = view.zoomValue > 0 ? view.zoomValue : rig.lerpState->minFovValue;
    rig.setMainCameraFov(zoomsIn ? zoomedFieldOfView : rig.getOriginalCameraFov(), rig.zoomSpeed);
}

/// With a blade or raised fists that key blocks.
static bool isZoomKeyTaken(const ref<playerController>& controller) {
    if (!controller) return false;
    const auto fists = controller->object().get<closeCombatSystem>();
    if (controller->powersManager && controller->powersManager->isPowersModeActive()) return true;  // it aims them
    return controller->isPlayerUsingMeleeWeapons() || (fists && fists->currentPlayerMode);
}

void playerCamera::inputZoom() {
    if (!acceptsKeys() || (weaponsManager && weaponsManager->isUsingWeapons())) return;  // with a firearm it aims
    if (!isUsingZoom() && isZoomKeyTaken(playerControllerManager)) return;
    if (isOnFixedView() || (isControllable() && settings.zoomEnabled)) setZoom(!isUsingZoom());
}

void playerCamera::disableZoom() {
    if (!usingZoomOn) return;
    setOriginalRotationSpeed();
    setUsingZoomOnValue(false);
}

void playerCamera::setUsingZoomOnValue(bool value) {
    usingZoomOn = value;
    setScannerManagerState(value);
}

void playerCamera::setScannerManagerState(bool state) {
    if (scannerManager) scannerManager->enableOrDisableScannerZoom(state);
}

void playerCamera::setZoomStateDuration(bool stateNow, float duration, bool nextState) {
    zoomStateDurationRoutine = internals::setZoomStateDurationRoutine(*this, stateNow, duration, nextState);
}

routine playerCamera::internals::setZoomStateDurationRoutine(playerCamera& rig, bool stateNow, float duration, bool nextState) {
    const setOnExit enabledOnExit(rig.settings.zoomEnabled, nextState, rig.zoomStateDurationRoutine);
    rig.settings.zoomEnabled = stateNow;
    co_await seconds(duration);
    rig.setZoom(false);
}

// The mouse wheel

void playerCamera::moveCameraCloserOrFartherFromPlayer(bool farther) {
    if (!moveCameraPositionWithMouseWheelActive || !cameraPositionMouseWheelEnabled) return;
    if (playerControllerManager && playerControllerManager->isHeld(playerController::held::cameraZoom)) return;
    if (!isCameraTypeFree() || !isControllable()) return;
    if (grabObjectsManager) {  // with something in the hands the wheel moves that
        if (!grabObjectsManager->pauseCameraMouseWheelWhileObjectGrabbed || !grabObjectsManager->isGrabbedObject())
            grabObjectsManager->dropObject();
        else if (!grabObjectsManager->carryingPhysicalObject) return;
    }
    if (firstPersonActive && !isChangeCameraViewEnabled()) return;  // nothing would lead back to first person
    float& z = inner->cameraOffsetZ();
    const float originalZ = lerpState->originalCamPositionOffset.z, farthest = originalZ - maxExtraDistanceOnThirdPerson;
    z += farther ? -moveCameraPositionBackwardWithMouseWheelSpeed : moveCameraPositionForwardWithMouseWheelSpeed;
    if (useCameraMouseWheelStates) {
        z = clamp(z, farthest, 0);
        return inner->enterMouseWheelState(std::fabs(z));
    }
    z = clamp(z, farther ? farthest : originalZ, 0);
    if (farther && firstPersonActive) changeCameraToThirdOrFirstView();
    else if (!farther && !firstPersonActive && isChangeCameraViewEnabled() && std::fabs(z) <= minDistanceToChangeToFirstPerson)
        changeCameraToThirdOrFirstView();
}

void playerCamera::internals::enterMouseWheelState(float distance) {
    const auto states = rig.cameraMouseWheelStatesList;
    for (int i = 0; i < static_cast<int>(states.size()); ++i) {
        const cameraMouseWheelStates& state = *states[i];
        if (distance < state.cameraDistanceRange.x || distance > state.cameraDistanceRange.y) continue;
        int next = i;
        if (state.isCurrentCameraState) {
            if (!state.changeCameraIfDistanceChanged || distance < state.minCameraDistanceToChange) continue;
            next = state.changeToAboveCameraState ? i - 1 : i + 1;
        }
        if (next < 0 || next >= static_cast<int>(states.size()) || !rig.updateCurrentMousWheelCameraState(next)) continue;
        for (const auto& other : states) other->isCurrentCameraState = other == states[next];
        return;
    }
}

bool playerCamera::updateCurrentMousWheelCameraState(int newIndex) {
    if (newIndex < 0 || newIndex >= static_cast<int>(cameraMouseWheelStatesList.size())) return false;
    const auto state = cameraMouseWheelStatesList[newIndex];
    if (state->isFirstPerson && !isChangeCameraViewEnabled()) return false;
    const bool fromBelow = newIndex < inner->currentMouseWheelStateIndex;
    fromBelow ? state->eventFromBelowCameraState() : state->eventFromAboveCameraState();
    if (fromBelow ? state->changeCameraFromBelowStateWithName : state->changeCameraFromAboveStateWithName) setCameraState(state->Name);
    state->isCurrentCameraState = true;
    inner->currentMouseWheelStateIndex = newIndex;
    return true;
}

void playerCamera::updateCurrentMouseWheelCameraStateByDistance() {
    const float distance = std::fabs(inner->cameraOffsetZ());
    for (std::size_t i = 0; i < cameraMouseWheelStatesList.size(); ++i) {
        auto& state = *cameraMouseWheelStatesList[i];
        state.isCurrentCameraState = distance >= state.cameraDistanceRange.x && distance <= state.cameraDistanceRange.y;
        if (state.isCurrentCameraState) inner->currentMouseWheelStateIndex = static_cast<int>(i);
    }
}
