// Saving: first all is composed in memory, then written at once, and only then anybody takes it for saved.
#include "blocks/on.h"
#include "blocks/slotRecords.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "core/playerCharactersManager.h"
#include "core/playerComponentsManager.h"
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
    const auto adapter = isPhysicalSaveStation ? object().get<electronicDevice>() : nullptr;
    return adapter && adapter->getCurrentPlayer() ? adapter->getCurrentPlayer() : playerControllerSceneObject;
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
/// A station leaves his things to him who uses it, and its messages.
saveGameSystem& saveGameSystem::keeperOfParts() {
    const auto his = mainPlayerComponentsManager ? mainPlayerComponentsManager->mainSaveGameSystem : nullptr;
    return saveInfoList.empty() && his ? *his : *this;
}
int saveGameSystem::playersNumber() const {
    const auto players = gameManagerComponent ? gameManagerComponent->charactersManager : nullptr;
    return players ? players->savedNumberOf(mainPlayerController) : mainPlayerController ? mainPlayerController->playerID : 0;
}

static void write(vector3 v, float& x, float& y, float& z) { x = v.x, y = v.y, z = v.z; }
void saveGameSystem::setSaveGameTransformInfo(ref<transform> savePosition, bool canUsePlayerCameraOrientation) {
    if (!savePosition) return;
    saveStationInfo& its = mainSaveStationInfo;
    write(savePosition->position(), its.saveStationPositionX, its.saveStationPositionY, its.saveStationPositionZ);
    write(savePosition->eulerAngles(), its.saveStationRotationX, its.saveStationRotationY, its.saveStationRotationZ);
    const bool hasView = playerCameraSceneObject && mainPlayerCameraManager && mainPlayerCameraManager->pivotCameraTransform;
    its.usePlayerCameraOrientation = usePlayerCameraOrientation && canUsePlayerCameraOrientation && hasView;
    if (!its.usePlayerCameraOrientation) return;
    write(playerCameraSceneObject->transform.eulerAngles(), its.playerCameraRotationX, its.playerCameraRotationY, its.playerCameraRotationZ);
    its.playerCameraPivotRotationX = mainPlayerCameraManager->pivotCameraTransform->localEulerAngles().x;
}
/// What carries him now, or keeps him up, is elsewhere after a load: he goes on where he last stood on firm ground.
routine saveGameSystem::noteWhereHeStands() {
    for (;;) {
        co_await seconds(1);
        const auto body = playerControllerSceneObject ? playerControllerSceneObject->get<playerController>() : nullptr;
        const bool stands = body && body->isPlayerOnGround() && !body->isPlayerDead() && !body->isPlayerDriving();
        if (!stands || !hasFirmGround(*body)) continue;
        lastPlace = playerControllerSceneObject->transform.position();
        lastFacing = playerControllerSceneObject->transform.rotation();
        hasStood = true;
    }
}
bool saveGameSystem::hasGround(const playerController& his, grounds wanted, float depth) const {
    if (his.isSwimModeActive() || his.isPlayerOnFFOrZeroGravityModeOn()) return true;      // he stays where he is
    transform& body = his.object().transform;
    const ref<sceneObject> vehicle = his.isPlayerDriving() ? his.getCurrentVehicle() : nullptr;
    rayHit ground;
    const layerMask floors = gameManagerComponent ? gameManagerComponent->layer : layerMask::all;
    return findSolid(body.position() + body.up(), -body.up(), ground, depth + 1, floors, {&body, vehicle ? &vehicle->transform : &body}) && !(wanted == grounds::firm && ground.body);
}
bool saveGameSystem::isOverAbyss() const { return hasStood && mainPlayerController && !hasGround(*mainPlayerController, grounds::any, endless); }
void saveGameSystem::standWhereHeStood() { gameManager::placeCharacter(playerControllerSceneObject, lastPlace, lastFacing); }
static ref<vehicleHUDManager> vehicleThatHeSitsIn(const playerController& his) {
    return his.isPlayerDriving() && !his.isDrivingRemotely() ? on<vehicleHUDManager>(his.getCurrentVehicle()) : nullptr;
}
/// His seat may lean on a slope, and he himself while he turns to another surface: he must not stand like that for ever.
static rotation standingUpright(const playerController& his) {
    const auto vehicle = vehicleThatHeSitsIn(his);
    return turnedToward(vehicle ? vehicle->up() : his.getCurrentNormal(), his.object().transform);
}
void saveGameSystem::notePlace() {
    setSaveGameTransformInfo(saveStationPosition, true);
    if (isPhysicalSaveStation || !mainPlayerController) return;
    write(toEuler(standingUpright(*mainPlayerController)), mainSaveStationInfo.saveStationRotationX, mainSaveStationInfo.saveStationRotationY, mainSaveStationInfo.saveStationRotationZ);
    const auto vehicle = vehicleThatHeSitsIn(*mainPlayerController);
    const auto seats = vehicle ? vehicle->getIKDrivingSystem() : nullptr;
    if (const auto beside = seats ? seats->getPassengerGetOffPosition(&mainPlayerController->object()) : std::nullopt)
        write(*beside, mainSaveStationInfo.saveStationPositionX, mainSaveStationInfo.saveStationPositionY, mainSaveStationInfo.saveStationPositionZ);
    if (!hasStood || hasFirmGround(*mainPlayerController)) return;
    write(lastPlace, mainSaveStationInfo.saveStationPositionX, mainSaveStationInfo.saveStationPositionY, mainSaveStationInfo.saveStationPositionZ);
    write(toEuler(lastFacing), mainSaveStationInfo.saveStationRotationX, mainSaveStationInfo.saveStationRotationY, mainSaveStationInfo.saveStationRotationZ);
}

// The ways to save

void saveGameSystem::saveGame() {
    const int slot = currentButtonIndex;
    if (slot < 0 || !canSave) return;
    if (saveCurrentGame(slot, false, false, -1, -1, false)) saveGameListElements[slot]->infoAdded = true;
}
bool saveGameSystem::saveGameCheckpoint(ref<transform> customTransform, int checkpointID, int checkpointSceneID, bool overwriteThisCheckpointActive, bool savingGameToChangeScene) {
    if (!findGame()) return logWarning("nothing is saved in a scene without a gameManager, and no way leads out of it", this), false;
    if (savingGameToChangeScene && (checkpointSceneID < 0 || checkpointSceneID >= sceneCount()))
        return logWarning("the way leads to scene " + toText(checkpointSceneID) + ", and there is none", this), false;
    startGameSystem();
    getPlayerComponents();
    const auto turn = saveFolder::of(currentSaveDataPath).hold();          // what lies where must not change until it is saved
    const int slot = savingGameToChangeScene ? lastSlot(&buttonInfo::usedForAutoLoadSave) : slotOfThisGame();
    if (slot < 0) return false;
    if (!overwriteThisCheckpointActive) {
        const auto& list = gameManagerComponent->getCurrentSaveList();
        logInformation(toText(static_cast<int>(list.size())));
        // Who has come back to a checkpoint stands in it: that is nothing new. Once this scene has saved there, all is.
        for (const record& its : list) {
            if (its->saveNumber != slot || its->saveDate != gameManagerComponent->lastSaveDate || its->savingGameToChangeScene) continue;
            if (showDebugInfo) logInformation(toText(its->checkpointID) + " " + toText(checkpointID) + " " + toText(its->checkpointSceneID) + " " + toText(checkpointSceneID));
            if (its->checkpointID != checkpointID || its->checkpointSceneID != checkpointSceneID) continue;
            if (showDebugInfo) logInformation("trying to save in the same checkpoint where the player has started, save canceled");
            if (const auto checkpoints = world().first<checkpointSystem>()) checkpoints->disableCheckPoint(checkpointID);
            return false;
        }
    }
    if (customTransform) {
        setSaveGameTransformInfo(customTransform, false);
        lastPlace = customTransform->position(), lastFacing = customTransform->rotation(), hasStood = true;    // as if he had stood there: who goes home in the air falls no further back
    } else notePlace();
    const bool isSaved = saveCurrentGame(slot, bool(customTransform), true, checkpointID, checkpointSceneID, savingGameToChangeScene);
    if (isSaved) playSavingGameAnimation();
    return isSaved;
}
void saveGameSystem::saveGameWhenReturningHomeMenu() { saveGameCheckpoint(nullptr, 0, 0, true, false); }
void saveGameSystem::playSavingGameAnimation() {
    const auto clip = useSavingIcon && savingIcon ? savingIcon->get<clipPlayer>() : nullptr;
    if (!clip) return;
    clip->stop();
    clip->setSpeed(savingGameAnimationName, animationSpeed);
    clip->play(savingGameAnimationName);
}

// The one writer of records

static std::string fileOf(const saveGameSystem& saves, const saveGameSystem::saveInfo& part) {
    const gameManager& game = *saves.gameManagerComponent;
    return saves.currentSaveDataPath + part.saveFileName + " " + game.getVersionNumber() + game.getFileExtension();
}
bool saveGameSystem::saveCurrentGame(int saveSlotIndex, bool useCustomSaveTransform, bool isCheckpointSave, int checkpointID, int checkpointSceneID, bool savingGameToChangeScene) {
    if (!findGame()) return false;
    getPlayerComponents();
    gameManager& game = *gameManagerComponent;
    if (game.anyCharacterDead()) {
        logInformation("somebody lies dead: he would lie there again after each load");
        if (!mainPlayerController || !mainPlayerController->isPlayerDead()) tell("Not while your friend lies dead");
        return false;
    }

    const auto turn = saveFolder::of(currentSaveDataPath).hold();
    const int own = savingGameToChangeScene ? slotOfThisGame() : -1;
    auto list = savedGames();
    const auto old = std::ranges::find(list, saveSlotIndex, &saveStationInfo::saveNumber);
    if (old != list.end() && showDebugInfo) logInformation("Overwriting a previous slot " + toText(saveSlotIndex) + " " + toText(static_cast<int>(old - list.begin())));
    const record made = std::make_shared<saveStationInfo>(mainSaveStationInfo);
    saveStationInfo& its = *made;
    if (old != list.end()) its.id = (*old)->id;
    if (old != list.end() && !(*old)->savingGameToChangeScene) its.isPlayerDriving = (*old)->isPlayerDriving, its.currentVehicleName = (*old)->currentVehicleName;
    its.playTime = game.playTimeBefore + game.playTime;
    its.useRaycastToPlacePlayer = isPhysicalSaveStation || useCustomSaveTransform;
    its.isCheckpointSave = isCheckpointSave;
    its.checkpointID = checkpointID;
    its.checkpointSceneID = checkpointSceneID;
    its.chapterNumberAndName = game.chapterInfo;
    its.saveNumber = saveSlotIndex;
    its.saveDate = dateOfNext(list);
    if (savingGameToChangeScene) {
        its.saveStationScene = checkpointSceneID;
        its.isPlayerDriving = mainPlayerController && mainPlayerController->isPlayerDriving();
        if (its.isPlayerDriving) its.currentVehicleName = mainPlayerController->getCurrentVehicleName();
    }
    its.savingGameToChangeScene = its.usedForAutoLoadSave = savingGameToChangeScene;
    std::vector all{made};
    if (own >= 0) {                                                    // the next one who takes a way must not cost him his game
        all.push_back(std::make_shared<saveStationInfo>(its));
        all.back()->saveNumber = own;
        all.back()->usedForAutoLoadSave = false;
    }
    game.savedDates.push_back(its.saveDate);
    for (const record& one : all) {
        const auto before = std::ranges::find(list, one->saveNumber, &saveStationInfo::saveNumber);
        if (before == list.end() || !isOurs(*before, true)) beginSlot(one->saveNumber);
        before != list.end() ? *before = one : list.emplace_back(one);
    }
    if (showDebugInfo) showSaveList(list);

    for (const record& one : all) {
        if (game.saveCameraCapture) takePicture(one->saveNumber);
        if (game.charactersManager) game.charactersManager->saveEverybody(one->saveNumber, this);
        else keeperOfParts().saveParts(one->saveNumber);
    }
    writeRecords(savedFile(currentSaveDataPath + currentSaveDataName + ".txt"), list);
    const bool isWritten = saveFolder::of(currentSaveDataPath).commit(savingGameToChangeScene, !isCheckpointSave);         // in the menu he has time
    if (!isWritten) showMessage("The disk refuses: the game is not saved");
    if (!isWritten && !savingGameToChangeScene) return game.savedDates.pop_back(), false;          // a way leads on all the same, for this run

    game.setSaveList(std::move(list));
    game.playTimeBefore = its.playTime;
    game.playTime = 0;
    if (!isCheckpointSave && saveSlotIndex < static_cast<int>(saveGameListElements.size())) updateSaveSlotContent(saveSlotIndex, made);
    chooseNothing();
    if (mainPlayerCameraManager) mainPlayerCameraManager->updateCameraList();
    return true;
}
/// It becomes as the one from which this scene began: who isn't here keeps his things, and no older game leaves any.
void saveGameSystem::beginSlot(int saveNumber) {
    const auto his = mainPlayerComponentsManager ? mainPlayerComponentsManager->mainSaveGameSystem : nullptr;
    const int before = slotWhereAllBegan();
    for (const auto& part : his ? his->saveInfoList : saveInfoList) if (part->mainSaveGameInfo) part->mainSaveGameInfo->beginSlot(before, saveNumber, fileOf(*this, *part));
}
void saveGameSystem::saveParts(int saveNumber) {
    if (!findGame()) return;
    getPlayerComponents();
    for (const auto& part : std::vector(saveInfoList)) {
        if (!part->saveInfoEnabled || !part->mainSaveGameInfo) continue;
        part->mainSaveGameInfo->saveGame(saveNumber, playersNumber(), fileOf(*this, *part), part->showDebugInfo && !ignoreShowDebugInfoOnSave);
    }
}
void saveGameSystem::saveGameInfoFromEditor(int saveNumberToLoad, const std::string& infoTypeName, const std::string& extraFileString) {
    if (!findGame()) return;
    getPlayerComponents();
    const auto turn = saveFolder::of(currentSaveDataPath).hold();
    for (const auto& part : std::vector(saveInfoList)) {
        if (!part->saveInfoEnabled || part->Name != infoTypeName || !part->mainSaveGameInfo) continue;
        part->mainSaveGameInfo->saveGameFromEditor(saveNumberToLoad, playersNumber(), currentSaveDataPath + part->saveFileName + extraFileString, part->showDebugInfo);
        saveFolder::of(currentSaveDataPath).commit();
        return;
    }
}
