/*
 * Moves people in and out through the driving system and tells the rest of the vehicle what has
 * changed. updateOccupancy compares the seats with the last known count and driver, and sends
 * events for the difference. Ejection and self-destruction run as routines held in members, so
 * they can be replaced or stopped midway. Methods that empty seats or end the driving first lock
 * the cursor again, and the last part passes the driver's keys, camera, collision and layer
 * changes on.
 */
#include "character/locomotion/playerController.h"
#include "core/behaviours/audioClipBip.h"
#include "core/playerComponentsManager.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/navigation/navigationObstacle.h"
#include "platform/physics/collider.h"
#include "platform/scene/layers.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "vehicles/seats/vehicleCameraController.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"

// Getting in and out, and what the vehicle does when somebody has.

void vehicleHUDManager::addOrRemovePassengerToVehicle() {
    if (!IKDrivingManager || !currentPassenger) return;
    disableUnlockedCursor();
    // currentPassenger must be set beforehand. Without a place to get off nothing happens, even
    // for somebody who wants to get in.
    if (const auto position = IKDrivingManager->getPassengerGetOffPosition(currentPassenger))
        IKDrivingManager->startOrStopVehicle(currentPassenger, passengersParent, up(), *position);
}

/// Without the use key; until somebody gets in or out again, nobody counts as aboard.
void vehicleHUDManager::manualStartOrStopVehicle(bool state, ref<sceneObject> passenger) {
    if (!IKDrivingManager || !passenger) return;
    disableUnlockedCursor();
    if (!state) putOut(passenger);
    else if (!IKDrivingManager->isAboard(passenger) && IKDrivingManager->getPassengerGetOffPosition(passenger))
        IKDrivingManager->startOrStopVehicle(passenger, passengersParent, up(), passenger->transform.position());
    // While this is false, collisionEntered throws nobody out; updateOccupancy puts the real value
    // back.
    passengersOnVehicle = false;
}

void vehicleHUDManager::putOut(ref<sceneObject> character) {
    if (IKDrivingManager) IKDrivingManager->putOut(character);
}

void vehicleHUDManager::removeAllPassengers() {
    disableUnlockedCursor();
    if (IKDrivingManager)
        for (const auto& character : IKDrivingManager->getPassengerSceneObjectList()) putOut(character);
}

/// The driver's seat says who drives; the engine, the guns and all who listen follow. Nobody is told of what has not changed.
void vehicleHUDManager::updateOccupancy() {
    if (!startFunctionCalled) return;
    const int passengerCount = IKDrivingManager ? IKDrivingManager->seatedCount() : 0;
    // A destroyed vehicle counts as not driven, even with AI or somebody still in the seat.
    const bool driven = !destroyed && (usedByAI || (IKDrivingManager && IKDrivingManager->driver()));
    passengersOnVehicle = IKDrivingManager && IKDrivingManager->passengersOnVehicle;
    // Stores the new count and compares it with the old: from 1 to 3 gives +2 and one event for
    // getting on, not two. One in and one out between two calls gives 0 and no event.
    const int passengerChange = passengerCount - std::exchange(previousPassengerCount, passengerCount);
    const bool drivingChanged = std::exchange(isBeingDriven, driven) != driven;
    if (drivingChanged && !driven) disableUnlockedCursor();
    // paths lead around it, and the guns on it, while it is parked
    for (const auto& obstacle : object().allBelow<navigationObstacle>()) obstacle->setEnabled(!driven && !destroyed);
    // The new state is already stored, so a listener that leads back here finds no change and the
    // events do not repeat.
    if (passengerChange != 0) passengerGettingOnOffEvent();
    if (drivingChanged) changeVehicleStateEvent();
    if (passengerChange != 0) passengerChange > 0 ? callEventOnGetOn() : callEventOnGetOff();
}

/// Parts of the body touch all kinds of zones; only one of them lets people in.
void vehicleHUDManager::checkTriggerInfo(ref<collider> col, bool isEnter) {
    if (destroyed || !IKDrivingManager || !col || !layerForPassengers.has(col->object().layer())) return;
    // Entering counts if the collider now touches the main zone, leaving if it no longer does. A
    // hand that leaves some other zone while still inside this one is ignored. Without a main zone
    // nothing is passed on.
    if (IKDrivingManager->mainCollider && IKDrivingManager->mainCollider->touches(col) == isEnter)
        IKDrivingManager->checkTriggerInfo(col, isEnter);
}

void vehicleHUDManager::switchedOff() {
    // When the whole world is being cleared there is nobody to put out into it.
    if (world().isClearing()) return;
    if (selfDestructionActivated) activateSelfDestruction();
    removeAllPassengers();
}

// Thrown out

void vehicleHUDManager::ejectFromVehicle() {
    if (!IKDrivingManager) return;
    disableUnlockedCursor();
    // Noted before the ejection empties the seats. People from an ejection less than a second ago
    // may still be listed, hence the check for duplicates.
    for (const auto& character : IKDrivingManager->getPassengerSceneObjectList())
        if (!contains(previousPassengerSceneObjectList, character)) previousPassengerSceneObjectList.push_back(character);
    // Must come before the push, or people would collide with the vehicle they are leaving.
    checkIgnorPassengersCollidersState();
    IKDrivingManager->ejectVehiclePassengersOnSelfDestruct(ejectPassengerFoce);
}

void vehicleHUDManager::ejectFromVehicleWithFreeFloatingMode() {
    if (IKDrivingManager) IKDrivingManager->setActivateFreeFloatingModeOnEjectEnabledState(true);
    ejectFromVehicle();
}

// A second ejection within the second replaces the first routine. The list is not cleared until
// the end, so both groups get their collisions back together.
void vehicleHUDManager::checkIgnorPassengersCollidersState() { CollidersStateRoutine = ignoreEjectedColliders(); }

routine vehicleHUDManager::ignoreEjectedColliders() {
    changeIgnorePassengerCollidersState(true);
    co_await seconds(1);
    changeIgnorePassengerCollidersState(false);
    previousPassengerSceneObjectList.clear();
}

void vehicleHUDManager::changeIgnorePassengerCollidersState(bool state) {
    // Goes by the player controller's main collider; anyone without one is passed over.
    for (const auto& who : previousPassengerSceneObjectList)
        if (const auto controller = partOf(who, &playerComponentsManager::mainPlayerController);
                controller && controller->getMainCollider())
            for (const auto& part : colliderParts)
                if (part) part->ignore(controller->getMainCollider(), state);
}

// Its own end

void vehicleHUDManager::activateSelfDestruction() {
    // A switch: the first call starts the countdown, the next one stops it. The flag is set inside
    // the routine.
    if (!selfDestructionActivated) return void(selfDestructionRoutine = selfDestructVehicle());
    selfDestructionRoutine.stop();
    // Stopping the routine does not silence the beeping, so that is done separately.
    if (selfDestructAudioClipBipManager) selfDestructAudioClipBipManager->disableBip();
}

routine vehicleHUDManager::selfDestructVehicle() {
    // Lives as long as the routine, so the flag falls back whether the countdown ends or is
    // stopped.
    const scopedFlag countdownFlag(selfDestructionActivated, selfDestructionRoutine);
    // Without a delay there is nothing to beep for; null also drops the one from an earlier
    // countdown.
    selfDestructAudioClipBipManager = selfDestructDelay > 0 ? object().getBelow<audioClipBip>() : nullptr;
    if (selfDestructAudioClipBipManager) selfDestructAudioClipBipManager->increasePlayTime(selfDestructDelay);
    // People leave when the countdown starts, not when it ends. Ejecting wins if both settings are
    // on.
    if (ejectPassengerOnSelfDestruct) ejectFromVehicle();
    else if (getOffPassengersOnSelfDestruct && IKDrivingManager)
        for (const auto& character : IKDrivingManager->getPassengerSceneObjectList())
            if (const auto user = partOf(character, &playerComponentsManager::mainUsingDevicesSystem)) user->useDevice();
    co_await seconds(selfDestructDelay);
    destroyVehicle();
}

// The cursor, and the driver's keys

void vehicleHUDManager::setUnlockCursorState(bool state) {
    if (!IKDrivingManager || !vehicleCameraManager || !vehicleCameraManager->currentState
            || !vehicleCameraManager->currentState->canUnlockCursor)
        return;
    // True only if unlocking was asked for and the driving system agreed; locking gives false
    // either way.
    cursorUnlocked = IKDrivingManager->setUnlockCursorState(state) && state;
}

void vehicleHUDManager::disableUnlockedCursor() {
    // The flag is cleared in the same step as it is read, so the many callers can repeat this
    // without locking twice.
    if (canUnlockCursor && std::exchange(cursorUnlocked, false) && IKDrivingManager) IKDrivingManager->setUnlockCursorState(false);
}

void vehicleHUDManager::inputShowControlsMenu() {
    if (isBeingDriven && IKDrivingManager) IKDrivingManager->inputOpenOrCloseControlsMenu(!IKDrivingManager->controlsMenuOpened);
}

void vehicleHUDManager::inputHoldOrReleaseSecondaryButton(bool holdingButton) {
    // With the cursor free, holding the button lets the view move and releasing it pauses the view
    // again.
    if (isBeingDriven && canUnlockCursor && cursorUnlocked && IKDrivingManager) IKDrivingManager->setViewPaused(!holdingButton);
}

void vehicleHUDManager::inputGetOffFromVehicle() {
    if (isBeingDriven && IKDrivingManager) IKDrivingManager->getOffFromVehicle();
}

void vehicleHUDManager::setPlayerCameraParentAndPosition(ref<transform> mainCameraTransform, ref<playerCamera> playerCameraManager) {
    if (IKDrivingManager) IKDrivingManager->setPlayerCameraParentAndPosition(mainCameraTransform, playerCameraManager);
    if (vehicleCameraManager) vehicleCameraManager->sendViewToWeapons();
}

void vehicleHUDManager::setVehicleAndCameraParent(ref<transform> newParent) {
    if (vehicleCameraManager) vehicleCameraManager->setVehicleAndCameraParent(newParent);
    vehicleSetAsChildOfParent = bool(newParent);
}

// Colliders

void vehicleHUDManager::ignoreCollisionWithVehicleColliderList(const std::vector<ref<collider>>& colliderList, bool state) {
    for (const auto& other : colliderList) ignoreCollisionWithVehicleColliderList(other, state);
}

// Reaches the colliders in colliderWithMeshesParts, where enablePieceCollider puts loose pieces,
// and not the whole of colliderParts.
void vehicleHUDManager::ignoreCollisionWithVehicleColliderList(ref<collider> colliderToIgnore, bool state) {
    if (colliderToIgnore)
        for (const auto& part : colliderWithMeshesParts)
            if (part) part->ignore(colliderToIgnore, state);
}

static void putOnLayer(const std::vector<ref<collider>>& parts, int layer) {
    // A negative index leaves the layers untouched.
    if (layer >= 0)
        for (const auto& part : parts)
            if (part) part->object().setLayer(layer);
}

void vehicleHUDManager::setVehiceColliderWithMeshListLayer(const std::string& newLayerName) {
    putOnLayer(colliderWithMeshesParts, layerIndexNamed(newLayerName));
}

void vehicleHUDManager::setVehiceColliderListLayer(const std::string& newLayerName) {
    putOnLayer(colliderParts, layerIndexNamed(newLayerName));
}

void vehicleHUDManager::setVehicleOriginalListLayer() {
    // Relies on the shared indices of setColliderList; the smaller size guards against lists of
    // different length, and colliders that are gone are skipped.
    for (std::size_t i = 0; i < std::min(colliderParts.size(), colliderLayerIndexParts.size()); ++i)
        if (colliderParts[i]) colliderParts[i]->object().setLayer(colliderLayerIndexParts[i]);
}
