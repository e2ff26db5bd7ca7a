#include "devices/core/interactionObjectMessage.h"
#include "blocks/assignMissing.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/playerComponentsManager.h"
#include "devices/core/moveCameraToDevice.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"
#include "ui/menuPause.h"

static const faults messages[] = {
        {[](const interactionObjectMessage& note) { return note.tagToDetect.empty(); }, "it is for nobody: say tagToDetect"}};

void interactionObjectMessage::created() { assignMissing(object(), cameraMovementManager); }

void interactionObjectMessage::setCurrentUser(ref<sceneObject> newPlayer) {
    if (usingDevice || !newPlayer || std::ranges::find(tagToDetect, newPlayer->tag()) == tagToDetect.end()) return;
    currentPlayer = newPlayer;
    currentPlayerControllerManager = partOf(newPlayer, &playerComponentsManager::mainPlayerController);
    usingDevicesManager = partOf(newPlayer, &playerComponentsManager::mainUsingDevicesSystem);
    pauseManager = partOf(newPlayer, &playerComponentsManager::mainPauseManager);
    if (cameraMovementManager) cameraMovementManager->setCurrentPlayer(newPlayer);
}

/// Whoever reads it stays its reader until he is done.
void interactionObjectMessage::checkTriggerInfo(ref<collider> col, bool isEnter) {
    const ref<sceneObject> visitor = &col->object();
    if (isEnter) setCurrentUser(visitor);
    if (visitor != currentPlayer) return;
    hasReaderLeft = !isEnter && usingDevice;
    if (!isEnter && !usingDevice) currentPlayer = nullptr;
}

void interactionObjectMessage::activateDevice() {
    if (!messageRemoved && (usingDevice || usingDevicesManager)) setReading(!usingDevice);
}

void interactionObjectMessage::setReading(bool isReading) {
    if (isReading)  // its words take the place of another one's
        for (const auto& other : world().all<interactionObjectMessage>())
            if (other->usingDevice && other->usingDevicesManager == usingDevicesManager) other->setReading(false);
    usingDevice = isReading;
    if (pausePlayerWhileReading) setDeviceState(isReading);
    if (moveCameraToPosition && cameraMovementManager) cameraMovementManager->moveCamera(isReading);
    if (usingDevicesManager) {
        if (isReading) usingDevicesManager->checkShowObjectMessage(message, showMessageTime);
        // later the text may be another's
        else if (showMessageTime <= 0 || !lastTimeUsed.hasElapsed(showMessageTime)) usingDevicesManager->stopShowObjectMessage();
    }
    if (isReading) lastTimeUsed.setToNow();
    else if (std::exchange(hasReaderLeft, false)) currentPlayer = nullptr;
    if (!callEventOnInteraction || (interactionUsed && !callEventOnEveryInteraction)) return;
    interactionUsed = interactionUsed || (!isReading && !callEventOnEveryInteraction);
    (isReading ? eventOnInteraction : eventOnEndInteraction)();
}

void interactionObjectMessage::setDeviceState(bool state) {
    using held = playerController::held;
    if (const auto& controller = currentPlayerControllerManager) controller->hold({held::usingDevice, held::movement}, this, state);
    if (pauseManager) pauseManager->hold({menuPause::held::device}, this, state);
}

bool interactionObjectMessage::staysUntilNextUse() const {
    return showMessageTime <= 0 || (pausePlayerWhileReading && pressSecondTimeToStopReading);
}

bool interactionObjectMessage::shouldClose() const {
    if (!currentPlayer || !currentPlayer->isActiveInScene()) return true;
    return staysUntilNextUse() ? hasReaderLeft : lastTimeUsed.hasElapsed(showMessageTime);
}

void interactionObjectMessage::frame() {
    if (usingDevice && shouldClose()) setReading(false);
}

void interactionObjectMessage::switchedOff() {
    if (usingDevice && !world().isClearing()) setReading(false);
}

/// One with a time runs out; one that waits for the next use would stay.
void interactionObjectMessage::removeMessage() {
    messageRemoved = true;
    if (usingDevice && staysUntilNextUse()) setReading(false);
    if (usingDevicesManager) usingDevicesManager->removeDeviceFromListExternalCall(&object());
    if (mainCollider) mainCollider->setEnabled(false);
}
