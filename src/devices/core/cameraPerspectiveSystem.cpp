#include "devices/core/cameraPerspectiveSystem.h"
#include "blocks/screenParts.h"
#include "camera/playerCamera.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "devices/core/smartphoneDevice.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/camera.h"
#include "platform/physics/collider.h"

// Any phone inside may solve it. It beeps for the first who has one, and until then for the first of all.

void cameraPerspectiveSystem::triggerEntered(ref<collider> c) {
    if (!layerForUsers.has(c->object().layer())) return;
    visitors.enter(c);
    chooseVisitor();
}
void cameraPerspectiveSystem::triggerLeft(ref<collider> c) {
    if (visitors.leave(c)) chooseAnew();
}
void cameraPerspectiveSystem::switchedOff() {
    visitors.clear();
    chooseAnew();
}
void cameraPerspectiveSystem::chooseAnew() {           // who comes back is told again
    told.clear();
    chooseVisitor();
}
void cameraPerspectiveSystem::chooseVisitor() {
    if (!currentPlayer || !visitors.has(currentPlayer)) {
        const auto all = visitors.all();
        smartphoneDeviceManager = nullptr;
        follow(all.empty() ? nullptr : all.front());
    }
    findPhones();
}
void cameraPerspectiveSystem::follow(const ref<sceneObject>& who) {
    currentPlayer = who;
    playerInside = bool(currentPlayer);
    triggerDistance = distanceToSpot();
    if (playerInside && bipAudioSource) bipAudioSource->pitch = 1;
}
/// In first person it hangs with the camera. Some find one only later.
static ref<smartphoneDevice> phoneOf(const ref<sceneObject>& who) {
    const auto carried = who->getBelow<smartphoneDevice>(true);
    const auto rig = partOf(who, &playerComponentsManager::mainPlayerCamera);
    return carried || !rig ? carried : rig->object().getBelow<smartphoneDevice>(true);
}
void cameraPerspectiveSystem::findPhones() {
    lastLook.set();
    if (captureTakenCorrectly) return;
    for (const auto& who : visitors.all()) {
        const auto phone = phoneOf(who);
        if (!phone) continue;
        const bool isTold = contains(told, phone);
        const auto its = phone->currentPerspectiveSystem;
        if (isTold && its && its->visitors.has(who)) continue;                 // else its other riddle here is solved or left
        if (!isTold) told.push_back(phone);
        phone->setCurrentPerspectiveSystem(this);
        if (smartphoneDeviceManager) continue;
        smartphoneDeviceManager = phone;
        if (who != currentPlayer) follow(who);
    }
}
float cameraPerspectiveSystem::distanceToSpot() const { return positionToStay && currentPlayer ? distance(currentPlayer->transform.position(), positionToStay->position()) : 0; }

void cameraPerspectiveSystem::frame() {
    constexpr float fastest = 0.12f;                   // on the spot beeps would make a buzz
    if (!visitors.takeGone(&object()).empty()) chooseAnew();
    if (captureTakenCorrectly || !currentPlayer) return;
    if (lastLook.isOver(0.5)) findPhones();
    if (!useProximitySound || !lastTimePlayed.isOver(std::max(soundRate, fastest))) return;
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
        const auto isInPicture = [](float at) { return at > 0 && at < 1; };
        return place.z > 0 && isInPicture(place.x) && isInPicture(place.y);
    });
}
void cameraPerspectiveSystem::checkCurrentPlayerPosition(ref<transform> playerPosition, ref<transform> cameraTransform, ref<camera> phoneCamera) {
    if (captureTakenCorrectly || !positionToStay || !positionToLook) return;
    if (!playerPosition || !cameraTransform || !phoneCamera) return;
    if (distance(playerPosition->position(), positionToStay->position()) > maxDistance) return;
    const float angle = angleBetween(cameraTransform->forward(), positionToLook->position() - cameraTransform->position());
    logInformation(toText(angle), this);
    if (angle >= maxAngle || !isSeenBy(*phoneCamera)) return;
    captureTakenCorrectly = true;
    for (const auto& phone : told) if (phone && phone->currentPerspectiveSystem == ref<cameraPerspectiveSystem>(this)) phone->removeCurrentPerspectiveSystem();
    logInformation("capture done correctly", this);
    if (useCaptureSound) playSound();
    if (activateObjectOnCapture) for (const auto& thing : std::vector(objectToActiveList)) show(thing, true);
    if (disableObjectOnCapture) for (const auto& thing : std::vector(objectToDisableList)) show(thing, false);
    if (useEventFunction) eventFunction();
}
void cameraPerspectiveSystem::playSound() {
    if (!captureAudioSource) return;
    MVX_Utils::checkAudioSourcePitch(captureAudioSource);
    captureAudioSource->playOnce(captureSound);
}
