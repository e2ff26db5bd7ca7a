// Whose game lies where. A game has an ID, the fraction of its dates' seconds: whatever has the same one is the same game at another time.
// It saves itself in one slot, and nothing moves.
#include "blocks/screenParts.h"
#include "blocks/slotRecords.h"
#include "core/gameManager.h"
#include "platform/time/date.h"
#include "save/saveGameSystem.h"

constexpr std::int64_t ticks = 10'000'000, firstNumber = 9'000'000;    // earlier versions wrote lower fractions
static std::int64_t secondOf(std::int64_t date) { return ticksOf(date) / ticks; }
static std::int64_t numberFrom(std::int64_t date) { return firstNumber + static_cast<std::int64_t>(sumOf(std::to_string(date)) % (ticks - firstNumber)); }
static bool hasNumber(std::int64_t date) { return ticksOf(date) % ticks >= firstNumber; }
static std::int64_t numberOf(std::int64_t date) { return hasNumber(date) ? ticksOf(date) % ticks : numberFrom(secondOf(date)); }

/// The last game is the newest all the same when clocks are set back, in autumn or because they were wrong.
std::int64_t saveGameSystem::dateOfNext(const std::vector<record>& list) const {
    const std::int64_t date = localDate();
    std::int64_t second = secondOf(date);
    for (const record& its : list) second = std::max(second, secondOf(its->saveDate) + 1);
    return date - ticksOf(date) + second * ticks + numberOfThisGame(list);
}
/// What has his ID and is newer than where he was last is another's: he leaves it alone and goes on as another game. Only as he begins, and from what
/// is still there, what has saved itself a moment away counts as his. The next ID follows from where he was last, so all tries from there share a place.
std::int64_t saveGameSystem::numberOfThisGame(const std::vector<record>& list) const {
    const gameManager& game = *gameManagerComponent;
    const bool begins = game.savedDates.empty(), isNew = begins && game.lastSaveDate == -1;
    std::int64_t last = isNew ? localDate() : begins ? game.lastSaveDate : game.savedDates.back();
    std::int64_t number = isNew ? numberFrom(last) : numberOf(last);
    const bool isThere = begins && std::ranges::any_of(list, [this](const record& its) { return isOurs(its); });
    const auto isAnothers = [&, date = ticksOf(last), moment = cheapestPlace(list).toPlayAgain](const record& its) {
        const bool isNear = isThere && savedItself(*its) && std::abs(its->playTime - game.playTimeBefore) <= moment;
        return numberOf(its->saveDate) == number && (isNew || (ticksOf(its->saveDate) > date && !isNear));
    };
    while (std::ranges::any_of(list, isAnothers)) number = numberFrom(last += number);
    return number;
}
/// Earlier versions gave several games the same second when a clock was set back: of these only the one that he has loaded is his.
int saveGameSystem::slotOfThisGame() {
    const auto list = loadFile();
    const record own = newest(list, [&, number = numberOfThisGame(list)](const record& its) {
        return savedItself(*its) && numberOf(its->saveDate) == number && (hasNumber(its->saveDate) || isOurs(its));
    });
    return own ? own->saveNumber : cheapestPlace(list).slot;
}
/// Where a new game begins: short tries fill no list, and nothing long goes. With a single slot there is no choice.
saveGameSystem::place saveGameSystem::cheapestPlace(const std::vector<record>& list) const {
    constexpr float emptySlot = 30, oneMore = 300;     // seconds
    const int behind = static_cast<int>(saveGameListElements.size());
    place best{-1, std::numeric_limits<float>::infinity()};
    if (slotsOfGames() > 1 && behind < mostSlots) best = {behind, oneMore};
    for (int slot = behind - 1; slot >= 0; --slot) {
        if (!saveGameListElements[slot]->isCheckpointSave) continue;
        const auto its = std::ranges::find(list, slot, &saveStationInfo::saveNumber);
        const float toPlayAgain = its == list.end() ? emptySlot : (*its)->playTime;
        if (toPlayAgain < best.toPlayAgain) best = {slot, toPlayAgain};
    }
    return best;
}

void saveGameSystem::deleteGame() {
    if (currentButtonIndex < 0 || !canDelete || !findGame()) return;
    const int index = currentButtonIndex;
    saveFolder& files = saveFolder::of(currentSaveDataPath);
    const auto turn = files.hold();
    const record chosen = savedIn(index);
    auto list = savedGames();
    const int way = lastSlot(&buttonInfo::usedForAutoLoadSave);
    std::erase_if(list, [&](const record& its) {
        const bool isLeftOfAWay = its->saveNumber == way && !isOurs(its);              // else "Continue" goes on with it
        return its->saveNumber == index || (isLeftOfAWay && chosen && numberOf(its->saveDate) == numberOf(chosen->saveDate));
    });
    files.remove(pictureOf(index));
    writeRecords(savedFile(currentSaveDataPath + currentSaveDataName + ".txt"), list);
    if (!files.commit()) return showMessage("The disk refuses: nothing was deleted");
    gameManagerComponent->setSaveList(std::move(list));
    buttonInfo& slot = *saveGameListElements[index];
    showEmpty(index);
    if (slot.isCheckpointSave) show(slot.slotSceneObject, false);
    if (showDebugInfo) showSaveList(savedGames());
    chooseNothing();
}

/// This scene has saved it, or began there.
bool saveGameSystem::isOurs(const record& its, bool savedHere) const {
    return contains(gameManagerComponent->savedDates, its->saveDate) || (!savedHere && its->saveDate == gameManagerComponent->lastSaveDate);
}
bool saveGameSystem::savedItself(const saveStationInfo& its) const { return its.isCheckpointSave && its.saveNumber != lastSlot(&buttonInfo::usedForAutoLoadSave); }
/// Another window may have saved there since, above all on a way: then it is the newest of this game.
int saveGameSystem::slotWhereAllBegan() {
    const record there = findGame() ? savedIn(gameManagerComponent->lastSaveNumber) : nullptr;
    if (!there || isOurs(there)) return gameManagerComponent->lastSaveNumber;
    const record ours = newest(gameManagerComponent->getCurrentSaveList(), [this](const record& its) { return isOurs(its); });
    return ours ? ours->saveNumber : -1;
}
saveGameSystem::record saveGameSystem::newest(const std::vector<record>& list, const std::function<bool(const record&)>& isWanted) {
    record last;
    for (const record& its : list) if (isWanted(its) && (!last || ticksOf(last->saveDate) < ticksOf(its->saveDate))) last = its;
    return last;
}
