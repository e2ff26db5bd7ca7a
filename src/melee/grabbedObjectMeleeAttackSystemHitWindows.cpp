// When the blade hurts. `hitCombat` finds what it sweeps from one step to the next; here it is only switched on and off.
#include "character/locomotion/playerController.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/hitCombat.h"
#include "melee/hitWindows.h"
#include "platform/animation/animator.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/queries.h"

/// A single slash has two: the first begins to hurt, the second ends it.
static std::vector<shared<damageTriggerActiveInfo>> windowsOf(const attackInfo& attack) {
    // The vector is copied but its entries are shared, so a window's delayTriggered reads the same
    // here and in the attack's own list, which switchRangeAttacks looks through later.
    if (!attack.useSingleSlashDamageInfo) return attack.damageTriggerActiveInfoList;
    // A single slash gets two fresh windows each time it is run, so nothing marked on them carries
    // over to the next slash.
    const auto begin = std::make_shared<damageTriggerActiveInfo>(), end = std::make_shared<damageTriggerActiveInfo>();
    begin->delayToActiveTrigger = attack.delayToActivateSingleSlashDamageTrigger;
    end->delayToActiveTrigger = attack.delayToDeactivateSingleSlashDamageTrigger;
    end->activateDamageTrigger = false;
    return {begin, end};
}

/// Its clock stands still while the pose does.
routine grabbedObjectMeleeAttackSystem::runHitWindowsOf(shared<attackInfo> attack) {
    logDebug("activate attack");
    // resetActivateDamageTriggerRoutine looks at damageTriggerInProcess before it starts the
    // windows over.
    const scopedFlag inProcess(damageTriggerInProcess, hitWindowRoutine);
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    // Marks the start, from which resetActivateDamageTriggerRoutine measures its 0.05.
    lastTimeDamageTriggerActivated.setToNow();
    // The hitbox starts switched off and with its ignore list off, whatever the last attack left,
    // so nothing hurts before a window says so. A weapon with a general damage type overrides the
    // type of the attack.
    if (currentHitCombat) {
        currentHitCombat->setCurrentState(false);
        currentHitCombat->setIgnoreDetectedObjectsOnListState(false);
        currentHitCombat->setNewDamageTypeID(weapon->useGeneralDamageTypeID ? weapon->generalDamageTypeID : attack->damageTypeID);
    }
    // windowsOf gives a single slash windows without a limb or size of their own, so the hitbox
    // goes back to the blade and its first size here. In a list of windows, each one sees to that
    // in applyHitWindow.
    if (attack->useSingleSlashDamageInfo) {
        detachHitbox();
        setHitCombatScale(originalHitCombatColliderSize);
    }
    // The return flight uses this list too; during an attack it holds what hitBeyondBlade has
    // already struck.
    detectedObjectsOnReturn.clear();
    const auto windows = windowsOf(*attack);
    allEventsTriggered = false;
    const bool delaysAreFractions = weapon->useAnimationPercentageDuration;
    // Turns a share of the attack into time. For an attack of length 2, a delay of 0.5 is scaled
    // by 2 and falls at 1; counted over 100, a delay of 50 is scaled by 0.02 and falls at 1 as
    // well.
    const float delayScale = delaysAreFractions ? attack->duration() / (weapon->useAnimationPercentageOver100 ? 100 : 1) : 1;
    for (const auto& window : windows)
        if (delaysAreFractions && !attack->useSingleSlashDamageInfo && window->delayToActiveTrigger > 1)
            logWarning(
                    "ERRRORORORROOROROR: DELAY IS HIGHER THAN 1 FIXXXXXXXXXXX----------------------------------------.............................................",
                    this);
    // Does two jobs at each step: it lets the windows still waiting reach beyond the blade, then
    // gives the speed of the clock. That speed is 0 or 1, so an animator at half speed still
    // counts as 1, and so does having no animator.
    const auto hitAndGetSpeed = [this, windows] {
        for (const auto& window : windows)
            if (!window->delayTriggered) hitBeyondBlade(*window);
        return mainAnimator && mainAnimator->speed <= 0 ? 0.f : 1.f;
    };
    const auto onWindow = [this, attack, weapon](const damageTriggerActiveInfo& window) {
        // An attack that has ended in the meantime gets no further window applied.
        if (attackInProcess) applyHitWindow(*attack, window);
        return weapon && attackInProcess;  // whoever was met, or heard of it, may have ended the blow
    };
    co_await runHitWindows(*this, windows, delayScale, hitAndGetSpeed, onWindow);
    // Set once the waiting is over, however it ended. The routine then lives two frames longer,
    // and inProcess, being one of its locals, lives with it.
    allEventsTriggered = true;
    co_await nextFrame();
    co_await nextFrame();
}

// Carries out one window: size and place of the hitbox first, then its damage state, then events
// and range attacks. The hitbox is thus in position before it is switched on.
void grabbedObjectMeleeAttackSystem::applyHitWindow(const attackInfo& attack, const damageTriggerActiveInfo& window) {
    // Without setNewTriggerScale the size left by the window before stays in force.
    if (window.setNewTriggerScale) setHitCombatScale(window.setOriginalScale ? originalHitCombatColliderSize : window.newTriggerScale);
    // Each window chooses its place anew, so a kick followed by a cut brings the hitbox back to
    // the blade. If the limb has no bone, the hitbox stays where it was.
    if (window.changeDamageTriggerToLimb) attachHitboxTo(getCharacterHumanBone(window.limbToPlaceTrigger));
    else detachHitbox();
    if (currentHitCombat) {
        // Within this routine the ignore list is only ever switched on; runHitWindowsOf switches
        // it off again when the next attack starts.
        if (window.activateDamageTrigger && attack.ignoreDetectedObjectsOnList) currentHitCombat->setIgnoreDetectedObjectsOnListState(true);
        currentHitCombat->setNewDamageReactionID(attack.damageReactionID);
        currentHitCombat->setCurrentState(window.activateDamageTrigger);
    }
    // Forgets what the last window struck, so hitBeyondBlade may strike the same target once more
    // for the next one.
    detectedObjectsOnReturn.clear();
    if (window.activateDamageTrigger) checkSurfaceFoundOnAttack(false);
    if (window.useEventOnAttack) window.eventOnAtatck();
    // The event just above may have ended the attack. Without this second look a range attack
    // could begin after stopRangeAttacks had already run.
    if (attackInProcess) switchRangeAttacks(attack, window);
}

void grabbedObjectMeleeAttackSystem::switchRangeAttacks(const attackInfo& attack, const damageTriggerActiveInfo& window) {
    // Held locally, because the events called below may change which profile is current.
    const auto weaponInfo = currentGrabbedWeaponInfo;
    if (!weaponInfo || !weaponInfo->useRangeAttackID) return;
    // Tells whether a window still to come will switch this range attack off. Only such attacks
    // are remembered; one that nobody ends later needs no stopping if the blow is cut short.
    const auto endsLater = [&](int id) {
        return std::ranges::any_of(attack.damageTriggerActiveInfoList, [&](const auto& other) {
            return !other->delayTriggered && other->disableRangeAttackID && other->rangeAttackIDToDisable == id;
        });
    };
    // Walks over a copy, so an event that changes the weapon's list doesn't upset the loop.
    for (const auto& rangeAttack : std::vector(weaponInfo->rangeAttackInfoList)) {
        if (window.useRangeAttackID && rangeAttack->rangeAttackID == window.rangeAttackID) {
            // Remembered before its event is called, so if that event ends the blow,
            // stopRangeAttacks already finds it. Example: the first window starts ID 3 and the
            // second ends it; between the two, ID 3 is in activeRangeAttacks.
            if (endsLater(rangeAttack->rangeAttackID) && !contains(activeRangeAttacks, rangeAttack))
                activeRangeAttacks.push_back(rangeAttack);
            rangeAttack->eventOnRangeAttack();
        }
        if (window.disableRangeAttackID && rangeAttack->rangeAttackID == window.rangeAttackIDToDisable) {
            // Taken off the list before the event, so a stopRangeAttacks called from inside it
            // doesn't end the same attack twice.
            std::erase(activeRangeAttacks, rangeAttack);
            rangeAttack->eventOnDisableRangeAttack();
        }
    }
}

/// The blow is over before the window that would have done it.
void grabbedObjectMeleeAttackSystem::stopRangeAttacks() {
    // The list is emptied before the first event is called, so a nested call finds nothing left to
    // stop.
    for (const auto& rangeAttack : std::exchange(activeRangeAttacks, {})) rangeAttack->eventOnDisableRangeAttack();
}

void grabbedObjectMeleeAttackSystem::resetActivateDamageTriggerRoutine() {
    // Starts the windows of the current attack over, but only while some are running. A call
    // within 0.05 of the last start is dropped, and each new start sets that clock again.
    if (damageTriggerInProcess && lastTimeDamageTriggerActivated.hasElapsed(0.05)) hitWindowRoutine = runHitWindowsOf(currentAttackInfo);
}

// Its shape and place

void grabbedObjectMeleeAttackSystem::setHitCombatScale(vector3 newScale) {
    if (currentHitCombatBoxCollider) currentHitCombatBoxCollider->setSize(newScale);
}

// Null without a player controller; attachHitboxTo then leaves everything where it is.
ref<transform> grabbedObjectMeleeAttackSystem::getCharacterHumanBone(bodyBone boneToFind) const {
    return mainPlayerController ? mainPlayerController->getCharacterHumanBone(static_cast<int>(boneToFind)) : nullptr;
}

// Moves the hitbox, and the weapon's ray origin if it has one, onto a bone. detachHitbox is the
// way back.
void grabbedObjectMeleeAttackSystem::attachHitboxTo(const ref<transform>& bone) {
    if (!bone || !currentHitCombat) return;
    const ref<transform> hitbox = &currentHitCombat->object().transform,
                         rayOrigin = currentGrabPhysicalObjectMeleeAttackSystem->raycastCheckTransformParent;
    // The original poses are noted on the first move only. Going from hand to foot must not
    // overwrite them, or detachHitbox would put the hitbox back on the hand and not on the blade.
    if (!std::exchange(hitCombatParentChanged, true)) {
        originalHitboxPose = {hitbox->parent(), hitbox->localPosition(), hitbox->localRotation()};
        if (rayOrigin) originalRayOriginPose = {rayOrigin->parent(), rayOrigin->localPosition(), rayOrigin->localRotation()};
    }
    // The parent comes first, since the zero pose that follows is meant relative to the bone.
    hitbox->setParent(bone);
    hitbox->setLocalPose({}, {});
    if (!rayOrigin) return;
    // The ray origin hangs from the hitbox, not from the bone directly, so the two move as one.
    rayOrigin->setParent(hitbox);
    rayOrigin->setLocalPose({}, {});
}

void grabbedObjectMeleeAttackSystem::detachHitbox() {
    // Does nothing unless attachHitboxTo has moved the hitbox, so it may be called for each
    // window.
    if (!std::exchange(hitCombatParentChanged, false) || !currentHitCombat || !currentGrabPhysicalObjectMeleeAttackSystem) return;
    const auto restore = [](const ref<transform>& target, const parentedPose& original) {
        if (!target) return;
        target->setParent(original.parent);
        target->setLocalPose(original.position, original.orientation);
    };
    restore(&currentHitCombat->object().transform, originalHitboxPose);
    restore(currentGrabPhysicalObjectMeleeAttackSystem->raycastCheckTransformParent, originalRayOriginPose);
}

// Beyond the blade

/// While an earlier window is open, the next one may reach farther than the blade.
void grabbedObjectMeleeAttackSystem::hitBeyondBlade(const damageTriggerActiveInfo& window) {
    // The settings asked are those of the waiting window, while the hitbox must already be
    // switched on by an earlier one.
    if (!checkSurfacesWithCapsuleRaycastEnabled || !window.checkSurfacesWithCapsuleRaycast || !window.activateDamageTrigger) return;
    if (!currentHitCombat || !currentHitCombat->currentlyEnabled) return;
    for (const auto& hitCollider : checkSurfacesDetectedRaycast(window.checkSurfaceCapsuleRaycastRadius)) {
        // Both the collider and the hitbox are looked at again on each turn, because the hit
        // before may have removed either.
        if (!hitCollider || !currentHitCombat || contains(detectedObjectsOnReturn, ref<sceneObject>(&hitCollider->object()))) continue;
        // Noted before the hit is passed on. The capsule finds the same thing again at the next
        // step, and this entry keeps it from being struck again within the window.
        detectedObjectsOnReturn.push_back(&hitCollider->object());
        currentHitCombat->checkTriggerInfo(hitCollider, true);
    }
}

// Gathers what lies in a capsule ahead of the ray origin, on the layers the hitbox itself can hit.
// The width comes from the window, while the weapon gives the length.
std::vector<ref<collider>> grabbedObjectMeleeAttackSystem::checkSurfacesDetectedRaycast(float capsuleRadius) const {
    if (!raycastCheckTransfrom || !currentHitCombat || !currentGrabPhysicalObjectMeleeAttackSystem) return {};
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    // The ends are drawn in by the weapon's radius, but at most to the middle, so they can't
    // cross. At distance 2 and radius 0.5 the points lie at 0.5 and 1.5; at distance 1 and radius
    // 3 both lie at 0.5.
    const float distanceToTarget = weapon.capsuleCastDistance, inset = std::min(weapon.capsuleCastRadius, distanceToTarget / 2);
    const vector3 rayDirection = raycastCheckTransfrom->forward(), currentRayOriginPosition = raycastCheckTransfrom->position(),
                  currentRayTargetPosition = currentRayOriginPosition + rayDirection * distanceToTarget;
    const vector3 point1 = currentRayOriginPosition + rayDirection * inset, point2 = currentRayTargetPosition - rayDirection * inset;
    return overlapCapsule(point1, point2, capsuleRadius, currentHitCombat->layerMask);
}
