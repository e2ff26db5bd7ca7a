#include "character/traversal/ledgeZoneSystem.h"
#include "character/traversal/climbLedgeSystem.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/collider.h"

void ledgeZoneSystem::triggerEntered(ref<collider> col) { checkTriggerInfo(col, true); }
void ledgeZoneSystem::triggerLeft(ref<collider> col) { checkTriggerInfo(col, false); }

void ledgeZoneSystem::checkTriggerInfo(ref<collider> col, bool isEnter) {
    if (!ledgeZoneActive || !col->object().hasTag(tagToCheck)) return;
    currentPlayer = &col->object();
    climbLedgeManager = partOf(currentPlayer, &playerComponentsManager::mainClimbLedgeSystem);
    if (!climbLedgeManager) return;
    climbLedgeSystem& character = *climbLedgeManager;
    if (avoidPlayerGrabLedge) return character.setAvoidPlayerGrabLedgeValue(isEnter);

    character.setLedgeZoneFoundState(isEnter);
    if (isEnter) character.setNewRaycastDistance(climbLedgeForwardRayDistance, climbLedgeDownRayDistance, checkDownRaycastOffset);
    else character.setOriginalRaycastDistance();
    character.setCanClimbCurrentLedgeZoneState(!isEnter || ledgeZoneCanBeClimbed);
    character.setCanCheckForHangFromLedgeOnGroundState(!isEnter || canCheckForHangFromLedgeOnGround);
    character.setCanGrabAnySurfaceOnAirActiveState(!isEnter || canGrabAnySurfaceOnAirActive);
    if (isEnter) character.setOnlyHangFromLedgeIfPlayerIsNotMovingValue(onlyHangFromLedgeIfPlayerIsNotMoving);
    else character.setOnlyHangFromLedgeIfPlayerIsNotMovingOriginalValue();
}
