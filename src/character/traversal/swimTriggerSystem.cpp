/*
 * Tells a character's swimSystem that it has entered or left the water, handing over the transform
 * that marks the surface in both cases.
 */
#include "character/traversal/swimTriggerSystem.h"
#include "character/traversal/swimSystem.h"
#include "core/playerComponentsManager.h"

void swimTriggerSystem::handleEnterOrLeave(const ref<sceneObject>& character, bool isEnter) {
    const auto behavior = partOf(character, &playerComponentsManager::swimExternalControllerBehavior);
    const auto swimmer = dynamic_cast<swimSystem*>(behavior.get());
    // A character whose swim behavior is missing or of another type is left alone.
    if (!swimmer) return;
    if (isEnter) swimmer->enterWater(swimZoneTransform);
    else swimmer->leaveWater(swimZoneTransform);
}
