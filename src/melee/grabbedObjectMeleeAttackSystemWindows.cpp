// When the blade hurts. It looks itself through all that it sweeps from one step to the next; here it is only switched on and off.
#include "character/locomotion/playerController.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/hitCombat.h"
#include "melee/hurtingWindows.h"
#include "platform/animation/animator.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/queries.h"

/// A single slash is a blow with two of them.
static std::vector<shared<damageTriggerActiveInfo>> windowsOf(const attackInfo& blow) {
    if (!blow.useSingleSlashDamageInfo) return blow.damageTriggerActiveInfoList;
    const auto begin = std::make_shared<damageTriggerActiveInfo>(), end = std::make_shared<damageTriggerActiveInfo>();
    begin->delayToActiveTrigger = blow.delayToActivateSingleSlashDamageTrigger;
    end->delayToActiveTrigger = blow.delayToDeactivateSingleSlashDamageTrigger;
    end->activateDamageTrigger = false;
    return {begin, end};
}

/// Its clock stands still while the pose does.
routine grabbedObjectMeleeAttackSystem::activateDamageTriggerCoroutine(shared<attackInfo> blow) {
    trace("activate attack");
    // The blow is held by value, so it outlives any change of currentAttackInfo between frames.
    // inProcess lasts as long as the coroutine, which includes the two frames waited at the end.
    const whileRunning inProcess(damageTriggerInProcess, damageWindows);
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    lastTimeDamageTriggerActivated.set();
    // Off first, which forgets what the last blow touched. The ignore flag goes back too, since a
    // window of that blow may have left it on.
    if (currentHitCombat) {
        currentHitCombat->setCurrentState(false);
        currentHitCombat->setIgnoreDetectedObjectsOnListState(false);
        currentHitCombat->setNewDamageTypeID(weapon->useGeneralDamageTypeID ? weapon->generalDamageTypeID : blow->damageTypeID);
    }
    if (blow->useSingleSlashDamageInfo) {
        putBladeBack();
        setHitCombatScale(originalHitCombatColliderSize);
    }
    detectedObjectsOnReturn.clear();
    const auto windows = windowsOf(*blow);
    allEventsTriggered = false;
    const bool inShares = weapon->useAnimationPercentageDuration;
    // What one of delay stands for. In a blow of length 1.2, a delay of 50 out of 100 gives 50 *
    // 0.012 = 0.6, and 0.5 out of 1 gives 0.5 * 1.2 = 0.6. Without shares, delays count as they
    // are.
    const float unit = inShares ? blow->length() / (weapon->useAnimationPercentageOver100 ? 100 : 1) : 1;
    for (const auto& window : windows)
        if (inShares && !blow->useSingleSlashDamageInfo && window->delayToActiveTrigger > 1)
            logWarning("ERRRORORORROOROROR: DELAY IS HIGHER THAN 1 FIXXXXXXXXXXX----------------------------------------.............................................", this);
    // Only windows still to come reach out. The answer is the pace of the clock: 0 while the
    // animator's speed is 0 or less, otherwise 1, so a pose at half speed does not halve it.
    const auto sweep = [this, windows] {
        for (const auto& window : windows) if (!window->delayTriggered) sweepBefore(*window);
        return mainAnimator && mainAnimator->speed <= 0 ? 0.f : 1.f;
    };
    // An ended blow opens nothing more. Both conditions are read after the window has run, because
    // its events can change them.
    const auto due = [this, blow, weapon](const damageTriggerActiveInfo& window) {
        if (attackInProcess) openOrCloseWindow(*blow, window);
        return weapon && attackInProcess;      // whoever was met, or heard of it, may have ended the blow
    };
    co_await hurtingWindows(*this, windows, unit, sweep, due);
    allEventsTriggered = true;
    co_await nextFrame();
    co_await nextFrame();
}
// Size and place are settled before setCurrentState, because switching the hitbox on takes its
// present pose as the start of the sweep. The events come after that, and since they may end the
// blow, attackInProcess is asked again before shots are fired.
void grabbedObjectMeleeAttackSystem::openOrCloseWindow(const attackInfo& blow, const damageTriggerActiveInfo& window) {
    if (window.setNewTriggerScale) setHitCombatScale(window.setOriginalScale ? originalHitCombatColliderSize : window.newTriggerScale);
    if (window.changeDamageTriggerToLimb) hangBladeOn(getCharacterHumanBone(window.limbToPlaceTrigger));
    else putBladeBack();
    if (currentHitCombat) {
        // With this on, a character already on the hitbox's list can be hurt again through another
        // of his colliders. Closing the window leaves it on; the start of the next blow takes it
        // back.
        if (window.activateDamageTrigger && blow.ignoreDetectedObjectsOnList) currentHitCombat->setIgnoreDetectedObjectsOnListState(true);
        currentHitCombat->setNewDamageReactionID(blow.damageReactionID);
        currentHitCombat->setCurrentState(window.activateDamageTrigger);
    }
    detectedObjectsOnReturn.clear();
    if (window.activateDamageTrigger) checkSurfaceFoundOnAttack(false);
    if (window.useEventOnAttack) window.eventOnAtatck();
    if (attackInProcess) fireFrom(blow, window);
}
void grabbedObjectMeleeAttackSystem::fireFrom(const attackInfo& blow, const damageTriggerActiveInfo& window) {
    const auto kind = currentGrabbedWeaponInfo;
    if (!kind || !kind->useRangeAttackID) return;
    // True if a window still to come disables this ID. Only such shots enter firing, the list that
    // ceaseFire ends early; a shot that no later window ends is started and then left alone.
    const auto endsLater = [&](int id) {
        return std::ranges::any_of(blow.damageTriggerActiveInfoList, [&](const auto& other) { return !other->delayTriggered && other->disableRangeAttackID && other->rangeAttackIDToDisable == id; });
    };
    // The loop runs over a copy, because the events it calls may change the weapon's list.
    for (const auto& shot : std::vector(kind->rangeAttackInfoList)) {
        if (window.useRangeAttackID && shot->rangeAttackID == window.rangeAttackID) {
            // Say one window starts ID 3 and a later one disables it: the shot waits in firing
            // until that window takes it out. If the blow breaks off sooner, ceaseFire calls the
            // end event instead.
            if (endsLater(shot->rangeAttackID) && !contains(firing, shot)) firing.push_back(shot);
            shot->eventOnRangeAttack();
        }
        if (window.disableRangeAttackID && shot->rangeAttackID == window.rangeAttackIDToDisable) {
            std::erase(firing, shot);
            shot->eventOnDisableRangeAttack();
        }
    }
}
/// The blow is over before the window that would have done it.
void grabbedObjectMeleeAttackSystem::ceaseFire() { for (const auto& shot : std::exchange(firing, {})) shot->eventOnDisableRangeAttack(); }
void grabbedObjectMeleeAttackSystem::resetActivateDamageTriggerRoutine() {
    // Begins again from the first window, but only while a run is going and its start lies more
    // than 0.05 back, so calls close together restart it once.
    if (damageTriggerInProcess && lastTimeDamageTriggerActivated.isOver(0.05)) damageWindows = activateDamageTriggerCoroutine(currentAttackInfo);
}

// Its shape and place

void grabbedObjectMeleeAttackSystem::setHitCombatScale(vector3 newScale) { if (currentHitCombatBoxCollider) currentHitCombatBoxCollider->setSize(newScale); }
ref<transform> grabbedObjectMeleeAttackSystem::getCharacterHumanBone(bodyBone boneToFind) const {
    return mainPlayerController ? mainPlayerController->getCharacterHumanBone(static_cast<int>(boneToFind)) : nullptr;
}
void grabbedObjectMeleeAttackSystem::hangBladeOn(const ref<transform>& bone) {
    if (!bone || !currentHitCombat) return;
    const ref<transform> blade = &currentHitCombat->object().transform, eye = currentGrabPhysicalObjectMeleeAttackSystem->raycastCheckTransformParent;
    // Only the first move notes the place on the weapon. Going on from hand to foot must not note
    // it again, or the hand would become the place to return to.
    if (!std::exchange(hitCombatParentChanged, true)) {
        bladeHungOn = {blade->parent(), blade->localPosition(), blade->localRotation()};
        if (eye) eyeHungOn = {eye->parent(), eye->localPosition(), eye->localRotation()};
    }
    blade->setParent(bone);
    blade->setLocalPose({}, {});
    if (!eye) return;
    eye->setParent(blade);
    eye->setLocalPose({}, {});
}
void grabbedObjectMeleeAttackSystem::putBladeBack() {
    // Does nothing unless hangBladeOn moved the blade, so each window without a limb can call it.
    if (!std::exchange(hitCombatParentChanged, false) || !currentHitCombat || !currentGrabPhysicalObjectMeleeAttackSystem) return;
    const auto hang = [](const ref<transform>& what, const placeOnWeapon& where) {
        if (!what) return;
        what->setParent(where.parent);
        what->setLocalPose(where.position, where.turned);
    };
    hang(&currentHitCombat->object().transform, bladeHungOn);
    hang(currentGrabPhysicalObjectMeleeAttackSystem->raycastCheckTransformParent, eyeHungOn);
}

// Beyond the blade

/// While an earlier window is open, the next one may reach farther than the blade.
void grabbedObjectMeleeAttackSystem::sweepBefore(const damageTriggerActiveInfo& window) {
    if (!checkSurfacesWithCapsuleRaycastEnabled || !window.checkSurfacesWithCapsuleRaycast || !window.activateDamageTrigger) return;
    if (!currentHitCombat || !currentHitCombat->currentlyEnabled) return;
    for (const auto& met : checkSurfacesDetectedRaycast(window.checkSurfaceCapsuleRaycastRadius)) {
        // A hit may take the weapon away, so currentHitCombat is tested for each collider. Noting
        // the object before reporting it keeps its other colliders from reporting it again until
        // the next window clears the list.
        if (!met || !currentHitCombat || contains(detectedObjectsOnReturn, ref<sceneObject>(&met->object()))) continue;
        detectedObjectsOnReturn.push_back(&met->object());
        currentHitCombat->checkTriggerInfo(met, true);
    }
}
std::vector<ref<collider>> grabbedObjectMeleeAttackSystem::checkSurfacesDetectedRaycast(float capsuleRadius) const {
    if (!raycastCheckTransfrom || !currentHitCombat || !currentGrabPhysicalObjectMeleeAttackSystem) return {};
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    // The capsule's end points move inward, at most to the middle. Distance 2 and radius 0.3 put
    // them at 0.3 and 1.7; distance 0.4 puts both at 0.2, which leaves a ball. The capsule's width
    // comes from the window's radius instead.
    const float distanceToTarget = weapon.capsuleCastDistance, inset = std::min(weapon.capsuleCastRadius, distanceToTarget / 2);
    const vector3 rayDirection = raycastCheckTransfrom->forward(), currentRayOriginPosition = raycastCheckTransfrom->position(),
        currentRayTargetPosition = currentRayOriginPosition + rayDirection * distanceToTarget;
    const vector3 point1 = currentRayOriginPosition + rayDirection * inset, point2 = currentRayTargetPosition - rayDirection * inset;
    return overlapCapsule(point1, point2, capsuleRadius, currentHitCombat->layerMask);
}
