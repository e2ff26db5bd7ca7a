// Whose game lies where. Each saves itself in a slot of its own, and nothing moves. The dates tell which game went on from which: no two are
// saved in the same second, and the fraction of a second tells in which one that was saved from which this one went on.
#include "core/gameManager.h"
#include "platform/scene/loading.h"
#include "platform/time/date.h"
#include "save/saveGameSystem.h"

constexpr std::int64_t ticks = 10'000'000;     // in a second
static std::int64_t secondOf(std::int64_t date) { return ticksOf(date) / ticks; }
static std::int64_t fractionOf(std::int64_t date) { return ticksOf(date) % ticks; }
static bool wentOnFrom(std::int64_t later, std::int64_t earlier) { return fractionOf(later) == secondOf(earlier) % ticks; }

/// When that was saved from which this game goes on now; -1: it is new.
static std::int64_t lastDateOf(const gameManager& game) { return game.savedDates.empty() ? game.lastSaveDate : game.savedDates.back(); }
/// The last game is the newest all the same when clocks are set back, in autumn or because they were wrong.
std::int64_t saveGameSystem::dateOfNext(const std::vector<record>& list) const {
    const std::int64_t date = localDate(), last = lastDateOf(*gameManagerComponent);
    std::int64_t second = secondOf(date);
    for (const record& its : list) second = std::max(second, secondOf(its->saveDate) + 1);
    return date - ticksOf(date) + second * ticks + (last == -1 ? second : secondOf(last)) % ticks;
}
/// This scene has saved it, or began there.
bool saveGameSystem::isOurs(const record& its, bool savedHere) const {
    const auto isIt = [&](std::int64_t date) { return secondOf(date) == secondOf(its->saveDate); };
    return std::ranges::any_of(gameManagerComponent->savedDates, isIt) || (!savedHere && isIt(gameManagerComponent->lastSaveDate));
}
saveGameSystem::record saveGameSystem::newestOfOurs(const std::vector<record>& list, bool thatSavedItself) const {
    const int way = lastSlot(&buttonInfo::usedForAutoLoadSave);
    record newest;
    for (const record& its : list) {
        const bool isWanted = isOurs(its) && (!thatSavedItself || (its->isCheckpointSave && its->saveNumber != way));
        if (isWanted && (!newest || secondOf(newest->saveDate) < secondOf(its->saveDate))) newest = its;
    }
    return newest;
}
/// Without a game the slot is empty. Who went on from the one that lay there now went on from what that had gone on from.
void saveGameSystem::put(std::vector<record>& list, int slot, const record& its) {
    const auto place = std::ranges::find(list, slot, [](const record& other) { return other->saveNumber; });
    if (place == list.end()) {
        if (its) list.push_back(its);
        return;
    }
    const record gone = std::exchange(*place, its);
    if (!its) list.erase(place);
    if (std::ranges::any_of(list, [&](const record& other) { return secondOf(other->saveDate) == secondOf(gone->saveDate); })) return;     // on a way there are two
    for (const record& other : list) if (wentOnFrom(other->saveDate, gone->saveDate)) other->saveDate += fractionOf(gone->saveDate) - fractionOf(other->saveDate);
}
/// Where it saved itself last. Else that of a mere look, or a free one, or with all taken the one of which the least has to be played again.
int saveGameSystem::slotOfThisGame() {
    constexpr float look = 60;                             // seconds
    auto list = loadFile();
    if (const record own = newestOfOurs(list, true)) return own->saveNumber;
    const auto in = [&](int slot) { return std::ranges::find(list, slot, [](const record& its) { return its->saveNumber; }); };
    if (const auto way = in(lastSlot(&buttonInfo::usedForAutoLoadSave)); way != list.end() && !isOurs(*way)) put(list, (*way)->saveNumber, nullptr);       // nobody can choose it
    // All since a game from which it went on, if that is still there; nothing if another one has gone on from it.
    const auto toPlayAgain = [&](const record& its) {
        float before = 0;
        for (const record& other : list) {
            if (other != its && wentOnFrom(other->saveDate, its->saveDate)) return 0.f;
            if (other != its && wentOnFrom(its->saveDate, other->saveDate)) before = other->playTime;
        }
        return its->playTime - before;
    };
    int best = -1;
    float least = 0;
    for (int slot = static_cast<int>(saveGameListElements.size()) - 1; slot >= 0; --slot) {
        if (!saveGameListElements[slot]->isCheckpointSave) continue;
        const auto its = in(slot);
        float time = its == list.end() ? look : toPlayAgain(*its);
        if (time < look && its != list.end() && wentOnFrom((*its)->saveDate, lastDateOf(*gameManagerComponent))) return slot;             // he went back a moment
        const bool isLonger = its != list.end() && time > gameManagerComponent->playTime && (*its)->saveStationScene != currentScene();
        if (isLonger && time < look) time = look + 1;      // a look of a moment takes no longer one's place while there is room
        if (best < 0 || time < least) best = slot, least = time;
    }
    return best;
}
