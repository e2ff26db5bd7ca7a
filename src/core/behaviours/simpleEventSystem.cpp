#include "core/behaviours/simpleEventSystem.h"

void simpleEventSystem::start() { if (callOnStart) activateDevice(); }
void simpleEventSystem::activateDevice() {
    if (useDelayToEvent) eventRoutine = callLater();
    else callEvent();
}
routine simpleEventSystem::callLater() {
    co_await seconds(delayToEvent);
    callEvent();
}
void simpleEventSystem::callEvent() {
    if (!useEventsOnActivateAndDisabled) return regularEventToCall();
    activated = !activated;
    (activated ? eventToCallOnActivate : eventToCallOnDisable)();
}
