// The slots, and the file that says what is in them.
#include "save/saveGameSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/screenParts.h"
#include "blocks/slotRecords.h"
#include "camera/playerCamera.h"
#include "core/gameManager.h"
#include "platform/animation/clipPlayer.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/window.h"
#include "platform/physics/queries.h"
#include "platform/scene/loading.h"
#include "platform/time/date.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiScrollBar.h"
#include "save/saveGameSlot.h"

void saveGameSystem::start() {
    startGameSystem();
    const auto game = gameManagerComponent;
    if (game && game->hasLoadedGame() && game->lastSaveDate == -1)
        for (const record& entry : loadFile())
            if (entry->saveNumber == game->lastSaveNumber) game->lastSaveDate = entry->saveDate, game->playTimeBefore = entry->playTime;
    reportDamagedFiles();
}

void saveGameSystem::switchedOn() {
    if (!isPhysicalSaveStation && playerControllerSceneObject) groundRoutine = trackLastGround();
}

void saveGameSystem::switchedOff() {
    if (usingSaveStation && !world().isClearing()) closeSaveStation();
    setActiveIfPresent(messagePanel, false);
}

void saveGameSystem::removedFromScene() {
    for (const auto& screenshot : screenshots) asset::discard(screenshot);
}

void saveGameSystem::startGameSystem() {
    if (std::exchange(slotsBuilt, true)) return;
    findGameManager();
    buildSlots();
    if (scrollBar) scrollBar->setValue(1);
    setActiveIfPresent(saveMenu, false);
    if (isPhysicalSaveStation) {
        assignMissing(object(), stationAnimation);
        rayHit ground;
        if (saveStationPosition
                && findSolid(saveStationPosition->position(), -saveStationPosition->up(), ground, 10, savePositionLayermask))
            saveStationPosition->setPosition(ground.point + saveStationPosition->up() * 0.05f);
    }
    setSaveGameTransformInfo(saveStationPosition, true);
    mainSaveStationInfo.saveStationScene = currentSceneIndex();
    if (loadButton) originalColor = loadButton->color;
    clearSelection();
    setPhotoCapturerState(false);
    if (useEventIfGameToContinueAvailable && !loadFile().empty()) eventfGameToContinueAvailable();
}

bool saveGameSystem::findGameManager() {
    assignMissingFromScene(gameManagerComponent);
    if (!gameManagerComponent) return false;
    if (currentSaveDataPath.empty()) currentSaveDataPath = gameManagerComponent->getDataPath();
    currentSaveDataName = gameManagerComponent->getDataName();
    return true;
}

/// Regular slots, those of checkpoints, and the one for the way into another scene.
/// Files know them by their index. Without a screen they are there all the same.
void saveGameSystem::buildSlots() {
    saveGameListElements.clear();
    const auto firstSlot = saveGameList ? saveGameList->getBelow<saveGameSlot>(true) : nullptr;
    slotTemplate = firstSlot ? ref<sceneObject>(&firstSlot->object()) : nullptr;
    const int regularSlotCount = std::max(gameManagerComponent ? gameManagerComponent->slotBySaveStation : 1, 1);
    for (int i = 0; i < regularSlotCount; ++i) addSlot(false, false);
    for (int i = 0; i < checkpointSlotsAmount; ++i) addSlot(true, false);
    addSlot(false, true);
}

/// Another menu may have saved into more slots. New ones come last, so that
/// no index changes; at most `maxSlots`, since the file may be damaged.
void saveGameSystem::ensureSlotFor(const saveStationInfo& entry) {
    const int autoLoadSlot = lastSlotWith(&buttonInfo::usedForAutoLoadSave);
    if (autoLoadSlot >= 0 && entry.saveNumber == autoLoadSlot && !entry.usedForAutoLoadSave) {
        buttonInfo& slot = *saveGameListElements[autoLoadSlot];
        slot.isCheckpointSave = true, slot.usedForAutoLoadSave = false;
        addSlot(false, true);
    }
    while (entry.saveNumber >= std::ssize(saveGameListElements) && entry.saveNumber < maxSlots) addSlot(true, false);
}

/// -1: there is none.
int saveGameSystem::lastSlotWith(bool buttonInfo::*flag) const {
    int slot = static_cast<int>(saveGameListElements.size()) - 1;
    while (slot >= 0 && !((*saveGameListElements[slot]).*flag)) --slot;
    return slot;
}

shared<saveGameSystem::buttonInfo> saveGameSystem::addSlot(bool isCheckpointSave, bool usedForAutoLoadSave) {
    shared<buttonInfo> slot;
    if (slotTemplate) {
        const bool isFirst = saveGameListElements.empty();
        const ref<sceneObject> slotObject = isFirst ? slotTemplate : world().copy(slotTemplate, slotTemplate->parent());
        if (!isFirst) slotObject->name = "Save Game Slot " + toText(static_cast<int>(saveGameListElements.size()) + 1);
        slotObject->transform.setLocalScale(vector3::one);
        slot = slotObject->get<saveGameSlot>()->buttonInfo;
        if (slot) slot->slotSceneObject = slotObject;
    }
    if (!slot) slot = std::make_shared<buttonInfo>();
    slot->isCheckpointSave = isCheckpointSave;
    slot->usedForAutoLoadSave = usedForAutoLoadSave;
    setActiveIfPresent(slot->slotSceneObject, !isCheckpointSave && !usedForAutoLoadSave);
    saveGameListElements.push_back(slot);
    screenshots.emplace_back();
    screenshotSaveDates.push_back(-1);
    return slot;
}

// The file

std::vector<saveGameSystem::record> saveGameSystem::loadFile() {
    if (!findGameManager()) return {};
    auto list = readRecords<saveStationInfo>(savedFile(currentSaveDataPath + currentSaveDataName + ".txt"));
    for (const auto& entry : list) {
        if (!std::isfinite(entry->playTime)) entry->playTime = 0;
        if (slotsBuilt) ensureSlotFor(*entry);
    }
    reportDamagedFiles();
    return list;
}

/// The scene's own list, which all menus share. Another window may have changed it.
const std::vector<saveGameSystem::record>& saveGameSystem::refreshSavedGames() {
    gameManagerComponent->setSaveList(loadFile());
    return gameManagerComponent->getCurrentSaveList();
}

saveGameSystem::record saveGameSystem::recordInSlot(int slot) {
    if (!findGameManager()) return nullptr;
    record last;
    for (const record& entry : refreshSavedGames())
        if (entry->saveNumber == slot) last = entry;
    return last;
}

void saveGameSystem::showSaveList(const std::vector<record>& list) {
    for (std::size_t i = 0; i < list.size(); ++i) showSaveSlotInfo(list[i], static_cast<int>(i));
}

void saveGameSystem::showSaveSlotInfo(record entry, int index) {
    logInformation("SAVE " + toText(index));
    logInformation("Chapter " + entry->chapterNumberAndName);
    logInformation("Position " + toText(entry->saveStationPositionX) + " " + toText(entry->saveStationPositionY) + " "
            + toText(entry->saveStationPositionZ));
    logInformation("Scene Index " + toText(entry->saveStationScene));
    logInformation("Id " + toText(entry->id));
    logInformation("Save Number " + toText(entry->saveNumber));
    logInformation("PlayTime " + toText(entry->playTime));
    logInformation("Date " + dateText(entry->saveDate) + " " + timeText(entry->saveDate));
    const auto minutes = ticksOf(entry->saveDate) / 600'000'000;
    logInformation("Hour " + toText(static_cast<int>(minutes / 60 % 24)) + ":" + toText(static_cast<int>(minutes % 60)));
    logInformation("\n");
}

// Pictures

std::string saveGameSystem::screenshotFile(int slot) const { return currentSaveDataName + "_" + toText(slot) + ".png"; }

void saveGameSystem::setPhotoCapturerState(bool state) {
    if (isPhysicalSaveStation && photoCapturer) photoCapturer->setEnabled(state);
}

void saveGameSystem::saveCameraView(const std::string& saveNumber) {
    int slot = 0;
    if (parseInteger(saveNumber, slot) && findGameManager() && takeScreenshot(slot)) saveFolder::of(currentSaveDataPath).commit();
}

/// What the player sees. Without a window nobody has seen anything, and an older picture would tell of another game.
bool saveGameSystem::takeScreenshot(int slot) {
    if (slot < std::ssize(screenshotSaveDates)) screenshotSaveDates[slot] = -1;
    saveFolder& files = saveFolder::of(currentSaveDataPath);
    const ref<camera> photoCamera = photoCapturer ? photoCapturer : mainPlayerCameraManager ? mainPlayerCameraManager->mainCamera : nullptr;
    const int width = toInt(captureResolution.x), height = toInt(captureResolution.y);
    if (!photoCamera || !isWindowOpen() || width < 1 || height < 1) return files.remove(screenshotFile(slot)), false;
    setPhotoCapturerState(true);
    const ref<texture> screenshot = asset::make<texture>("saved game"), previousTarget = photoCamera->target;
    screenshot->makeRenderTarget(width, height);
    const camera::viewportRect previousViewport = std::exchange(photoCamera->viewport, {});
    photoCamera->target = screenshot;
    photoCamera->drawNow();
    photoCamera->target = previousTarget;
    photoCamera->viewport = previousViewport;
    const auto file = encodePng(screenshot->read());
    if (file.empty()) files.remove(screenshotFile(slot));
    else files.put(screenshotFile(slot), {reinterpret_cast<const char*>(file.data()), file.size()});
    asset::discard(screenshot);
    setPhotoCapturerState(false);
    return true;
}
