// What happens to the weapon, and how it comes into the hand and leaves it. Blows, windows, kinds, guard and throw have files of their own.
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "abilities/stats/staminaSystem.h"
#include "blocks/fill.h"
#include "blocks/named.h"
#include "blocks/riding.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/remoteEventSystem.h"
#include "damage/health.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/hitCombat.h"
#include "melee/matchPlayerToTargetSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/rigidBody.h"

void grabbedObjectMeleeAttackSystem::created() {
    fillFrom(object(), mainMatchPlayerToTargetSystem, mainRemoteEventSystem, mainPlayerController, mainGrabObjects, mainStaminaSystem, mainAnimator,
        mainMeleeWeaponsGrabbedManager, mainHealth, mainAudioSource);
    if (!playerControllerSceneObject) playerControllerSceneObject = &object();
}
/// The weapon stays in his hand.
void grabbedObjectMeleeAttackSystem::switchedOff() {
    stopDisableMeleeAttackInputPausedStateWithDurationRoutine();
    disableCurrentAttackInProcess();
    disableBlockStateInProcess();
    endCutting();
    endThrow();
}
void grabbedObjectMeleeAttackSystem::become(states next) {
    now = next;
    grabbedObjectMeleeAttackActive = carryingObject = now != states::none;
    attackInProcess = now == states::blow;
    blockActive = now == states::guard;
    cuttingModeActive = now == states::cutting;
    objectThrown = now >= states::leaving;
    objectThrownTravellingToTarget = now == states::flying;
    returningThrownObject = now == states::returning;
    surfaceDetected = now == states::lying && surfaceDetecetedOnObjectThrown;
    surfaceNotFound = now == states::lying && !surfaceDetected;
}

// Taken

void grabbedObjectMeleeAttackSystem::setNewGrabPhysicalObjectMeleeAttackSystem(ref<grabPhysicalObjectMeleeAttackSystem> newGrabPhysicalObjectMeleeAttackSystem) {
    if (!grabbedObjectMeleeAttackEnabled) return;
    const auto weapon = newGrabPhysicalObjectMeleeAttackSystem;
    if (!weapon) return removeGrabPhysicalObjectMeleeAttackSystem();
    const auto kind = lastNamed(grabbedWeaponInfoList, weapon->weaponInfoName);
    if (!kind) return logWarning("nobody has taught " + object().name + " to fight with a \"" + weapon->weaponInfoName + "\"", this);
    currentGrabPhysicalObjectMeleeAttackSystem = weapon;
    currentGrabbedObjectTransform = &weapon->object().transform;
    currentObjectRigidbody = weapon->object().get<rigidBody>();
    objectRotationPoint = weapon->objectRotationPoint;
    objectRotationPointParent = weapon->objectRotationPointParent;
    raycastCheckTransfrom = weapon->raycastCheckTransfrom;
    attackListCount = weapon->getAttackListCount();
    become(states::ready);
    if (mainPlayerController) mainPlayerController->setPlayerUsingMeleeWeaponsState(true);
    takeBlade(*kind);
    if (weapon->disableMeleeObjectCollider) setGrabbedObjectClonnedColliderEnabledState(false);
    meleeAttackTypesAmount.clear();
    for (const std::string& type : meleeAttackTypes) meleeAttackTypesAmount.push_back(attacksOfType(type));
    weapon->useCustomReferencePositionToKeepObjectMesh = kind->useCustomReferencePositionToKeepObjectMesh;
    if (kind->useCustomReferencePositionToKeepObjectMesh) weapon->customReferencePositionToKeepObjectMesh = kind->customReferencePositionToKeepObjectMesh;
    checkGrabbedWeaponInfoStateAtStart(weapon->weaponInfoName, true);
    checkEventOnGrabDropObject(true);
    if (mainMeleeWeaponsGrabbedManager && weapon) mainMeleeWeaponsGrabbedManager->checkWeaponToStore(weapon->weaponName, &weapon->object());
    if (!weapon || weapon != currentGrabPhysicalObjectMeleeAttackSystem) return;        // whoever heard of it wants another one
    if (weapon->isObjectThrown()) callBackFromWhereItLay();
    else checkGrabbedMeleeWeaponLocalPositionRotationValues();
    if (currentGrabPhysicalObjectSystem) currentGrabPhysicalObjectSystem->setLastParentAssigned({});
    checkIfCarryingShieldActive();
    if (weapon && weapon->useAbilitiesListToEnableOnWeapon) MVX_Utils::enableOrDisableAbilityGroupByName(&object().transform, true, weapon->abilitiesListToEnableOnWeapon);
}
/// It was thrown and then put away: now it comes from there.
void grabbedObjectMeleeAttackSystem::callBackFromWhereItLay() {
    trace("return weapon thrown");
    become(states::lying);
    hangOn(currentGrabbedObjectTransform, {});
    if (currentGrabPhysicalObjectSystem)
        currentGrabbedObjectTransform->setPose(currentGrabPhysicalObjectSystem->getLastPositionBeforeGrabbed(),
            currentGrabPhysicalObjectSystem->getLastRotationBeforeGrabbed());
    returnObject();                                     // he may have asked for it in a menu, where keys do nothing
}
/// A shield without a weapon has none.
void grabbedObjectMeleeAttackSystem::takeBlade(const grabbedWeaponInfo& kind) {
    currentHitCombat = currentGrabPhysicalObjectMeleeAttackSystem->getMainHitCombat();
    if (!currentHitCombat) return;
    hitCombat& blade = *currentHitCombat;
    bladeBefore = {blade.layerMask, blade.useIgnoreTags, blade.tagsToIgnoreList, blade.sendMessageOnDamageDetected, blade.useCustomObjectToSendMessage, blade.customObjectToSendMessage};
    if (useCustomLayerToDetectSurfaces) blade.setCustomLayerMask(customLayerToDetectSurfaces);
    blade.setCustomTagsToIgnore(useCustomIgnoreTags ? customTagsToIgnoreList : std::vector<std::string>());
    blade.setCustomDamageCanBeBlockedState(true);
    const auto shape = blade.getMainCollider();
    currentHitCombatBoxCollider = shape ? shape->object().get<boxCollider>() : nullptr;
    if (currentHitCombatBoxCollider) originalHitCombatColliderSize = currentHitCombatBoxCollider->size;
    originalHitCombatColliderPosition = blade.object().transform.localPosition();
    blade.getOwner(playerControllerSceneObject);
    blade.setMainColliderEnabledState(true);
    blade.setSendMessageOnDamageDetectedState(kind.useEventsOnDamageDetected);
    blade.useCustomObjectToSendMessage = true;
    blade.customObjectToSendMessage = &object();
}

// Let go

void grabbedObjectMeleeAttackSystem::removeGrabPhysicalObjectMeleeAttackSystem() {
    if (carryingObject && attackKeyIsDown) setPressUpState();               // nobody would hear of it later
    if (!carryingObject) return;
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;         // none: it was destroyed
    const bool wasThrown = objectThrown, isElsewhere = now == states::flying || now == states::lying;
    stopDisableMeleeAttackInputPausedStateWithDurationRoutine();
    meleeAttackInputPaused = false;
    attackRoutine.stop();
    resumeState();
    disableBlockStateInProcess();
    endCutting();
    drawOrSheatheShield(false);
    throwRoutine.stop();
    returnRoutine.stop();
    if (wasThrown) settlePivot();
    giveBladeBack();
    if (weapon) {
        if (wasThrown && weapon->useTrailOnThrowReturn) weapon->setTrailActiveState(false);
        weapon->setMainObjectColliderEnabledState(true);                    // off since a launch
        previousStrafeMode = weapon->wasStrafeModeActivePreviously();
        weapon->setPreviousStrafeModeState(false);
    }
    surfaceDetecetedOnObjectThrown = {};                // the next one has not been thrown there
    isAttachedToSurface = false;
    become(states::none);
    shieldActive = false;
    currentGrabPhysicalObjectMeleeAttackSystem = {};
    currentGrabPhysicalObjectSystem = {};
    currentHitCombat = {};
    currentHitCombatBoxCollider = {};
    objectRotationPoint = objectRotationPointParent = raycastCheckTransfrom = {};
    if (mainPlayerController) mainPlayerController->setPlayerUsingMeleeWeaponsState(false);
    const auto thing = weapon ? ref<sceneObject>(&weapon->object()) : nullptr;
    const auto kind = currentGrabbedWeaponInfo;
    undoProfile();
    updateShieldStateOnAnimator();
    // Others hear of it now, and may have the next one taken.
    if (weapon && removeWeaponsFromManager && mainMeleeWeaponsGrabbedManager) mainMeleeWeaponsGrabbedManager->checkToDropWeaponFromList(weapon->weaponName);
    if (weapon && (removeWeaponsFromManager || !isElsewhere)) weapon->setObjectThrownState(false);  // that one asked
    if (weapon && weapon->useAbilitiesListToDisableOnWeapon) MVX_Utils::enableOrDisableAbilityGroupByName(&object().transform, false, weapon->abilitiesListToDisableOnWeapon);
    if (wasThrown) eventOnDropObjectWhenIsThrown();
    if (kind) tellOfDrop(*kind, thing);
    if (!carryingObject) checkEventOnGrabDropObject(false);
}
void grabbedObjectMeleeAttackSystem::giveBladeBack() {
    if (!currentHitCombat) return;
    hitCombat& blade = *currentHitCombat;
    blade.setMainColliderEnabledState(false);
    blade.setCurrentState(false);
    blade.getOwner({});
    blade.layerMask = bladeBefore.layers;
    blade.useIgnoreTags = bladeBefore.useIgnoreTags;
    blade.tagsToIgnoreList = bladeBefore.tagsToIgnore;
    blade.sendMessageOnDamageDetected = bladeBefore.tells;
    blade.useCustomObjectToSendMessage = bladeBefore.tellsAnother;
    blade.customObjectToSendMessage = bladeBefore.told;
}
