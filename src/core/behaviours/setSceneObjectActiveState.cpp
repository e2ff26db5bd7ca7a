#include "core/behaviours/setSceneObjectActiveState.h"
#include "platform/scene/sceneObject.h"

void setSceneObjectActiveState::start() {
    if (!objectToActive) objectToActive = &object();
    objectActive = objectToActive->isActive();
    if (setInitialState) setActiveState(initialState);
}
void setSceneObjectActiveState::setActiveState(bool state) {
    objectActive = state;
    (objectToActive ? objectToActive : ref<sceneObject>(&object()))->setActive(state);
}
