/*
 * Ties a station in the world to the travel menu of the player at it. Setting the player looks up
 * his menu and hands it this station, which also records the station as found; a use then opens or
 * closes that menu and holds or frees his controls, with usingTravelStation guarding against doing
 * either twice.
 */
#include "save/travelStationSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "devices/core/interactiveDevice.h"
#include "save/travelStationUISystem.h"

/// While it is open, its user can't change.
void travelStationSystem::setCurrentPlayer(ref<sceneObject> player) {
    if (usingTravelStation) return;
    currentPlayer = player;
    mainPlayerComponentsManager = player ? player->get<playerComponentsManager>() : nullptr;
    currentTravelStationUISystem = mainPlayerComponentsManager ? mainPlayerComponentsManager->mainTravelStationUISystem : nullptr;
    if (currentTravelStationUISystem) currentTravelStationUISystem->setCurrentTravelStationSystem(this, true);
}

void travelStationSystem::activateTravelStation() {
    // If adapterInUse yields a state, that one is taken; otherwise each use flips the current one.
    setMenuOpen(adapterInUse(object().get<electronicDevice>()).value_or(!usingTravelStation));
}

void travelStationSystem::setMenuOpen(bool state) {
    if (state == usingTravelStation) return;
    usingTravelStation = state;
    if (const auto controller = partOf(currentPlayer, &playerComponentsManager::mainPlayerController))
        controller->hold({playerController::held::usingDevice}, this, state);
    if (currentTravelStationUISystem) currentTravelStationUISystem->openOrCloseTravelStationMenu(state);
}

void travelStationSystem::switchedOff() {
    if (!usingTravelStation || world().isClearing()) return;
    setDeviceUnused(&object());
    setMenuOpen(false);
}
