// What fists and feet hit, and when they hurt.
#include "blocks/getFrom.h"
#include "core/remoteEventSystem.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/hitCombat.h"
#include "melee/hitWindows.h"
#include "melee/meleeAttackSurfaceInfo.h"
#include "platform/animation/animator.h"
#include "platform/physics/sphereCollider.h"
#include "weapons/firing/shot.h"

static bool matchesLimb(colliderPlace wanted, colliderPlace limb) {
    using enum colliderPlace;
    const bool isLeg = limb == right_leg || limb == left_leg, isArm = limb == right_arm || limb == left_arm;
    if (wanted == both || wanted == limb) return true;
    return (wanted == both_legs && isLeg) || (wanted == both_arms && isArm);
}

void closeCombatSystem::changeCollidersState(bool state, colliderPlace limbs, int combatTypeIndex, int attackIndex) {
    hitWindowRoutine.stop();
    attackEventsRoutine.stop();
    const auto attack = state ? attackAt(combatTypeIndex, attackIndex) : nullptr;
    if (attack) currentAttackCanBeBlocked = !attack->attackCantBeBlocked;
    for (const auto& limb : combatLimbList)
        if (limb->hitCombatManager) {
            hitCombat& hitbox = *limb->hitCombatManager;
            hitbox.setCurrentState(false);
            hitbox.setNewSphereColliderTriggerRadius(limb->originalTriggerRadius);
            hitbox.setCustomDamageCanBeBlockedState(currentAttackCanBeBlocked);
            if (setCanActivateReactionSystemTemporallyState)
                hitbox.setCanActivateReactionSystemTemporallyState(canActivateReactionSystemTemporally);
        }
    limbIndexListOnCurrentAttack.clear();
    hitWindowsPassed = false;
    if (!attack) return;
    for (int i = 0; i < static_cast<int>(combatLimbList.size()); ++i) {
        const auto limb = combatLimbList[i];
        if (!limb->hitCombatManager || !matchesLimb(limbs, limb->limbType)) continue;
        limbIndexListOnCurrentAttack.push_back(i);
        limb->hitCombatManager->setCurrentAttackInfoIndex(combatTypeIndex, attackIndex);
        if (!attack->useDamageTriggerActiveInfo) activateHitbox(*limb->hitCombatManager, *attack);
    }
    if (attack->useDamageTriggerActiveInfo) hitWindowRoutine = runHitWindowsOf(attack);
}

/// Each time anew: who stands inside already is hit, too.
void closeCombatSystem::activateHitbox(hitCombat& hitbox, const combatAttackInfo& attack) {
    if (setCanActivateReactionSystemTemporallyState)
        hitbox.setCanActivateReactionSystemTemporallyState(canActivateReactionSystemTemporally && !attack.ignoreActivateReactionSystem);
    hitbox.setNewDamageReactionID(attack.damageReactionID);
    hitbox.setCurrentState(true);
    hitbox.setMainColliderEnabledState(true);
}

bool closeCombatSystem::hasActiveHitbox() const {
    return std::ranges::any_of(combatLimbList,
            [](const auto& limb) { return limb->hitCombatManager && limb->hitCombatManager->currentlyEnabled; });
}

void closeCombatSystem::setCollidersExtraDamageValue(float extraDamageValue) {
    for (const auto& limb : combatLimbList)
        if (limb->hitCombatManager) limb->hitCombatManager->setCurrentExtraDamageValue(extraDamageValue);
}

void closeCombatSystem::enableOrDisableCloseCombatTriggers(bool state) {
    for (const auto& limb : combatLimbList)
        if (limb->hitCombatManager) limb->hitCombatManager->setMainColliderEnabledState(state);
}

void closeCombatSystem::enableOrDisableTriggers(bool value) {
    if (!value) endFight();
    enableOrDisableCloseCombatTriggers(value && currentPlayerMode);
}

// Windows

routine closeCombatSystem::runHitWindowsOf(shared<combatAttackInfo> attack) {
    if (std::exchange(canCancelBlockToStartAttackActive, false)) {
        logDebug("cancel block");
        reactionCancelRoutine = cancelBlockReaction();
    }
    if (attack->attackCantBeBlocked && useEventsOnAttackCantBeBlocked) eventOnAttackCantBeBlocked();
    const float delayScale = useAnimationPercentageDuration ? attack->duration() / (useAnimationPercentageOver100 ? 100 : 1) : 1;
    const auto& windows = attack->damageTriggerActiveInfoList;
    for (const auto& window : windows)
        if (window->delayToActiveTrigger * delayScale > attack->duration())
            logError("the attack " + attack->Name + " is over before all its windows: it hurts nobody in them", this);
    const auto onWindow = [this, attack](const damageTriggerActiveInfo& window) {
        applyHitWindow(window, *attack);
        return combatPlaying;
    };
    co_await runHitWindows(
            *this, windows, delayScale, [this] { return playbackSpeed(); }, onWindow);
    hitWindowsPassed = true;
    tryResumeGuard();
}

void closeCombatSystem::applyHitWindow(const damageTriggerActiveInfo& window, const combatAttackInfo& attack) {
    for (const int index : std::vector(limbIndexListOnCurrentAttack)) {
        const ref<hitCombat> hitbox = combatLimbList[index]->hitCombatManager;
        if (!hitbox || !combatPlaying) continue;  // what the one before has met may have ended the blow
        if (window.setNewTriggerRadius) hitbox->setNewSphereColliderTriggerRadius(window.newTriggerRadius);
        if (!window.activateDamageTrigger) {
            hitbox->setCurrentState(false);
            continue;
        }
        activateHitbox(*hitbox, attack);
        hitbox->setUseCastAllDamageDetectionState(window.useCastAllDamageDetection);
    }
    if (window.activateDamageTrigger) checkSurfaceFoundOnAttack(false, {}, -1);
}

// Reports

/// A weapon's trigger sends the same message: it is no limb's unless fists fight.
void closeCombatSystem::setDamageDetectedOnTriggerById(int newId) {
    if (!combatPlaying || newId < 0 || newId >= static_cast<int>(combatLimbList.size()) || !combatLimbList[newId]->hitCombatManager) return;
    const hitCombat& hitbox = *combatLimbList[newId]->hitCombatManager;
    checkEventOnDamage(hitbox.currentCombatTypeIndex, hitbox.currentAttackIndex, hitbox.getLastSurfaceDetected(), newId);
}

void closeCombatSystem::setNoDamageDetectedOnTriggerById(ref<sceneObject> objectDetected) {
    if (combatPlaying) checkSurfaceFoundOnAttack(true, objectDetected, -1);
}

void closeCombatSystem::checkEventOnDamage(int combatTypeIndex, int attackIndex, ref<sceneObject> objectDetected, int combatLimbID) {
    const auto attack = attackAt(combatTypeIndex, attackIndex);
    if (!attack) return;
    if (attack->useEventOnDamage) attack->eventOnDamage();
    if (!objectDetected) return;
    if (attack->useRemoteEvent
            && (!attack->checkObjectsToUseRemoteEventsOnDamage || attack->layerToUseRemoteEventsOnDamage.has(objectDetected->layer())))
        remoteEventSystem::callEvents(objectDetected->get<remoteEventSystem>(), attack->remoteEventNameList);
    checkSurfaceFoundOnAttack(true, objectDetected, combatLimbID);
}

void closeCombatSystem::checkSurfaceFoundOnAttack(bool surfaceLocated, ref<sceneObject> lastSurfaceDetected, int combatLimbID) {
    if (!checkSurfaceInfoEnabled) return;
    std::string name = surfaceInfoOnMeleeAttackNameForSwingOnAir;
    rayHit hit;
    if (surfaceLocated && lastSurfaceDetected) {
        if (combatLimbID >= 0) findHitPoint(lastSurfaceDetected, combatLimbList[combatLimbID]->limb, hit);
        const auto surface = meleeImpactEffects::surfaceOf(lastSurfaceDetected);
        if (surface.isIgnored) return;
        name = surface.nameOr(name);
        surfaceLocated = surface.isFound;
        if (surface.info) surface.info->checkEventOnSurfaceDetected();
    } else if (surfaceLocated) logDebug("SURFACE NOT FOUND BY TRIGGER!!!!!!!!!!");
    checkSurfaceFoundOnAttackToProcess(name, surfaceLocated, hit.point, hit.normal, !currentAttackCanBeBlocked);
}

void closeCombatSystem::findHitPoint(ref<sceneObject> hitObject, ref<sceneObject> limb, rayHit& hit) const {
    if (!limb) return;
    const vector3 from = limb->transform.position(), toSurface = meleeImpactEffects::nearestPointOnBounds(hitObject, from) - from;
    if (toSurface != vector3::zero
            && castLineOfFire({from, normalized(toSurface)}, &object(), hit, length(toSurface) + 0.5f, layerMaskToDamage))
        logDebug("SURFACE FOUND " + hit.object->name);
    else logDebug("SURFACE NOT FOUND BY RAYCAST!!!!!!!!!!");
}

void closeCombatSystem::checkSurfaceFoundOnAttackToProcess(const std::string& surfaceName, bool surfaceLocated, vector3 attackPosition,
        vector3 attackNormal, bool ignoreBounceEvent) {
    if (impactEffects.playAndCheckBlowEnd(surfaceInfoOnMeleeAttackList, surfaceName,
                {surfaceLocated, attackPosition, attackNormal, ignoreBounceEvent}, mainAudioSource))
        stopAllAttacks();
}

// For who builds a character

void closeCombatSystem::assignBasicCombatTriggers() {
    if (!hitCombatTemplate) return logWarning("Assign the template of the hit triggers first", this);
    combatLimbList.clear();
    if (!animator) animator = object().getBelow<::animator>(true);
    if (!animator) logWarning("Animator not found in character, make sure it has one assigned", this);

    struct limbSetup {
        bodyBone bone;
        const char* name;
        float damage;
        colliderPlace type;
    };

    for (const limbSetup& p : {limbSetup{bodyBone::leftFoot, "Hit Combat Left Foot", defaultLegHitDamage, colliderPlace::left_leg},
                 {bodyBone::rightFoot, "Hit Combat Right Foot", defaultLegHitDamage, colliderPlace::right_leg},
                 {bodyBone::leftHand, "Hit Combat Left Hand", defaultArmHitDamage, colliderPlace::left_arm},
                 {bodyBone::rightHand, "Hit Combat Right Hand", defaultArmHitDamage, colliderPlace::right_arm}}) {
        const ref<transform> bone = animator ? animator->bone(p.bone) : ref<transform>();
        if (!bone) continue;
        const ref<sceneObject> limb = world().copy(hitCombatTemplate, &bone->object());
        limb->name = p.name;
        limb->transform.setLocalPosition({});
        limb->transform.setLocalRotation({});
        addCombatPlace(bone->object().name, p.damage, limb, p.type);
        if (combatLimbList.back()->hitCombatManager) combatLimbList.back()->hitCombatManager->setMainColliderEnabledState(false);
    }
    udpateHitCombatInfo();
}

void closeCombatSystem::addCombatPlace(const std::string& name, float hitDamage, ref<sceneObject> limb, colliderPlace limbType) {
    combatLimbList.push_back(std::make_shared<combatLimbInfo>(combatLimbInfo{
            name, hitDamage, limb, limbType, getFrom<hitCombat>(limb), getFrom<collider>(limb)}));
}

void closeCombatSystem::udpateHitCombatInfo() {
    for (int i = 0; i < static_cast<int>(combatLimbList.size()); ++i) {
        const combatLimbInfo& limb = *combatLimbList[i];
        if (!limb.hitCombatManager) continue;
        hitCombat& hitbox = *limb.hitCombatManager;
        hitbox.getOwner(&object());
        hitbox.setCustomLayerMask(layerMaskToDamage);
        hitbox.setNewHitDamage(limb.hitDamage);
        hitbox.addForceMultiplier = addForceMultiplier;
        hitbox.setTriggerId(i);
        hitbox.setNewSphereColliderTriggerRadius(limb.originalTriggerRadius);
        hitbox.setCustomTagsToIgnore(useCustomIgnoreTags ? customTagsToIgnoreList : std::vector<std::string>());
    }
}

void closeCombatSystem::removeLimbParts() {
    for (const auto& limb : combatLimbList)
        if (limb->limb) world().destroy(limb->limb);
    for (const auto& hitbox : object().allBelow<hitCombat>(true))
        if (hitbox) world().destroy(&hitbox->object());
    combatLimbList.clear();
}
