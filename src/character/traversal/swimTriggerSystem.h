#pragma once
#include "character/traversal/characterZone.h"

/// Water: its trigger hands whoever comes in the height of its surface, and lets him go again. So that nobody swims
/// ankle-deep, let the trigger begin as deep as he floats.
class swimTriggerSystem : public characterZone {
public:
    bool swimZoneActive = true;
    ref<transform> swimZoneTransform;  ///< It lies on the surface.

private:
    bool isZoneActive() const override { return swimZoneActive; }

    void handleEnterOrLeave(const ref<sceneObject>& character, bool isEnter) override;
};
