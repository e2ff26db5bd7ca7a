#include "npc/movement/remotePlayerNavmeshOverride.h"

void remotePlayerNavmeshOverride::setPlayerNavMeshEnabledState(bool state) {
    if (!mainPlayerNavMeshSystem) return;
    playerNavMeshActive = state;
    if (!state) return mainPlayerNavMeshSystem->endUsingPlayerNavmeshExternally();
    mainPlayerNavMeshSystem->setUsingPlayerNavmeshExternallyState(true);
    mainPlayerNavMeshSystem->setPlayerNavMeshEnabledState(true);
}

void remotePlayerNavmeshOverride::setPlayerNavMeshTransformTargetPosition(ref<transform> targetTransform) {
    if (mainPlayerNavMeshSystem && targetTransform) mainPlayerNavMeshSystem->checkRaycastPositionWithVector3(targetTransform->position());
}

void remotePlayerNavmeshOverride::setPlayerNavMeshTargetPosition() { setPlayerNavMeshTransformTargetPosition(&object().transform); }
