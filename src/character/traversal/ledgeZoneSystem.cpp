#include "character/traversal/ledgeZoneSystem.h"
#include "character/traversal/climbLedgeSystem.h"
#include "core/playerComponentsManager.h"

void ledgeZoneSystem::handleEnterOrLeave(const ref<sceneObject>&, bool isEnter) {
    climbLedgeManager = partOf(currentPlayer, &playerComponentsManager::mainClimbLedgeSystem);
    if (!climbLedgeManager) return;
    climbLedgeSystem& ledges = *climbLedgeManager;
    if (avoidPlayerGrabLedge) return ledges.setAvoidPlayerGrabLedgeValue(isEnter);

    ledges.setLedgeZoneFoundState(isEnter);
    if (isEnter) ledges.setNewRaycastDistance(climbLedgeForwardRayDistance, climbLedgeDownRayDistance, checkDownRaycastOffset);
    else ledges.setOriginalRaycastDistance();
    ledges.setCanClimbCurrentLedgeZoneState(!isEnter || ledgeZoneCanBeClimbed);
    ledges.setCanCheckForHangFromLedgeOnGroundState(!isEnter || canCheckForHangFromLedgeOnGround);
    ledges.setCanGrabAnySurfaceOnAirActiveState(!isEnter || canGrabAnySurfaceOnAirActive);
    if (isEnter) ledges.setOnlyHangFromLedgeIfPlayerIsNotMovingValue(onlyHangFromLedgeIfPlayerIsNotMoving);
    else ledges.setOnlyHangFromLedgeIfPlayerIsNotMovingOriginalValue();
}
