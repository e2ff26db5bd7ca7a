#pragma once
#include "blocks/occupants.h"
#include "platform/scene/component.h"

class climbLedgeSystem;
class collider;

/// A stretch of wall where ledges are found, held or climbed in another way, or not at all. It counts for who is inside it,
/// and for who looks at the object that carries it.
class ledgeZoneSystem : public component {
public:
    std::string tagToCheck;
    bool ledgeZoneActive = true;
    vector3 checkDownRaycastOffset;                        ///< To the character's right, up and forward.
    float climbLedgeForwardRayDistance = 0, climbLedgeDownRayDistance = 0;
    bool ledgeZoneCanBeClimbed = true;                     ///< Or else only held.
    bool avoidPlayerGrabLedge = false;
    bool canCheckForHangFromLedgeOnGround = true;
    bool onlyHangFromLedgeIfPlayerIsNotMoving = true;
    bool canGrabAnySurfaceOnAirActive = true;
    ref<sceneObject> currentPlayer;                        ///< Who came or went last.
    ref<climbLedgeSystem> climbLedgeManager;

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
