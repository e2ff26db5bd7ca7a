#pragma once
#include "platform/scene/component.h"

/// Tells when the pointer comes onto an element of the interface and when it leaves, or the element goes away under it.
class UIMouseHoverEvent : public component {
public:
    event<> eventOnTriggerEnter, eventOnTriggerExit;

protected:
    void pointerEntered(const pointerInfo&) override {
        pointerIsHere = true;
        eventOnTriggerEnter();
    }

    void pointerLeft(const pointerInfo&) override { leave(); }

    void switchedOff() override {
        if (!world().isClearing()) leave();
    }

private:
    void leave() {
        if (std::exchange(pointerIsHere, false)) eventOnTriggerExit();
    }

    bool pointerIsHere = false;
};
