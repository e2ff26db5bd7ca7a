#include "save/levelManagerIngame.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "platform/scene/loading.h"
#include "platform/scene/rules.h"
#include "platform/storage/files.h"
#include "save/saveGameSystem.h"

static std::string unknownScene(const levelManagerIngame& manager) {
    const int scene = manager.sceneNumberToLoad;
    return scene >= 0 && scene < sceneCount() ? ""
                                              : "sceneNumberToLoad: there is no scene " + std::to_string(scene) + "; game.json lists 0 to "
                    + std::to_string(sceneCount() - 1);
}

static const faults levelManagers[] = {{unknownScene}};

void levelManagerIngame::created() {
    if (!spawPlayerPositionTransform) spawPlayerPositionTransform = &object().transform;
}

void levelManagerIngame::setCurrentPlayerAndActivateChangeOfLevel(ref<sceneObject> player) {
    setCurrentPlayer(player);
    activateChangeOfLevel();
}

/// Who drives here goes on driving there. Nobody leaves unsaved: he would arrive where the last traveller did.
void levelManagerIngame::activateChangeOfLevel() {
    if (travelRoutine.running()) return;
    if (setPlayerManually) currentPlayer = playerToConfigure;
    if (!currentPlayer && searchPlayerByTagIfNotAssigned) currentPlayer = MVX_Utils::findMainPlayerOnScene();
    if (!currentPlayer) return;
    ref<sceneObject> traveller = currentPlayer;
    const auto driver = applyDamage::isVehicle(currentPlayer) ? applyDamage::getVehicleDriver(currentPlayer) : nullptr;
    if (driver) traveller = driver;
    const auto parts = traveller->get<playerComponentsManager>();
    if (!parts || !parts->mainSaveGameSystem) return;
    const bool drives = parts->mainPlayerController && parts->mainPlayerController->isPlayerDriving();
    if (driver && !drives) return;
    currentPlayer = traveller;
    currentSaveGameSystem = parts->mainSaveGameSystem;
    if (!saveTraveller()) return;
    if (changeLevelWithDelay) travelRoutine = travelAfterDelay();
    else currentSaveGameSystem->activateAutoLoad();
}

bool levelManagerIngame::saveTraveller() {
    return currentSaveGameSystem->saveGameCheckpoint(spawPlayerPositionTransform, levelManagerIDToLoad, sceneNumberToLoad, true, true);
}

routine levelManagerIngame::travelAfterDelay() {
    co_await seconds(delayToChangeLevel);
    if (!currentSaveGameSystem) co_return;
    saveTraveller();  // with what he has found meanwhile
    currentSaveGameSystem->activateAutoLoad();
}

/// Death decides where he goes on.
void levelManagerIngame::frame() {
    if (!travelRoutine.running()) return;
    if (currentPlayer && !applyDamage::checkIfDead(currentPlayer)) return;
    travelRoutine.stop();
    if (currentSaveGameSystem) currentSaveGameSystem->cancelTravel();
}

void levelManagerIngame::openNextSceneOnEditor() {
    if (fileExists(sceneFolderPath + "/" + sceneToChangeName + ".json")) return;
    logInformation("WARNING: Scene called " + sceneToChangeName + " is not located in the path " + sceneFolderPath
            + ".\n Make sure to configure the path or place the scene file in the current path configured");
}
