#pragma once
#include "platform/scene/component.h"

/// Tells when the pointer comes onto an element of the interface and when it leaves.
class UIMouseHoverEvent : public component {
public:
    event<> eventOnTriggerEnter, eventOnTriggerExit;

protected:
    void pointerEntered(const pointerInfo&) override { eventOnTriggerEnter(); }
    void pointerLeft(const pointerInfo&) override { eventOnTriggerExit(); }
};
