#pragma once
#include "platform/scene/component.h"

/// A button on the screen that calls somebody itself, without an input action.
class touchButtonEventSystem : public component {
public:
    bool eventEnabled = false;
    onlyWith(eventEnabled) event<> eventOnPressDown, eventOnPressUp;  ///< The second also when a held button is hidden.
    bool buttonPressed = false;

protected:
    void pointerDown(const pointerInfo&) override { setPressed(true); }

    void pointerUp(const pointerInfo&) override { setPressed(false); }

    void switchedOff() override {
        if (buttonPressed) setPressed(false);
    }

private:
    void setPressed(bool state) {
        buttonPressed = state;
        if (eventEnabled) (state ? eventOnPressDown : eventOnPressUp)();
    }
};
