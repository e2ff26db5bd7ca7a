#include "abilities/effects/setCharacterAffectedState.h"
#include "abilities/effects/characterPropertiesSystem.h"
#include "core/playerComponentsManager.h"

void setCharacterAffectedState::checkObjectDetected(ref<sceneObject> objectToDamage) {
    const auto states = affectStateEnabled ? partOf(objectToDamage, &playerComponentsManager::mainCharacterPropertiesSystem) : nullptr;
    if (states) states->activateStateAffected(characterStateAffectedName, stateDuration, stateAmount);
}
