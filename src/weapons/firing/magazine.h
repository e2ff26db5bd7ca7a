#pragma once
#include <string>

/// The rounds in a weapon and those carried for it. The names say it otherwise and stay, since saved games and data use
/// them: `clipSize` is what is in the magazine now, `ammoPerClip` what it holds.
struct magazine {
    int clipSize = 0, ammoPerClip = 0;
    int remainAmmo = 0;         ///< The reserve.
    int auxRemainAmmo = 0;      ///< With what pickups on their way have promised.
    bool infiniteAmmo = false;  ///< Of the reserve.
    bool useAmmoLimit = false;
    int ammoLimit = 0;  ///< Of the reserve.
    bool startWithEmptyClip = false;
    bool removePreviousAmmoOnClip = false;  ///< A reload throws away what is left.
    bool autoReloadWhenClipEmpty = true;

    bool isMagazineEmpty() const { return clipSize <= 0; }

    bool hasReserve() const { return infiniteAmmo || remainAmmo > 0; }

    bool isReserveFull() const { return useAmmoLimit && remainAmmo >= ammoLimit; }

    int removeRounds(int amount);  ///< Out of the magazine, as many as there are: says how many.
    int refill(int capacity);      ///< As many as fit: says how many the reserve lost.
    int loadOneRound(int capacity);
    std::string ammoText() const;  ///< "12/48"

private:
    void discardOldIfWanted();
    int loadFromReserve(int amount);
    bool keepsLoadedRounds = false;  // loaded one by one since the last shot: they stay in it
};
