#include "weapons/thrown/manualDetonationMineSystem.h"
#include "blocks/repeatedHits.h"
#include "weapons/thrown/manualDetonationMineObject.h"

bool manualDetonationMineSystem::isMinePlaced() const {
    return currentMine && currentMine->isActiveInScene() && launchNumber(currentMine) == mineLaunchNumber;
}

void manualDetonationMineSystem::placeNewMine() {
    if (!isMinePlaced()) eventToPlaceNewMine();
}

void manualDetonationMineSystem::setCurrentMine(ref<sceneObject> newMine) {
    currentMine = newMine;
    mineLaunchNumber = launchNumber(newMine);
    currentManualDetonationMineObject = newMine ? newMine->get<manualDetonationMineObject>() : nullptr;
    if (currentManualDetonationMineObject) currentManualDetonationMineObject->setManualDetonationMineSystem(this);
    lastTimeMinePlaced.setToNow();
}

void manualDetonationMineSystem::activateCurrentMine() {
    if (!isMinePlaced() || !lastTimeMinePlaced.hasElapsed(minDelayToActivateMine)) return;
    const auto mine = currentManualDetonationMineObject;
    removeCurrentMine();
    if (mine) mine->activateMine();
}

void manualDetonationMineSystem::removeCurrentMine() {
    currentMine = nullptr;
    currentManualDetonationMineObject = nullptr;
}

/// Another one may lie there by now.
void manualDetonationMineObject::removeMine() {
    if (mainManualDetonationMineSystem && mainManualDetonationMineSystem->getCurrentMine() == this)
        mainManualDetonationMineSystem->removeCurrentMine();
}
