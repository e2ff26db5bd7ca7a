#pragma once
#include "platform/scene/component.h"

class manualDetonationMineSystem;

/// On a mine that waits for its owner's key.
class manualDetonationMineObject : public component {
public:
    event<> eventToActivateMine;  ///< It bursts.

    void activateMine() { eventToActivateMine(); }

    void removeMine();  ///< It was destroyed otherwise.

    void setManualDetonationMineSystem(ref<manualDetonationMineSystem> newSystem) { mainManualDetonationMineSystem = newSystem; }

private:
    ref<manualDetonationMineSystem> mainManualDetonationMineSystem;
};
