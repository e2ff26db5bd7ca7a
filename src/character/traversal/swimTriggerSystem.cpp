#include "character/traversal/swimTriggerSystem.h"
#include "character/traversal/swimSystem.h"
#include "core/playerComponentsManager.h"

void swimTriggerSystem::change(const ref<sceneObject>& character, bool isEnter) {
    const auto way = partOf(character, &playerComponentsManager::swimExternalControllerBehavior);
    const auto swimmer = dynamic_cast<swimSystem*>(way.get());
    if (!swimmer) return;
    if (isEnter) swimmer->enterWater(swimZoneTransform);
    else swimmer->leaveWater(swimZoneTransform);
}
