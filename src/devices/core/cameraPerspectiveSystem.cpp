#include "devices/core/cameraPerspectiveSystem.h"
#include "blocks/screenParts.h"
#include "camera/playerCamera.h"
#include "core/playerComponentsManager.h"
#include "devices/core/smartphoneDevice.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/camera.h"
#include "platform/physics/collider.h"
#include "platform/platform.h"

// Who looks for it: one at a time, the next one when that one has left

void cameraPerspectiveSystem::triggerEntered(ref<collider> c) {
    if (!layerForUsers.has(c->object().layer())) return;
    visitors.enter(c);
    chooseVisitor();
}
void cameraPerspectiveSystem::triggerLeft(ref<collider> c) {
    visitors.leave(c);
    chooseVisitor();
}
void cameraPerspectiveSystem::switchedOff() {
    visitors.clear();
    chooseVisitor();
}
void cameraPerspectiveSystem::chooseVisitor() {
    if (currentPlayer && visitors.has(currentPlayer)) return;
    const auto all = visitors.all();
    currentPlayer = all.empty() ? nullptr : all.front();
    playerInside = bool(currentPlayer);
    smartphoneDeviceManager = nullptr;
    if (!playerInside) return;
    triggerDistance = distanceToSpot();
    if (bipAudioSource) bipAudioSource->pitch = 1;
    findPhone();
}
/// In first person it hangs with the camera. Some find one only later.
void cameraPerspectiveSystem::findPhone() {
    lastLook.set();
    const auto rig = partOf(currentPlayer, &playerComponentsManager::mainPlayerCamera);
    smartphoneDeviceManager = currentPlayer->getBelow<smartphoneDevice>(true);
    if (!smartphoneDeviceManager && rig) smartphoneDeviceManager = rig->object().getBelow<smartphoneDevice>(true);
    if (smartphoneDeviceManager) smartphoneDeviceManager->setCurrentPerspectiveSystem(this);
}
float cameraPerspectiveSystem::distanceToSpot() const { return positionToStay && currentPlayer ? distance(currentPlayer->transform.position(), positionToStay->position()) : 0; }

void cameraPerspectiveSystem::frame() {
    if (!visitors.takeGone().empty()) chooseVisitor();
    if (captureTakenCorrectly || !currentPlayer) return;
    if (!smartphoneDeviceManager && lastLook.isOver(0.5)) findPhone();
    if (!useProximitySound || !lastTimePlayed.isOver(soundRate)) return;
    lastTimePlayed.set();
    distancePercentage = triggerDistance > 0 ? distanceToSpot() / triggerDistance : 0;
    soundRate = distancePercentage;
    if (!bipAudioSource) return;
    const float pitch = (1 - distancePercentage) * (maxPitchValue - 1) + 1;
    bipAudioSource->pitch = std::min(pitch > 0 ? pitch : 0.1f, maxPitchValue);
    bipAudioSource->playOnce(proximitySound);
}

// A photograph

bool cameraPerspectiveSystem::isSeenBy(const camera& phone) const {
    return std::ranges::all_of(objectToLookList, [&](const auto& thing) {
        const vector3 place = thing ? phone.worldToViewport(thing->transform.position()) : vector3{0.5f, 0.5f, 1};     // what is gone cannot be missed
        return place.z > 0 && place.x > 0 && place.x < 1 && place.y > 0 && place.y < 1;
    });
}
void cameraPerspectiveSystem::checkCurrentPlayerPosition(ref<transform> playerPosition, ref<transform> cameraTransform, ref<camera> phoneCamera) {
    if (captureTakenCorrectly || !playerPosition || !cameraTransform || !phoneCamera || !positionToStay || !positionToLook) return;
    if (distance(playerPosition->position(), positionToStay->position()) > maxDistance) return;
    const float angle = angleBetween(cameraTransform->forward(), positionToLook->position() - cameraTransform->position());
    logInformation(toText(angle), this);
    if (angle >= maxAngle || !isSeenBy(*phoneCamera)) return;
    captureTakenCorrectly = true;
    if (smartphoneDeviceManager) smartphoneDeviceManager->removeCurrentPerspectiveSystem();
    logInformation("capture done correctly", this);
    if (useCaptureSound) playSound();
    if (activateObjectOnCapture) for (const auto& thing : std::vector(objectToActiveList)) show(thing, true);
    if (disableObjectOnCapture) for (const auto& thing : std::vector(objectToDisableList)) show(thing, false);
    if (useEventFunction) eventFunction();
}
void cameraPerspectiveSystem::playSound() {
    if (!captureAudioSource) return;
    captureAudioSource->pitch = gameTime().scale;
    captureAudioSource->playOnce(captureSound);
}
