#include "devices/core/usingDevicesSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "melee/grab/grabObjects.h"
#include "platform/physics/queries.h"
#include "platform/ui/uiText.h"

// The key, and messages about things.

using held = playerController::held;

bool usingDevicesSystem::isKeyHeeded() const { return useDeviceButtonEnabled && !playerControllerManager->isHeld(held::useKey); }
/// A tap takes the one, a long press all around: which it is shows when the key comes up.
bool usingDevicesSystem::isDecidedOnRelease() const { return holdButtonToTakePickupsAround && currentDeviceIsPickup && !keeper(); }

/// Coyote time: whoever walks on means what he has read, though he is past it, unless there is something else by then.
ref<sceneObject> usingDevicesSystem::justPassed() const {
    const bool isToTake = grabObjectsManager && !grabObjectsManager->isGrabbedObject() && grabObjectsManager->doubt() < endless;
    const bool isOther = objectToUse || keeper() || isToTake, isOver = !forgivesHands || lastOffer.isOver(0.2);
    if (isOther || isOver || !lastChosen || keepsAnother(*lastChosen)) return nullptr;
    return lastChosen->isActiveInScene() && isInTagsForDevicesList(lastChosen) ? lastChosen : nullptr;
}
/// Debounces the key: a second press at once would leave what the first one has begun, or begin what it has left.
void usingDevicesSystem::useWhatIsMeant() {
    const double now = gameTime().realTime, since = now - std::exchange(lastPressed, now);
    const bool isKept = keeper() || playerControllerManager->isActionToGetOnVehicleActive();
    const bool isSecond = forgivesHands && since < 0.3;
    if (isSecond && isKept != wasKept && (isKept || target() == thingLeft)) return;
    wasKept = isKept;
    const auto passed = justPassed();
    passed ? useCurrentDevice(passed) : useDevice();
}
void usingDevicesSystem::inputActivateDevice() {
    if (isKeyHeeded() && !isDecidedOnRelease()) useWhatIsMeant();
    if (!useInteractionActions) return;
    const bool isPaused = playerControllerManager->isGamePaused() || playerControllerManager->isPlayerMenuActive();
    for (const auto& action : std::vector(interactionActionInfoList)) if (!action->canBeUsedOnGamePaused || !isPaused) action->eventOnInteraction();
}
void usingDevicesSystem::inputHoldToPickObjectsAround() {
    if (!isKeyHeeded() || !isDecidedOnRelease()) return;
    lastTimePressedButton.set();
    holdingButton = true;
}
void usingDevicesSystem::inputReleaseToPickObjectsAround() {
    if (isKeyHeeded() && isDecidedOnRelease()) checkIfPickObjectsAround();
    holdingButton = false;
}
void usingDevicesSystem::checkIfPickObjectsAround() {
    if (!std::exchange(holdingButton, false)) return;
    if (lastTimePressedButton.isOver(holdButtonTime)) takePickupsAround();
    else useWhatIsMeant();
}

void usingDevicesSystem::setUseDeviceButtonEnabledState(bool state) {
    useDeviceButtonEnabled = state;
    holdingButton = false;
}
void usingDevicesSystem::setPauseUseDeviceButtonForDurationState(float pauseDuration) { pauseUseDeviceButtonForDuration = pauseUseDeviceButton(pauseDuration); }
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
