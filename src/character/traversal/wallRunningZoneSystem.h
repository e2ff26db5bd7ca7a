#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"

class collider;

/// A place where characters run along walls, or cannot, or sink and stop after a while.
class wallRunningZoneSystem : public component {
public:
    std::string tagToCheck;
    bool wallRunningZoneActive = true;
    bool wallRunningEnabled = true;
    bool autoUseDownMovementOnWallRunningActive = false, autoUseStopWallRunnigAfterDelay = false;
    ref<sceneObject> currentPlayer;                        ///< Who came or went last.

    void checkTriggerInfo(ref<collider> col, bool isEnter);

protected:
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void frame() override;
    void switchedOff() override;

private:
    void change(const ref<sceneObject>& character, bool isEnter);
    occupants inside;
};
