// When the blade hurts. It looks itself through all that it sweeps from one step to the next; here it is only switched on and off.
#include "character/locomotion/playerController.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/hitCombat.h"
#include "platform/animation/animator.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/queries.h"

static double delayIn(const grabPhysicalObjectMeleeAttackSystem& weapon, const attackInfo& blow, float delay) {
    if (!weapon.useAnimationPercentageDuration) return delay;
    return delay * blow.length() / (weapon.useAnimationPercentageOver100 ? 100 : 1);
}

/// Its clock stands still while the pose does.
routine grabbedObjectMeleeAttackSystem::activateDamageTriggerCoroutine(std::shared_ptr<attackInfo> blow) {
    if (showDebugPrint) logInformation("activate attack", this);
    const whileRunning inProcess(damageTriggerInProcess, damageWindows);
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;
    lastTimeDamageTriggerActivated.set();
    if (currentHitCombat) {
        currentHitCombat->setCurrentState(false);
        currentHitCombat->setIgnoreDetectedObjectsOnListState(false);
        currentHitCombat->setNewDamageTypeID(weapon->useGeneralDamageTypeID ? weapon->generalDamageTypeID : blow->damageTypeID);
    }
    const auto windows = windowsOf(*blow);
    allEventsTriggered = windows.empty();
    if (blow->useSingleSlashDamageInfo) {
        putBladeBack();
        setHitCombatScale(originalHitCombatColliderSize);
    }
    detectedObjectsOnReturn.clear();
    double begin = gameTime().time;
    std::size_t triggered = 0;
    while (triggered < windows.size()) {
        for (const auto& window : windows) {
            if (window->delayTriggered) continue;
            if (gameTime().time <= begin + window->calculatedPercentageAttackDuration) {
                sweepBefore(*window);
                continue;
            }
            if (wouldEndUnseen(*window)) break;                 // the later ones wait as well, or it would close them
            window->delayTriggered = true;
            allEventsTriggered = ++triggered == windows.size();
            openOrCloseWindow(*blow, *window);
            if (!weapon || !attackInProcess) co_return;         // whoever heard of it has ended the blow
        }
        co_await nextFrame();
        if (mainAnimator && mainAnimator->speed <= 0) begin += frameTime();
    }
    if (!windows.empty()) co_await nextFrame();
}
/// A single slash is a blow with two of them. All know their delays in seconds then.
std::vector<std::shared_ptr<damageTriggerActiveInfo>> grabbedObjectMeleeAttackSystem::windowsOf(const attackInfo& blow) const {
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    auto windows = blow.damageTriggerActiveInfoList;
    if (blow.useSingleSlashDamageInfo) {
        windows = {std::make_shared<damageTriggerActiveInfo>(), std::make_shared<damageTriggerActiveInfo>()};
        windows[0]->delayToActiveTrigger = blow.delayToActivateSingleSlashDamageTrigger;
        windows[1]->delayToActiveTrigger = blow.delayToDeactivateSingleSlashDamageTrigger;
        windows[1]->activateDamageTrigger = false;
    }
    for (const auto& window : windows) {
        window->delayTriggered = false;
        window->calculatedPercentageAttackDuration = static_cast<float>(delayIn(weapon, blow, window->delayToActiveTrigger));
        if (weapon.useAnimationPercentageDuration && !blow.useSingleSlashDamageInfo && window->delayToActiveTrigger > 1)
            logWarning("ERRRORORORROOROROR: DELAY IS HIGHER THAN 1 FIXXXXXXXXXXX----------------------------------------.............................................", this);
    }
    return windows;
}
/// At many frames a second it could be over before the physics has taken a step.
bool grabbedObjectMeleeAttackSystem::wouldEndUnseen(const damageTriggerActiveInfo& window) const {
    if (window.activateDamageTrigger || !currentHitCombat || !currentHitCombat->currentlyEnabled) return false;
    return gameTime().stepCount <= stepOfOpening && window.calculatedPercentageAttackDuration > delayOfOpening;
}
void grabbedObjectMeleeAttackSystem::openOrCloseWindow(const attackInfo& blow, const damageTriggerActiveInfo& window) {
    if (window.activateDamageTrigger) {
        stepOfOpening = gameTime().stepCount;
        delayOfOpening = window.calculatedPercentageAttackDuration;
    }
    if (window.setNewTriggerScale) setHitCombatScale(window.setOriginalScale ? originalHitCombatColliderSize : window.newTriggerScale);
    if (window.changeDamageTriggerToLimb) hangBladeOn(getCharacterHumanBone(window.limbToPlaceTrigger));
    else putBladeBack();
    if (currentHitCombat) {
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
    const auto endsLater = [&](int id) {
        return std::ranges::any_of(blow.damageTriggerActiveInfoList, [&](const auto& other) { return !other->delayTriggered && other->disableRangeAttackID && other->rangeAttackIDToDisable == id; });
    };
    for (const auto& shot : std::vector(kind->rangeAttackInfoList)) {
        if (window.useRangeAttackID && shot->rangeAttackID == window.rangeAttackID) {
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
        if (!met || !currentHitCombat || contains(detectedObjectsOnReturn, ref<sceneObject>(&met->object()))) continue;
        detectedObjectsOnReturn.push_back(&met->object());
        currentHitCombat->checkTriggerInfo(met, true);
    }
}
std::vector<ref<collider>> grabbedObjectMeleeAttackSystem::checkSurfacesDetectedRaycast(float capsuleRadius) const {
    if (!raycastCheckTransfrom || !currentHitCombat || !currentGrabPhysicalObjectMeleeAttackSystem) return {};
    const grabPhysicalObjectMeleeAttackSystem& weapon = *currentGrabPhysicalObjectMeleeAttackSystem;
    const float distanceToTarget = weapon.capsuleCastDistance, inset = std::min(weapon.capsuleCastRadius, distanceToTarget / 2);
    const vector3 rayDirection = raycastCheckTransfrom->forward(), currentRayOriginPosition = raycastCheckTransfrom->position(),
        currentRayTargetPosition = currentRayOriginPosition + rayDirection * distanceToTarget;
    const vector3 point1 = currentRayOriginPosition + rayDirection * inset, point2 = currentRayTargetPosition - rayDirection * inset;
    return overlapCapsule(point1, point2, capsuleRadius, currentHitCombat->layerMask);
}
