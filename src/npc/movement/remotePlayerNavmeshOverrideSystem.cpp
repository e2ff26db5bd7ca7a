#include "npc/movement/remotePlayerNavmeshOverrideSystem.h"
#include "core/playerCharactersManager.h"
#include "core/playerComponentsManager.h"
#include "npc/movement/remotePlayerNavmeshOverride.h"

void remotePlayerNavmeshOverrideSystem::activateRemoteNavmesh() {
    const auto player = findOverride();
    if (guidedPlayer && guidedPlayer != player) guidedPlayer->setPlayerNavMeshEnabledState(false);
    guidedPlayer = player;
    if (!guidedPlayer) return;
    guidedPlayer->setPlayerNavMeshEnabledState(true);
    guidedPlayer->setPlayerNavMeshTransformTargetPosition(navmeshTargetTransform);
}

/// Releases the same character, even if the player has switched.
void remotePlayerNavmeshOverrideSystem::disableRemoteNavmesh() {
    if (const auto player = guidedPlayer ? guidedPlayer : findOverride()) player->setPlayerNavMeshEnabledState(false);
    guidedPlayer = {};
}

ref<remotePlayerNavmeshOverride> remotePlayerNavmeshOverrideSystem::findOverride() const {
    if (mainRemotePlayerNavmeshOverride && mainRemotePlayerNavmeshOverride->object().isActiveInScene())
        return mainRemotePlayerNavmeshOverride;
    const auto players = world().first<playerCharactersManager>();
    const auto playedCharacter =
            players && players->currentPlayeraInfoActive ? players->currentPlayeraInfoActive->playerControllerSceneObject : nullptr;
    const auto player = partOf(playedCharacter, &playerComponentsManager::mainRemotePlayerNavmeshOverride);
    return player ? player : world().first<remotePlayerNavmeshOverride>();
}
