/*
 * Raises an event on request, at once or after a delay: either one regular event, or two that take
 * turns.
 */
#include "core/behaviours/simpleEventSystem.h"
#include "platform/scene/rules.h"

// Reports listeners that would never be called, since callEvent passes over the regular event in
// this mode.
static const faults simpleEvents[] = {
        {[](const simpleEventSystem& its) { return its.useEventsOnActivateAndDisabled && its.regularEventToCall.hasListener(); },
                "regularEventToCall: nobody calls it without \"useEventsOnActivateAndDisabled\": false"}};

void simpleEventSystem::start() {
    if (callOnStart) activateDevice();
}

void simpleEventSystem::activateDevice() {
    if (useDelayToEvent) eventRoutine = callLater();
    else callEvent();
}

routine simpleEventSystem::callLater() {
    co_await seconds(delayToEvent);
    // Which event is raised is settled now, after the wait.
    callEvent();
}

void simpleEventSystem::callEvent() {
    if (!useEventsOnActivateAndDisabled) return regularEventToCall();
    // Flipped before the choice: from false, this call raises eventToCallOnActivate and the next
    // eventToCallOnDisable.
    activated = !activated;
    (activated ? eventToCallOnActivate : eventToCallOnDisable)();
}
