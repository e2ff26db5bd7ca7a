#include "character/traversal/ledgeZoneSystem.h"
#include "character/traversal/climbLedgeSystem.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/collider.h"

void ledgeZoneSystem::triggerEntered(ref<collider> col) { checkTriggerInfo(col, true); }
void ledgeZoneSystem::triggerLeft(ref<collider> col) { checkTriggerInfo(col, false); }

/// Who is hidden, limp or destroyed in here leaves it, too.
void ledgeZoneSystem::frame() { for (const auto& who : inside.takeGone()) change(who, false); }
void ledgeZoneSystem::switchedOff() {
    for (const auto& who : inside.all()) change(who, false);
    inside.clear();
}

void ledgeZoneSystem::checkTriggerInfo(ref<collider> col, bool isEnter) {
    const ref<sceneObject> who = &col->object();
    if (!who->hasTag(tagToCheck) || (!ledgeZoneActive && !inside.has(who))) return;
    if (isEnter) inside.enter(col, who);
    else inside.leave(col);
    change(who, isEnter);
}
void ledgeZoneSystem::change(const ref<sceneObject>& character, bool isEnter) {
    currentPlayer = character;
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
