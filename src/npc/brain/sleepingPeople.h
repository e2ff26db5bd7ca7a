#pragma once
#include "platform/scene/sceneObject.h"

/// Those below it sleep while no player is near, and cost nothing. Who has a foe stays awake until that is settled.
class sleepingPeople : public component {
public:
    void wakeUp();
    void goToSleep();

protected:
    void frame() override;

private:
    bool isSleepy = false;
    std::vector<ref<sceneObject>> asleep;      // while others still fight
};
