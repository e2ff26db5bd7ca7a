#include "core/gameManager.h"
#include "blocks/assignMissing.h"
#include "blocks/getFrom.h"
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
        setVerticalSync(1);  // the last scene may have had a limit
        setFrameRateLimit(-1);
    }
    touchPlatform = touchJoystick::checkTouchPlatform();
    if (touchPlatform) useRelativePath = false;
}

/// What the data leaves out: the first player's.
static void assignPlayerReferences(gameManager& game) {
    assignMissingFromScene(game.charactersManager);
    if (!game.mainPlayerSceneObject) game.mainPlayerSceneObject = MVX_Utils::findMainPlayerOnScene();
    const auto controller = getFrom<playerController>(game.mainPlayerSceneObject);
    if (!game.mainPlayerCameraSceneObject && controller) game.mainPlayerCameraSceneObject = controller->getPlayerCameraSceneObject();
    if (!game.currentPlayerCamera) game.currentPlayerCamera = getFrom<playerCamera>(game.mainPlayerCameraSceneObject);
    if (!game.mainCamera && game.currentPlayerCamera) game.mainCamera = game.currentPlayerCamera->mainCamera;
}

/// The saves of all players, or of the only one.
template <class F>
static void withSaveSystem(const gameManager& game, F&& call) {
    if (game.charactersManager) call(*game.charactersManager);
    else if (const auto saveSystem = partOf(game.mainPlayerSceneObject, &playerComponentsManager::mainSaveGameSystem)) call(*saveSystem);
}

template <class T>
void gameManager::loadOrInitialize(T& saveSystem, int slot) {
    if (!loadEnabled || slot < 0) return saveSystem.checkComponentsToInitialize();
    currentSaveDataPath = getDataPath();
    saveSystem.checkGameInfoToLoad(slot, currentSaveDataPath, fileSuffix());
}

/// Everybody is there and nobody has started: from here on a loaded game is like any other.
void gameManager::loadOrInitializePlayers() {
    assignPlayerReferences(*this);
    const int slot = getLastSaveNumber();
    withSaveSystem(*this, [&](auto& saveSystem) { loadOrInitialize(saveSystem, slot); });
}

void gameManager::loadOrInitializePlayer(saveGameSystem& saveSystem) { loadOrInitialize(saveSystem, saveSystem.slotAtSceneStart()); }

int gameManager::getLastSaveNumber() {
    const preferences& storedPreferences = gamePreferences();
    return lastSaveNumber =
                   storedPreferences.has("saveNumber") ? storedPreferences.integer("saveNumber", -1) : std::max(saveNumberToLoad, -1);
}

void gameManager::start() {
    setCurrentPersistentDataPath();
    receiveHandOff();
}

void gameManager::frame() {
    const float previous = playTime;
    playTimeRemainder += frameTime();  // Kahan summation: what rounding takes from the sum is added in the next frame
    playTime += playTimeRemainder;
    playTimeRemainder -= playTime - previous;
    if (!limitFps || (FPSLimitAdjusted && !updateLimitFpsIfChangeDetected)) return;
    if (frameRateLimit() != targetFps) setFrameRateLimit(targetFps);
    if (!updateLimitFpsIfChangeDetected) FPSLimitAdjusted = true;
}

// Files

std::string gameManager::getDataPath() {
    const std::string path = (useRelativePath ? "" : persistentFolder() + "/") + saveGameFolderName + "/";
    std::error_code error;
    std::filesystem::create_directories(path, error);
    if (error) logWarning("the save folder " + path + " cannot be made: " + error.message(), this);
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

void gameManager::saveGameWhenReturningHomeMenu() {
    if (loadEnabled) withSaveSystem(*this, [](auto& saveSystem) { saveSystem.saveGameWhenReturningHomeMenu(); });
}

void gameManager::saveGameInfoFromEditor(const std::string& infoTypeName) {
    if (loadEnabled && saveNumberToLoad >= 0)
        withSaveSystem(*this, [&](auto& saveSystem) { saveSystem.saveGameInfoFromEditor(saveNumberToLoad, infoTypeName, fileSuffix()); });
}

void gameManager::setCharactersManagerPauseState(bool state) {
    if (charactersManager) charactersManager->setCharactersManagerPauseState(state);
}

ref<playerController> gameManager::getMainPlayerController() const {
    return charactersManager ? charactersManager->getMainPlayerController() : getFrom<playerController>(mainPlayerSceneObject);
}

bool gameManager::anyCharacterDead() const {
    return charactersManager ? charactersManager->anyCharacterDead() : applyDamage::checkIfDead(mainPlayerSceneObject);
}
