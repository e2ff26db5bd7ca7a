// Loading: a record is handed to the next scene, and that scene gives everybody what he had.
#include "blocks/slotRecords.h"
#include "core/gameManager.h"
#include "core/playerComponentsManager.h"
#include "platform/scene/loading.h"
#include "platform/storage/preferences.h"
#include "save/saveGameInfo.h"
#include "save/saveGameSystem.h"
#include "ui/menuPause.h"

/// Nothing of a pause goes along.
static void leavePause(const ref<playerComponentsManager>& parts) {
    const auto menus = parts ? parts->mainPauseManager : nullptr;
    if (menus && menus->isMenuPaused()) menus->pause();
}
void saveGameSystem::loadGame() {
    if (currentButtonIndex < 0 || !canLoad) return;
    const record chosen = savedIn(currentButtonIndex);
    if (!chosen) return logInformation("there is no saved game in slot " + toText(currentButtonIndex + 1), this);
    if (showDebugInfo) showSaveSlotInfo(chosen, currentButtonIndex);
    getPlayerComponents();
    leavePause(mainPlayerComponentsManager);
    gameManagerComponent->getPlayerPrefsInfo(chosen);
}
bool saveGameSystem::loadSlot(int index) {
    if (index < 0 || !savedIn(index)) return false;
    currentButtonIndex = index;
    currentButton = index < std::ssize(saveGameListElements) ? saveGameListElements[index]->button : nullptr;
    canLoad = true;
    loadGame();
    return true;
}
bool saveGameSystem::activateAutoLoad() {
    startGameSystem();
    return loadSlot(lastSlot(&buttonInfo::usedForAutoLoadSave));
}
/// What was saved for the way goes on where he set out, or the dead would arrive at its end.
void saveGameSystem::stayHere() {
    if (!findGame()) return;
    const auto turn = saveFolder::of(currentSaveDataPath).hold();
    const auto& list = savedGames();
    for (const record& its : list) {
        if (!its->savingGameToChangeScene || !isOurs(its, true)) continue;
        its->saveStationScene = currentScene();
        its->savingGameToChangeScene = its->isPlayerDriving = false;       // what he drove stands here
        its->checkpointID = 0;
    }
    writeRecords(savedFile(currentSaveDataPath + currentSaveDataName + ".txt"), list);
    saveFolder::of(currentSaveDataPath).commit(true);
}
bool saveGameSystem::reloadLastCheckpoint() {
    startGameSystem();
    const record saved = findGame() ? newest(savedGames(), [this](const record& its) { return isOurs(its) && savedItself(*its); }) : nullptr;
    return saved && loadSlot(saved->saveNumber);
}
bool saveGameSystem::loadSceneAgain() {
    stayHere();
    if (!findGame() || gameManagerComponent->lastSaveNumber < 0) return false;
    record begun = savedIn(slotWhereAllBegan());
    if (!begun) begun = newest(gameManagerComponent->getCurrentSaveList(), [this](const record& its) { return isOurs(its); });          // it was deleted
    return begun && gameManagerComponent->getPlayerPrefsInfo(begun);
}
void saveGameSystem::continueGame() {
    const auto list = loadFile();
    if (list.empty()) return logInformation("WARNING: the game hasn't been saved previously, so there is no game to continue yet");
    const record last = newest(list, [](const record& its) { return its->saveStationScene >= 0 && its->saveStationScene < sceneCount(); });
    if (!last) return showMessage("The scenes of your saved games are no longer there");
    gameManagerComponent->getPlayerPrefsInfo(last);
}
void saveGameSystem::newGame() {
    getPlayerComponents();
    leavePause(mainPlayerComponentsManager);
    gameManager::forgetHandOff();              // a run that was killed on its way has left some
    gamePreferences().set("loadingGame", 0);
    if (findGame()) gameManagerComponent->handOnPlayers();
    loadScene(sceneToLoadNewGame);
}

// As a scene begins

void saveGameSystem::checkGameInfoToLoad(int lastSaveNumber, const std::string& folder, const std::string& extraFileString) {
    findGame();
    getPlayerComponents();
    for (const auto& part : std::vector(saveInfoList)) {
        if (!part->mainSaveGameInfo) continue;
        if (part->saveInfoEnabled) part->mainSaveGameInfo->loadGame(lastSaveNumber, playersNumber(), folder + part->saveFileName + extraFileString, part->showDebugInfo && !ignoreShowDebugInfoOnLoad);
        else part->mainSaveGameInfo->initializeValuesOnComponent();            // as in a new game
    }
}
void saveGameSystem::checkComponentsToInitialize() {
    if (findGame()) getPlayerComponents(), playersNumber();
    for (const auto& part : std::vector(saveInfoList)) {
        if (part->showDebugInfo && !ignoreShowDebugInfoOnLoad) logInformation("initializing values on " + part->Name);
        if (part->mainSaveGameInfo) part->mainSaveGameInfo->initializeValuesOnComponent();
    }
}

void saveGameSystem::tellOfDamage() {
    if (!messagePanel || currentSaveDataPath.empty()) return;
    const auto damaged = saveFolder::of(currentSaveDataPath).takeDamaged();
    if (!damaged.empty()) showMessage("A file of your saved games is damaged. It is kept, and the rest goes on without it: " + damaged.front());
}
