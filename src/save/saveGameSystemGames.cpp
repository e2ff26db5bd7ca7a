// Which saves belong to one game. They share an ID, which is the fraction of a second in their dates.
// A game saves itself in one slot, and no save changes its slot.
#include "blocks/screenParts.h"
#include "blocks/slotRecords.h"
#include "core/gameManager.h"
#include "platform/time/date.h"
#include "save/saveGameSystem.h"

constexpr std::int64_t ticksPerSecond = 10'000'000, firstGameId = 9'000'000;  // earlier versions wrote lower fractions

static std::int64_t wholeSeconds(std::int64_t date) { return ticksOf(date) / ticksPerSecond; }

static std::int64_t deriveGameId(std::int64_t seed) {
    return firstGameId + static_cast<std::int64_t>(hashOf(std::to_string(seed)) % (ticksPerSecond - firstGameId));
}

static bool hasGameId(std::int64_t date) { return ticksOf(date) % ticksPerSecond >= firstGameId; }

static std::int64_t gameId(std::int64_t date) {
    return hasGameId(date) ? ticksOf(date) % ticksPerSecond : deriveGameId(wholeSeconds(date));
}

/// The last save has the newest date even when the clock was set back, in autumn or because it was wrong.
std::int64_t saveGameSystem::nextSaveDate(const std::vector<record>& list) const {
    const std::int64_t date = currentLocalDate();
    std::int64_t second = wholeSeconds(date);
    for (const record& entry : list) second = std::max(second, wholeSeconds(entry->saveDate) + 1);
    return date - ticksOf(date) + second * ticksPerSecond + idOfThisGame(list);
}

/// A save with this game's ID that is newer than its last one belongs to another try from there: this game then
/// goes on under a new ID. Only on the first save after loading one that still exists, an autosave of nearly
/// the same playing time counts as its own. The new ID follows from the last save, so all tries share a slot.
std::int64_t saveGameSystem::idOfThisGame(const std::vector<record>& list) const {
    const gameManager& game = *gameManagerComponent;
    const bool isFirstSaveHere = game.savedDates.empty(), isNewGame = isFirstSaveHere && game.lastSaveDate == -1;
    std::int64_t lastDate = isNewGame ? currentLocalDate() : isFirstSaveHere ? game.lastSaveDate : game.savedDates.back();
    std::int64_t id = isNewGame ? deriveGameId(lastDate) : gameId(lastDate);
    const bool isLoadedSaveListed =
            isFirstSaveHere && std::ranges::any_of(list, [this](const record& entry) { return isSavedOrLoadedByThisScene(entry); });
    const auto hasTakenId = [&, lastTicks = ticksOf(lastDate), margin = cheapestAutosaveSlot(list).cost](const record& entry) {
        const bool countsAsOwn = isLoadedSaveListed && isAutosave(*entry) && std::abs(entry->playTime - game.playTimeBefore) <= margin;
        return gameId(entry->saveDate) == id && (isNewGame || (ticksOf(entry->saveDate) > lastTicks && !countsAsOwn));
    };
    while (std::ranges::any_of(list, hasTakenId)) id = deriveGameId(lastDate += id);
    return id;
}

/// Earlier versions gave several games the same second when a clock was set back: of these only the one that he has loaded is his.
int saveGameSystem::autosaveSlot() {
    const auto list = loadFile();
    const record ownRecord = newest(list, [&, id = idOfThisGame(list)](const record& entry) {
        return isAutosave(*entry) && gameId(entry->saveDate) == id && (hasGameId(entry->saveDate) || isSavedOrLoadedByThisScene(entry));
    });
    return ownRecord ? ownRecord->saveNumber : cheapestAutosaveSlot(list).slot;
}

/// Where a new game saves itself: over short tries, never over a long game. With a single slot there is no choice.
saveGameSystem::slotCandidate saveGameSystem::cheapestAutosaveSlot(const std::vector<record>& list) const {
    constexpr float emptySlotCost = 30, newSlotCost = 300;  // seconds
    const int slotCount = static_cast<int>(saveGameListElements.size());
    slotCandidate best{-1, std::numeric_limits<float>::infinity()};
    if (autosaveSlotCount() > 1 && slotCount < maxSlots) best = {slotCount, newSlotCost};
    for (int slot = slotCount - 1; slot >= 0; --slot) {
        if (!saveGameListElements[slot]->isCheckpointSave) continue;
        const auto entry = std::ranges::find(list, slot, &saveStationInfo::saveNumber);
        const float cost = entry == list.end() ? emptySlotCost : (*entry)->playTime;
        if (cost < best.cost) best = {slot, cost};
    }
    return best;
}

void saveGameSystem::deleteGame() {
    if (currentButtonIndex < 0 || !canDelete || !findGameManager()) return;
    const int index = currentButtonIndex;
    saveFolder& files = saveFolder::of(currentSaveDataPath);
    const auto guard = files.lock();
    const record chosen = recordInSlot(index);
    auto list = refreshSavedGames();
    const int autoLoadSlot = lastSlotWith(&buttonInfo::usedForAutoLoadSave);
    std::erase_if(list, [&](const record& entry) {
        const bool isUnusedTravelSave =
                entry->saveNumber == autoLoadSlot && !isSavedOrLoadedByThisScene(entry);  // "Continue" would bring it back
        return entry->saveNumber == index || (isUnusedTravelSave && chosen && gameId(entry->saveDate) == gameId(chosen->saveDate));
    });
    files.remove(screenshotFile(index));
    writeRecords(savedFile(currentSaveDataPath + currentSaveDataName + ".txt"), list);
    if (!files.commit()) return showMessage("The disk refuses: nothing was deleted");
    gameManagerComponent->setSaveList(std::move(list));
    buttonInfo& slot = *saveGameListElements[index];
    showSlotEmpty(index);
    if (slot.isCheckpointSave) setActiveIfPresent(slot.slotSceneObject, false);
    if (showDebugInfo) showSaveList(refreshSavedGames());
    clearSelection();
}

/// This scene has saved it, or was loaded from it.
bool saveGameSystem::isSavedOrLoadedByThisScene(const record& entry, bool onlySavedByThisScene) const {
    return contains(gameManagerComponent->savedDates, entry->saveDate)
            || (!onlySavedByThisScene && entry->saveDate == gameManagerComponent->lastSaveDate);
}

bool saveGameSystem::isAutosave(const saveStationInfo& entry) const {
    return entry.isCheckpointSave && entry.saveNumber != lastSlotWith(&buttonInfo::usedForAutoLoadSave);
}

/// Another window may have saved there since: then it is the slot of this game's newest save.
int saveGameSystem::slotAtSceneStart() {
    const record saved = findGameManager() ? recordInSlot(gameManagerComponent->lastSaveNumber) : nullptr;
    if (!saved || isSavedOrLoadedByThisScene(saved)) return gameManagerComponent->lastSaveNumber;
    const record ours =
            newest(gameManagerComponent->getCurrentSaveList(), [this](const record& entry) { return isSavedOrLoadedByThisScene(entry); });
    return ours ? ours->saveNumber : -1;
}

saveGameSystem::record saveGameSystem::newest(const std::vector<record>& list, const std::function<bool(const record&)>& isWanted) {
    record last;
    for (const record& entry : list)
        if (isWanted(entry) && (!last || ticksOf(last->saveDate) < ticksOf(entry->saveDate))) last = entry;
    return last;
}
