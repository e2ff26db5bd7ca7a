#include "npc/movement/remotePlayerNavmeshOverrideSystem.h"
#include "core/playerCharactersManager.h"
#include "core/playerComponentsManager.h"
#include "npc/movement/remotePlayerNavmeshOverride.h"

void remotePlayerNavmeshOverrideSystem::activateRemoteNavmesh() {
    const auto player = findPlayer();
    if (led && led != player) led->setPlayerNavMeshEnabledState(false);
    led = player;
    if (!led) return;
    led->setPlayerNavMeshEnabledState(true);
    led->setPlayerNavMeshTransformTargetPosition(navmeshTargetTransform);
}
/// Whoever is played by now, it lets go whom it has led.
void remotePlayerNavmeshOverrideSystem::disableRemoteNavmesh() {
    if (const auto player = led ? led : findPlayer()) player->setPlayerNavMeshEnabledState(false);
    led = {};
}
ref<remotePlayerNavmeshOverride> remotePlayerNavmeshOverrideSystem::findPlayer() const {
    if (mainRemotePlayerNavmeshOverride && mainRemotePlayerNavmeshOverride->object().isActiveInScene()) return mainRemotePlayerNavmeshOverride;
    const auto players = world().first<playerCharactersManager>();
    const auto played = players && players->currentPlayeraInfoActive ? players->currentPlayeraInfoActive->playerControllerSceneObject : nullptr;
    const auto player = partOf(played, &playerComponentsManager::mainRemotePlayerNavmeshOverride);
    return player ? player : world().first<remotePlayerNavmeshOverride>();
}
