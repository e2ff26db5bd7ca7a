#include "npc/movement/remotePlayerNavmeshOverrideSystem.h"
#include "core/playerCharactersManager.h"
#include "core/playerComponentsManager.h"
#include "npc/movement/remotePlayerNavmeshOverride.h"

void remotePlayerNavmeshOverrideSystem::activateRemoteNavmesh() {
    const auto player = findPlayer();
    if (ledPlayer && ledPlayer != player) ledPlayer->setPlayerNavMeshEnabledState(false);
    ledPlayer = player;
    if (!ledPlayer) return;
    ledPlayer->setPlayerNavMeshEnabledState(true);
    ledPlayer->setPlayerNavMeshTransformTargetPosition(navmeshTargetTransform);
}

/// Releases the same character, even if the player has switched.
void remotePlayerNavmeshOverrideSystem::disableRemoteNavmesh() {
    if (const auto player = ledPlayer ? ledPlayer : findPlayer()) player->setPlayerNavMeshEnabledState(false);
    ledPlayer = {};
}

ref<remotePlayerNavmeshOverride> remotePlayerNavmeshOverrideSystem::findPlayer() const {
    if (mainRemotePlayerNavmeshOverride && mainRemotePlayerNavmeshOverride->object().isActiveInScene())
        return mainRemotePlayerNavmeshOverride;
    const auto players = world().first<playerCharactersManager>();
    const auto playedCharacter =
            players && players->currentPlayeraInfoActive ? players->currentPlayeraInfoActive->playerControllerSceneObject : nullptr;
    const auto player = partOf(playedCharacter, &playerComponentsManager::mainRemotePlayerNavmeshOverride);
    return player ? player : world().first<remotePlayerNavmeshOverride>();
}
