// Saving: first all is composed in memory, then written at once, and only then it counts as saved.
#include "blocks/getFrom.h"
#include "blocks/slotRecords.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "core/playerCharactersManager.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "devices/core/electronicDevice.h"
#include "platform/animation/clipPlayer.h"
#include "platform/physics/queries.h"
#include "platform/scene/loading.h"
#include "platform/time/date.h"
#include "save/checkpointSystem.h"
#include "save/saveGameInfo.h"
#include "save/saveGameSystem.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"

// Who saves, and where he stands

ref<sceneObject> saveGameSystem::user() const {
    const auto device = isPhysicalSaveStation ? object().get<electronicDevice>() : nullptr;
    return device && device->getCurrentPlayer() ? device->getCurrentPlayer() : playerControllerSceneObject;
}

/// Anew each time: a station serves everybody.
void saveGameSystem::getPlayerComponents() {
    playerControllerSceneObject = user();
    mainPlayerComponentsManager = playerControllerSceneObject ? playerControllerSceneObject->get<playerComponentsManager>() : nullptr;
    if (!mainPlayerComponentsManager) return;
    mainPlayerController = mainPlayerComponentsManager->mainPlayerController;
    mainPlayerCameraManager = mainPlayerComponentsManager->mainPlayerCamera;
    if (mainPlayerController) playerCameraSceneObject = mainPlayerController->getPlayerCameraSceneObject();
}

/// A station has the system of its user save his things and show the messages.
saveGameSystem& saveGameSystem::userSaveSystem() {
    const auto userSystem = mainPlayerComponentsManager ? mainPlayerComponentsManager->mainSaveGameSystem : nullptr;
    return saveInfoList.empty() && userSystem ? *userSystem : *this;
}

int saveGameSystem::claimSavedID() const {
    const auto players = gameManagerComponent ? gameManagerComponent->charactersManager : nullptr;
    return players ? players->claimSavedID(mainPlayerController) : mainPlayerController ? mainPlayerController->playerID : 0;
}

static void copyTo(vector3 v, float& x, float& y, float& z) { x = v.x, y = v.y, z = v.z; }

void saveGameSystem::setSaveGameTransformInfo(ref<transform> savePosition, bool canUsePlayerCameraOrientation) {
    if (!savePosition) return;
    saveStationInfo& entry = mainSaveStationInfo;
    copyTo(savePosition->position(), entry.saveStationPositionX, entry.saveStationPositionY, entry.saveStationPositionZ);
    copyTo(savePosition->eulerAngles(), entry.saveStationRotationX, entry.saveStationRotationY, entry.saveStationRotationZ);
    const bool hasView = playerCameraSceneObject && mainPlayerCameraManager && mainPlayerCameraManager->pivotCameraTransform;
    entry.usePlayerCameraOrientation = usePlayerCameraOrientation && canUsePlayerCameraOrientation && hasView;
    if (!entry.usePlayerCameraOrientation) return;
    copyTo(playerCameraSceneObject->transform.eulerAngles(), entry.playerCameraRotationX, entry.playerCameraRotationY,
            entry.playerCameraRotationZ);
    entry.playerCameraPivotRotationX = mainPlayerCameraManager->pivotCameraTransform->localEulerAngles().x;
}

/// What carries him now, or keeps him up, is elsewhere after a load: he goes on where he last stood on firm ground.
routine saveGameSystem::trackLastGround() {
    for (;;) {
        co_await seconds(1);
        const auto controller = playerControllerSceneObject ? playerControllerSceneObject->get<playerController>() : nullptr;
        const bool stands = controller && controller->isPlayerOnGround() && !controller->isPlayerDead() && !controller->isPlayerDriving();
        if (!stands || !hasFirmGround(*controller)) continue;
        lastGroundPosition = playerControllerSceneObject->transform.position();
        lastGroundRotation = playerControllerSceneObject->transform.rotation();
        hasLastGround = true;
    }
}

bool saveGameSystem::hasSupport(const playerController& player, groundKind kind, float depth) const {
    if (player.isSwimModeActive() || player.isPlayerOnFFOrZeroGravityModeOn()) return true;  // he stays where he is
    transform& body = player.object().transform;
    const ref<sceneObject> vehicle = player.isPlayerDriving() ? player.getCurrentVehicle() : nullptr;
    rayHit ground;
    const layerMask floors = gameManagerComponent ? gameManagerComponent->layer : layerMask::all;
    return findSolid(body.position() + body.up(), -body.up(), ground, depth + 1, floors, {&body, vehicle ? &vehicle->transform : &body})
            && !(kind == groundKind::firm && ground.body);
}

bool saveGameSystem::isOverAbyss() const {
    return hasLastGround && mainPlayerController && !hasSupport(*mainPlayerController, groundKind::any, endless);
}

void saveGameSystem::standWhereHeStood() { gameManager::teleport(playerControllerSceneObject, lastGroundPosition, lastGroundRotation); }

static ref<vehicleHUDManager> vehicleOf(const playerController& player) {
    return player.isPlayerDriving() && !player.isDrivingRemotely() ? getFrom<vehicleHUDManager>(player.getCurrentVehicle()) : nullptr;
}

/// His seat may lean on a slope, and he himself while he turns to another surface: he must not stand like that for ever.
static rotation uprightRotation(const playerController& player) {
    const auto vehicle = vehicleOf(player);
    return alignedToNormal(vehicle ? vehicle->up() : player.getCurrentNormal(), player.object().transform);
}

void saveGameSystem::updateSavedPose() {
    setSaveGameTransformInfo(saveStationPosition, true);
    if (isPhysicalSaveStation || !mainPlayerController) return;
    copyTo(toEuler(uprightRotation(*mainPlayerController)), mainSaveStationInfo.saveStationRotationX,
            mainSaveStationInfo.saveStationRotationY, mainSaveStationInfo.saveStationRotationZ);
    const auto vehicle = vehicleOf(*mainPlayerController);
    const auto seats = vehicle ? vehicle->getIKDrivingSystem() : nullptr;
    if (const auto getOffPosition = seats ? seats->getPassengerGetOffPosition(&mainPlayerController->object()) : std::nullopt)
        copyTo(*getOffPosition, mainSaveStationInfo.saveStationPositionX, mainSaveStationInfo.saveStationPositionY,
                mainSaveStationInfo.saveStationPositionZ);
    if (!hasLastGround || hasFirmGround(*mainPlayerController)) return;
    copyTo(lastGroundPosition, mainSaveStationInfo.saveStationPositionX, mainSaveStationInfo.saveStationPositionY,
            mainSaveStationInfo.saveStationPositionZ);
    copyTo(toEuler(lastGroundRotation), mainSaveStationInfo.saveStationRotationX, mainSaveStationInfo.saveStationRotationY,
            mainSaveStationInfo.saveStationRotationZ);
}

// The ways to save

void saveGameSystem::saveGame() {
    const int slot = currentButtonIndex;
    if (slot < 0 || !canSave) return;
    if (saveCurrentGame(slot, false, false, -1, -1, false)) saveGameListElements[slot]->infoAdded = true;
}

bool saveGameSystem::saveGameCheckpoint(ref<transform> customTransform, int checkpointID, int checkpointSceneID,
        bool overwriteThisCheckpointActive, bool savingGameToChangeScene) {
    if (!findGameManager()) return logWarning("nothing is saved in a scene without a gameManager, and no way leads out of it", this), false;
    if (savingGameToChangeScene && (checkpointSceneID < 0 || checkpointSceneID >= sceneCount()))
        return logWarning("the way leads to scene " + toText(checkpointSceneID) + ", and there is none", this), false;
    startGameSystem();
    getPlayerComponents();
    const auto guard = saveFolder::of(currentSaveDataPath).lock();  // no other window may change the slots until it is saved
    const int slot = savingGameToChangeScene ? lastSlotWith(&buttonInfo::usedForAutoLoadSave) : autosaveSlot();
    if (slot < 0) return false;
    if (!overwriteThisCheckpointActive) {
        const auto& list = gameManagerComponent->getCurrentSaveList();
        logInformation(toText(static_cast<int>(list.size())));
        // Who was loaded at this checkpoint stands in it: there is nothing new to save, until this scene has saved there itself.
        for (const record& entry : list) {
            if (entry->saveNumber != slot || entry->saveDate != gameManagerComponent->lastSaveDate || entry->savingGameToChangeScene)
                continue;
            if (showDebugInfo)
                logInformation(toText(entry->checkpointID) + " " + toText(checkpointID) + " " + toText(entry->checkpointSceneID) + " "
                        + toText(checkpointSceneID));
            if (entry->checkpointID != checkpointID || entry->checkpointSceneID != checkpointSceneID) continue;
            if (showDebugInfo) logInformation("trying to save in the same checkpoint where the player has started, save canceled");
            if (const auto checkpoints = world().first<checkpointSystem>()) checkpoints->disableCheckPoint(checkpointID);
            return false;
        }
    }
    if (customTransform) {
        setSaveGameTransformInfo(customTransform, false);
        lastGroundPosition = customTransform->position(), lastGroundRotation = customTransform->rotation(),
        hasLastGround = true;  // as if he had stood there: who quits in the air falls no further back
    } else updateSavedPose();
    const bool isSaved = saveCurrentGame(slot, bool(customTransform), true, checkpointID, checkpointSceneID, savingGameToChangeScene);
    if (isSaved) playSavingGameAnimation();
    return isSaved;
}

void saveGameSystem::saveGameWhenReturningHomeMenu() { saveGameCheckpoint(nullptr, 0, 0, true, false); }

void saveGameSystem::playSavingGameAnimation() {
    const auto iconAnimation = useSavingIcon && savingIcon ? savingIcon->get<clipPlayer>() : nullptr;
    if (!iconAnimation) return;
    iconAnimation->stop();
    iconAnimation->setSpeed(savingGameAnimationName, animationSpeed);
    iconAnimation->play(savingGameAnimationName);
}

// The one writer of records

static std::string fileOf(const saveGameSystem& system, const saveGameSystem::saveInfo& part) {
    const gameManager& game = *system.gameManagerComponent;
    return system.currentSaveDataPath + part.saveFileName + " " + game.getVersionNumber() + game.getFileExtension();
}

bool saveGameSystem::saveCurrentGame(int saveSlotIndex, bool useCustomSaveTransform, bool isCheckpointSave, int checkpointID,
        int checkpointSceneID, bool savingGameToChangeScene) {
    if (!findGameManager()) return false;
    getPlayerComponents();
    gameManager& game = *gameManagerComponent;
    if (game.anyCharacterDead()) {
        logInformation("somebody lies dead: he would lie there again after each load");
        if (!applyDamage::checkIfDead(playerControllerSceneObject)) showNotice("Not while your friend lies dead");
        return false;
    }

    const auto guard = saveFolder::of(currentSaveDataPath).lock();
    const int autosaveCopySlot = savingGameToChangeScene ? autosaveSlot() : -1;
    auto list = refreshSavedGames();
    const auto oldRecord = std::ranges::find(list, saveSlotIndex, &saveStationInfo::saveNumber);
    if (oldRecord != list.end() && showDebugInfo)
        logInformation("Overwriting a previous slot " + toText(saveSlotIndex) + " " + toText(static_cast<int>(oldRecord - list.begin())));
    const record mainRecord = std::make_shared<saveStationInfo>(mainSaveStationInfo);
    saveStationInfo& entry = *mainRecord;
    if (oldRecord != list.end()) entry.id = (*oldRecord)->id;
    if (oldRecord != list.end() && !(*oldRecord)->savingGameToChangeScene)
        entry.isPlayerDriving = (*oldRecord)->isPlayerDriving, entry.currentVehicleName = (*oldRecord)->currentVehicleName;
    entry.playTime = game.playTimeBefore + game.playTime;
    entry.useRaycastToPlacePlayer = isPhysicalSaveStation || useCustomSaveTransform;
    entry.isCheckpointSave = isCheckpointSave;
    entry.checkpointID = checkpointID;
    entry.checkpointSceneID = checkpointSceneID;
    entry.chapterNumberAndName = game.chapterInfo;
    entry.saveNumber = saveSlotIndex;
    entry.saveDate = nextSaveDate(list);
    if (savingGameToChangeScene) {
        entry.saveStationScene = checkpointSceneID;
        entry.isPlayerDriving = mainPlayerController && mainPlayerController->isPlayerDriving();
        if (entry.isPlayerDriving) entry.currentVehicleName = mainPlayerController->getCurrentVehicleName();
    }
    entry.savingGameToChangeScene = entry.usedForAutoLoadSave = savingGameToChangeScene;
    std::vector newRecords{mainRecord};
    if (autosaveCopySlot >= 0) {  // in the autosave, too: the next change of scene overwrites the other slot
        newRecords.push_back(std::make_shared<saveStationInfo>(entry));
        newRecords.back()->saveNumber = autosaveCopySlot;
        newRecords.back()->usedForAutoLoadSave = false;
    }
    game.savedDates.push_back(entry.saveDate);
    for (const record& newRecord : newRecords) {
        const auto replaced = std::ranges::find(list, newRecord->saveNumber, &saveStationInfo::saveNumber);
        if (replaced == list.end() || !isSavedOrLoadedByThisScene(*replaced, true)) initializeSlot(newRecord->saveNumber);
        if (replaced != list.end()) *replaced = newRecord;
        else list.emplace_back(newRecord);
    }
    if (showDebugInfo) showSaveList(list);

    for (const record& newRecord : newRecords) {
        if (game.saveCameraCapture) takeScreenshot(newRecord->saveNumber);
        if (game.charactersManager) game.charactersManager->saveEverybody(newRecord->saveNumber, this);
        else userSaveSystem().saveParts(newRecord->saveNumber);
    }
    writeRecords(savedFile(currentSaveDataPath + currentSaveDataName + ".txt"), list);
    // in the menu it may wait for the disk
    const bool isWritten = saveFolder::of(currentSaveDataPath).commit(savingGameToChangeScene, !isCheckpointSave);
    if (!isWritten) showMessage("The disk refuses: the game is not saved");
    // a change of scene goes on all the same, with what this run remembers
    if (!isWritten && !savingGameToChangeScene) return game.savedDates.pop_back(), false;

    game.setSaveList(std::move(list));
    game.playTimeBefore = entry.playTime;
    game.playTime = 0;
    if (!isCheckpointSave && saveSlotIndex < static_cast<int>(saveGameListElements.size()))
        updateSaveSlotContent(saveSlotIndex, mainRecord);
    clearSelection();
    if (mainPlayerCameraManager) mainPlayerCameraManager->updateCameraList();
    return true;
}

/// Copies the slot from which this scene began into it: who isn't here keeps his things, and nothing of an older game is left.
void saveGameSystem::initializeSlot(int saveNumber) {
    const auto userSystem = mainPlayerComponentsManager ? mainPlayerComponentsManager->mainSaveGameSystem : nullptr;
    const int startSlot = slotAtSceneStart();
    for (const auto& part : userSystem ? userSystem->saveInfoList : saveInfoList)
        if (part->mainSaveGameInfo) part->mainSaveGameInfo->copySlot(startSlot, saveNumber, fileOf(*this, *part));
}

void saveGameSystem::saveParts(int saveNumber) {
    if (!findGameManager()) return;
    getPlayerComponents();
    for (const auto& part : std::vector(saveInfoList)) {
        if (!part->saveInfoEnabled || !part->mainSaveGameInfo) continue;
        part->mainSaveGameInfo->saveGame(saveNumber, claimSavedID(), fileOf(*this, *part),
                part->showDebugInfo && !ignoreShowDebugInfoOnSave);
    }
}

void saveGameSystem::saveGameInfoFromEditor(int saveNumberToLoad, const std::string& infoTypeName, const std::string& extraFileString) {
    if (!findGameManager()) return;
    getPlayerComponents();
    const auto guard = saveFolder::of(currentSaveDataPath).lock();
    for (const auto& part : std::vector(saveInfoList)) {
        if (!part->saveInfoEnabled || part->Name != infoTypeName || !part->mainSaveGameInfo) continue;
        part->mainSaveGameInfo->saveGameFromEditor(saveNumberToLoad, claimSavedID(),
                currentSaveDataPath + part->saveFileName + extraFileString, part->showDebugInfo);
        saveFolder::of(currentSaveDataPath).commit();
        return;
    }
}
