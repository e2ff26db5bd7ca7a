#pragma once
#include "platform/scene/ref.h"
#include <vector>

// A scene keeps one list of targets, and each player has a copy of it. All of them know a target by the same identifier,
// its `ID`. Players may come and go, and an unknown `ID` does nothing.

/// The first entry with that identifier, or none.
template <class T>
shared<T> withID(const std::vector<shared<T>>& list, int ID) {
    for (const auto& entry : list)
        if (entry->ID == ID) return entry;
    return nullptr;
}

/// Takes out the first entry with that identifier, and answers it.
template <class T>
shared<T> removeWithID(std::vector<shared<T>>& list, int ID) {
    const auto taken = withID(list, ID);
    if (taken) list.erase(std::find(list.begin(), list.end(), taken));
    return taken;
}

/// Tells all players that are still there, in the order in which they came; they may change the list.
template <class P, class F>
void forEachPlayer(const std::vector<ref<P>>& players, F tell) {
    for (std::size_t i = 0; i < players.size(); ++i)
        if (const ref<P> player = players[i]) tell(*player);
}

/// Enters a player once, and forgets those that are gone.
template <class P>
bool tryAddPlayer(std::vector<ref<P>>& players, const ref<P>& newPlayer) {
    std::erase_if(players, [](const ref<P>& player) { return !player; });
    if (!newPlayer || contains(players, newPlayer)) return false;
    players.push_back(newPlayer);
    return true;
}
