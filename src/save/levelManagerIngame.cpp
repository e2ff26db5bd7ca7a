#include "save/levelManagerIngame.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "platform/scene/rules.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "save/saveGameSystem.h"

static std::string whyItLeadsNowhere(const levelManagerIngame& way) {
    const int to = way.sceneNumberToLoad;
    return to >= 0 && to < sceneCount() ? "" : "sceneNumberToLoad: there is no scene " + std::to_string(to) + "; game.json lists 0 to " + std::to_string(sceneCount() - 1);
}
static const faults ways[] = {{whyItLeadsNowhere}};

void levelManagerIngame::created() { if (!spawPlayerPositionTransform) spawPlayerPositionTransform = &object().transform; }
void levelManagerIngame::setCurrentPlayerAndActivateChangeOfLevel(ref<sceneObject> player) {
    setCurrentPlayer(player);
    activateChangeOfLevel();
}
/// Who drives here goes on driving there. Nobody sets out without having been saved: he would take the last one's way.
void levelManagerIngame::activateChangeOfLevel() {
    if (journey.running()) return;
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
    if (changeLevelWithDelay) journey = goLater();
    else currentSaveGameSystem->activateAutoLoad();
}
bool levelManagerIngame::saveTraveller() { return currentSaveGameSystem->saveGameCheckpoint(spawPlayerPositionTransform, levelManagerIDToLoad, sceneNumberToLoad, true, true); }
routine levelManagerIngame::goLater() {
    co_await seconds(delayToChangeLevel);
    if (!currentSaveGameSystem) co_return;
    saveTraveller();                           // with what he has found meanwhile
    currentSaveGameSystem->activateAutoLoad();
}
/// Death decides where he goes on.
void levelManagerIngame::frame() {
    if (!journey.running()) return;
    const auto body = partOf(currentPlayer, &playerComponentsManager::mainPlayerController);
    if (body && !body->isPlayerDead()) return;
    journey.stop();
    if (currentSaveGameSystem) currentSaveGameSystem->stayHere();
}
void levelManagerIngame::openNextSceneOnEditor() {
    if (fileExists(sceneFolderPath + "/" + sceneToChangeName + ".json")) return;
    logInformation("WARNING: Scene called " + sceneToChangeName + " is not located in the path " + sceneFolderPath
                   + ".\n Make sure to configure the path or place the scene file in the current path configured");
}
