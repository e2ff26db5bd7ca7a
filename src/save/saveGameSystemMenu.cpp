// The menu: what it shows of the slots, and which of its buttons can be pressed.
#include "blocks/screenParts.h"
#include "blocks/playForwardOrBack.h"
#include "blocks/saveFolder.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/gameManager.h"
#include "core/playerComponentsManager.h"
#include "devices/core/interactiveDevice.h"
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
    // the pause's menu would show nothing, and a phone has no key to close it
    const bool state = isPhysicalSaveStation && adapterInUse(object().get<electronicDevice>()).value_or(!usingSaveStation);
    if (state != usingSaveStation) setStationOpen(state);
}

void saveGameSystem::closeSaveStation() {
    if (!tryLeaveDevice(&object(), user()) && usingSaveStation) setStationOpen(false);
}

void saveGameSystem::setStationOpen(bool state) {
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
    else setActiveIfPresent(saveMenu, state);
    if (state) sortSlotsAndFocus();
    if (stationAnimation && !animationName.empty()) playForwardOrBack(*stationAnimation, animationName, state);
    clearSelection();
}

void saveGameSystem::openSaveGameMenu() {
    startGameSystem();
    loadStates();
    clearSelection();
    getPlayerComponents();
    updateSavedPose();
    if (scrollBar) scrollBar->setValue(1);
    sortSlotsAndFocus();
}

/// First what he played last: most look for no other, and a gamepad's pointer begins there. Then his own slots, and behind them
/// all other games, the longest first. So it stays until the menu opens again, or another one would lie below his pointer.
void saveGameSystem::sortSlotsAndFocus() {
    const auto rowOf = [&slots = saveGameListElements](const record& entry) {
        return static_cast<std::size_t>(entry->saveNumber) < slots.size() ? slots[entry->saveNumber]->slotSceneObject : nullptr;
    };
    auto autosaves = gameManagerComponent ? gameManagerComponent->getCurrentSaveList() : std::vector<record>();
    std::erase_if(autosaves, [&](const record& entry) { return !isAutosave(*entry) || !rowOf(entry); });
    std::ranges::sort(autosaves, std::greater(), [](const record& entry) { return entry->playTime; });
    for (const record& entry : autosaves) rowOf(entry)->transform.moveToLast();
    const auto lastPlayed = std::ranges::max_element(autosaves, {}, [](const record& entry) { return ticksOf(entry->saveDate); });
    if (lastPlayed != autosaves.end()) rowOf(*lastPlayed)->transform.moveToFirst();
    if (!saveButton)  // then nobody looks for an empty one
        for (const auto& slot : saveGameListElements)
            if (!slot->infoAdded && slot->slotSceneObject) slot->slotSceneObject->transform.moveToLast();
    const auto sortedSlots = saveGameList ? saveGameList->allBelow<saveGameSlot>() : std::vector<ref<saveGameSlot>>();
    const auto menus = mainPlayerComponentsManager ? mainPlayerComponentsManager->mainPauseManager : nullptr;
    if (sortedSlots.empty()) return;
    menus ? menus->setSelectedUIElement(&sortedSlots.front()->object()) : selectElement(&sortedSlots.front()->object());
}

// The slots

static std::string twoDigits(std::int64_t number) { return (number < 10 ? "0" : "") + std::to_string(number); }

std::string saveGameSystem::convertSecondsIntoHours(float value) const {
    const std::int64_t totalSeconds = std::llround(std::max(value, 0.f) * 1000.0) / 1000;
    return twoDigits(totalSeconds / 3600 % 24) + ":" + twoDigits(totalSeconds / 60 % 60) + ":" + twoDigits(totalSeconds % 60);
}

void saveGameSystem::loadStates() {
    if (!findGameManager()) return;
    const auto list = refreshSavedGames();
    if (showDebugInfo) showSaveList(list);
    for (std::size_t i = 0; i < saveGameListElements.size(); ++i) {
        buttonInfo& slot = *saveGameListElements[i];
        slot.infoAdded = false;  // another menu may have deleted it
        for (const record& entry : list) {
            if (entry->saveNumber != static_cast<int>(i)) continue;
            updateSaveSlotContent(entry->saveNumber, entry);
            slot.infoAdded = true;
        }
        if (!slot.infoAdded) showSlotEmpty(static_cast<int>(i));
        if (slot.isCheckpointSave) setActiveIfPresent(slot.slotSceneObject, slot.infoAdded);
    }
}

/// A row may show something else where no game is.
static void showSlotContent(const saveGameSystem::buttonInfo& slot, bool hasGame, const std::array<std::string, 5>& texts) {
    const ref<uiText> lines[] = {slot.chapterName, slot.saveNumber, slot.playTime, slot.saveDate, slot.saveHour};
    for (std::size_t i = 0; i < texts.size(); ++i) writeText(lines[i], texts[i]);
    for (const auto& [name, state] : {std::pair("game", hasGame), std::pair("empty", !hasGame)})
        if (const auto part = slot.slotSceneObject ? slot.slotSceneObject->transform.find(name) : nullptr)
            setActiveIfPresent(&part->object(), state);
}

void saveGameSystem::updateSaveSlotContent(int slotIndex, shared<saveStationInfo> entry) {
    buttonInfo& slot = *saveGameListElements[slotIndex];
    if (gameManagerComponent && gameManagerComponent->saveCameraCapture) showScreenshot(slot, slotIndex, entry->saveDate);
    showSlotContent(slot, true,
            {entry->chapterNumberAndName, "Save " + toText(entry->saveNumber + 1), convertSecondsIntoHours(entry->playTime),
                    dateText(entry->saveDate), timeText(entry->saveDate)});
}

void saveGameSystem::showScreenshot(buttonInfo& slot, int index, std::int64_t date) {
    if (!slot.icon || std::exchange(screenshotSaveDates[index], date) == date) return;
    const auto file = saveFolder::of(currentSaveDataPath).read(screenshotFile(index));
    constexpr std::size_t maxPixels = 4'000'000;
    auto image = file ? decodeImage({file->begin(), file->end()}, maxPixels) : std::nullopt;
    setActiveIfPresent(&slot.icon->object(), bool(image));
    if (!image) return;
    if (!screenshots[index]) screenshots[index] = asset::make<texture>("saved game");
    screenshots[index]->setImage(std::move(*image));
    slot.icon->setTexture(screenshots[index]);
}

void saveGameSystem::showSlotEmpty(int index) {
    buttonInfo& slot = *saveGameListElements[index];
    screenshotSaveDates[index] = -1;
    slot.infoAdded = false;
    if (slot.icon) setActiveIfPresent(&slot.icon->object(), false);
    showSlotContent(slot, false, {"Chapter -", "Save -", "--:--:--", "--/--/--", "--:--"});
}

// Choosing

void saveGameSystem::getSaveButtonSelected(ref<uiButton> buttonToCheck) {
    loadStates();                                              // another window may have saved there
    setActiveIfPresent(userSaveSystem().messagePanel, false);  // that was about another one
    for (std::size_t i = 0; i < saveGameListElements.size(); ++i) {
        const buttonInfo& slot = *saveGameListElements[i];
        if (!buttonToCheck || !(slot.button == buttonToCheck)) continue;
        currentButtonIndex = static_cast<int>(i);
        currentButton = buttonToCheck;
        changeButtonsColor(true, !slot.isCheckpointSave, slot.infoAdded,
                slot.infoAdded && (!slot.isCheckpointSave || autosaveSlotCount() > 1));
    }
}

void saveGameSystem::pressSave() {
    if (currentButton && !canSave) return showNotice("The game saves itself here: choose another place");
    // another window may have saved there since he chose it
    if (canSave && (!recordInSlot(currentButtonIndex) || pendingConfirmation.tryConfirm(saveButton))) saveGame();
}

void saveGameSystem::pressDelete() {
    if (canDelete && pendingConfirmation.tryConfirm(deleteButton)) deleteGame();
}

void saveGameSystem::changeButtonsColor(bool keepSelection, bool allowSave, bool allowLoad, bool allowDelete) {
    const auto paint = [this](const ref<uiImage>& button, bool usable) {
        if (button) button->setColor(usable ? originalColor : disableButtonsColor);
    };
    pendingConfirmation.reset();
    paint(saveButton, allowSave);
    paint(loadButton, allowLoad);
    paint(deleteButton, allowDelete);
    canSave = allowSave;
    canLoad = allowLoad;
    canDelete = allowDelete;
    if (!keepSelection) {
        currentButton = nullptr;
        currentButtonIndex = -1;
    }
    for (std::size_t i = 0; i < saveGameListElements.size(); ++i)
        setActiveIfPresent(saveGameListElements[i]->pressedIcon, static_cast<int>(i) == currentButtonIndex);
}

// What the player must know

void saveGameSystem::showMessage(const std::string& message) {
    logWarning(message, this);
    showNotice(message);
}

void saveGameSystem::showNotice(const std::string& message) {
    saveGameSystem& system = userSaveSystem();
    ::writeText(system.messageText, message);
    if (system.messagePanel) system.messageRoutine = system.showMessagePanel();
}

routine saveGameSystem::showMessagePanel() {
    setActiveIfPresent(messagePanel, true);
    co_await realSeconds(messageDuration);
    setActiveIfPresent(messagePanel, false);
}
