/*
 * Moves rounds between reserve and magazine in clamped amounts, so that no step here takes more
 * than there is. What the loading functions answer is the reserve's loss, which the caller can
 * then charge to an inventory.
 */
#include "weapons/firing/magazine.h"
#include <algorithm>

int magazine::removeRounds(int amount) {
    const int taken = std::clamp(amount, 0, std::max(clipSize, 0));
    clipSize -= taken;
    keepsLoadedRounds = false;
    return taken;
}

void magazine::discardOldIfWanted() {
    if (removePreviousAmmoOnClip && !keepsLoadedRounds) clipSize = 0;
}

int magazine::loadFromReserve(int amount) {
    const int taken = infiniteAmmo ? 0 : std::clamp(amount, 0, std::max(remainAmmo, 0));
    // With infinite ammo the magazine gains the full amount, yet the answer is 0, since no reserve
    // has shrunk.
    clipSize += infiniteAmmo ? amount : taken;
    remainAmmo -= taken;
    return taken;
}

int magazine::refill(int capacity) {
    if (hasReserve()) discardOldIfWanted();
    keepsLoadedRounds = false;
    return loadFromReserve(std::max(capacity - clipSize, 0));
}

int magazine::loadOneRound(int capacity) {
    if (!hasReserve()) return 0;
    discardOldIfWanted();
    // Set after the discard: the first round of a series may empty the magazine, the later ones
    // add to it.
    keepsLoadedRounds = true;
    return loadFromReserve(clipSize < capacity ? 1 : 0);
}

std::string magazine::ammoText() const { return std::to_string(clipSize) + "/" + (infiniteAmmo ? "Inf" : std::to_string(remainAmmo)); }
