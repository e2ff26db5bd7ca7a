#include "core/gameManager.h"
#include "blocks/fill.h"
#include "blocks/on.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/playerCharactersManager.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "input/touch/touchJoystick.h"
#include "platform/graphics/screen.h"
#include "platform/storage/files.h"
#include "platform/storage/preferences.h"
#include "save/saveGameSystem.h"
#include <filesystem>

void gameManager::created() {
    if (limitFps) {
        setVerticalSync(0);
        setFrameRateLimit(targetFps);
    } else {
        setVerticalSync(1);                    // the last scene may have had a limit
        setFrameRateLimit(-1);
    }
    touchPlatform = touchJoystick::checkTouchPlatform();
    if (touchPlatform) useRelativePath = false;
}
/// Whom the data doesn't name: the first player.
static void findPlayer(gameManager& its) {
    fillFromScene(its.charactersManager);
    if (!its.mainPlayerSceneObject) its.mainPlayerSceneObject = MVX_Utils::findMainPlayerOnScene();
    const auto body = on<playerController>(its.mainPlayerSceneObject);
    if (!its.mainPlayerCameraSceneObject && body) its.mainPlayerCameraSceneObject = body->getPlayerCameraSceneObject();
    if (!its.currentPlayerCamera) its.currentPlayerCamera = on<playerCamera>(its.mainPlayerCameraSceneObject);
    if (!its.mainCamera && its.currentPlayerCamera) its.mainCamera = its.currentPlayerCamera->mainCamera;
}
/// The saves of all players, or of the only one.
template <class F> static void tellSaves(const gameManager& its, F&& tell) {
    if (its.charactersManager) tell(*its.charactersManager);
    else if (const auto his = partOf(its.mainPlayerSceneObject, &playerComponentsManager::mainSaveGameSystem)) tell(*his);
}
template <class T> void gameManager::loadOrInitialise(T& saves, int slot) {
    if (!loadEnabled || slot < 0) return saves.checkComponentsToInitialize();
    currentSaveDataPath = getDataPath();
    saves.checkGameInfoToLoad(slot, currentSaveDataPath, fileSuffix());
}
/// Everybody is there and nobody has started: from here on a loaded game is like any other.
void gameManager::loadOrInitialisePlayers() {
    findPlayer(*this);
    const int slot = getLastSaveNumber();
    tellSaves(*this, [&](auto& saves) { loadOrInitialise(saves, slot); });
}
void gameManager::begin(saveGameSystem& his) { loadOrInitialise(his, his.slotWhereAllBegan()); }
int gameManager::getLastSaveNumber() {
    const preferences& handedOn = gamePreferences();
    return lastSaveNumber = handedOn.has("saveNumber") ? handedOn.integer("saveNumber", -1) : std::max(saveNumberToLoad, -1);
}

void gameManager::start() {
    setCurrentPersistentDataPath();
    takeOverFromLastScene();
}
void gameManager::frame() {
    const float before = playTime;
    uncountedTime += frameTime();              // Kahan summation: what rounding takes from the sum is added in the next frame
    playTime += uncountedTime;
    uncountedTime -= playTime - before;
    if (!limitFps || (FPSLimitAdjusted && !updateLimitFpsIfChangeDetected)) return;
    if (frameRateLimit() != targetFps) setFrameRateLimit(targetFps);
    if (!updateLimitFpsIfChangeDetected) FPSLimitAdjusted = true;
}

// Files

std::string gameManager::getDataPath() {
    const std::string path = (useRelativePath ? "" : persistentFolder() + "/") + saveGameFolderName + "/";
    std::error_code failed;
    std::filesystem::create_directories(path, failed);
    if (failed) logWarning("the save folder " + path + " cannot be made: " + failed.message(), this);
    return path;
}
void gameManager::setCurrentPersistentDataPath() { currentPersistentDataPath = persistentFolder(); }
void gameManager::getCurrentDataPath() {
    setCurrentPersistentDataPath();
    currentSaveDataPath = getDataPath();
}
void gameManager::deletePlayerPrefs() {
    gamePreferences().removeAll();
    logInformation("Player Prefs Deleted", this);
}

// The players

void gameManager::saveGameWhenReturningHomeMenu() { if (loadEnabled) tellSaves(*this, [](auto& saves) { saves.saveGameWhenReturningHomeMenu(); }); }
void gameManager::saveGameInfoFromEditor(const std::string& infoTypeName) {
    if (loadEnabled && saveNumberToLoad >= 0) tellSaves(*this, [&](auto& saves) { saves.saveGameInfoFromEditor(saveNumberToLoad, infoTypeName, fileSuffix()); });
}
void gameManager::setCharactersManagerPauseState(bool state) { if (charactersManager) charactersManager->setCharactersManagerPauseState(state); }
ref<playerController> gameManager::getMainPlayerController() const { return charactersManager ? charactersManager->getMainPlayerController() : on<playerController>(mainPlayerSceneObject); }
bool gameManager::anyCharacterDead() const { return charactersManager ? charactersManager->anyCharacterDead() : applyDamage::checkIfDead(mainPlayerSceneObject); }
