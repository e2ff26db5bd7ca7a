#pragma once
#include "platform/scene/component.h"

/// A usable device: each use raises one event, or an event for on and one for off in turn.
class simpleEventSystem : public component {
public:
    bool useEventsOnActivateAndDisabled = true;
    event<> eventToCallOnActivate, eventToCallOnDisable;
    event<> regularEventToCall;  ///< When the two are not used.
    bool useDelayToEvent = false;
    float delayToEvent = 0;  ///< Seconds.
    bool activated = false;
    bool callOnStart = false;
    routineSlot eventRoutine;

    void activateDevice();  ///< After its delay.
    void callEvent();       ///< At once.

protected:
    void start() override;

private:
    routine callLater();
};
