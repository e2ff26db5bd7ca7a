#include "character/traversal/wallRunningZoneSystem.h"
#include "character/traversal/wallRunningSystem.h"
#include "core/playerComponentsManager.h"

void wallRunningZoneSystem::change(const ref<sceneObject>& character, bool isEnter) {
    const auto behavior = partOf(character, &playerComponentsManager::wallRunningExternalControllerBehavior);
    if (!behavior) return;
    wallRunningSystem& runs = *behavior->object().get<wallRunningSystem>();
    if (isEnter) runs.setWallRunningEnabledState(wallRunningEnabled);
    else runs.setOriginalWallRunningEnabledState();
    runs.setAutoUseDownMovementOnWallRunningActiveState(isEnter && autoUseDownMovementOnWallRunningActive);
    runs.setAutoUseStopWallRunningAfterDelayState(isEnter && autoUseStopWallRunnigAfterDelay);
}
