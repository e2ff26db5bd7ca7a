#pragma once
#include "platform/scene/sceneObject.h"

/// Deactivates the characters below it when told to. Those in a fight stay active until it ends.
class sleepingPeople : public component {
public:
    void wakeUp();
    void goToSleep();

protected:
    void frame() override;

private:
    bool isSleepPending = false;
    std::vector<ref<sceneObject>> deactivatedCharacters;  // while others still fight
};
