#include "online/MineEnemyAIManager.h"
#include "blocks/eventMachine.h"
#include "online/roomEnemy.h"

void MineEnemyAIManager::switchedOn() {
    if (!firstSpawn) return;
    if (!objEventsManager) objEventsManager = object().get<roomEnemy>();
    if (!sinkFSM) sinkFSM = object().get<eventMachine>();
    firstSpawn = false;
}

void MineEnemyAIManager::switchedOff() {
    if (firstSpawn || world().isClearing()) return;
    if (objEventsManager) objEventsManager->ResetAI();
    if (sinkFSM) sinkFSM->setEnabled(false);
}
