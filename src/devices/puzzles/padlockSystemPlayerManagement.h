#pragma once
#include "devices/puzzles/padlockSystem.h"

/// A player's wheel at a padlock.
class padlockSystemPlayerManagement : public component {
public:
    bool usingPadlock = false;
    ref<padlockSystem> currentPadlockSystem;

    void setCurrentPadlockSystem(ref<padlockSystem> newPadlockSystem) { currentPadlockSystem = newPadlockSystem; }

    void setUsingPadlockState(bool state) { usingPadlock = state; }

    void inputRotateWheel(bool directionUp) {
        if (usingPadlock && currentPadlockSystem) currentPadlockSystem->inputRotateWheel(directionUp);
    }
};
