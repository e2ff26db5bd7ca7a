#include "devices/core/electronicDevice.h"
#include "blocks/getFrom.h"
#include "core/playerComponentsManager.h"
#include "devices/core/moveCameraToDevice.h"
#include "devices/core/moveDeviceToCamera.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/physics/collider.h"

void electronicDevice::created() {
    if (!cameraMovementManager) cameraMovementManager = object().get<moveCameraToDevice>();
    if (!deviceMovementManager) deviceMovementManager = object().get<moveDeviceToCamera>();
}

// In use. Anybody can switch off what is merely on; what keeps somebody can be left by that one only, and always.

ref<usingDevicesSystem> electronicDevice::activeUser() const {
    const auto user = partOf(currentPlayer, &playerComponentsManager::mainUsingDevicesSystem);
    return user && user->isUsing(&object()) ? user : nullptr;
}

bool electronicDevice::isOccupiedByOther(const sceneObject& player) const {
    const auto current = activeUser();
    return current && &current->object() != &player;
}

void electronicDevice::setCurrentUser(ref<sceneObject> newPlayer) {
    requestingPlayer = newPlayer;
    if (!activeUser()) assignPlayer(newPlayer);
}

void electronicDevice::assignPlayer(const ref<sceneObject>& player) {
    currentPlayer = player;
    if (std::exchange(isAssigningPlayer, true)) return;  // the function below may be `setCurrentUser`
    if (cameraMovementManager) cameraMovementManager->setCurrentPlayer(player);
    if (deviceMovementManager) deviceMovementManager->setCurrentPlayer(player);
    if (useOnlyForTrigger) object().send(functionToSetPlayer, player);
    if (sendCurrentPlayerOnEvent) setCurrentPlayerEvent(player);
    isAssigningPlayer = false;
}

void electronicDevice::activateDevice() {
    const auto requester = std::exchange(requestingPlayer, nullptr);  // nobody, when a thing or an event asks
    const bool hasActiveUser = bool(activeUser());
    if (hasActiveUser ? requester && requester != currentPlayer : !deviceCanBeUsed) {
        if (activateEventIfUnableToUseDevice) unableToUseDeviceEvent();
    } else if (!usingDevice && !hasActiveUser) {
        setDeviceState(true);
    } else if (useFreeInteraction) {
        if (useFreeInteractionEvent) freeInteractionEvent();
    } else if (hasActiveUser || useOnlyForTrigger || useMoveCameraToDevice) {
        setDeviceState(false);
    }
}

void electronicDevice::setDeviceState(bool state) {
    const usingDevicesSystem::deviceStartScope scope(state ? partOf(currentPlayer, &playerComponentsManager::mainUsingDevicesSystem)
                                                           : nullptr,
            &object());
    usingDevice = state;
    const int thisChange = ++stateChangeCount;
    if (useMoveCameraToDevice && !useOnlyForTrigger) moveCamera();
    functionToUseDevice();
    if (thisChange != stateChangeCount) return;  // it was turned back at once: its user died of it, say
    if (state && useEventOnStartUsingDevice) eventOnStartUsingDevice();
    if (!state && useEventOnStopUsingDevice) eventOnStopUsingDevice();
}

void electronicDevice::moveCamera() {
    if (cameraMovementManager) cameraMovementManager->moveCamera(usingDevice);
    if (deviceMovementManager) deviceMovementManager->moveCamera(usingDevice);
}

void electronicDevice::cancelUseElectronicDevice() {
    requestingPlayer = nullptr;
    if (usingDevice) activateDevice();
}

/// Often called a while after it was unlocked: who has left by then does not start it again.
void electronicDevice::stopUsindDevice() {
    if (stopUsingDeviceWhenUnlock && usingDevice) setDeviceState(false);
}

void electronicDevice::stopUseDeviceToPlayer() {
    if (const auto user = activeUser()) user->letGo();
}

// Who is near

void electronicDevice::triggerEntered(ref<collider> c) { checkTriggerInfo(c, true); }

void electronicDevice::triggerLeft(ref<collider> c) { checkTriggerInfo(c, false); }

/// He may be far away, so he isn't listed as inside: only trigger events do that.
void electronicDevice::setPlayerManually(ref<sceneObject> playerToSet) {
    requestingPlayer = playerToSet;
    if (getFrom<collider>(playerToSet) && playerToSet->hasTag("Player")) playerEntered(playerToSet, true);
}

void electronicDevice::checkTriggerInfo(ref<collider> col, bool isEnter) {
    const ref<sceneObject> occupant = &col->object();
    if (!isEnter) {
        if (zoneOccupants.leave(col)) playerLeft(occupant);
    } else if (occupant->hasTag("Player")) {
        const bool isNew = zoneOccupants.enter(col, occupant);
        playerEntered(occupant, isNew);
    }
}

void electronicDevice::updatePlayerFoundList() {
    playerFoundList = zoneOccupants.all();
    playerInside = !playerFoundList.empty();
}

/// After each use all who stand there are reported again; only who is new switches on what starts by itself.
void electronicDevice::playerEntered(const ref<sceneObject>& player, bool isNew) {
    updatePlayerFoundList();
    if (usingDevice) return;
    assignPlayer(player);
    if (isNew && !useOnlyForTrigger && !useMoveCameraToDevice) setDeviceState(true);
    if (activateEventOnTriggerEnter) triggerEnterEvent();
    if (sendPlayerOnTriggerEnter) eventToSendPlayerOnTriggerEnter(player);
}

/// Only free interaction ends when its player walks away.
void electronicDevice::playerLeft(const ref<sceneObject>& player) {
    updatePlayerFoundList();
    const bool isStillUsed = player != currentPlayer && (playerInside || activeUser());
    if (usingDevice && (!useFreeInteraction || isStillUsed)) return;
    const bool hadActiveUser = bool(activeUser());
    if (hadActiveUser) setDeviceState(false);
    if (playerInside) return;
    currentPlayer = nullptr;
    lastTimeEventOnTriggerStay.clear();
    if (useOnlyForTrigger) usingDevice = false;
    else if (!hadActiveUser && (!useMoveCameraToDevice || disableDeviceWhenStopUsing)) setDeviceState(false);
    if (activateEventOnTriggerExit) triggerExitEvent();
    if (sendPlayerOnTriggerExit) eventToSendPlayerOnTriggerExit(player);
}

void electronicDevice::frame() {
    if (zoneOccupants.empty()) return;  // so nobody leaves or stays
    for (const auto& occupant :
            occupants::isZoneOff(object()) && !activeUser() ? zoneOccupants.removeAllExcept({}) : zoneOccupants.removeInactive())
        playerLeft(occupant);
    if (!playerInside || !activateEventOnTriggerStay || !lastTimeEventOnTriggerStay.hasElapsed(eventOnTriggerStayRate)) return;
    lastTimeEventOnTriggerStay.advanceToDueTime(eventOnTriggerStayRate);
    triggerStayEvent();
}

/// What is on stays on; what kept somebody does so no more.
void electronicDevice::switchedOff() {
    zoneOccupants.clear();
    updatePlayerFoundList();
    const bool holdsCamera = usingDevice && useMoveCameraToDevice && !useOnlyForTrigger;
    if (activeUser() || holdsCamera) usingDevice = false;
    if (holdsCamera && !world().isClearing()) moveCamera();  // the movers may stand elsewhere
}

// Locks, and the lists of those who are near

void electronicDevice::unlockObject() {
    unlockFunctionCall();
    if (disableAndRemoveDeviceWhenUnlock) removeDeviceFromList();
}

void electronicDevice::lockObject() { lockFunctionCall(); }

void electronicDevice::callOnPlayersInside(void (usingDevicesSystem::*method)(ref<sceneObject>)) {
    for (const auto& player : std::vector(playerFoundList))
        if (const auto user = partOf(player, &playerComponentsManager::mainUsingDevicesSystem)) ((*user).*method)(&object());
}

void electronicDevice::removeDeviceFromList() {
    removeDeviceFromListWithoutDisablingDevice();
    object().setTag("Untagged");
}

void electronicDevice::removeDeviceFromListExternalCall() {
    callOnPlayersInside(&usingDevicesSystem::removeDeviceFromListExternalCall);
    object().setTag("Untagged");
}

void electronicDevice::removeDeviceFromListWithoutDisablingDevice() { callOnPlayersInside(&usingDevicesSystem::removeDeviceFromList); }

void electronicDevice::addDeviceToList() { callOnPlayersInside(&usingDevicesSystem::addDeviceToList); }

void electronicDevice::reloadDeviceStringActionOnPlayer() { callOnPlayersInside(&usingDevicesSystem::reloadDeviceStringActionOnPlayer); }
