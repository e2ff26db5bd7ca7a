/*
 * Passes a hiding player's keys on to the place he is in, and raises events when he starts or
 * stops hiding.
 */
#pragma once
#include "npc/brain/hideCharacterFixedPlaceSystem.h"

/// A player's keys while he hides.
class hideCharacterFixedPlaceSystemPlayerManagement : public component {
public:
    bool playerHiding = false;
    bool useEventsOnStateChange = false;
    event<> evenOnStateEnabled, eventOnStateDisabled;
    ref<hideCharacterFixedPlaceSystem> currentFixedHideSystem;

    void setPlayerHidingState(bool state) {
        // Set before the events are raised, so their listeners already read the new state.
        playerHiding = state;
        checkEventsOnStateChange(state);
    }

    void checkEventsOnStateChange(bool state) {
        if (useEventsOnStateChange) (state ? evenOnStateEnabled : eventOnStateDisabled)();
    }

    // The place calls this before setPlayerHidingState(true), so listeners to that event find it
    // here. It stays set after he leaves; the keys then have no effect, because the place ignores
    // them while it hides no one.
    void setcurrentFixedHideSystem(ref<hideCharacterFixedPlaceSystem> place) { currentFixedHideSystem = place; }

    void hideInputResetCameraTransform() {
        if (currentFixedHideSystem) currentFixedHideSystem->inputResetCameraTransform();
    }

    void hideInputSetIncreaseZoomStateByButton(bool state) {
        if (currentFixedHideSystem) currentFixedHideSystem->inputSetIncreaseZoomStateByButton(state);
    }

    void hideInputSetDecreaseZoomStateByButton(bool state) {
        if (currentFixedHideSystem) currentFixedHideSystem->inputSetDecreaseZoomStateByButton(state);
    }

    void hideInputSetZoomValueByMouseWheel(bool state) {
        if (currentFixedHideSystem) currentFixedHideSystem->inputSetZoomValueByMouseWheel(state);
    }
};
