#pragma once
#include "devices/puzzles/puzzleSystem.h"

/// A player's keys at a puzzle.
class puzzleSystemPlayerManagement : public component {
public:
    bool usingPuzzle = false;
    bool useEventsOnStateChange = false;
    event<> evenOnStateEnabled, eventOnStateDisabled;
    ref<puzzleSystem> currentPuzzleSystem;  ///< The one used last.

    void setcurrentPuzzleSystem(ref<puzzleSystem> newPuzzleObject) { currentPuzzleSystem = newPuzzleObject; }

    void setUsingPuzzleState(bool state) {
        usingPuzzle = state;
        checkEventsOnStateChange(state);
    }

    void checkEventsOnStateChange(bool state) {
        if (useEventsOnStateChange) (state ? evenOnStateEnabled : eventOnStateDisabled)();
    }

    void puzzleObjectInputSetRotateObjectState(bool state) {
        if (currentPuzzleSystem) currentPuzzleSystem->inputSetRotateObjectState(state);
    }

    void puzzleObjectInputIncreaseObjectHolDistanceByButton(bool state) {
        if (currentPuzzleSystem) currentPuzzleSystem->inputIncreaseObjectHolDistanceByButton(state);
    }

    void puzzleObjectInputDecreaseObjectHolDistanceByButton(bool state) {
        if (currentPuzzleSystem) currentPuzzleSystem->inputDecreaseObjectHolDistanceByButton(state);
    }

    void puzzleObjectInputSetObjectHolDistanceByMouseWheel(bool state) {
        if (currentPuzzleSystem) currentPuzzleSystem->inputSetObjectHolDistanceByMouseWheel(state);
    }

    void puzzleObjectInputResetPuzzle() {
        if (currentPuzzleSystem) currentPuzzleSystem->inputResetPuzzle();
    }
};
