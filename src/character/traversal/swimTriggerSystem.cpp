#include "character/traversal/swimTriggerSystem.h"
#include "character/traversal/swimSystem.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/collider.h"

void swimTriggerSystem::triggerEntered(ref<collider> col) {
    const ref<sceneObject> who = &col->object();
    if (swimZoneActive && who->hasTag(tagToCheck) && inside.enter(col, who)) change(who, true);
}
void swimTriggerSystem::triggerLeft(ref<collider> col) { if (inside.leave(col)) change(&col->object(), false); }

/// Who is hidden, limp or destroyed in here leaves it, too.
void swimTriggerSystem::frame() { for (const auto& who : inside.takeGone()) change(who, false); }
void swimTriggerSystem::switchedOff() {
    for (const auto& who : inside.all()) change(who, false);
    inside.clear();
}
void swimTriggerSystem::change(const ref<sceneObject>& character, bool isEnter) {
    currentPlayer = character;
    const auto way = partOf(character, &playerComponentsManager::swimExternalControllerBehavior);
    const auto swimmer = dynamic_cast<swimSystem*>(way.get());
    if (!swimmer) return;
    if (isEnter) swimmer->enterWater(swimZoneTransform);
    else swimmer->leaveWater(swimZoneTransform);
}
