// What only a player has in a vehicle: at the wheel its camera, keys and instruments, at a window a look around. He gives
// them up with the seat, or when the game begins to lead his character.
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/playerComponentsManager.h"
#include "input/inputActionManager.h"
#include "input/playerInputManager.h"
#include "platform/graphics/camera.h"
#include "ui/hud/playerHUDManager.h"
#include "ui/menuPause.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "vehicles/seats/vehicleCameraController.h"
#include "world/map/mapSystem.h"

using held = playerController::held;

void IKDrivingSystem::applyPlayerRole(passengerComponents& passengerInfo) {
    const playerRoles wanted = !isPlayer(passengerInfo) ? playerRoles::none
            : passengerInfo.passengerOnDriverSeat       ? playerRoles::driver
                                                        : playerRoles::passenger;
    if (wanted == passengerInfo.playerRole) return;
    if (passengerInfo.playerRole == playerRoles::driver) stopDriving(passengerInfo);
    else if (passengerInfo.playerRole == playerRoles::passenger) endPassengerView(passengerInfo);
    if (passengerInfo.cameraLent) returnCamera(passengerInfo);
    if (wanted == playerRoles::driver) startDriving(passengerInfo);
    else if (wanted == playerRoles::passenger) beginPassengerView(passengerInfo);
}

/// When all of it has changed: whoever hears of it may already do anything with the vehicle.
void IKDrivingSystem::callDriverChangeEvents(const passengerComponents& passengerInfo, playerRoles previousRole) const {
    const bool wasDriver = previousRole == playerRoles::driver, isDriver = passengerInfo.playerRole == playerRoles::driver;
    if (wasDriver && !isDriver && useEventOnDriverGetOff) eventOnDriverGetOff(passengerInfo.currentPassenger);
    if (isDriver && !wasDriver && useEventOnDriverGetOn) eventOnDriverGetOn(passengerInfo.currentPassenger);
}

IKDrivingSystem::sharedPassenger IKDrivingSystem::drivingPlayer() const {
    for (const auto& passengerInfo : passengerComponentsList)
        if (passengerInfo->playerRole == playerRoles::driver) return passengerInfo;
    return {};
}

// The wheel

void IKDrivingSystem::startDriving(passengerComponents& passengerInfo) {
    passengerInfo.playerRole = playerRoles::driver;
    playerController& controller = *passengerInfo.playerControllerManager;
    const auto& rig = passengerInfo.playerCameraManager;
    if (vehicleCameraManager && rig) {
        const bool firstPerson = rig->isFirstPersonActive();
        if (firstPerson) {  // from the vehicle he sees his hands, and other views see all of him
            controller.showBodyInOwnView(true);
            controller.checkAnimatorIsEnabled(false);
        }
        vehicleCameraManager->getPlayer(passengerInfo.currentPassenger);
        vehicleCameraManager->setCameraPosition(firstPerson);
        vehicleCameraManager->changeCameraDrivingState(true, resetCameraRotationWhenGetOn);
        if (rig->isCameraTypeFree()) lendCameraToVehicle(passengerInfo);
        vehicleCameraManager->setCheckCameraShakeActiveState(true);
    }
    // the bars of weapons and abilities do nothing here
    if (const auto& menus = passengerInfo.pauseManager) menus->hold(menuPause::held::secondaryHUD, this);
    setDriverControls(passengerInfo, true);
}

void IKDrivingSystem::stopDriving(passengerComponents& passengerInfo) {
    checkDisableShowControlsMenu();
    passengerInfo.playerRole = playerRoles::none;
    HUDManager->endBrakeVehicleToStopCompletely();  // nobody will hear of it when he lets go of that key
    playerController& controller = *passengerInfo.playerControllerManager;
    if (vehicleCameraManager) {
        vehicleCameraManager->setCheckCameraShakeActiveState(false);
        vehicleCameraManager->changeCameraDrivingState(false, false);
    }
    if (const auto& rig = passengerInfo.playerCameraManager; rig && rig->isFirstPersonActive()) {
        controller.showBodyInOwnView(false);
        controller.checkAnimatorIsEnabled(isPlayer(passengerInfo));
    }
    if (const auto& menus = passengerInfo.pauseManager) menus->letGoAll(this);
    cursorUnlocked = false;
    setDriverControls(passengerInfo, false);
}

/// The vehicle's keys, bars, guns and list of keys, or his own ones again. The map of who drives from afar goes with the vehicle.
void IKDrivingSystem::setDriverControls(const passengerComponents& passengerInfo, bool state) const {
    const ref<sceneObject>& character = passengerInfo.currentPassenger;
    if (actionManager) actionManager->enableOrDisableInput(state, character);
    if (const auto& hud = passengerInfo.mainPlayerHUDManager) {
        hud->setCurrentVehicleHUD(state ? vehicle : nullptr);
        hud->enableOrDisableHUD(!state);
        hud->enableOrDisableVehicleHUD(state);
        HUDManager->getHUDBars(hud, hud->getHudElements(), state);
    }
    const auto playerInput = activateActionScreen ? partOf(character, &playerComponentsManager::mainPlayerInputManager) : nullptr;
    if (playerInput) playerInput->enableOrDisableActionScreen(actionScreenName, state);
    const auto map = partOf(character, &playerComponentsManager::mainMapSystem);
    if (map) map->setNewObjectToFollow(state && !passengerInfo.passengerPhysicallyOnVehicle ? vehicle : character);
}

// A passenger: his own camera follows the vehicle

void IKDrivingSystem::beginPassengerView(passengerComponents& passengerInfo) {
    passengerInfo.playerRole = playerRoles::passenger;
    const auto& rig = passengerInfo.playerCameraManager;
    if (!rig || !rig->isCameraTypeFree() || !vehicleCameraManager) return;
    passengerInfo.wasInFirstPerson = rig->leaveFirstPerson();
    rig->setCameraState(rig->getDefaultVehiclePassengerStateName());
    if (const auto& cameraState = vehicleCameraManager->currentState;
            cameraState && cameraState->pivotTransform && !cameraState->firstPersonCamera)
        rig->configureCurrentLerpState(cameraState->pivotTransform->localPosition(), {0, 0, -cameraState->originalDist});
    rig->setTargetToFollow(&vehicleCameraManager->object().transform);
    rig->resetCurrentCameraStateAtOnce();
    if (resetCameraRotationWhenGetOn)
        rig->playerCameraTransform->setRotation(vehicleCameraManager->uprightRotation(vehicle->transform.forward()));
}

/// On walls and planets he sees what the driver sees.
void IKDrivingSystem::keepViewUpright(const passengerComponents& passengerInfo) const {
    const auto& rig = passengerInfo.playerCameraManager;
    if (!rig || !vehicleCameraManager || rig->targetToFollow != ref<transform>(&vehicleCameraManager->object().transform)) return;
    transform& view = *rig->playerCameraTransform;
    const vector3 up = vehicleCameraManager->object().transform.up();
    if (angleBetween(view.up(), up) > 0.01f) view.setRotation(rotation::between(view.up(), up) * view.rotation());
}

void IKDrivingSystem::endPassengerView(passengerComponents& passengerInfo) {
    passengerInfo.playerRole = playerRoles::none;
    const auto& rig = passengerInfo.playerCameraManager;
    if (!rig || rig->targetToFollow != ref<transform>(vehicleCameraManager ? &vehicleCameraManager->object().transform : nullptr)) return;
    rig->setOriginalTargetToFollow();
    if (!rig->isCameraTypeFree()) return;
    rig->setCameraState(rig->getDefaultThirdPersonStateName());
    rig->resetCurrentCameraStateAtOnce();
    if (std::exchange(passengerInfo.wasInFirstPerson, false)) rig->returnToFirstPerson();
}

// The picture goes into the vehicle and back

/// It slides onto its place, but is there at once when the game begins at the wheel.
void IKDrivingSystem::lendCameraToVehicle(passengerComponents& passengerInfo) {
    const auto mainCamera = passengerInfo.playerCameraManager->mainCamera;
    const auto place = vehicleCameraManager->getCurrentCameraTransform();
    if (!mainCamera || !place) return;
    passengerInfo.cameraLent = true;
    passengerInfo.playerControllerManager->hold(held::look, this);
    vehicleCameraManager->adjustCameraToCurrentCollisionDistance();
    const ref<transform> eye = &mainCamera->object().transform;
    if (!passengerInfo.playerCameraManager->lendCamera(vehicleCameraManager, place, true)) return;
    if (startGameInThisVehicle && !checkIfPlayerStartInVehicle) eye->setLocalPose({}, {});
    else passengerInfo.playerCameraManager->setVehicleCameraMovementRoutine(adjustCamera(eye, place));
}

routine IKDrivingSystem::adjustCamera(ref<transform> eye, ref<transform> newParent) {
    const vector3 startPosition = eye->localPosition();
    const rotation startRotation = eye->localRotation();
    for (float t = 2 * frameTime(); t < 1; t += 2 * frameTime()) {
        eye->setLocalPose(lerp(startPosition, {}, t), lerp(startRotation, {}, t));
        co_await nextFrame();
        if (!eye || !newParent || eye->parent() != newParent) co_return;
    }
    eye->setLocalPose({}, {});
}

/// It keeps its direction, and glides from its place to the character.
void IKDrivingSystem::returnCamera(passengerComponents& passengerInfo) {
    passengerInfo.cameraLent = false;
    const auto& rig = passengerInfo.playerCameraManager;
    const auto mainCamera = rig ? rig->mainCamera : nullptr;
    passengerInfo.playerControllerManager->letGo(held::look, this);
    if (!mainCamera) return;
    rig->getVehicleCameraMovementRoutine().stop();
    transform& eye = mainCamera->object().transform;
    const vector3 viewPosition = eye.position();
    const rotation viewRotation = eye.rotation();
    adoptVehicleView(passengerInfo);
    if (setPlayerCameraStateOnGetOff && !vehicleDestroyed) {
        rig->changeCameraToThirdOrFirstView(setPlayerCameraStateOnFirstPersonOnGetOff);
        if (!setPlayerCameraStateOnFirstPersonOnGetOff) rig->setCameraState(playerCameraStateOnGetOff);
    }
    const bool isReturned = rig->returnCamera(vehicleCameraManager);
    if (isReturned) eye.setLocalPose({}, {});
    rig->resetCurrentCameraStateAtOnce();
    rig->configureCameraAndPivotPositionAtOnce();
    if (!isReturned) return;  // a cutscene has it, or a fixed view
    rig->setPreviousCharacterControl(rig->previousCharacterControl, viewPosition, viewRotation,
            rig->previousCharacterControlInFirstPersonView);
    rig->adjustCameraToPreviousCharacterSmoothly();
}

void IKDrivingSystem::adoptVehicleView(passengerComponents& passengerInfo) const {
    if (!vehicleCameraManager || !vehicle) return;
    playerCamera& rig = *passengerInfo.playerCameraManager;
    const vector3 up = passengerInfo.playerControllerManager->getCurrentNormal(),
                  direction = resetCameraRotationWhenGetOff ? vehicle->transform.forward() : vehicleCameraManager->viewDirection();
    const vector3 levelDirection = projectOnPlane(direction, up);
    const float pitch = resetCameraRotationWhenGetOff || length(levelDirection) < 0.01f
            ? 0
            : signedAngle(levelDirection, direction, cross(up, levelDirection));
    if (length(levelDirection) > 0.01f) rig.playerCameraTransform->setRotation(rotation::looking(levelDirection, up));
    rig.setLookAngleValue({0, pitch});
    rig.getPivotCameraTransform()->setLocalRotation(rotation::fromEuler(pitch, 0, 0));
}

void IKDrivingSystem::setPlayerCameraParentAndPosition(ref<transform>, ref<playerCamera> playerCameraManager) {
    for (const auto& passengerInfo : passengerComponentsList) {
        if (passengerInfo->playerCameraManager != playerCameraManager) continue;
        if (passengerInfo->playerRole == playerRoles::driver) {
            if (vehicleCameraManager) vehicleCameraManager->changeCameraDrivingState(true, true);
            return lendCameraToVehicle(*passengerInfo);
        }
        endPassengerView(*passengerInfo);
        return beginPassengerView(*passengerInfo);
    }
}

void IKDrivingSystem::checkCameraTranslationByPlayerCamera(bool state, ref<playerCamera> playerCameraManager) {
    for (const auto& passengerInfo : passengerComponentsList)
        if (passengerInfo->playerCameraManager == playerCameraManager && passengerInfo->playerRole == playerRoles::driver
                && passengerInfo->cameraLent != state)
            state ? lendCameraToVehicle(*passengerInfo) : returnCamera(*passengerInfo);
}

void IKDrivingSystem::stopCameraTranslationByPlayerCamera(ref<playerCamera> playerCameraManager) {
    if (playerCameraManager) playerCameraManager->getVehicleCameraMovementRoutine().stop();
}

// The menu of his keys, and a free cursor

void IKDrivingSystem::openOrCloseControlsMenu(bool state) {
    const auto passengerInfo = drivingPlayer();
    if (state == controlsMenuOpened || !passengerInfo || !passengerInfo->pauseManager) return;
    if (state && (passengerInfo->playerControllerManager->isPlayerMenuActive() || !passengerInfo->playerControllerManager->isUsingDevice()))
        return;
    controlsMenuOpened = state;
    const auto& hud = passengerInfo->mainPlayerHUDManager;
    if (hud && state) hud->setControlList(actionManager);
    const ref<transform> panel = hud && hud->vehicleControlsMenu ? &hud->vehicleControlsMenu->transform : nullptr;
    if (vehicleCameraManager) vehicleCameraManager->setPaused(vehicleCameraController::pauseReasons::controls, state, this);
    passengerInfo->pauseManager->openOrCloseIngameMenu("Vehicle Controls", state, panel, hud && hud->useBlurUIPanel, false);
    if (hud) hud->openOrCloseControlsMenu(state);
    passengerInfo->playerControllerManager->hold({playerController::held::useKey}, this, state);  // or who reads would get out
}

void IKDrivingSystem::inputOpenOrCloseControlsMenu(bool state) {
    const auto passengerInfo = drivingPlayer();
    if (passengerInfo && passengerInfo->pauseManager && !passengerInfo->pauseManager->isOpenOrClosePlayerOpenMenuByNamePaused())
        openOrCloseControlsMenu(state);
}

/// He drives on meanwhile, and looks around by the secondary button.
bool IKDrivingSystem::setUnlockCursorState(bool state) {
    const auto passengerInfo = drivingPlayer();
    if (!passengerInfo || !passengerInfo->pauseManager) return false;
    if (state && (passengerInfo->playerControllerManager->isPlayerMenuActive() || !passengerInfo->playerControllerManager->isUsingDevice()))
        return false;
    cursorUnlocked = state;
    passengerInfo->pauseManager->hold({menuPause::held::cursor, menuPause::held::touchZones}, this, state);
    setViewPaused(state);
    return true;
}

void IKDrivingSystem::setViewPaused(bool state) {
    if (vehicleCameraManager) vehicleCameraManager->setPaused(vehicleCameraController::pauseReasons::cursor, state, this);
}

void IKDrivingSystem::setCameraAndWeaponsPauseState(bool state) {
    if (vehicleCameraManager) vehicleCameraManager->setPaused(vehicleCameraController::pauseReasons::menus, state, this);
}

void IKDrivingSystem::pauseOrPlayVehicleCamera(bool state) {
    if (vehicleCameraManager) vehicleCameraManager->pauseOrPlayVehicleCamera(state);
}
