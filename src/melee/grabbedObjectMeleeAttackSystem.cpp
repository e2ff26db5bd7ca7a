// What happens to the weapon, and how it comes into the hand and leaves it. Blows, windows, kinds, guard and throw have files of their own.
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "abilities/stats/staminaSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/named.h"
#include "blocks/reparent.h"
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
    assignMissing(object(), mainMatchPlayerToTargetSystem, mainRemoteEventSystem, mainPlayerController, mainGrabObjects, mainStaminaSystem,
            mainAnimator, mainMeleeWeaponsGrabbedManager, mainHealth, mainAudioSource);
    // acquireHitbox names this object as the owner of the hitbox, so it falls back to the
    // character itself.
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

// All these flags follow from the one state, so they cannot contradict each other. A flag written
// directly would last only until the next call.
void grabbedObjectMeleeAttackSystem::setState(states next) {
    currentState = next;
    grabbedObjectMeleeAttackActive = carryingObject = currentState != states::none;
    attackInProcess = currentState == states::attacking;
    blockActive = currentState == states::blocking;
    cuttingModeActive = currentState == states::cutting;
    // Relies on the order of the enumerators: throwing, flying, landed and returning all count as
    // out of the hand.
    objectThrown = currentState >= states::throwing;
    objectThrownTravellingToTarget = currentState == states::flying;
    returningThrownObject = currentState == states::returning;
    // surfaceDetecetedOnObjectThrown has to be assigned before the state becomes landed; set
    // later, it would leave surfaceNotFound true. In any other state both flags are false.
    surfaceDetected = currentState == states::landed && surfaceDetecetedOnObjectThrown;
    surfaceNotFound = currentState == states::landed && !surfaceDetected;
}

// Taken

void grabbedObjectMeleeAttackSystem::setNewGrabPhysicalObjectMeleeAttackSystem(ref<grabPhysicalObjectMeleeAttackSystem>
                newGrabPhysicalObjectMeleeAttackSystem) {
    if (!grabbedObjectMeleeAttackEnabled) return;
    const auto weapon = newGrabPhysicalObjectMeleeAttackSystem;
    if (!weapon) return removeGrabPhysicalObjectMeleeAttackSystem();
    // Searched before anything is changed: a kind without a profile leaves the character with what
    // he had.
    const auto weaponInfo = lastNamed(grabbedWeaponInfoList, weapon->weaponInfoName);
    if (!weaponInfo) return logWarning("nobody has taught " + object().name + " to fight with a \"" + weapon->weaponInfoName + "\"", this);
    currentGrabPhysicalObjectMeleeAttackSystem = weapon;
    currentGrabbedObjectTransform = &weapon->object().transform;
    currentObjectRigidbody = weapon->object().get<rigidBody>();
    objectRotationPoint = weapon->objectRotationPoint;
    objectRotationPointParent = weapon->objectRotationPointParent;
    raycastCheckTransfrom = weapon->raycastCheckTransfrom;
    attackListCount = weapon->getAttackListCount();
    setState(states::ready);
    if (mainPlayerController) mainPlayerController->setPlayerUsingMeleeWeaponsState(true);
    // Uses currentGrabPhysicalObjectMeleeAttackSystem without checking it, so the assignment above
    // must come first.
    acquireHitbox(*weaponInfo);
    if (weapon->disableMeleeObjectCollider) setGrabbedObjectClonnedColliderEnabledState(false);
    meleeAttackTypesAmount.clear();
    // Gives one count for each type in the order of meleeAttackTypes, so an index fits both lists.
    // Two types with three and two attacks give 3, 2.
    for (const std::string& type : meleeAttackTypes) meleeAttackTypesAmount.push_back(countAttacksOfType(type));
    // The flag is copied even when it is false, so that the choice of an earlier bearer does not
    // linger on the weapon.
    weapon->useCustomReferencePositionToKeepObjectMesh = weaponInfo->useCustomReferencePositionToKeepObjectMesh;
    if (weaponInfo->useCustomReferencePositionToKeepObjectMesh)
        weapon->customReferencePositionToKeepObjectMesh = weaponInfo->customReferencePositionToKeepObjectMesh;
    checkGrabbedWeaponInfoStateAtStart(weapon->weaponInfoName, true);
    checkEventOnGrabDropObject(true);
    // The weapon is checked again because listeners to the event above may have destroyed it.
    if (mainMeleeWeaponsGrabbedManager && weapon) mainMeleeWeaponsGrabbedManager->checkWeaponToStore(weapon->weaponName, &weapon->object());
    if (!weapon || weapon != currentGrabPhysicalObjectMeleeAttackSystem) return;  // whoever heard of it wants another one
    if (weapon->isObjectThrown()) recallThrownWeapon();
    else checkGrabbedMeleeWeaponLocalPositionRotationValues();
    if (currentGrabPhysicalObjectSystem) currentGrabPhysicalObjectSystem->setLastParentAssigned({});
    checkIfCarryingShieldActive();
    if (weapon && weapon->useAbilitiesListToEnableOnWeapon)
        MVX_Utils::enableOrDisableAbilityGroupByName(&object().transform, true, weapon->abilitiesListToEnableOnWeapon);
}

/// It was thrown and then put away: now it comes from there.
void grabbedObjectMeleeAttackSystem::recallThrownWeapon() {
    logDebug("return weapon thrown");
    // Counts as lying somewhere, which sets objectThrown again for the return that follows.
    setState(states::landed);
    reparentKeepingSize(currentGrabbedObjectTransform, {});
    // Without this system the weapon comes back from wherever it is now.
    if (currentGrabPhysicalObjectSystem)
        currentGrabbedObjectTransform->setPose(currentGrabPhysicalObjectSystem->getLastPositionBeforeGrabbed(),
                currentGrabPhysicalObjectSystem->getLastRotationBeforeGrabbed());
    returnObject();  // he may have asked for it in a menu, where keys do nothing
}

/// A shield without a weapon has none.
void grabbedObjectMeleeAttackSystem::acquireHitbox(const grabbedWeaponInfo& weaponInfo) {
    currentHitCombat = currentGrabPhysicalObjectMeleeAttackSystem->getMainHitCombat();
    if (!currentHitCombat) return;
    hitCombat& hitbox = *currentHitCombat;
    // Has to stand before the changes below, since releaseHitbox puts back exactly these six
    // values. A hitbox must be released before it is acquired again, or the bearer's settings
    // would be saved as its own.
    savedHitbox = {hitbox.layerMask, hitbox.useIgnoreTags, hitbox.tagsToIgnoreList, hitbox.sendMessageOnDamageDetected,
            hitbox.useCustomObjectToSendMessage, hitbox.customObjectToSendMessage};
    if (useCustomLayerToDetectSurfaces) hitbox.setCustomLayerMask(customLayerToDetectSurfaces);
    // Without custom tags an empty list is passed, so this call is made either way.
    hitbox.setCustomTagsToIgnore(useCustomIgnoreTags ? customTagsToIgnoreList : std::vector<std::string>());
    hitbox.setCustomDamageCanBeBlockedState(true);
    const auto shape = hitbox.getMainCollider();
    // The main collider may be missing or may not be a box; then there is no original size to
    // save.
    currentHitCombatBoxCollider = shape ? shape->object().get<boxCollider>() : nullptr;
    if (currentHitCombatBoxCollider) originalHitCombatColliderSize = currentHitCombatBoxCollider->size;
    originalHitCombatColliderPosition = hitbox.object().transform.localPosition();
    hitbox.getOwner(playerControllerSceneObject);
    hitbox.setMainColliderEnabledState(true);
    hitbox.setSendMessageOnDamageDetectedState(weaponInfo.useEventsOnDamageDetected);
    hitbox.useCustomObjectToSendMessage = true;
    hitbox.customObjectToSendMessage = &object();
}

// Let go

void grabbedObjectMeleeAttackSystem::removeGrabPhysicalObjectMeleeAttackSystem() {
    if (carryingObject && attackKeyIsDown) setPressUpState();  // nobody would hear of it later
    // A second call ends here. The state becomes none before any drop event fires, so a listener
    // that calls this again does no harm to the steps still to come.
    if (!carryingObject) return;
    const auto weapon = currentGrabPhysicalObjectMeleeAttackSystem;  // none: it was destroyed
    // Read now because the state is overwritten below. A weapon on its way back counts as thrown
    // but does not stay away, so its thrown mark is cleared. One that has landed keeps the mark if
    // it stays in the manager's list, and is called back when it is next taken.
    const bool wasThrown = objectThrown, staysAway = currentState == states::flying || currentState == states::landed;
    stopDisableMeleeAttackInputPausedStateWithDurationRoutine();
    meleeAttackInputPaused = false;
    attackRoutine.stop();
    resumeState();
    disableBlockStateInProcess();
    endCutting();
    drawOrSheatheShield(false);
    throwRoutine.stop();
    returnRoutine.stop();
    if (wasThrown) movePivotRotationToWeapon();
    // Must run before currentHitCombat is emptied; otherwise it would return at once and the
    // hitbox would keep this bearer's settings.
    releaseHitbox();
    if (weapon) {
        if (wasThrown && weapon->useTrailOnThrowReturn) weapon->setTrailActiveState(false);
        weapon->setMainObjectColliderEnabledState(true);  // off since a launch
        // Moved from the weapon to the character and cleared there, so that the next one to carry
        // it does not inherit it.
        previousStrafeMode = weapon->wasStrafeModeActivePreviously();
        weapon->setPreviousStrafeModeState(false);
    }
    surfaceDetecetedOnObjectThrown = {};  // the next one has not been thrown there
    isAttachedToSurface = false;
    setState(states::none);
    shieldActive = false;
    currentGrabPhysicalObjectMeleeAttackSystem = {};
    currentGrabPhysicalObjectSystem = {};
    currentHitCombat = {};
    currentHitCombatBoxCollider = {};
    objectRotationPoint = objectRotationPointParent = raycastCheckTransfrom = {};
    if (mainPlayerController) mainPlayerController->setPlayerUsingMeleeWeaponsState(false);
    const auto weaponObject = weapon ? ref<sceneObject>(&weapon->object()) : nullptr;
    // Held for the drop events below, which need the profile of this weapon whatever becomes of
    // currentGrabbedWeaponInfo in between.
    const auto weaponInfo = currentGrabbedWeaponInfo;
    leaveWeaponStance();
    updateShieldStateOnAnimator();
    // Others hear of it now, and may have the next one taken.
    if (weapon && removeWeaponsFromManager && mainMeleeWeaponsGrabbedManager)
        mainMeleeWeaponsGrabbedManager->checkToDropWeaponFromList(weapon->weaponName);
    if (weapon && (removeWeaponsFromManager || !staysAway)) weapon->setObjectThrownState(false);  // only now: the line above reads it
    if (weapon && weapon->useAbilitiesListToDisableOnWeapon)
        MVX_Utils::enableOrDisableAbilityGroupByName(&object().transform, false, weapon->abilitiesListToDisableOnWeapon);
    if (wasThrown) eventOnDropObjectWhenIsThrown();
    if (weaponInfo) callDropEvents(*weaponInfo, weaponObject);
    // If a listener has already taken the next weapon, carryingObject is true again, and a report
    // of empty hands would be wrong.
    if (!carryingObject) checkEventOnGrabDropObject(false);
}

void grabbedObjectMeleeAttackSystem::releaseHitbox() {
    if (!currentHitCombat) return;
    hitCombat& hitbox = *currentHitCombat;
    hitbox.setMainColliderEnabledState(false);
    hitbox.setCurrentState(false);
    hitbox.getOwner({});
    // From here on the values saved by acquireHitbox go back, so the weapon no longer hits by this
    // bearer's layers and tags or reports to him.
    hitbox.layerMask = savedHitbox.layers;
    hitbox.useIgnoreTags = savedHitbox.useIgnoreTags;
    hitbox.tagsToIgnoreList = savedHitbox.tagsToIgnore;
    hitbox.sendMessageOnDamageDetected = savedHitbox.sendsMessage;
    hitbox.useCustomObjectToSendMessage = savedHitbox.usesCustomReceiver;
    hitbox.customObjectToSendMessage = savedHitbox.messageReceiver;
}
