/*
 * Guides players to a spot by sound and judges the photographs they take there. Trigger events
 * fill `zoneOccupants`; from it come the current player, whose distance sets the beeps, and the
 * phones, each of which is told that this riddle is its current one. `frame()` repeats the search
 * for phones and plays the beeps. `checkCurrentPlayerPosition()` tests a photograph, and success
 * sets `captureTakenCorrectly`, which ends both the beeping and the linking.
 */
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
    zoneOccupants.enter(c);
    updatePlayerAndPhones();
}

void cameraPerspectiveSystem::triggerLeft(ref<collider> c) {
    if (zoneOccupants.leave(c)) relinkPhones();
}

void cameraPerspectiveSystem::switchedOff() {
    zoneOccupants.clear();
    relinkPhones();
}

// With an empty list every phone still inside counts as new, so `linkPhones()` sets this riddle on
// it again, even if it had gone over to another.
void cameraPerspectiveSystem::relinkPhones() {  // who comes back is linked again
    linkedPhones.clear();
    updatePlayerAndPhones();
}

void cameraPerspectiveSystem::updatePlayerAndPhones() {
    // The current player stays so while inside. Otherwise the first occupant follows, and the
    // phone is forgotten so that `linkPhones()` can choose another.
    if (!currentPlayer || !zoneOccupants.has(currentPlayer)) {
        const auto all = zoneOccupants.all();
        smartphoneDeviceManager = nullptr;
        setCurrentPlayer(all.empty() ? nullptr : all.front());
    }
    linkPhones();
}

void cameraPerspectiveSystem::setCurrentPlayer(const ref<sceneObject>& player) {
    currentPlayer = player;
    playerInside = bool(currentPlayer);
    // The distance at this moment is the full measure for the beeps, so it is taken anew whenever
    // the player changes.
    triggerDistance = distanceToSpot();
    if (playerInside && bipAudioSource) bipAudioSource->pitch = 1;
}

/// In first person it hangs on the camera.
static ref<smartphoneDevice> phoneOf(const ref<sceneObject>& player) {
    const auto carried = player->getBelow<smartphoneDevice>(true);
    const auto rig = partOf(player, &playerComponentsManager::mainPlayerCamera);
    return carried || !rig ? carried : rig->object().getBelow<smartphoneDevice>(true);
}

void cameraPerspectiveSystem::linkPhones() {
    lastPhoneSearch.setToNow();
    if (captureTakenCorrectly) return;
    for (const auto& occupant : zoneOccupants.all()) {
        const auto phone = phoneOf(occupant);
        if (!phone) continue;
        const bool isLinked = contains(linkedPhones, phone);
        // A phone already linked is left to another riddle as long as its carrier stands in that
        // one's zone too. Without this, overlapping riddles would snatch it from each other at
        // every search.
        const auto currentSystem = phone->currentPerspectiveSystem;
        // it serves this riddle or another one around him
        if (isLinked && currentSystem && currentSystem->zoneOccupants.has(occupant)) continue;
        if (!isLinked) linkedPhones.push_back(phone);
        phone->setCurrentPerspectiveSystem(this);
        // The first phone found decides who is the current player; the others are linked all the
        // same and can solve it too.
        if (smartphoneDeviceManager) continue;
        smartphoneDeviceManager = phone;
        if (occupant != currentPlayer) setCurrentPlayer(occupant);
    }
}

float cameraPerspectiveSystem::distanceToSpot() const {
    return positionToStay && currentPlayer ? distance(currentPlayer->transform.position(), positionToStay->position()) : 0;
}

void cameraPerspectiveSystem::frame() {
    constexpr float minInterval = 0.12f;  // on the spot beeps would make a buzz
    if (!zoneOccupants.removeInactive(&object()).empty()) relinkPhones();
    if (captureTakenCorrectly || !currentPlayer) return;
    // A phone may turn up on somebody already inside, or another riddle may be done with it, and
    // no trigger event tells of that.
    if (lastPhoneSearch.hasElapsed(0.5)) linkPhones();
    if (!useProximitySound || !lastTimePlayed.hasElapsed(std::max(soundRate, minInterval))) return;
    lastTimePlayed.setToNow();
    // Having come in at 8 m and standing at 2 m gives 0.25: the next beep follows after 0.25 s,
    // and with a `maxPitchValue` of 3 its pitch is 0.75 * 2 + 1 = 2.5.
    distancePercentage = triggerDistance > 0 ? distanceToSpot() / triggerDistance : 0;
    soundRate = distancePercentage;
    if (!bipAudioSource) return;
    const float pitch = (1 - distancePercentage) * (maxPitchValue - 1) + 1;
    // Farther out than at the start the pitch can reach 0 or less: at 12 m of 8 it would be -0.5 *
    // 2 + 1 = 0, so 0.1 is used.
    bipAudioSource->pitch = std::min(pitch > 0 ? pitch : 0.1f, maxPitchValue);
    bipAudioSource->playOnce(proximitySound);
}

// A photograph

bool cameraPerspectiveSystem::areAllObjectsInView(const camera& phoneCamera) const {
    // Only the position of each thing counts, not its size or what stands before it. An empty list
    // passes.
    return std::ranges::all_of(objectToLookList, [&](const auto& thing) {
        // what is gone cannot be missed
        const vector3 viewportPosition = thing ? phoneCamera.worldToViewport(thing->transform.position()) : vector3{0.5f, 0.5f, 1};
        const auto isInPicture = [](float at) { return at > 0 && at < 1; };
        // Points behind the camera can also fall between 0 and 1, so the depth must be positive.
        return viewportPosition.z > 0 && isInPicture(viewportPosition.x) && isInPicture(viewportPosition.y);
    });
}

void cameraPerspectiveSystem::checkCurrentPlayerPosition(ref<transform> playerPosition, ref<transform> cameraTransform,
        ref<camera> phoneCamera) {
    if (captureTakenCorrectly || !positionToStay || !positionToLook) return;
    if (!playerPosition || !cameraTransform || !phoneCamera) return;
    if (distance(playerPosition->position(), positionToStay->position()) > maxDistance) return;
    const float angle = angleBetween(cameraTransform->forward(), positionToLook->position() - cameraTransform->position());
    logInformation(toText(angle), this);
    // An angle equal to `maxAngle` fails, though a distance equal to `maxDistance` passes; with a
    // `maxAngle` of 0 no photograph succeeds.
    if (angle >= maxAngle || !areAllObjectsInView(*phoneCamera)) return;
    // Set before phones, objects and events are touched, so whatever they call in turn can't solve
    // it a second time.
    captureTakenCorrectly = true;
    for (const auto& phone : linkedPhones)
        if (phone && phone->currentPerspectiveSystem == ref<cameraPerspectiveSystem>(this)) phone->removeCurrentPerspectiveSystem();
    logInformation("capture done correctly", this);
    if (useCaptureSound) playSound();
    // Goes through copies, so the objects switched here may change the lists. One that is in both
    // lists ends up inactive.
    if (activateObjectOnCapture)
        for (const auto& thing : std::vector(objectToActiveList)) setActiveIfPresent(thing, true);
    if (disableObjectOnCapture)
        for (const auto& thing : std::vector(objectToDisableList)) setActiveIfPresent(thing, false);
    if (useEventFunction) eventFunction();
}

void cameraPerspectiveSystem::playSound() {
    if (!captureAudioSource) return;
    MVX_Utils::checkAudioSourcePitch(captureAudioSource);
    captureAudioSource->playOnce(captureSound);
}
