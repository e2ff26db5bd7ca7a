#pragma once
#include "character/traversal/characterZone.h"

class climbLedgeSystem;

/// A stretch of wall where ledges are found, held or climbed in another way, or not at all. It counts for who is inside it,
/// and for who looks at the object that carries it.
class ledgeZoneSystem : public characterZone {
public:
    bool ledgeZoneActive = true;
    vector3 checkDownRaycastOffset;  ///< To the character's right, up and forward.
    float climbLedgeForwardRayDistance = 0, climbLedgeDownRayDistance = 0;
    bool ledgeZoneCanBeClimbed = true;  ///< Or else only held.
    bool avoidPlayerGrabLedge = false;
    bool canCheckForHangFromLedgeOnGround = true;
    bool onlyHangFromLedgeIfPlayerIsNotMoving = true;
    bool canGrabAnySurfaceOnAirActive = true;
    ref<climbLedgeSystem> climbLedgeManager;

private:
    bool isZoneActive() const override { return ledgeZoneActive; }

    void handleEnterOrLeave(const ref<sceneObject>& character, bool isEnter) override;

    bool resetsWhoLeaves() const override { return true; }
};
