/*
 * Switches a target object on or off and keeps the last known state in objectActive.
 */
#include "core/behaviours/setSceneObjectActiveState.h"

void setSceneObjectActiveState::start() {
    objectActive = target().isActive();
    if (setInitialState) setActiveState(initialState);
}

void setSceneObjectActiveState::setActiveState(bool state) {
    objectActive = state;
    target().setActive(state);
}

// Asks the object itself, as objectActive misses changes made elsewhere.
void setSceneObjectActiveState::changeActiveState() { setActiveState(!target().isActive()); }

sceneObject& setSceneObjectActiveState::target() {
    // The fallback is stored, so later calls use the same object.
    if (!objectToActive) objectToActive = &object();
    return *objectToActive;
}
