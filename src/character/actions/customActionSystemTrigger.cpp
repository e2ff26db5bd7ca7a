#include "character/actions/customActionSystemTrigger.h"
#include "character/actions/playerActionSystem.h"
#include "core/playerComponentsManager.h"

void customActionSystemTrigger::activateCustomAction(ref<sceneObject> newPlayer) {
    const auto acts = partOf(newPlayer, &playerComponentsManager::mainPlayerActionSystem);
    if (!acts) return;
    if (stopActionActive) return acts->stopCustomAction(actionToActivateName);
    if (setCustomActionSystemTransform) acts->setCustomActionTransform(lowerCase(actionToActivateName), customActionSystemTransform);
    acts->activateCustomAction(actionToActivateName);
}
