#pragma once
#include "platform/scene/component.h"

class eventMachine;
class roomEnemy;

/// An enemy that was switched off begins its next life fresh.
class MineEnemyAIManager : public component {
public:
    ref<eventMachine> sinkFSM;
    ref<roomEnemy> objEventsManager;
    bool firstSpawn = true;

protected:
    void switchedOn() override;
    void switchedOff() override;
};
