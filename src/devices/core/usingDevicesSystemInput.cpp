#include "devices/core/usingDevicesSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "melee/grab/grabObjects.h"
#include "platform/physics/queries.h"
#include "platform/ui/uiText.h"

// The key, and messages about things.

using held = playerController::held;

bool usingDevicesSystem::isUseKeyEnabled() const { return useDeviceButtonEnabled && !playerControllerManager->isHeld(held::useKey); }

/// A tap takes the one, a long press all around: which it is shows when the key comes up.
bool usingDevicesSystem::actsOnRelease() const { return holdButtonToTakePickupsAround && currentDeviceIsPickup && !vehicleOrDeviceInUse(); }

/// Coyote time: whoever walks on means what he has read, though he is past it, unless there is something else by then.
ref<sceneObject> usingDevicesSystem::coyoteTarget() const {
    const bool canGrab = grabObjectsManager && !grabObjectsManager->isGrabbedObject() && grabObjectsManager->grabCost() < endless;
    const bool hasOtherTarget = objectToUse || vehicleOrDeviceInUse() || canGrab,
               isTooLate = !forgivesHands || lastTimeTargetInReach.hasElapsed(0.2);
    if (hasOtherTarget || isTooLate || !lastChosenDevice || isOccupiedByOther(*lastChosenDevice)) return nullptr;
    return lastChosenDevice->isActiveInScene() && isInTagsForDevicesList(lastChosenDevice) ? lastChosenDevice : nullptr;
}

/// Debounces the key: a second press at once would leave what the first one has begun, or begin what it has left.
void usingDevicesSystem::handleUsePress() {
    const double now = gameTime().realTime, sincePress = now - std::exchange(lastUsePressTime, now);
    const bool isUsingDevice = vehicleOrDeviceInUse() || playerControllerManager->isActionToGetOnVehicleActive();
    const bool isDoublePress = forgivesHands && sincePress < 0.3;
    if (isDoublePress && isUsingDevice != wasUsingAtLastPress && (isUsingDevice || interactionTarget() == lastFinishedDevice)) return;
    wasUsingAtLastPress = isUsingDevice;
    const auto lateTarget = coyoteTarget();
    lateTarget ? useCurrentDevice(lateTarget) : useDevice();
}

void usingDevicesSystem::inputActivateDevice() {
    if (isUseKeyEnabled() && !actsOnRelease()) handleUsePress();
    if (!useInteractionActions) return;
    const bool isPaused = playerControllerManager->isGamePaused() || playerControllerManager->isPlayerMenuActive();
    for (const auto& action : std::vector(interactionActionInfoList))
        if (!action->canBeUsedOnGamePaused || !isPaused) action->eventOnInteraction();
}

void usingDevicesSystem::inputHoldToPickObjectsAround() {
    if (!isUseKeyEnabled() || !actsOnRelease()) return;
    lastTimePressedButton.setToNow();
    holdingButton = true;
}

void usingDevicesSystem::inputReleaseToPickObjectsAround() {
    if (isUseKeyEnabled() && actsOnRelease()) checkIfPickObjectsAround();
    holdingButton = false;
}

void usingDevicesSystem::checkIfPickObjectsAround() {
    if (!std::exchange(holdingButton, false)) return;
    if (lastTimePressedButton.hasElapsed(holdButtonTime)) takePickupsAround();
    else handleUsePress();
}

void usingDevicesSystem::setUseDeviceButtonEnabledState(bool state) {
    useDeviceButtonEnabled = state;
    holdingButton = false;
}

void usingDevicesSystem::setPauseUseDeviceButtonForDurationState(float pauseDuration) {
    pauseUseDeviceButtonForDuration = pauseUseDeviceButton(pauseDuration);
}

void usingDevicesSystem::stopSetPauseUseDeviceButtonForDurationState() {
    pauseUseDeviceButtonForDuration.stop();
    playerControllerManager->letGo(held::useKey, this);
}

routine usingDevicesSystem::pauseUseDeviceButton(float pauseDuration) {
    playerControllerManager->hold(held::useKey, this);
    co_await seconds(pauseDuration);
    playerControllerManager->letGo(held::useKey, this);
}

/// Only players can read them.
void usingDevicesSystem::checkShowObjectMessage(const std::string& message, float waitTime) {
    if (interactionMessageSceneObject) showObjectMessageRoutine = showObjectMessage(message, waitTime);
}

void usingDevicesSystem::stopShowObjectMessage() {
    showObjectMessageRoutine.stop();
    if (interactionMessageSceneObject) interactionMessageSceneObject->setActive(false);
}

routine usingDevicesSystem::showObjectMessage(std::string message, float waitTime) {
    interactionMessageText->setText(message);
    interactionMessageSceneObject->setActive(true);
    if (waitTime <= 0) co_return;
    co_await seconds(waitTime);
    interactionMessageSceneObject->setActive(false);
}
