#include "input/touch/inputPanelUISystem.h"
#include "input/touch/playerInputPanelSystem.h"

void inputPanelUISystem::setInputPanelSceneObjectActiveState(bool state) {
    if (inputPanelSceneObject) inputPanelSceneObject->setActive(state);
}

void inputPanelUISystem::setMainPlayerInputPanelSystem(ref<playerInputPanelSystem> newPlayerInputPanelSystem) {
    mainPlayerInputPanelSystem = newPlayerInputPanelSystem;
}

void inputPanelUISystem::searchPlayerInputPanelSystem(ref<playerInputPanelSystem> newPlayerInputPanelSystem) {
    setMainPlayerInputPanelSystem(newPlayerInputPanelSystem ? newPlayerInputPanelSystem : world().first<playerInputPanelSystem>());
    if (mainPlayerInputPanelSystem) mainPlayerInputPanelSystem->setInputPanelUISystem(this);
}
