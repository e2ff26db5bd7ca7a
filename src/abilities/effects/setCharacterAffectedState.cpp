#include "abilities/effects/setCharacterAffectedState.h"
#include "abilities/effects/characterPropertiesSystem.h"
#include "core/playerComponentsManager.h"

void setCharacterAffectedState::checkObjectDetected(ref<sceneObject> objectToDamage) {
    const auto properties = affectStateEnabled ? partOf(objectToDamage, &playerComponentsManager::mainCharacterPropertiesSystem) : nullptr;
    if (properties) properties->activateStateAffected(characterStateAffectedName, stateDuration, stateAmount);
}
