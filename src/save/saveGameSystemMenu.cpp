// The menu: what it shows of the slots, and which of its buttons can be pressed.
#include "blocks/screenParts.h"
#include "blocks/runClip.h"
#include "blocks/saveFolder.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/gameManager.h"
#include "core/playerComponentsManager.h"
#include "devices/core/atDevice.h"
#include "platform/graphics/texture.h"
#include "platform/time/date.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiScrollBar.h"
#include "platform/ui/uiText.h"
#include "save/saveGameSlot.h"
#include "save/saveGameSystem.h"
#include "ui/menuPause.h"

// Opened and closed

void saveGameSystem::activateSaveStation() {
    const bool state = isPhysicalSaveStation && isUsedNow(object(), usingSaveStation);         // the pause's menu would show nothing, and a phone has no key to close it
    if (state != usingSaveStation) showStation(state);
}
void saveGameSystem::closeSaveStation() {
    if (!leaveThing(&object(), user()) && usingSaveStation) showStation(false);
}
void saveGameSystem::showStation(bool state) {
    usingSaveStation = state;
    if (state) {
        startGameSystem();
        getPlayerComponents();
        loadStates();
        if (scrollBar) scrollBar->setValue(1);
    }
    if (mainPlayerController) mainPlayerController->hold({playerController::held::usingDevice}, this, state);
    const auto menus = mainPlayerComponentsManager ? mainPlayerComponentsManager->mainPauseManager : nullptr;
    if (menus) menus->openOrCloseIngameMenu("Save Station", state, saveMenu ? &saveMenu->transform : nullptr, false, true);
    else show(saveMenu, state);
    if (state) sortSlots();
    if (stationAnimation && !animationName.empty()) runClip(*stationAnimation, animationName, state);
    chooseNothing();
}
void saveGameSystem::openSaveGameMenu() {
    startGameSystem();
    loadStates();
    chooseNothing();
    getPlayerComponents();
    notePlace();
    if (scrollBar) scrollBar->setValue(1);
    sortSlots();
}
/// First what he played last: most look for no other, and a gamepad's pointer begins there. Then his own slots, and behind them all other games, the
/// longest first. So it stays until the menu opens again, or another one would lie below his pointer.
void saveGameSystem::sortSlots() {
    const auto lineOf = [&slots = saveGameListElements](const record& its) {
        return static_cast<std::size_t>(its->saveNumber) < slots.size() ? slots[its->saveNumber]->slotSceneObject : nullptr;
    };
    auto games = gameManagerComponent ? gameManagerComponent->getCurrentSaveList() : std::vector<record>();
    std::erase_if(games, [&](const record& its) { return !savedItself(*its) || !lineOf(its); });
    std::ranges::sort(games, std::greater(), [](const record& its) { return its->playTime; });
    for (const record& its : games) lineOf(its)->transform.moveToLast();
    const auto last = std::ranges::max_element(games, {}, [](const record& its) { return ticksOf(its->saveDate); });
    if (last != games.end()) lineOf(*last)->transform.moveToFirst();
    if (!saveButton)                           // else nobody looks for an empty one
        for (const auto& slot : saveGameListElements) if (!slot->infoAdded && slot->slotSceneObject) slot->slotSceneObject->transform.moveToLast();
    const auto slots = saveGameList ? saveGameList->allBelow<saveGameSlot>() : std::vector<ref<saveGameSlot>>();
    const auto menus = mainPlayerComponentsManager ? mainPlayerComponentsManager->mainPauseManager : nullptr;
    if (slots.empty()) return;
    menus ? menus->setSelectedUIElement(&slots.front()->object()) : selectElement(&slots.front()->object());
}

// The slots

static std::string twoDigits(std::int64_t number) { return (number < 10 ? "0" : "") + std::to_string(number); }
std::string saveGameSystem::convertSecondsIntoHours(float value) const {
    const std::int64_t whole = std::llround(std::max(value, 0.f) * 1000.0) / 1000;
    return twoDigits(whole / 3600 % 24) + ":" + twoDigits(whole / 60 % 60) + ":" + twoDigits(whole % 60);
}
void saveGameSystem::loadStates() {
    if (!findGame()) return;
    const auto list = savedGames();
    if (showDebugInfo) showSaveList(list);
    for (std::size_t i = 0; i < saveGameListElements.size(); ++i) {
        buttonInfo& slot = *saveGameListElements[i];
        slot.infoAdded = false;                // another menu may have deleted it
        for (const record& its : list) {
            if (its->saveNumber != static_cast<int>(i)) continue;
            updateSaveSlotContent(its->saveNumber, its);
            slot.infoAdded = true;
        }
        if (!slot.infoAdded) showEmpty(static_cast<int>(i));
        if (slot.isCheckpointSave) show(slot.slotSceneObject, slot.infoAdded);
    }
}
/// A row may show something else where no game is.
static void write(const saveGameSystem::buttonInfo& slot, bool hasGame, const std::array<std::string, 5>& words) {
    const ref<uiText> lines[] = {slot.chapterName, slot.saveNumber, slot.playTime, slot.saveDate, slot.saveHour};
    for (std::size_t i = 0; i < words.size(); ++i) write(lines[i], words[i]);
    for (const auto& [name, state] : {std::pair("game", hasGame), std::pair("empty", !hasGame)})
        if (const auto part = slot.slotSceneObject ? slot.slotSceneObject->transform.find(name) : nullptr) show(&part->object(), state);
}
void saveGameSystem::updateSaveSlotContent(int slotIndex, shared<saveStationInfo> its) {
    buttonInfo& slot = *saveGameListElements[slotIndex];
    if (gameManagerComponent && gameManagerComponent->saveCameraCapture) showPicture(slot, slotIndex, its->saveDate);
    write(slot, true, {its->chapterNumberAndName, "Save " + toText(its->saveNumber + 1), convertSecondsIntoHours(its->playTime), dateText(its->saveDate), hourText(its->saveDate)});
}
void saveGameSystem::showPicture(buttonInfo& slot, int index, std::int64_t date) {
    if (!slot.icon || std::exchange(pictureDates[index], date) == date) return;
    const auto file = saveFolder::of(currentSaveDataPath).read(pictureOf(index));
    constexpr std::size_t mostPixels = 4'000'000;
    auto seen = file ? decodeImage({file->begin(), file->end()}, mostPixels) : std::nullopt;
    show(&slot.icon->object(), bool(seen));
    if (!seen) return;
    if (!pictures[index]) pictures[index] = asset::make<texture>("saved game");
    pictures[index]->setImage(std::move(*seen));
    slot.icon->setTexture(pictures[index]);
}
void saveGameSystem::showEmpty(int index) {
    buttonInfo& slot = *saveGameListElements[index];
    pictureDates[index] = -1;
    slot.infoAdded = false;
    if (slot.icon) show(&slot.icon->object(), false);
    write(slot, false, {"Chapter -", "Save -", "--:--:--", "--/--/--", "--:--"});
}

// Choosing

void saveGameSystem::getSaveButtonSelected(ref<uiButton> buttonToCheck) {
    loadStates();                              // another window may have saved there
    show(keeperOfParts().messagePanel, false); // that was about another one
    for (std::size_t i = 0; i < saveGameListElements.size(); ++i) {
        const buttonInfo& slot = *saveGameListElements[i];
        if (!buttonToCheck || !(slot.button == buttonToCheck)) continue;
        currentButtonIndex = static_cast<int>(i);
        currentButton = buttonToCheck;
        changeButtonsColor(true, !slot.isCheckpointSave, slot.infoAdded, slot.infoAdded && (!slot.isCheckpointSave || slotsOfGames() > 1));
    }
}
void saveGameSystem::pressSave() {
    if (currentButton && !canSave) return tell("The game saves itself here: choose another place");
    if (canSave && (!savedIn(currentButtonIndex) || question.isMeant(saveButton))) saveGame();         // another window may have saved there since he chose it
}
void saveGameSystem::pressDelete() {
    if (canDelete && question.isMeant(deleteButton)) deleteGame();
}
void saveGameSystem::changeButtonsColor(bool keepSelection, bool save, bool load, bool remove) {
    const auto paint = [this](const ref<uiImage>& button, bool usable) { if (button) button->setColor(usable ? originalColor : disableButtonsColor); };
    question.takeBack();
    paint(saveButton, save);
    paint(loadButton, load);
    paint(deleteButton, remove);
    canSave = save;
    canLoad = load;
    canDelete = remove;
    if (!keepSelection) {
        currentButton = nullptr;
        currentButtonIndex = -1;
    }
    for (std::size_t i = 0; i < saveGameListElements.size(); ++i) show(saveGameListElements[i]->pressedIcon, static_cast<int>(i) == currentButtonIndex);
}

// What the player must know

void saveGameSystem::showMessage(const std::string& message) {
    logWarning(message, this);
    tell(message);
}
void saveGameSystem::tell(const std::string& message) {
    saveGameSystem& its = keeperOfParts();
    ::write(its.messageText, message);
    if (its.messagePanel) its.messageRoutine = its.showMessageFor();
}
routine saveGameSystem::showMessageFor() {
    show(messagePanel, true);
    co_await realSeconds(messageDuration);
    show(messagePanel, false);
}
