// The slots, and the file that says what is in them.
#include "save/saveGameSystem.h"
#include "blocks/fill.h"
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
        for (const record& its : loadFile()) if (its->saveNumber == game->lastSaveNumber) game->lastSaveDate = its->saveDate, game->playTimeBefore = its->playTime;
    tellOfDamage();
}
void saveGameSystem::switchedOn() { if (!isPhysicalSaveStation && playerControllerSceneObject) placeRoutine = noteWhereHeStands(); }
void saveGameSystem::switchedOff() {
    if (usingSaveStation && !world().isClosing()) closeSaveStation();
    show(messagePanel, false);
}
void saveGameSystem::removedFromScene() { for (const auto& its : pictures) asset::discard(its); }
void saveGameSystem::startGameSystem() {
    if (std::exchange(isBuilt, true)) return;
    findGame();
    buildSlots();
    if (scrollBar) scrollBar->setValue(1);
    show(saveMenu, false);
    if (isPhysicalSaveStation) {
        fillFrom(object(), stationAnimation);
        rayHit ground;
        if (saveStationPosition && findSolid(saveStationPosition->position(), -saveStationPosition->up(), ground, 10, savePositionLayermask))
            saveStationPosition->setPosition(ground.point + saveStationPosition->up() * 0.05f);
    }
    setSaveGameTransformInfo(saveStationPosition, true);
    mainSaveStationInfo.saveStationScene = currentScene();
    if (loadButton) originalColor = loadButton->color;
    chooseNothing();
    setPhotoCapturerState(false);
    if (useEventIfGameToContinueAvailable && !loadFile().empty()) eventfGameToContinueAvailable();
}
bool saveGameSystem::findGame() {
    fillFromScene(gameManagerComponent);
    if (!gameManagerComponent) return false;
    if (currentSaveDataPath.empty()) currentSaveDataPath = gameManagerComponent->getDataPath();
    currentSaveDataName = gameManagerComponent->getDataName();
    return true;
}

/// Regular ones, those where games save themselves, and the one for the way into another scene. Files know them by their places. Without a screen they are there all the same.
void saveGameSystem::buildSlots() {
    saveGameListElements.clear();
    const auto pattern = saveGameList ? saveGameList->getBelow<saveGameSlot>(true) : nullptr;
    slotTemplate = pattern ? ref<sceneObject>(&pattern->object()) : nullptr;
    const int regular = std::max(gameManagerComponent ? gameManagerComponent->slotBySaveStation : 1, 1);
    for (int i = 0; i < regular; ++i) addSlot(false, false);
    for (int i = 0; i < checkpointSlotsAmount; ++i) addSlot(true, false);
    addSlot(false, true);
}
/// Another menu may have more slots. No index moves, and a damaged file makes no thousands.
void saveGameSystem::findRoomFor(const saveStationInfo& its) {
    const int way = lastSlot(&buttonInfo::usedForAutoLoadSave);
    if (way >= 0 && its.saveNumber == way && !its.usedForAutoLoadSave) {
        buttonInfo& slot = *saveGameListElements[way];
        slot.isCheckpointSave = true, slot.usedForAutoLoadSave = false;
        addSlot(false, true);
    }
    while (its.saveNumber >= std::ssize(saveGameListElements) && its.saveNumber < mostSlots) addSlot(true, false);
}
/// -1: there is none.
int saveGameSystem::lastSlot(bool buttonInfo::*kind) const {
    int slot = static_cast<int>(saveGameListElements.size()) - 1;
    while (slot >= 0 && !((*saveGameListElements[slot]).*kind)) --slot;
    return slot;
}
shared<saveGameSystem::buttonInfo> saveGameSystem::addSlot(bool isCheckpointSave, bool usedForAutoLoadSave) {
    shared<buttonInfo> slot;
    if (slotTemplate) {
        const bool isFirst = saveGameListElements.empty();
        const ref<sceneObject> made = isFirst ? slotTemplate : world().copy(slotTemplate, slotTemplate->parent());
        if (!isFirst) made->name = "Save Game Slot " + toText(static_cast<int>(saveGameListElements.size()) + 1);
        made->transform.setLocalScale(vector3::one);
        slot = made->get<saveGameSlot>()->buttonInfo;
        if (slot) slot->slotSceneObject = made;
    }
    if (!slot) slot = std::make_shared<buttonInfo>();
    slot->isCheckpointSave = isCheckpointSave;
    slot->usedForAutoLoadSave = usedForAutoLoadSave;
    show(slot->slotSceneObject, !isCheckpointSave && !usedForAutoLoadSave);
    saveGameListElements.push_back(slot);
    pictures.emplace_back();
    pictureDates.push_back(-1);
    return slot;
}

// The file

std::vector<saveGameSystem::record> saveGameSystem::loadFile() {
    if (!findGame()) return {};
    auto list = readRecords<saveStationInfo>(savedFile(currentSaveDataPath + currentSaveDataName + ".txt"));
    for (const auto& its : list) {
        if (!std::isfinite(its->playTime)) its->playTime = 0;
        if (isBuilt) findRoomFor(*its);
    }
    tellOfDamage();
    return list;
}
/// The scene's own list, which all menus share. Another window may have changed it.
const std::vector<saveGameSystem::record>& saveGameSystem::savedGames() {
    gameManagerComponent->setSaveList(loadFile());
    return gameManagerComponent->getCurrentSaveList();
}
saveGameSystem::record saveGameSystem::savedIn(int slot) {
    if (!findGame()) return nullptr;
    record last;
    for (const record& its : savedGames()) if (its->saveNumber == slot) last = its;
    return last;
}

void saveGameSystem::showSaveList(const std::vector<record>& list) { for (std::size_t i = 0; i < list.size(); ++i) showSaveSlotInfo(list[i], static_cast<int>(i)); }
void saveGameSystem::showSaveSlotInfo(record its, int index) {
    logInformation("SAVE " + toText(index));
    logInformation("Chapter " + its->chapterNumberAndName);
    logInformation("Position " + toText(its->saveStationPositionX) + " " + toText(its->saveStationPositionY) + " " + toText(its->saveStationPositionZ));
    logInformation("Scene Index " + toText(its->saveStationScene));
    logInformation("Id " + toText(its->id));
    logInformation("Save Number " + toText(its->saveNumber));
    logInformation("PlayTime " + toText(its->playTime));
    logInformation("Date " + dateText(its->saveDate) + " " + hourText(its->saveDate));
    const auto minutes = ticksOf(its->saveDate) / 600'000'000;
    logInformation("Hour " + toText(static_cast<int>(minutes / 60 % 24)) + ":" + toText(static_cast<int>(minutes % 60)));
    logInformation("\n");
}

// Pictures

std::string saveGameSystem::pictureOf(int slot) const { return currentSaveDataName + "_" + toText(slot) + ".png"; }
void saveGameSystem::setPhotoCapturerState(bool state) { if (isPhysicalSaveStation && photoCapturer) photoCapturer->setEnabled(state); }
void saveGameSystem::saveCameraView(const std::string& saveNumber) {
    int slot = 0;
    if (parseInteger(saveNumber, slot) && findGame() && takePicture(slot)) saveFolder::of(currentSaveDataPath).commit();
}
/// What the player sees. Without a window nobody has seen anything, and an older picture would tell of another game.
bool saveGameSystem::takePicture(int slot) {
    if (slot < std::ssize(pictureDates)) pictureDates[slot] = -1;
    saveFolder& files = saveFolder::of(currentSaveDataPath);
    const ref<camera> eyes = photoCapturer ? photoCapturer : mainPlayerCameraManager ? mainPlayerCameraManager->mainCamera : nullptr;
    const int width = toInt(captureResolution.x), height = toInt(captureResolution.y);
    if (!eyes || !windowIsOpen() || width < 1 || height < 1) return files.remove(pictureOf(slot)), false;
    setPhotoCapturerState(true);
    const ref<texture> picture = asset::make<texture>("saved game"), before = eyes->target;
    picture->makeTarget(width, height);
    const camera::part part = std::exchange(eyes->viewport, {});
    eyes->target = picture;
    eyes->drawNow();
    eyes->target = before;
    eyes->viewport = part;
    const auto file = encodePng(picture->read());
    if (file.empty()) files.remove(pictureOf(slot));
    else files.put(pictureOf(slot), {reinterpret_cast<const char*>(file.data()), file.size()});
    asset::discard(picture);
    setPhotoCapturerState(false);
    return true;
}
