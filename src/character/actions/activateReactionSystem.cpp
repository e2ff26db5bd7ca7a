#include "character/actions/activateReactionSystem.h"
#include "character/actions/playerActionSystem.h"
#include "core/playerComponentsManager.h"
#include "melee/damageHitReactionSystem.h"

void activateReactionSystem::applyEffect(ref<sceneObject> objectToAffect) {
    const auto actions = partOf(objectToAffect, &playerComponentsManager::mainPlayerActionSystem);
    if (activateCustomAction && actions) actions->activateCustomAction(customActionName);

    const auto reactions = partOf(objectToAffect, &playerComponentsManager::mainDamageHitReactionSystem);
    if (!activateReaction || !reactions) return;
    const bool wasActive = reactions->hitReactionActive;
    if (checkToActivateReactionSystemTemporally) reactions->hitReactionActive = true;
    const auto& from = mainReactionTransform ? *mainReactionTransform : object().transform;
    reactions->checkReactionToTriggerExternally(damageToSendOnReaction, from.position(), objectBlocked ? objectBlocked : &object());
    if (checkToActivateReactionSystemTemporally && reactions) reactions->hitReactionActive = wasActive;
}
