/*
 * Gives a character the wall running settings of a zone on entering, and on leaving restores the
 * enabled state noted when its wallRunningSystem started.
 */
#include "character/traversal/wallRunningZoneSystem.h"
#include "character/traversal/wallRunningSystem.h"
#include "core/playerComponentsManager.h"

void wallRunningZoneSystem::handleEnterOrLeave(const ref<sceneObject>& character, bool isEnter) {
    const auto behavior = partOf(character, &playerComponentsManager::wallRunningExternalControllerBehavior);
    if (!behavior) return;
    wallRunningSystem& system = *behavior->object().get<wallRunningSystem>();
    if (isEnter) system.setWallRunningEnabledState(wallRunningEnabled);
    else system.setOriginalWallRunningEnabledState();
    // Leaving clears both flags whatever the zone says; the character's own options for sinking
    // and stopping are separate and stay.
    system.setAutoUseDownMovementOnWallRunningActiveState(isEnter && autoUseDownMovementOnWallRunningActive);
    system.setAutoUseStopWallRunningAfterDelayState(isEnter && autoUseStopWallRunnigAfterDelay);
}
