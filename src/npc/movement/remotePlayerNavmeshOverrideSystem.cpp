#include "npc/movement/remotePlayerNavmeshOverrideSystem.h"
#include "core/playerCharactersManager.h"
#include "core/playerComponentsManager.h"
#include "npc/movement/remotePlayerNavmeshOverride.h"

void remotePlayerNavmeshOverrideSystem::activateRemoteNavmesh() {
    const auto newOverride = findOverride();
    if (activeOverride && activeOverride != newOverride) activeOverride->setPlayerNavMeshEnabledState(false);
    activeOverride = newOverride;
    if (!activeOverride) return;
    activeOverride->setPlayerNavMeshEnabledState(true);
    activeOverride->setPlayerNavMeshTransformTargetPosition(navmeshTargetTransform);
}

/// Releases the same character, even if the player has switched.
void remotePlayerNavmeshOverrideSystem::disableRemoteNavmesh() {
    if (const auto oldOverride = activeOverride ? activeOverride : findOverride()) oldOverride->setPlayerNavMeshEnabledState(false);
    activeOverride = {};
}

ref<remotePlayerNavmeshOverride> remotePlayerNavmeshOverrideSystem::findOverride() const {
    if (mainRemotePlayerNavmeshOverride && mainRemotePlayerNavmeshOverride->object().isActiveInScene())
        return mainRemotePlayerNavmeshOverride;
    const auto players = world().first<playerCharactersManager>();
    const auto playedCharacter =
            players && players->currentPlayeraInfoActive ? players->currentPlayeraInfoActive->playerControllerSceneObject : nullptr;
    const auto playersOverride = partOf(playedCharacter, &playerComponentsManager::mainRemotePlayerNavmeshOverride);
    return playersOverride ? playersOverride : world().first<remotePlayerNavmeshOverride>();
}
