#include "save/quickTravelStationSystem.h"
#include "abilities/lastingPower.h"
#include "blocks/fill.h"
#include "blocks/runClip.h"
#include "character/actions/playerActionSystem.h"
#include "character/gravity/setGravity.h"
#include "core/gameManager.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "vehicles/models/vehicleGravityControl.h"
#include "world/map/mapCreator.h"
#include "world/map/mapObjectInformation.h"

void quickTravelStationSystem::start() {
    fillFrom(object(), stationAnimation, audioSource, mapObjectInformationManager);
    fillFromScene(mapCreatorManager);
    if (activateAtStart || stationActivated) activateStation();
}
void quickTravelStationSystem::activateStation() {
    if (stationAnimation && !animationName.empty()) runClip(*stationAnimation, animationName, true);
    if (mapObjectInformationManager) mapObjectInformationManager->createMapIconInfo();
    stationActivated = true;
}
void quickTravelStationSystem::triggerEntered(ref<collider> with) {
    if (stationActivated || !with->object().hasTag("Player")) return;
    if (audioSource && enterAudioSound) audioSource->playOnce(enterAudioSound);
    activateStation();
}
/// What he carries comes along.
static void leavePlace(const ref<sceneObject>& who) {
    if (const auto devices = who->get<usingDevicesSystem>()) devices->letGo();
    if (const auto acts = partOf(who, &playerComponentsManager::mainPlayerActionSystem)) acts->stopAllActions();
    if (const auto states = partOf(who, &playerComponentsManager::mainPlayerStatesManager)) states->disableGravityPower(), takeBodyFor(*states);
}
void quickTravelStationSystem::travelToThisStation(ref<transform> objectToMove) {
    if (!objectToMove || !quickTravelTransform) return;
    const vector3 up = object().transform.up();
    const bool hasGround = findSolid(quickTravelTransform->position(), -up, hit, maxDistanceToCheck, layer);
    const ref<sceneObject> who = &objectToMove->object();
    leavePlace(who);
    gameManager::placeCharacter(who, hasGround ? hit.point + up * 0.3f : quickTravelTransform->position(), quickTravelTransform->rotation());
    if (const auto weight = who->get<vehicleGravityControl>()) weight->deactivateGravityPower(), weight->setCustomNormal(up);      // perhaps it comes from a planet
    if (mapCreatorManager && mapObjectInformationManager) mapCreatorManager->changeCurrentBuilding(mapObjectInformationManager->getBuildingIndex(), who);
    if (setGravityDirection && setGravityManager) if (const auto its = who->get<collider>()) setGravityManager->checkTriggerType(its, true);
    if (!callEventOnTeleport || (std::exchange(eventCalled, true) && !callEventOnEveryTeleport)) return;
    eventOnTeleport();
}
