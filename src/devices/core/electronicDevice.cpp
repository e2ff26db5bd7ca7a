#include "devices/core/electronicDevice.h"
#include "blocks/on.h"
#include "core/playerComponentsManager.h"
#include "devices/core/moveCameraToDevice.h"
#include "devices/core/moveDeviceToCamera.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/physics/collider.h"

void electronicDevice::created() {
    if (!cameraMovementManager) cameraMovementManager = object().get<moveCameraToDevice>();
    if (!deviceMovementManager) deviceMovementManager = object().get<moveDeviceToCamera>();
}

// In use. What is merely on can be turned by anybody; what keeps somebody can be left by that one only, and always.

ref<usingDevicesSystem> electronicDevice::whoIsKept() const {
    const auto user = partOf(currentPlayer, &playerComponentsManager::mainUsingDevicesSystem);
    return user && user->isUsing(&object()) ? user : nullptr;
}
bool electronicDevice::keepsAnother(const sceneObject& than) const {
    const auto kept = whoIsKept();
    return kept && &kept->object() != &than;
}
void electronicDevice::setCurrentUser(ref<sceneObject> newPlayer) {
    asking = newPlayer;
    if (!whoIsKept()) tell(newPlayer);
}
void electronicDevice::tell(const ref<sceneObject>& player) {
    currentPlayer = player;
    if (std::exchange(isTelling, true)) return;            // the function below may be `setCurrentUser`
    if (cameraMovementManager) cameraMovementManager->setCurrentPlayer(player);
    if (deviceMovementManager) deviceMovementManager->setCurrentPlayer(player);
    if (useOnlyForTrigger) object().send(functionToSetPlayer, player);
    if (sendCurrentPlayerOnEvent) setCurrentPlayerEvent(player);
    isTelling = false;
}
void electronicDevice::activateDevice() {
    const auto who = std::exchange(asking, nullptr);       // nobody, when a thing or an event asks
    const bool keeps = bool(whoIsKept());
    if (keeps ? who && who != currentPlayer : !deviceCanBeUsed) {
        if (activateEventIfUnableToUseDevice) unableToUseDeviceEvent();
    } else if (!usingDevice && !keeps) {
        setDeviceState(true);
    } else if (useFreeInteraction) {
        if (useFreeInteractionEvent) freeInteractionEvent();
    } else if (keeps || useOnlyForTrigger || useMoveCameraToDevice) {
        setDeviceState(false);
    }
}
void electronicDevice::setDeviceState(bool state) {
    const usingDevicesSystem::answering now(state ? partOf(currentPlayer, &playerComponentsManager::mainUsingDevicesSystem) : nullptr, &object());
    usingDevice = state;
    const int change = ++changes;
    if (useMoveCameraToDevice && !useOnlyForTrigger) moveCamera();
    functionToUseDevice();
    if (change != changes) return;                         // it was turned back at once: its user died of it, say
    if (state && useEventOnStartUsingDevice) eventOnStartUsingDevice();
    if (!state && useEventOnStopUsingDevice) eventOnStopUsingDevice();
}
void electronicDevice::moveCamera() {
    if (cameraMovementManager) cameraMovementManager->moveCamera(usingDevice);
    if (deviceMovementManager) deviceMovementManager->moveCamera(usingDevice);
}
void electronicDevice::cancelUseElectronicDevice() {
    asking = nullptr;
    if (usingDevice) activateDevice();
}
/// Often called a while after it was unlocked: who has left by then does not start it again.
void electronicDevice::stopUsindDevice() { if (stopUsingDeviceWhenUnlock && usingDevice) setDeviceState(false); }
void electronicDevice::stopUseDeviceToPlayer() { if (const auto user = whoIsKept()) user->letGo(); }

// Who is near

void electronicDevice::triggerEntered(ref<collider> c) { checkTriggerInfo(c, true); }
void electronicDevice::triggerLeft(ref<collider> c) { checkTriggerInfo(c, false); }
/// Perhaps from afar, so who is inside is left to the contacts.
void electronicDevice::setPlayerManually(ref<sceneObject> playerToSet) {
    asking = playerToSet;
    if (on<collider>(playerToSet) && playerToSet->hasTag("Player")) come(playerToSet, true);
}
void electronicDevice::checkTriggerInfo(ref<collider> col, bool isEnter) {
    const ref<sceneObject> who = &col->object();
    if (!isEnter) {
        if (inside.leave(col)) go(who);
    } else if (who->hasTag("Player")) {
        const bool isNew = inside.enter(col, who);
        come(who, isNew);
    }
}
void electronicDevice::noteWhoIsInside() {
    playerFoundList = inside.all();
    playerInside = !playerFoundList.empty();
}
/// After each use the contacts around tell themselves again: what goes on by itself waits until somebody really comes.
void electronicDevice::come(const ref<sceneObject>& player, bool isNew) {
    noteWhoIsInside();
    if (usingDevice) return;
    tell(player);
    if (isNew && !useOnlyForTrigger && !useMoveCameraToDevice) setDeviceState(true);
    if (activateEventOnTriggerEnter) triggerEnterEvent();
    if (sendPlayerOnTriggerEnter) eventToSendPlayerOnTriggerEnter(player);
}
/// Only free interaction ends when its player walks away.
void electronicDevice::go(const ref<sceneObject>& player) {
    noteWhoIsInside();
    if (usingDevice && (!useFreeInteraction || player != currentPlayer)) return;
    const bool wasKept = bool(whoIsKept());
    if (wasKept) setDeviceState(false);
    if (playerInside) return;
    currentPlayer = nullptr;
    lastTimeEventOnTriggerStay.forget();
    if (useOnlyForTrigger) usingDevice = false;
    else if (!wasKept && (!useMoveCameraToDevice || disableDeviceWhenStopUsing)) setDeviceState(false);
    if (activateEventOnTriggerExit) triggerExitEvent();
    if (sendPlayerOnTriggerExit) eventToSendPlayerOnTriggerExit(player);
}
void electronicDevice::frame() {
    if (inside.empty()) return;                            // so nobody leaves or stays
    for (const auto& who : occupants::isOff(object()) && !whoIsKept() ? inside.keepOnly({}) : inside.takeGone()) go(who);
    if (!playerInside || !activateEventOnTriggerStay || !lastTimeEventOnTriggerStay.isOver(eventOnTriggerStayRate)) return;
    lastTimeEventOnTriggerStay.setToBeat(eventOnTriggerStayRate);
    triggerStayEvent();
}
/// What is on stays on; what kept somebody does so no more.
void electronicDevice::switchedOff() {
    inside.clear();
    noteWhoIsInside();
    const bool hasCamera = usingDevice && useMoveCameraToDevice && !useOnlyForTrigger;
    if (whoIsKept() || hasCamera) usingDevice = false;
    if (hasCamera && !world().isClosing()) moveCamera();       // the movers may stand elsewhere
}

// Locks, and the lists of those who are near

void electronicDevice::unlockObject() {
    unlockFunctionCall();
    if (disableAndRemoveDeviceWhenUnlock) removeDeviceFromList();
}
void electronicDevice::lockObject() { lockFunctionCall(); }
void electronicDevice::tellUsers(void (usingDevicesSystem::*what)(ref<sceneObject>)) {
    for (const auto& player : std::vector(playerFoundList))
        if (const auto user = partOf(player, &playerComponentsManager::mainUsingDevicesSystem)) ((*user).*what)(&object());
}
void electronicDevice::removeDeviceFromList() {
    removeDeviceFromListWithoutDisablingDevice();
    object().setTag("Untagged");
}
void electronicDevice::removeDeviceFromListExternalCall() {
    tellUsers(&usingDevicesSystem::removeDeviceFromListExternalCall);
    object().setTag("Untagged");
}
void electronicDevice::removeDeviceFromListWithoutDisablingDevice() { tellUsers(&usingDevicesSystem::removeDeviceFromList); }
void electronicDevice::addDeviceToList() { tellUsers(&usingDevicesSystem::addDeviceToList); }
void electronicDevice::reloadDeviceStringActionOnPlayer() { tellUsers(&usingDevicesSystem::reloadDeviceStringActionOnPlayer); }
