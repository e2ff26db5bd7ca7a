/*
 * Holds the state of a character who fights with a melee weapon, and the operations that move it
 * on. Taking a weapon leads from none to ready, or by way of landed if it had been thrown before
 * it was put away; letting go leads back to none. Blows, guard, cutting and throw are states in
 * between, and setState turns the current one into public flags for others to read. Work that
 * lasts longer runs in routines, each with a slot of its own, so that one can be stopped without
 * the others.
 */
#pragma once
#include "abilities/lastingPower.h"
#include "blocks/timestamp.h"
#include "melee/grabbedObjectMeleeAttackSystemSettings.h"
#include "melee/meleeImpactEffects.h"
#include "melee/raisedBlock.h"
#include "platform/animation/bodyBone.h"
#include "platform/math/shapes.h"
#include "platform/physics/rayHit.h"

class boxCollider;
class grabPhysicalObjectMeleeAttackSystem;
class grabPhysicalObjectSystem;
class hitCombat;
class rigidBody;
struct attackInfo;
struct damageTriggerActiveInfo;

/// Fights with the melee weapon that a character has in hand: strikes, blocks, throws it and has it back. What the weapon can
/// do lies on the weapon; `setState` alone changes what happens to it, and writes the flags.
class grabbedObjectMeleeAttackSystem : public component,
                                       public meleeAttackSettings,
                                       public meleeBlockSettings,
                                       public meleeThrowSettings,
                                       public meleeSurfaceSettings,
                                       public lastingPower {
public:
    // State
    bool grabbedObjectMeleeAttackActive = false, carryingObject = false;  ///< A weapon is set up.
    // Results of setState, to be read and not written: an assignment from elsewhere would not
    // change the state and would be lost at its next change.
    bool attackInProcess = false, cuttingModeActive = false;
    bool blockActive = false, blockActivePreviously = false;  ///< The second: it is wanted again as soon as it can be.
    // objectThrown holds for the whole time from the start of the throw to the end of the return.
    // objectThrownTravellingToTarget and returningThrownObject each mark one part of it.
    // continueObjecThrowActivated is not written by setState.
    bool objectThrown = false, objectThrownTravellingToTarget = false, continueObjecThrowActivated = false, returningThrownObject = false;
    // Once the weapon has landed exactly one of the first two is true, depending on whether
    // surfaceDetecetedOnObjectThrown is set; before and after that both are false.
    // isAttachedToSurface is kept apart from the state and is cleared when the weapon is let go.
    bool surfaceDetected = false, surfaceNotFound = false, isAttachedToSurface = false, surfaceDetectedIsDead = false,
         teleportInProcess = false;
    // shieldActive is cleared when the weapon is let go. Taking a weapon passes carryingShield to
    // setShieldActiveState, so a shield that is still carried comes into use again.
    bool shieldActive = false, carryingShield = false;
    // Separate flags, so that a pause for lack of stamina does not end one that was set for
    // another reason. Letting go of the weapon clears meleeAttackInputPaused.
    bool attackInputPausedForStamina = false, meleeAttackInputPaused = false, blockInputPaused = false,
         throwObjectInputPausedForStamina = false, meleeAttackSoundPaused = false;
    bool canCancelBlockToStartAttackActive = false, reducedBlockDamageProtectionActive = false, currentAttackCanBeBlocked = false,
         attackActivatedOnAir = false;
    bool damageTriggerInProcess = false, allEventsTriggered = false, hitCombatParentChanged = false;
    // While true, letting go also takes the weapon out of the manager's list and clears its thrown
    // mark. While false, a weapon that is flying or lying somewhere stays marked, and is called
    // back when it is taken again.
    bool removeWeaponsFromManager = true;
    // attackListCount is read from the weapon once, when it is taken.
    int currentAttackIndex = 0, attackListCount = 0;
    // Runs parallel to meleeAttackTypes and is counted anew for each weapon: the number at index 1
    // belongs to the type at index 1.
    std::vector<int> meleeAttackTypesAmount;
    float lastTimeAttackActive = 0, lastTimeAttackComplete = 0, lastTimeObjectThrown = 0, lastTimeObjectReturn = 0;  ///< In game time.
    shared<attackInfo> currentAttackInfo;
    // This character's profile for the kind of weapon in hand, found by the weapon's
    // weaponInfoName. It can be empty, so it is checked before use.
    shared<grabbedWeaponInfo> currentGrabbedWeaponInfo;
    // Becomes empty by itself when the weapon is destroyed, while carryingObject stays true until
    // the weapon is let go. One does not stand in for the other.
    ref<grabPhysicalObjectMeleeAttackSystem> currentGrabPhysicalObjectMeleeAttackSystem;
    ref<grabPhysicalObjectSystem> currentGrabPhysicalObjectSystem;
    ref<hitCombat> currentHitCombat;
    // Empty when the hitbox has no main collider or one that is not a box, even though
    // currentHitCombat is set.
    ref<boxCollider> currentHitCombatBoxCollider;
    ref<rigidBody> currentObjectRigidbody;
    ref<transform> currentGrabbedObjectTransform, objectRotationPoint, objectRotationPointParent, raycastCheckTransfrom;
    std::string currentShieldName;
    ref<sceneObject> currentShieldSceneObject;
    ref<transform> currentShieldHandMountPointTransformReference, currentShieldBackMountPointTransformReference;

    // Equipped and released, by `grabObjects`
    void setNewGrabPhysicalObjectMeleeAttackSystem(ref<grabPhysicalObjectMeleeAttackSystem> newGrabPhysicalObjectMeleeAttackSystem);
    // Does nothing when no weapon is carried. If the weapon was destroyed, it still resets the
    // character and leaves out the steps that need the weapon.
    void removeGrabPhysicalObjectMeleeAttackSystem();

    // To be called before the weapon itself is set: a weapon that had been thrown starts its way
    // back from the pose stored in this system. Letting go empties it again.
    void setNewGrabPhysicalObjectSystem(ref<grabPhysicalObjectSystem> newGrabPhysicalObjectSystem) {
        currentGrabPhysicalObjectSystem = newGrabPhysicalObjectSystem;
    }

    ref<transform> getCurrentGrabbedObjectTransform() const { return currentGrabbedObjectTransform; }

    bool isCarryingObject() const { return carryingObject; }

    // False with nothing in hand as well, because there is no profile then.
    bool holdsEmptyWeapon() const { return currentGrabbedWeaponInfo && currentGrabbedWeaponInfo->isEmptyWeaponToUseOnlyShield; }

    void dropEmptyWeapon();       ///< For another thing in that hand, or without a shield.
    bool pausesGrabbing() const;  ///< Then `grabObjects` takes and drops nothing.

    // Blows
    void activateGrabbedObjectMeleeAttack(const std::string& attackType);
    void inputSetPressDownState();
    void inputSetPressUpState();
    void setPressDownState();
    void setPressUpState();

    bool canUseWeaponsInput() const { return !playerIsBusy(); }

    bool playerIsBusy() const;
    void setNextAttackIndex();

    // Ends only the routine and leaves the state at attacking. Letting go therefore calls
    // resumeState right after stopping it.
    void stopActivateGrabbedObjectMeleeAttackRoutine() { attackRoutine.stop(); }

    void disableCurrentAttackInProcess();

    // For whoever ends lasting powers, letting go means breaking off the blow; it does not ask for
    // the weapon to be dropped.
    void letGo() override { disableCurrentAttackInProcess(); }

    bool movesBody() const override { return true; }

    void resumeState();  ///< The one end of a blow.
    void checkEventsOnAttack(bool state);

    bool isAttackInProcess() const { return attackInProcess; }

    std::vector<int> getMeleeAttackTypesAmount() const { return meleeAttackTypesAmount; }

    void setAttackInputPausedForStaminaState(bool state) { attackInputPausedForStamina = state; }

    // Lasts until it is called with false or the weapon is let go. Use the timed pause below for
    // one that should end by itself.
    void setMeleeAttackInputPausedState(bool state) { meleeAttackInputPaused = state; }

    void disableMeleeAttackInputPausedStateWithDuration(float pauseDuration);

    void stopDisableMeleeAttackInputPausedStateWithDurationRoutine() { attackPauseRoutine.stop(); }

    void setRemoveWeaponsFromManagerState(bool state) { removeWeaponsFromManager = state; }

    void setUseStaminaOnAttackEnabledState(bool state) { useStaminaOnAttackEnabled = state; }

    void setGeneralStaminaUseMultiplierValue(float newValue) { generalStaminaUseMultiplier = newValue; }

    void setGeneralAttackDamageMultiplierValue(float newValue) { generalAttackDamageMultiplier = newValue; }

    void resetActivateDamageTriggerRoutine();

    void stopActivateDamageTriggerRoutine() { hitWindowRoutine.stop(); }

    void setHitCombatScale(vector3 newScale);
    ref<transform> getCharacterHumanBone(bodyBone boneToFind) const;
    /// What is along the blade, as far as the weapon reaches.
    std::vector<ref<collider>> checkSurfacesDetectedRaycast(float capsuleRadius) const;

    // The kind of the weapon
    void checkGrabbedWeaponInfoStateAtStart(const std::string& weaponInfoName, bool checkIfWeaponThrown);
    void checkGrabbedWeaponInfoStateAtEnd();
    void checkGrabbedMeleeWeaponLocalPositionRotationValues();
    void checkKeepMeleeWeaponLocalPositionRotationValues();
    ref<transform> getCustomGrabbedWeaponReferencePosition() const;
    ref<transform> getCustomReferencePositionToKeepObject() const;
    std::string getCurrentMeleeWeaponTypeName() const;
    std::string getCurrentMeleeWeaponName() const;
    bool isSecondaryAbilityActiveOnCurrentWeapon() const;
    bool setDamageTypeAndReactionInfo(const std::string& newBuffObjectName);  ///< False: no weapon in hand has it.
    void drawOrKeepMeleeWeapon();
    void drawOrKeepMeleeWeaponWithoutCheckingInputActive();
    void checkToKeepWeapon();
    void checkToKeepWeaponWithoutCheckingInputActive();
    void checkEventWhenKeepingOrDrawingMeleeWeapon(bool isKept);
    void checkLookAtTargetActiveState();  ///< The camera has locked on to somebody, or no longer:
    void checkLookAtTargetDeactivateState();
    void setStrafeModeOnAISystemState(bool state);
    void setStrafeModeState(bool state, int strafeID);
    void setCurrentCrouchIDValue(int crouchID);
    bool isStrafeModeActive() const;
    int getCurrentStrafeID() const;
    int getCurrentCrouchID() const;
    void inputEnableOrDisableCuttingMode();
    void enableOrDisableCuttingMode(bool state);

    // Changes the permission alone; cutting that is already going on is ended with
    // enableOrDisableCuttingMode.
    void setCuttingModeEnabledState(bool state) { cuttingModeEnabled = state; }

    void checkEventOnGrabDropObject(bool isGrabbed);
    void checKEventsHideShowInventoryQuickAccessSlots(bool hidesSlots);
    void checkEventsIfObjectGrabbed();
    void setRemoteEventOnCurrentMeleeWeapon(const std::string& remoteEventName);
    void setRemoteEventsOnCurrentMeleeWeapon(const std::vector<std::string>& remoteEventNameList, ref<sceneObject> weaponObject);

    // The guard, and shields
    void inputActivateBlock();
    void inputDeactivateBlock();

    void disableBlockActiveState() { inputDeactivateBlock(); }

    void setBlockActiveState(bool state);
    void disableBlockState();
    void disableBlockStateInProcess();

    // Acts only on true: the guard and the cutting mode, which may have been started by a player's
    // keys, are ended. With false nothing happens, and neither is brought back.
    void setUsedByAIState(bool state) {
        if (state) disableBlockStateInProcess(), enableOrDisableCuttingMode(false);
    }

    void checkIfBlockActive();
    void checkIfBlockInputIsCurrentlyInUse();
    void setBlockDamageProtectionValue(bool isReduced);

    void updateRegularBlockDamageProtectionValue() { setBlockDamageProtectionValue(false); }

    void updateReducedBlockDamageProtectionValue() { setBlockDamageProtectionValue(true); }

    void updateBlockShieldState();
    void disableBlockInputPausedStateWithDuration(float pauseDuration);

    void stopDisableBlockInputPausedStateWithDurationRoutine() { blockPauseRoutine.stop(); }

    void setCanCancelBlockToStartAttackActiveState(bool state) { canCancelBlockToStartAttackActive = state; }

    void checkDisableHasExitTimeAnimator();
    void checkEventsOnBlockDamage(bool state);

    bool isBlockActive() const { return blockActive; }

    // Changes the permission alone and does not touch blockActive, so a guard that is already up
    // needs one of the disabling calls.
    void setBlockModeEnabledState(bool state) { blockModeEnabled = state; }

    void setGeneralBlockProtectionMultiplierValue(float newValue) { generalBlockProtectionMultiplier = newValue; }

    void setShieldInfo(const std::string& newShieldName, ref<sceneObject> newShieldSceneObject,
            ref<transform> newShieldHandMountPointTransformReference, ref<transform> newShieldBackMountPointTransformReference, bool state);
    void setShieldActiveState(bool state);
    void setShieldParentState(bool state);  ///< In the hand, or on the back.

    // Called after a weapon has been taken, so that the shield follows what is carried and not
    // what was active with the weapon before.
    void checkIfCarryingShieldActive() { setShieldActiveState(carryingShield); }

    void drawOrSheatheShield(bool state);
    void setShieldActiveFieldValueDirectly(bool state);
    void disableShieldBlockActive();
    std::string getEmptyWeaponToUseOnlyShield() const;
    void updateShieldStateOnAnimator();

    // Thrown, called back, followed
    void inputThrowOrReturnObject();
    void throwObject();
    void returnObject();
    void continueThrowObject();  ///< The clip of the throw has come to letting go.
    void cancelThrowObject();

    void stopThrowObjectRoutine() { throwRoutine.stop(); }

    void stopReturnObjectRoutine() { returnRoutine.stop(); }

    void inputActivateTeleport();
    void activateTeleport();
    void stopActivateTeleportRoutine();
    void setGrabbedObjectClonnedColliderEnabledState(bool state);
    void checkEventOnThrowOrReturnObject(bool state);

    // True only in flight. isCurrentWeaponThrown below already holds while the throw is being
    // prepared, and still holds while the weapon lies or comes back.
    bool isObjectThrownTravellingToTarget() const { return objectThrownTravellingToTarget; }

    bool isCurrentWeaponThrown() const { return objectThrown; }

    float getLastTimeObjectThrown() const { return lastTimeObjectThrown; }

    float getLastTimeObjectReturn() const { return lastTimeObjectReturn; }

    void setThrowObjectInputPausedForStaminaState(bool state) { throwObjectInputPausedForStamina = state; }

    // Like the switch for the return below, this is a mere permission: it does not call back a
    // weapon that is already out, or stop a throw in progress.
    void setThrowObjectEnabledState(bool state) { throwObjectEnabled = state; }

    void setReturnObjectEnabledState(bool state) { returnObjectEnabled = state; }

    void setApplyDamageOnSurfaceDetectedOnReturnEnabledState(bool state) { applyDamageOnSurfaceDetectedOnReturnEnabled = state; }

    void setApplyDamageOnObjectReturnPathEnabledState(bool state) { applyDamageOnObjectReturnPathEnabled = state; }

    void setGeneralDamageMultiplierOnObjectReturnValue(float newValue) { generalDamageMultiplierOnObjectReturn = newValue; }

    void setGeneralDamageMultiplierOnReturnPathValue(float newValue) { generalDamageMultiplierOnReturnPath = newValue; }

    void setGeneralDamageOnSurfaceDetectedOnThrowValue(float newValue) { generalDamageOnSurfaceDetectedOnThrow = newValue; }

    // What is hit
    void setDamageDetectedOnTriggerById(int attackID);
    void setNoDamageDetectedOnTriggerById(ref<sceneObject> objectDetected);
    void checkSurfaceFoundOnAttack(bool surfaceLocated);
    void checkSurfaceFoundOnAttackToProcess(const std::string& surfaceName, bool surfaceLocated, vector3 attackPosition,
            vector3 attackNormal, bool ignoreBounceEvent, bool ignoreSoundOnSurface);
    void checkSurfaceOnThrowWeapon(ref<sceneObject> objectToCheck);
    void checkObjectsDetectedOnCuttingMode();

    void setMeleeAttackSoundPausedState(bool state) { meleeAttackSoundPaused = state; }

protected:
    void created() override;
    void switchedOff() override;

private:
    /// What happens to the weapon now; each ends the one before.
    enum class states { none, ready, attacking, blocking, cutting, throwing, flying, landed, returning };
    // Depends on the order above: throwing and everything after it count as out of the hand, so a
    // new state with the weapon in the hand belongs before throwing. It writes the state and its
    // flags and nothing else; stopping routines and firing events is left to the caller.
    void setState(states next);  // writes the flags
    bool isBlockPressed() const;
    states currentState = states::none;

    // The text is put together by the caller even when showDebugPrint is off, so costly lines do
    // not belong in frequent calls.
    void logDebug(const std::string& line) const {
        if (showDebugPrint) logInformation(line, this);
    }

    // Taken and let go
    struct hitboxSettings {
        // The settings of the weapon's own hitbox that a bearer replaces. A setting that
        // acquireHitbox newly overwrites needs a field here and a line in releaseHitbox, or it
        // would stay on the weapon after it is let go.
        layerMask layers;
        bool useIgnoreTags = false;
        std::vector<std::string> tagsToIgnore;
        bool sendsMessage = false, usesCustomReceiver = false;
        ref<sceneObject> messageReceiver;
    };

    // Forms a pair with releaseHitbox. Between the two, savedHitbox holds the weapon's own values;
    // both return at once when the weapon has no hitbox.
    void acquireHitbox(const grabbedWeaponInfo& weaponInfo);
    void releaseHitbox();
    void recallThrownWeapon();
    void leaveWeaponStance();
    void callDropEvents(const grabbedWeaponInfo& weaponInfo, ref<sceneObject> weaponObject);
    void setStrafeModeHeld(bool state);
    void letGoStrafeMode(const grabbedWeaponInfo& weaponInfo);
    void setWeaponLocalPose(const ref<transform>& pose);
    void endCutting();
    hitboxSettings savedHitbox;  // as it is without a bearer
    // Taken over from the weapon while it is let go, because the weapon is forgotten a few steps
    // later.
    bool previousStrafeMode = false;

    // Blows
    bool canStartAttack();

    // Either pause is enough to hold attacks back. When the timed one runs out, the lasting one
    // still applies, and the other way round.
    bool areAttacksPaused() const { return meleeAttackInputPaused || timedAttackPauseActive; }

    bool trySelectAttack(const std::string& attackType);
    // Called once for each entry of meleeAttackTypes when a weapon is taken, to fill
    // meleeAttackTypesAmount.
    int countAttacksOfType(const std::string& attackType) const;
    void prepareDamage(const attackInfo& attack);
    void approachTarget(const attackInfo& attack);
    // Takes the attack by value because a routine goes on after the call has returned: its own
    // shared pointer keeps the attack alive across the waits, even if the weapon's list changes.
    // The same holds for runHitWindowsOf.
    routine runAttack(shared<attackInfo> attack);
    routine pauseAttacksFor(float pauseDuration);
    // Three slots, so that the hit windows or a timed pause can be stopped without touching the
    // blow itself.
    routineSlot attackRoutine, hitWindowRoutine, attackPauseRoutine;
    bool timedAttackPauseActive = false;  // `meleeAttackInputPaused` lasts until somebody ends it
    // Tells removeGrabPhysicalObjectMeleeAttackSystem that a press is still waiting for its
    // release. It then calls setPressUpState while the weapon is still there to receive it.
    bool attackKeyIsDown = false;

    // When the blade hurts
    struct parentedPose {
        ref<transform> parent;
        vector3 position;
        rotation orientation;
    };

    routine runHitWindowsOf(shared<attackInfo> attack);
    void applyHitWindow(const attackInfo& attack, const damageTriggerActiveInfo& window);
    void switchRangeAttacks(const attackInfo& attack, const damageTriggerActiveInfo& window);
    void stopRangeAttacks();
    std::vector<shared<rangeAttackInfo>> activeRangeAttacks;  // until a later window of this blow
    void hitBeyondBlade(const damageTriggerActiveInfo& window);
    void attachHitboxTo(const ref<transform>& bone);
    void detachHitbox();
    parentedPose originalHitboxPose, originalRayOriginPose;
    std::vector<ref<sceneObject>> detectedObjectsOnReturn;  // hit already, by blows too
    // Written by acquireHitbox, the position in the space of the hitbox's parent. The size is
    // saved only for a box collider; without one it still holds an earlier value, so
    // currentHitCombatBoxCollider has to be checked before it is used.
    vector3 originalHitCombatColliderSize, originalHitCombatColliderPosition;
    timestamp lastTimeDamageTriggerActivated;

    // The guard
    routine pauseBlockFor(float pauseDuration);
    routine cancelBlockReaction();
    routineSlot blockPauseRoutine, reactionCancelRoutine;
    int blockID(bool strafes) const;  ///< How he catches a blow: with the blade, or with the shield before it.
    void raiseBlock();
    void enterBlockStance(bool strafes);
    void leaveBlockStance();
    bool canBlockWithShield() const;
    bool tryDrawEmptyWeapon();
    float blockProtection() const;
    raisedBlock block;
    std::string currentBlockAction;  // the act that shows it

    // Out of the hand
    routine prepareThrow();
    routine performThrow();  // until it is called back, when it lies
    void setThrowState(states next);
    void launch();
    void takeUnarmedStance();
    void turnInFlight(vector3 movement);
    bool tryCut();  // true: it went through something
    void restoreShieldAndCollider();
    void spendStamina(bool enabled, const std::string& stateName, float amount, float refillDelay);
    void endThrow();  // at once, however far it is: for `switchedOff`
    ray getThrowRay() const;
    void turnThrowerToAim();
    void findObjectToFollow();
    float maxFlightTime() const;
    vector3 pointOnBodyAxis(vector3 position) const;
    // An empty result means that nothing was met between the two points. endFlight takes the same
    // type, so a flight can also end without a hit.
    std::optional<rayHit> sweepForHit(vector3 from, vector3 to) const;
    void endFlight(std::optional<rayHit> hit);
    void damageAtImpact(ref<sceneObject> hitObject);
    void tryStickIn(const rayHit& hit, bool couldBeDamaged);
    void startFalling();
    void setWeaponGravity(bool state);
    void movePivotRotationToWeapon();
    void turnTipForward();
    void keepGripOutside(const rayHit& hit);
    void abandonWeapon();
    timestamp launchTime;
    vector3 throwDirection;
    rotation flightRotation;
    rayHit hitToQuicklyTeleport;
    bool surfaceToQuicklyTeleportLocated = false, isStuckInLimb = false;
    float timeToReachSurfaceOnQuickTeleport = 0;
    ref<transform> objectToFollow;
    // setState reads it on landing to choose between surfaceDetected and surfaceNotFound, so it
    // must be assigned first. It is emptied on letting go; otherwise a weapon recalled later would
    // seem to have hit the surface of the one before.
    ref<sceneObject> surfaceDetecetedOnObjectThrown;

    // And back
    struct handPose {
        ref<transform> carryPoint, heldPose;
        vector3 position;
        rotation orientation;
    };

    routine returnObjectRoutine();
    routine flyBackRoutine();
    routine activateTeleportRoutine();
    void alignReturnPath();
    void detachAndDamage();
    void damageAlongReturn(vector3 from, vector3 to);
    void rotateOnReturn(float straightenFraction);
    handPose getHandPose() const;
    void catchObject();
    // Letting go stops the throw and the return separately, since either may be running when the
    // weapon is taken away.
    routineSlot throwRoutine, returnRoutine, teleportRoutine;

    // What is hit
    void callSurfaceEvents(ref<sceneObject> hitObject, ref<meleeAttackSurfaceInfo>);
    void pushHitObject(const attackInfo&, ref<sceneObject> hitObject);
    void findHitPoint(ref<sceneObject> hitObject, meleeImpactEffects::impact&) const;
    bool castToward(vector3 from, vector3 point, float extraDistance, rayHit& found) const;
    bool canWeaponHit() const;
    bool cutActivatedOnAttackChecked = false;
    meleeImpactEffects impactEffects;  // reset by each attack
};
