#pragma once
#include "character/traversal/characterZone.h"


/// A place where characters run along walls, or cannot, or sink and stop after a while.
class wallRunningZoneSystem : public characterZone {
public:
    bool wallRunningZoneActive = true;
    bool wallRunningEnabled = true;
    bool autoUseDownMovementOnWallRunningActive = false, autoUseStopWallRunnigAfterDelay = false;

private:
    bool takesWhoComes() const override { return wallRunningZoneActive; }
    void change(const ref<sceneObject>& character, bool isEnter) override;
};
