#pragma once
#include "platform/scene/component.h"

class eventMachine;
class roomEnemy;

/// Resets an enemy when it is deactivated.
class MineEnemyAIManager : public component {
public:
    ref<eventMachine> sinkFSM;
    ref<roomEnemy> objEventsManager;
    bool firstSpawn = true;

protected:
    void switchedOn() override;
    void switchedOff() override;
};
