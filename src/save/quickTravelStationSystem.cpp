#include "save/quickTravelStationSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/playForwardOrBack.h"
#include "character/gravity/setGravity.h"
#include "core/gameManager.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "world/map/mapCreator.h"
#include "world/map/mapObjectInformation.h"

void quickTravelStationSystem::start() {
    assignMissing(object(), stationAnimation, audioSource, mapObjectInformationManager);
    assignMissingFromScene(mapCreatorManager);
    if (activateAtStart || stationActivated) activateStation();
}

void quickTravelStationSystem::activateStation() {
    if (stationAnimation && !animationName.empty()) playForwardOrBack(*stationAnimation, animationName, true);
    if (mapObjectInformationManager) mapObjectInformationManager->createMapIconInfo();
    stationActivated = true;
}

void quickTravelStationSystem::triggerEntered(ref<collider> other) {
    if (stationActivated || !other->object().hasTag("Player")) return;
    if (audioSource && enterAudioSound) audioSource->playOnce(enterAudioSound);
    activateStation();
}

void quickTravelStationSystem::travelToThisStation(ref<transform> objectToMove) {
    if (!objectToMove || !quickTravelTransform) return;
    const vector3 up = object().transform.up();
    const bool hasGround = findSolid(quickTravelTransform->position(), -up, hit, maxDistanceToCheck, layer);
    const ref<sceneObject> traveller = &objectToMove->object();
    gameManager::prepareTeleport(traveller);
    gameManager::teleport(traveller, hasGround ? hit.point + up * 0.3f : quickTravelTransform->position(),
            quickTravelTransform->rotation());
    // perhaps it comes from a planet
    if (const auto gravity = traveller->get<vehicleGravityControl>()) gravity->deactivateGravityPower(), gravity->setCustomNormal(up);
    if (mapCreatorManager && mapObjectInformationManager)
        mapCreatorManager->changeCurrentBuilding(mapObjectInformationManager->getBuildingIndex(), traveller);
    if (setGravityDirection && setGravityManager)
        if (const auto travellerCollider = traveller->get<collider>()) setGravityManager->checkTriggerType(travellerCollider, true);
    if (!callEventOnTeleport || (std::exchange(eventCalled, true) && !callEventOnEveryTeleport)) return;
    eventOnTeleport();
}
