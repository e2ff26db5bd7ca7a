#include "character/actions/customActionSystemTrigger.h"
#include "character/actions/playerActionSystem.h"
#include "core/playerComponentsManager.h"

void customActionSystemTrigger::activateCustomAction(ref<sceneObject> newPlayer) {
    const auto actions = partOf(newPlayer, &playerComponentsManager::mainPlayerActionSystem);
    if (!actions) return;
    if (stopActionActive) return actions->stopCustomAction(actionToActivateName);
    if (setCustomActionSystemTransform) actions->setCustomActionTransform(lowerCase(actionToActivateName), customActionSystemTransform);
    actions->activateCustomAction(actionToActivateName);
}
