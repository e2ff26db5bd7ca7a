#include "character/traversal/wallRunningZoneSystem.h"
#include "character/traversal/wallRunningSystem.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/collider.h"

void wallRunningZoneSystem::triggerEntered(ref<collider> col) { checkTriggerInfo(col, true); }
void wallRunningZoneSystem::triggerLeft(ref<collider> col) { checkTriggerInfo(col, false); }

/// Who is hidden, limp or destroyed in here leaves it, too.
void wallRunningZoneSystem::frame() { for (const auto& who : inside.takeGone()) change(who, false); }
void wallRunningZoneSystem::switchedOff() {
    for (const auto& who : inside.all()) change(who, false);
    inside.clear();
}

void wallRunningZoneSystem::checkTriggerInfo(ref<collider> col, bool isEnter) {
    const ref<sceneObject> who = &col->object();
    if (!who->hasTag(tagToCheck) || (!wallRunningZoneActive && !inside.has(who))) return;
    if (isEnter) inside.enter(col, who);
    else inside.leave(col);
    change(who, isEnter);
}
void wallRunningZoneSystem::change(const ref<sceneObject>& character, bool isEnter) {
    const auto behavior = partOf(character, &playerComponentsManager::wallRunningExternalControllerBehavior);
    if (!behavior) return;
    currentPlayer = character;
    wallRunningSystem& runs = *behavior->object().get<wallRunningSystem>();
    if (isEnter) runs.setWallRunningEnabledState(wallRunningEnabled);
    else runs.setOriginalWallRunningEnabledState();
    runs.setAutoUseDownMovementOnWallRunningActiveState(isEnter && autoUseDownMovementOnWallRunningActive);
    runs.setAutoUseStopWallRunningAfterDelayState(isEnter && autoUseStopWallRunnigAfterDelay);
}
