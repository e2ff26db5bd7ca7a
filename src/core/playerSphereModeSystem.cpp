/*
 * Swaps a character for a vehicle copied from a template, and back again. Entering takes two steps
 * with a frame between them: the vehicle is placed, then control is taken, and `transition` holds
 * the routine meanwhile. `controlWithOverrideSystem` of the chosen info picks one of two ways of
 * control, and both steps and the exit branch on it. Leaving goes through exitSphereMode, whether
 * it was asked for, noticed in the frame check, or caused by switching off or choosing another
 * vehicle.
 */
#include "core/playerSphereModeSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/named.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/overrideController.h"
#include "core/overrideElementControlSystem.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "vehicles/seats/vehicleCameraController.h"

void playerSphereModeSystem::created() { assignMissing(object(), playerManager, mainOverrideElementControlSystem); }

/// Whoever ended it: a key, a fall, a shot.
void playerSphereModeSystem::frame() {
    // Control can end outside this class, so it is looked up each frame. During the change
    // `usingSphereMode` is still false, which keeps this check from breaking it off.
    if (usingSphereMode && !controlsVehicle()) exitSphereMode();
}

bool playerSphereModeSystem::controlsVehicle() const {
    if (currentVehicleInfo->controlWithOverrideSystem)
        return mainOverrideElementControlSystem->currentCharacter == currentVehicleInfo->currentVehicleObject;
    return mainIKDrivingSystem && mainIKDrivingSystem->driver() == &playerManager->object();
}

void playerSphereModeSystem::switchedOff() {
    if (!world().isClearing()) exitSphereMode();
}

void playerSphereModeSystem::removedFromScene() {
    for (const auto& info : vehicleInfoList) world().destroy(info->currentVehicleObject);
}

void playerSphereModeSystem::setCurrentVehicleInfo(const std::string& newVehicleInfoName) {
    const auto chosen = firstNamed(vehicleInfoList, newVehicleInfoName);
    if (!chosen) return logWarning("nothing to steer is called " + newVehicleInfoName, this);
    if (chosen != currentVehicleInfo) {
        // The exit comes before the new choice is stored, because it reads the old info to know
        // which vehicle to give up and how. The mark is cleared here too, since an exit with
        // nothing in use returns early.
        if (currentVehicleInfo) exitSphereMode(), currentVehicleInfo->isCurrentVehicle = false;
        currentVehicleInfo = chosen;
    }
    // Raised only when the mark goes from false to true. Choosing "Sphere" twice in a row gives
    // one event, but leaving the mode clears the mark, so choosing it after that gives another.
    if (!std::exchange(chosen->isCurrentVehicle, true) && chosen->useEventOnVehicleInfoState) chosen->eventOnVehicleInfoState();
}

void playerSphereModeSystem::setSphereModeActiveState(bool state) {
    if (state == usingSphereMode || transition.running()) return;
    if (!state) exitSphereMode();
    else if (sphereModeEnabled && playerManager->canUseSphereMode) transition = becomeVehicle();
}

routine playerSphereModeSystem::becomeVehicle() {
    checkCurrentVehicleInfo();
    // Still empty when the default name is not in the list; nothing has been held or placed yet,
    // so there is nothing to undo.
    if (!currentVehicleInfo) co_return;
    placeVehicle();
    co_await nextFrame();
    takeControl();
}

void playerSphereModeSystem::placeVehicle() {
    // Given back by takeControl, or by exitSphereMode when the change is broken off before that.
    playerManager->hold(playerController::held::capsule, this);  // he and the vehicle stand in one place
    if (currentVehicleInfo->controlWithOverrideSystem) placeRemoteVehicle();
    else placeDrivenVehicle();
}

/// Made far away, where nobody meets it half done.
void playerSphereModeSystem::placeRemoteVehicle() {
    auto& vehicle = currentVehicleInfo->currentVehicleObject;
    if (!mainOverrideElementControlSystem->checkIfTemporalObjectOnList(vehicle)) vehicle = nullptr;  // it was given to the world
    if (!vehicle) {
        vehicle = world().copy(currentVehicleInfo->vehicleTemplate, {1000, 1000, 1000});
        mainOverrideElementControlSystem->addNewTemporalObject(vehicle);
        vehicle->setActive(false);
    }
    const transform& body = playerManager->object().transform;
    // One up vector above the character's position: at (3, 0, 5) with up (0, 1, 0) the vehicle
    // stands at (3, 1, 5).
    vehicle->transform.setPose(body.position() + body.up(), body.rotation());
    vehicle->setActive(true);
    if (const auto controller = vehicle->get<overrideController>()) controller->setCurrentNormal(playerManager->getCurrentNormal());
}

void playerSphereModeSystem::placeDrivenVehicle() {
    auto& vehicle = currentVehicleInfo->currentVehicleObject;
    // The field is emptied before the object is destroyed, so the lines below see no vehicle and
    // copy a new one.
    if (vehicle && !vehicle->getBelow<IKDrivingSystem>(true)) world().destroy(std::exchange(vehicle, nullptr));  // nothing is left to drive
    if (vehicle) vehicle->setActive(false);
    else vehicle = world().copy(currentVehicleInfo->vehicleTemplate, {1000, 1000, 1000});
    getCurrentVehicleComponents();
    if (!vehicleManager) return logWarning("nobody can drive " + vehicle->name, this);
    const transform& body = playerManager->object().transform;
    vehicleManager->object().transform.setPose(body.position() + body.up(), body.rotation());
    if (const auto view = vehicleManager->getVehicleCameraController())
        view->object().transform.setPose(body.position() + body.up(), body.rotation());
    vehicle->setActive(true);
    if (const auto gravity = vehicleManager->getVehicleGravityControl()) gravity->setCustomNormal(playerManager->getCurrentNormal());
}

void playerSphereModeSystem::getCurrentVehicleComponents() {
    mainIKDrivingSystem = currentVehicleInfo->currentVehicleObject->getBelow<IKDrivingSystem>(true);
    // Both references are replaced together, so those of an earlier vehicle cannot linger, and a
    // manager is found only through a driving system. That is why takeControl may test the manager
    // alone before it uses the driving system.
    vehicleManager = mainIKDrivingSystem ? mainIKDrivingSystem->getHUDManager() : nullptr;
    if (!mainIKDrivingSystem) return;
    mainIKDrivingSystem->setPlayerVisibleInVehicleState(currentVehicleInfo->playerVisibleInVehicle);
    mainIKDrivingSystem->setEjectPlayerWhenDestroyedState(currentVehicleInfo->ejectPlayerWhenDestroyed);
    mainIKDrivingSystem->setResetCameraRotationWhenGetOnState(currentVehicleInfo->resetCameraRotationWhenGetOn);
}

void playerSphereModeSystem::takeControl() {
    if (!currentVehicleInfo->controlWithOverrideSystem) {
        playerManager->letGo(playerController::held::capsule, this);  // the seat has it now
        if (vehicleManager) mainIKDrivingSystem->setDriverExternally(&playerManager->object());
        // Read back from the seat instead of assumed: if the character was not accepted, the mode
        // stays off and the vehicle is switched off again.
        usingSphereMode = controlsVehicle();
        if (usingSphereMode) applyModeToController(true);
        else if (currentVehicleInfo->currentVehicleObject) currentVehicleInfo->currentVehicleObject->setActive(false);
        return;
    }
    overrideElementControlSystem& control = *mainOverrideElementControlSystem;
    const auto& vehicle = currentVehicleInfo->currentVehicleObject;
    // These two settings belong to the override system, so they are borrowed for one call and then
    // restored; otherwise the next thing steered would inherit them. With `playerVisibleInVehicle`
    // true both are false during the call.
    const bool usuallyHides = control.hidePlayerWhileControlling, usuallyReappears = control.reapearCloseToControllerObject;
    control.hidePlayerWhileControlling = control.reapearCloseToControllerObject = !currentVehicleInfo->playerVisibleInVehicle;
    usingSphereMode = control.overrideElementControl(vehicle);
    control.hidePlayerWhileControlling = usuallyHides;
    control.reapearCloseToControllerObject = usuallyReappears;
    playerManager->letGo(playerController::held::capsule, this);
    if (usingSphereMode) applyModeToController(true);
    else if (vehicle) vehicle->setActive(false);
}

/// Also from the middle of the change.
void playerSphereModeSystem::exitSphereMode() {
    if (!usingSphereMode && !transition.running()) return;
    // The flag and the routine are dealt with first, so a request to leave that comes back from
    // one of the calls below ends at the check above.
    usingSphereMode = false;
    transition.stop();
    playerManager->letGo(playerController::held::capsule, this);
    const auto vehicle = currentVehicleInfo->currentVehicleObject;
    // The character may be steering something else by now, and that is left alone.
    if (vehicle && mainOverrideElementControlSystem->currentCharacter == vehicle) mainOverrideElementControlSystem->stopOverride();
    if (!currentVehicleInfo->controlWithOverrideSystem) {
        const bool isWreck = vehicleManager && vehicleManager->vehicleIsDestroyed();
        // Forgetting the wreck makes the next entry copy a new vehicle, and removedFromScene does
        // not touch it.
        if (isWreck) currentVehicleInfo->currentVehicleObject = nullptr;  // it fades by itself
        else if (vehicleManager) vehicleManager->putOut(&playerManager->object());
        if (vehicle && !isWreck) vehicle->setActive(false);
    } else if (mainOverrideElementControlSystem->checkIfTemporalObjectOnList(vehicle)) vehicle->setActive(false);
    applyModeToController(false);
}

void playerSphereModeSystem::applyModeToController(bool state) {
    playerController& controller = *playerManager;
    currentVehicleInfo->isCurrentVehicle = state;
    controller.enableOrDisableSphereMode(state);
    controller.setCheckOnGroungPausedState(state);
    controller.setPlayerOnGroundState(false);
    controller.setPlayerOnGroundAnimatorStateOnOverrideOnGroundWithTime(!state);
    if (state) {
        controller.overrideOnGroundAnimatorValue(0);
        controller.setPlayerOnGroundAnimatorStateOnOverrideOnGround(false);
        controller.setOnGroundAnimatorIDValue(false);
    } else {
        controller.disableOverrideOnGroundAnimatorValue();
        controller.setPauseResetAnimatorStateFOrGroundAnimatorState(true);
    }
}
