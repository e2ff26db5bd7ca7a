// Loading: a record is handed to the next scene, and that scene gives everybody what he had.
#include "blocks/slotRecords.h"
#include "core/gameManager.h"
#include "core/playerComponentsManager.h"
#include "platform/scene/loading.h"
#include "platform/storage/preferences.h"
#include "save/saveGameInfo.h"
#include "save/saveGameSystem.h"
#include "ui/menuPause.h"

/// The next scene isn't paused.
static void closePauseMenu(const ref<playerComponentsManager>& parts) {
    const auto menus = parts ? parts->mainPauseManager : nullptr;
    if (menus && menus->isMenuPaused()) menus->pause();
}

void saveGameSystem::loadGame() {
    if (currentButtonIndex < 0 || !canLoad) return;
    const record chosen = recordInSlot(currentButtonIndex);
    if (!chosen) return logInformation("there is no saved game in slot " + toText(currentButtonIndex + 1), this);
    if (showDebugInfo) showSaveSlotInfo(chosen, currentButtonIndex);
    getPlayerComponents();
    closePauseMenu(mainPlayerComponentsManager);
    gameManagerComponent->getPlayerPrefsInfo(chosen);
}

bool saveGameSystem::loadSlot(int index) {
    if (index < 0 || !recordInSlot(index)) return false;
    currentButtonIndex = index;
    currentButton = index < std::ssize(saveGameListElements) ? saveGameListElements[index]->button : nullptr;
    canLoad = true;
    loadGame();
    return true;
}

bool saveGameSystem::activateAutoLoad() {
    startGameSystem();
    return loadSlot(lastSlotWith(&buttonInfo::usedForAutoLoadSave));
}

/// A save made for a change of scene loads in this scene from now on, or a dead player would arrive in the next one.
void saveGameSystem::cancelTravel() {
    if (!findGameManager()) return;
    const auto guard = saveFolder::of(currentSaveDataPath).lock();
    const auto& list = refreshSavedGames();
    for (const record& entry : list) {
        if (!entry->savingGameToChangeScene || !isSavedOrLoadedByThisScene(entry, true)) continue;
        entry->saveStationScene = currentSceneIndex();
        entry->savingGameToChangeScene = entry->isPlayerDriving = false;  // what he drove stands here
        entry->checkpointID = 0;
    }
    writeRecords(savedFile(currentSaveDataPath + currentSaveDataName + ".txt"), list);
    saveFolder::of(currentSaveDataPath).commit(true);
}

bool saveGameSystem::reloadLastCheckpoint() {
    startGameSystem();
    const record saved = findGameManager()
            ? newest(refreshSavedGames(), [this](const record& entry) { return isSavedOrLoadedByThisScene(entry) && isAutosave(*entry); })
            : nullptr;
    return saved && loadSlot(saved->saveNumber);
}

bool saveGameSystem::loadSceneAgain() {
    cancelTravel();
    if (!findGameManager() || gameManagerComponent->lastSaveNumber < 0) return false;
    record startRecord = recordInSlot(slotAtSceneStart());
    if (!startRecord)
        startRecord = newest(gameManagerComponent->getCurrentSaveList(),
                [this](const record& entry) { return isSavedOrLoadedByThisScene(entry); });  // it was deleted
    return startRecord && gameManagerComponent->getPlayerPrefsInfo(startRecord);
}

void saveGameSystem::continueGame() {
    const auto list = loadFile();
    if (list.empty()) return logInformation("WARNING: the game hasn't been saved previously, so there is no game to continue yet");
    const record last =
            newest(list, [](const record& entry) { return entry->saveStationScene >= 0 && entry->saveStationScene < sceneCount(); });
    if (!last) return showMessage("The scenes of your saved games are no longer there");
    gameManagerComponent->getPlayerPrefsInfo(last);
}

void saveGameSystem::newGame() {
    getPlayerComponents();
    closePauseMenu(mainPlayerComponentsManager);
    gameManager::forgetHandOff();  // a run that was killed between two scenes has left some
    gamePreferences().set("loadingGame", 0);
    if (findGameManager()) gameManagerComponent->handOffPlayerCount();
    loadScene(sceneToLoadNewGame);
}

// As a scene begins

void saveGameSystem::checkGameInfoToLoad(int lastSaveNumber, const std::string& folder, const std::string& extraFileString) {
    findGameManager();
    getPlayerComponents();
    for (const auto& part : std::vector(saveInfoList)) {
        if (!part->mainSaveGameInfo) continue;
        if (part->saveInfoEnabled)
            part->mainSaveGameInfo->loadGame(lastSaveNumber, claimSavedID(), folder + part->saveFileName + extraFileString,
                    part->showDebugInfo && !ignoreShowDebugInfoOnLoad);
        else part->mainSaveGameInfo->initializeValuesOnComponent();  // as in a new game
    }
}

void saveGameSystem::checkComponentsToInitialize() {
    if (findGameManager()) getPlayerComponents(), claimSavedID();
    for (const auto& part : std::vector(saveInfoList)) {
        if (part->showDebugInfo && !ignoreShowDebugInfoOnLoad) logInformation("initializing values on " + part->Name);
        if (part->mainSaveGameInfo) part->mainSaveGameInfo->initializeValuesOnComponent();
    }
}

void saveGameSystem::reportDamagedFiles() {
    if (!messagePanel || currentSaveDataPath.empty()) return;
    const auto damaged = saveFolder::of(currentSaveDataPath).takeDamagedFiles();
    if (!damaged.empty())
        showMessage("A file of your saved games is damaged. It is kept, and the rest goes on without it: " + damaged.front());
}
