// Whose game lies where. Each saves itself in a slot of its own, and nothing moves. No two are saved in the same second: that tells whose it is.
// The fraction of the second tells how much of it lies in another slot, too, from which it went on.
#include "core/gameManager.h"
#include "platform/scene/loading.h"
#include "platform/time/date.h"
#include "save/saveGameSystem.h"

constexpr std::int64_t ticks = 10'000'000;     // in a second
static std::int64_t secondOf(std::int64_t date) { return ticksOf(date) / ticks; }

/// 0.0800360: the first hour lies in slot 7, too.
struct sharedPart {
    int slot = -1;
    float time = 0;
};
constexpr int inSlot = 100'000, unit = 10;     // seconds
/// Earlier versions told nothing there: what is longer than a game is no part of it.
static sharedPart sharedBy(const saveGameSystem::saveStationInfo& its) {
    const int fraction = static_cast<int>(ticksOf(its.saveDate) % ticks);
    const sharedPart part{fraction / inSlot - 1, static_cast<float>(fraction % inSlot * unit)};
    return part.time <= its.playTime ? part : sharedPart();
}
static void share(saveGameSystem::saveStationInfo& its, sharedPart part) {
    const int units = static_cast<int>(std::clamp(part.time / unit, 0.f, inSlot - 1.f));
    const bool isKnown = units > 0 && part.slot >= 0 && part.slot < ticks / inSlot - 1;
    its.saveDate += (isKnown ? (part.slot + 1) * inSlot + units : 0) - ticksOf(its.saveDate) % ticks;
}
static float sharedTime(const saveGameSystem::saveStationInfo& one, const saveGameSystem::saveStationInfo& other) {
    float most = 0;
    for (const auto& [its, slot] : {std::pair(sharedBy(one), other.saveNumber), std::pair(sharedBy(other), one.saveNumber)})
        if (its.slot == slot && its.time <= std::min(one.playTime, other.playTime)) most = std::max(most, its.time);
    return most;
}

/// The last game is the newest all the same when clocks are set back, in autumn or because they were wrong. What one saves by hand
/// has an even second: deleted, it leaves that to no game that saves itself, or another window would take this for its own.
std::int64_t saveGameSystem::dateOfNext(const std::vector<record>& list, bool isByHand) {
    const std::int64_t date = localDate();
    std::int64_t second = secondOf(date);
    for (const record& its : list) second = std::max(second, secondOf(its->saveDate) + 1);
    if ((second % 2 == 0) != isByHand) ++second;
    return date - ticksOf(date) + second * ticks;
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
        const bool isOnWay = its->usedForAutoLoadSave && its->saveNumber == way;           // earlier versions had that slot elsewhere
        const bool isWanted = isOurs(its) && (!thatSavedItself || (its->isCheckpointSave && !isOnWay));
        if (isWanted && (!newest || secondOf(newest->saveDate) < secondOf(its->saveDate))) newest = its;
    }
    return newest;
}
/// Without a game the slot is empty. Of those that shared a part with the one that lay there, the one with most of it stands for it.
void saveGameSystem::put(std::vector<record>& list, int slot, const record& its) const {
    const record from = its ? newestOfOurs(list) : nullptr;
    if (from) share(*its, {from->saveNumber, from->playTime});
    const auto place = std::ranges::find(list, slot, [](const record& other) { return other->saveNumber; });
    if (place == list.end()) {
        if (its) list.push_back(its);
        return;
    }
    const record gone = std::exchange(*place, its);
    if (!its) list.erase(place);
    if (gone == from && from) return share(*its, sharedBy(*gone));         // all of it is there
    record heir;
    const auto partOfGone = [&](const record& other) {
        const sharedPart part = sharedBy(*other);
        return part.slot == slot && part.time <= gone->playTime ? part.time : 0;
    };
    for (const record& other : list) if (partOfGone(other) > (heir ? partOfGone(heir) : 0)) heir = other;
    if (!heir) return;
    for (const record& other : list) if (other != heir && partOfGone(other) > 0) share(*other, {heir->saveNumber, partOfGone(other)});
    share(*heir, {sharedBy(*gone).slot, std::min(sharedBy(*gone).time, partOfGone(heir))});
}
/// Where it saved itself last. Else the one of which the least has to be played again; a free one counts as a minute. For a mere look no game goes:
/// until it is longer it lies where only "Continue" finds it.
int saveGameSystem::slotOfThisGame() {
    constexpr float look = 60;                             // seconds
    auto list = loadFile();
    const int way = lastSlot(&buttonInfo::usedForAutoLoadSave);
    const record own = newestOfOurs(list, true), last = newestOfOurs(list);
    if (own && own->saveNumber != way) return own->saveNumber;
    const auto in = [&](int slot) { return std::ranges::find(list, slot, [](const record& its) { return its->saveNumber; }); };
    if (const auto its = in(way); its != list.end() && !isOurs(*its)) put(list, way, nullptr);
    const auto toPlayAgain = [&](const record& its) {
        float shared = 0;
        for (const record& other : list) if (other != its) shared = std::max(shared, sharedTime(*its, *other));
        return its->playTime - shared;
    };
    const float time = gameManagerComponent->playTime + (own ? toPlayAgain(own) : 0);
    int best = -1;
    float least = 0;
    for (int slot = static_cast<int>(saveGameListElements.size()) - 1; slot >= 0; --slot) {
        if (!saveGameListElements[slot]->isCheckpointSave) continue;
        float lost = look;
        if (const auto its = in(slot); its != list.end()) {
            lost = toPlayAgain(*its);
            if (lost < look && last && sharedTime(**its, *last) > std::max(last->playTime - unit, 0.f)) return slot;          // he went back a moment
            if (lost > time && lost < look && (*its)->saveStationScene != currentScene()) lost = look + 1;         // another look, and a longer one: while there is room it stays
        }
        if (best < 0 || lost < least) best = slot, least = lost;
    }
    return least > look + 1 && time < look ? way : best;
}
