#pragma once
#include "character/traversal/characterZone.h"

/// A place where characters run along walls, or cannot, or sink and stop after a while.
class wallRunningZoneSystem : public characterZone {
public:
    bool wallRunningZoneActive = true;
    bool wallRunningEnabled = true;
    bool autoUseDownMovementOnWallRunningActive = false, autoUseStopWallRunnigAfterDelay = false;

private:
    bool isZoneActive() const override { return wallRunningZoneActive; }

    void handleEnterOrLeave(const ref<sceneObject>& character, bool isEnter) override;

    bool resetsWhoLeaves() const override { return true; }
};
