#include "npc/movement/remotePlayerNavmeshOverrideSystem.h"
#include "npc/movement/remotePlayerNavmeshOverride.h"
#include "platform/scene/scene.h"

void remotePlayerNavmeshOverrideSystem::activateRemoteNavmesh() {
    if (!findPlayer()) return;
    mainRemotePlayerNavmeshOverride->setPlayerNavMeshEnabledState(true);
    mainRemotePlayerNavmeshOverride->setPlayerNavMeshTransformTargetPosition(navmeshTargetTransform);
}
void remotePlayerNavmeshOverrideSystem::disableRemoteNavmesh() { if (findPlayer()) mainRemotePlayerNavmeshOverride->setPlayerNavMeshEnabledState(false); }
bool remotePlayerNavmeshOverrideSystem::findPlayer() {
    if (!mainRemotePlayerNavmeshOverride) mainRemotePlayerNavmeshOverride = world().first<remotePlayerNavmeshOverride>();
    return bool(mainRemotePlayerNavmeshOverride);
}
