#include "core/playerSphereModeSystem.h"
#include "blocks/fill.h"
#include "blocks/named.h"
#include "character/locomotion/playerController.h"
#include "core/overrideController.h"
#include "core/overrideElementControlSystem.h"

void playerSphereModeSystem::created() { fillFrom(object(), playerManager, mainOverrideElementControlSystem); }
/// Whoever ended it: the stop key, a fall, a shot.
void playerSphereModeSystem::frame() {
    if (usingSphereMode && mainOverrideElementControlSystem->currentCharacter != currentVehicleInfo->currentVehicleObject) leave();
}
void playerSphereModeSystem::switchedOff() { if (!world().isClosing()) leave(); }
void playerSphereModeSystem::removedFromScene() { for (const auto& info : vehicleInfoList) world().destroy(info->currentVehicleObject); }

void playerSphereModeSystem::setCurrentVehicleInfo(const std::string& newVehicleInfoName) {
    const auto chosen = firstNamed(vehicleInfoList, newVehicleInfoName);
    if (!chosen) return logWarning("nothing to steer is called " + newVehicleInfoName, this);
    if (chosen != currentVehicleInfo) {
        if (currentVehicleInfo) leave(), currentVehicleInfo->isCurrentVehicle = false;
        currentVehicleInfo = chosen;
    }
    if (!std::exchange(chosen->isCurrentVehicle, true) && chosen->useEventOnVehicleInfoState) chosen->eventOnVehicleInfoState();
}

void playerSphereModeSystem::setSphereModeActiveState(bool state) {
    if (state == usingSphereMode || changing.running()) return;
    if (!state) leave();
    else if (sphereModeEnabled && playerManager->canUseSphereMode) changing = becomeVehicle();
}
routine playerSphereModeSystem::becomeVehicle() {
    checkCurrentVehicleInfo();
    if (!currentVehicleInfo || !currentVehicleInfo->controlWithOverrideSystem) co_return;
    placeVehicle();
    co_await nextFrame();
    handOver();
}
/// Made far away, where nobody meets it half done.
void playerSphereModeSystem::placeVehicle() {
    auto& vehicle = currentVehicleInfo->currentVehicleObject;
    if (!mainOverrideElementControlSystem->checkIfTemporalObjectOnList(vehicle)) vehicle = nullptr;     // it was given to the world
    if (!vehicle) {
        vehicle = world().copy(currentVehicleInfo->vehicleTemplate, {1000, 1000, 1000});
        mainOverrideElementControlSystem->addNewTemporalObject(vehicle);
        vehicle->setActive(false);
    }
    const transform& body = playerManager->object().transform;
    playerManager->hold(playerController::held::capsule, this);        // they stand in one place
    vehicle->transform.setPose(body.position() + body.up(), body.rotation());
    vehicle->setActive(true);
    if (const auto rolling = vehicle->get<overrideController>()) rolling->setCurrentNormal(playerManager->getCurrentNormal());
}
void playerSphereModeSystem::handOver() {
    overrideElementControlSystem& control = *mainOverrideElementControlSystem;
    const auto& vehicle = currentVehicleInfo->currentVehicleObject;
    const bool hides = control.hidePlayerWhileControlling, reappears = control.reapearCloseToControllerObject;
    control.hidePlayerWhileControlling = control.reapearCloseToControllerObject = !currentVehicleInfo->playerVisibleInVehicle;
    usingSphereMode = control.overrideElementControl(vehicle);
    control.hidePlayerWhileControlling = hides;
    control.reapearCloseToControllerObject = reappears;
    playerManager->letGo(playerController::held::capsule, this);
    if (usingSphereMode) setCharacterState(true);
    else if (vehicle) vehicle->setActive(false);
}
/// Also from the middle of the change.
void playerSphereModeSystem::leave() {
    if (!usingSphereMode && !changing.running()) return;
    usingSphereMode = false;
    changing.stop();
    playerManager->letGo(playerController::held::capsule, this);
    const auto vehicle = currentVehicleInfo->currentVehicleObject;
    if (vehicle && mainOverrideElementControlSystem->currentCharacter == vehicle) mainOverrideElementControlSystem->stopOverride();
    if (mainOverrideElementControlSystem->checkIfTemporalObjectOnList(vehicle)) vehicle->setActive(false);
    setCharacterState(false);
}
void playerSphereModeSystem::setCharacterState(bool state) {
    playerController& body = *playerManager;
    currentVehicleInfo->isCurrentVehicle = state;
    body.enableOrDisableSphereMode(state);
    body.setCheckOnGroungPausedState(state);
    body.setPlayerOnGroundState(false);
    body.setPlayerOnGroundAnimatorStateOnOverrideOnGroundWithTime(!state);
    if (state) {
        body.overrideOnGroundAnimatorValue(0);
        body.setPlayerOnGroundAnimatorStateOnOverrideOnGround(false);
        body.setOnGroundAnimatorIDValue(false);
    } else {
        body.disableOverrideOnGroundAnimatorValue();
        body.setPauseResetAnimatorStateFOrGroundAnimatorState(true);
    }
}
