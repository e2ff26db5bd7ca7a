#pragma once
#include "abilities/lastingPower.h"
#include "blocks/moment.h"
#include "melee/grabbedObjectMeleeAttackSystemSettings.h"
#include "melee/meleeSurfaces.h"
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
/// do lies on the weapon; `become` alone says what happens to it now, and writes the flags.
class grabbedObjectMeleeAttackSystem : public component, public meleeAttackSettings, public meleeBlockSettings, public meleeThrowSettings, public meleeSurfaceSettings, public lastingPower {
public:
    // How it is
    bool grabbedObjectMeleeAttackActive = false, carryingObject = false;       ///< A weapon is set up.
    bool attackInProcess = false, cuttingModeActive = false;
    bool blockActive = false, blockActivePreviously = false;                    ///< The second: it is wanted again as soon as it can be.
    bool objectThrown = false, objectThrownTravellingToTarget = false, continueObjecThrowActivated = false, returningThrownObject = false;
    bool surfaceDetected = false, surfaceNotFound = false, isAttachedToSurface = false, surfaceDetectedIsDead = false, teleportInProcess = false;
    bool shieldActive = false, carryingShield = false;
    bool attackInputPausedForStamina = false, meleeAttackInputPaused = false, blockInputPaused = false, throwObjectInputPausedForStamina = false, meleeAttackSoundPaused = false;
    bool canCancelBlockToStartAttackActive = false, reducedBlockDamageProtectionActive = false, currentAttackCanBeBlocked = false, attackActivatedOnAir = false;
    bool damageTriggerInProcess = false, allEventsTriggered = false, hitCombatParentChanged = false;
    bool removeWeaponsFromManager = true;
    int currentAttackIndex = 0, attackListCount = 0;
    std::vector<int> meleeAttackTypesAmount;
    float lastTimeAttackActive = 0, lastTimeAttackComplete = 0, lastTimeObjectThrown = 0, lastTimeObjectReturn = 0;    ///< In game time.
    shared<attackInfo> currentAttackInfo;
    shared<grabbedWeaponInfo> currentGrabbedWeaponInfo;
    ref<grabPhysicalObjectMeleeAttackSystem> currentGrabPhysicalObjectMeleeAttackSystem;
    ref<grabPhysicalObjectSystem> currentGrabPhysicalObjectSystem;
    ref<hitCombat> currentHitCombat;
    ref<boxCollider> currentHitCombatBoxCollider;
    ref<rigidBody> currentObjectRigidbody;
    ref<transform> currentGrabbedObjectTransform, objectRotationPoint, objectRotationPointParent, raycastCheckTransfrom;
    std::string currentShieldName;
    ref<sceneObject> currentShieldSceneObject;
    ref<transform> currentShieldHandMountPointTransformReference, currentShieldBackMountPointTransformReference;

    // Taken and let go; the hands call these
    void setNewGrabPhysicalObjectMeleeAttackSystem(ref<grabPhysicalObjectMeleeAttackSystem> newGrabPhysicalObjectMeleeAttackSystem);
    void removeGrabPhysicalObjectMeleeAttackSystem();
    void setNewGrabPhysicalObjectSystem(ref<grabPhysicalObjectSystem> newGrabPhysicalObjectSystem) { currentGrabPhysicalObjectSystem = newGrabPhysicalObjectSystem; }
    ref<transform> getCurrentGrabbedObjectTransform() const { return currentGrabbedObjectTransform; }
    bool isCarryingObject() const { return carryingObject; }
    bool holdsEmptyWeapon() const { return currentGrabbedWeaponInfo && currentGrabbedWeaponInfo->isEmptyWeaponToUseOnlyShield; }
    void dropEmptyWeapon();                             ///< For another thing in that hand, or without a shield.
    bool needsHands() const;                            ///< They take nothing and drop nothing now.

    // Blows
    void activateGrabbedObjectMeleeAttack(const std::string& attackType);
    void inputSetPressDownState();
    void inputSetPressUpState();
    void setPressDownState();
    void setPressUpState();
    bool canUseWeaponsInput() const { return !playerIsBusy(); }
    bool playerIsBusy() const;
    void setNextAttackIndex();
    void stopActivateGrabbedObjectMeleeAttackRoutine() { attackRoutine.stop(); }
    void disableCurrentAttackInProcess();
    void letGo() override { disableCurrentAttackInProcess(); }
    bool movesBody() const override { return true; }
    void resumeState();                                 ///< The one end of a blow.
    void checkEventsOnAttack(bool state);
    bool isAttackInProcess() const { return attackInProcess; }
    std::vector<int> getMeleeAttackTypesAmount() const { return meleeAttackTypesAmount; }
    void setAttackInputPausedForStaminaState(bool state) { attackInputPausedForStamina = state; }
    void setMeleeAttackInputPausedState(bool state) { meleeAttackInputPaused = state; }
    void disableMeleeAttackInputPausedStateWithDuration(float pauseDuration);
    void stopDisableMeleeAttackInputPausedStateWithDurationRoutine() { attackPauseRoutine.stop(); }
    void setRemoveWeaponsFromManagerState(bool state) { removeWeaponsFromManager = state; }
    void setUseStaminaOnAttackEnabledState(bool state) { useStaminaOnAttackEnabled = state; }
    void setGeneralStaminaUseMultiplierValue(float newValue) { generalStaminaUseMultiplier = newValue; }
    void setGeneralAttackDamageMultiplierValue(float newValue) { generalAttackDamageMultiplier = newValue; }
    void resetActivateDamageTriggerRoutine();
    void stopActivateDamageTriggerRoutine() { damageWindows.stop(); }
    void setHitCombatScale(vector3 newScale);
    ref<transform> getCharacterHumanBone(bodyBone boneToFind) const;
    std::vector<ref<collider>> checkSurfacesDetectedRaycast(float capsuleRadius) const;    ///< What is along the blade, as far as the weapon reaches.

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
    bool setDamageTypeAndReactionInfo(const std::string& newBuffObjectName);   ///< False: no weapon in hand has it.
    void drawOrKeepMeleeWeapon();
    void drawOrKeepMeleeWeaponWithoutCheckingInputActive();
    void checkToKeepWeapon();
    void checkToKeepWeaponWithoutCheckingInputActive();
    void checkEventWhenKeepingOrDrawingMeleeWeapon(bool state);
    void checkLookAtTargetActiveState();                ///< The camera has locked on to somebody, or no longer:
    void checkLookAtTargetDeactivateState();
    void setStrafeModeOnAISystemState(bool state);
    void setStrafeModeState(bool state, int strafeID);
    void setCurrentCrouchIDValue(int crouchID);
    bool isStrafeModeActive() const;
    int getCurrentStrafeID() const;
    int getCurrentCrouchID() const;
    void inputEnableOrDisableCuttingMode();
    void enableOrDisableCuttingMode(bool state);
    void setCuttingModeEnabledState(bool state) { cuttingModeEnabled = state; }
    void checkEventOnGrabDropObject(bool state);
    void checKEventsHideShowInventoryQuickAccessSlots(bool state);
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
    void setUsedByAIState(bool state) { if (state) disableBlockStateInProcess(), enableOrDisableCuttingMode(false); }
    void checkIfBlockActive();
    void checkIfBlockInputIsCurrentlyInUse();
    void setBlockDamageProtectionValue(bool state);
    void updateRegularBlockDamageProtectionValue() { setBlockDamageProtectionValue(false); }
    void updateReducedBlockDamageProtectionValue() { setBlockDamageProtectionValue(true); }
    void updateBlockShieldState();
    void disableBlockInputPausedStateWithDuration(float pauseDuration);
    void stopDisableBlockInputPausedStateWithDurationRoutine() { blockPauseRoutine.stop(); }
    void setCanCancelBlockToStartAttackActiveState(bool state) { canCancelBlockToStartAttackActive = state; }
    void checkDisableHasExitTimeAnimator();
    void checkEventsOnBlockDamage(bool state);
    bool isBlockActive() const { return blockActive; }
    void setBlockModeEnabledState(bool state) { blockModeEnabled = state; }
    void setGeneralBlockProtectionMultiplierValue(float newValue) { generalBlockProtectionMultiplier = newValue; }
    void setShieldInfo(const std::string& newShieldName, ref<sceneObject> newShieldSceneObject, ref<transform> newShieldHandMountPointTransformReference, ref<transform> newShieldBackMountPointTransformReference, bool state);
    void setShieldActiveState(bool state);
    void setShieldParentState(bool state);              ///< In the hand, or on the back.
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
    void continueThrowObject();                         ///< The clip of the throw has come to letting go.
    void cancelThrowObject();
    void stopThrowObjectRoutine() { throwRoutine.stop(); }
    void stopReturnObjectRoutine() { returnRoutine.stop(); }
    void inputActivateTeleport();
    void activateTeleport();
    void stopActivateTeleportRoutine();
    void setGrabbedObjectClonnedColliderEnabledState(bool state);
    void checkEventOnThrowOrReturnObject(bool state);
    bool isObjectThrownTravellingToTarget() const { return objectThrownTravellingToTarget; }
    bool isCurrentWeaponThrown() const { return objectThrown; }
    float getLastTimeObjectThrown() const { return lastTimeObjectThrown; }
    float getLastTimeObjectReturn() const { return lastTimeObjectReturn; }
    void setThrowObjectInputPausedForStaminaState(bool state) { throwObjectInputPausedForStamina = state; }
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
    void checkSurfaceFoundOnAttackToProcess(const std::string& surfaceName, bool surfaceLocated, vector3 attackPosition, vector3 attackNormal, bool ignoreBounceEvent, bool ignoreSoundOnSurface);
    void checkSurfaceOnThrowWeapon(ref<sceneObject> objectToCheck);
    void checkObjectsDetectedOnCuttingMode();
    void setMeleeAttackSoundPausedState(bool state) { meleeAttackSoundPaused = state; }

protected:
    void created() override;
    void switchedOff() override;

private:
    /// What happens to the weapon now; each ends the one before.
    enum class states { none, ready, blow, guard, cutting, leaving, flying, lying, returning };
    void become(states next);                           // writes the flags
    bool isBlockPressed() const;
    states now = states::none;
    void trace(const std::string& line) const { if (showDebugPrint) logInformation(line, this); }

    // Taken and let go
    struct bladeSettings {
        layerMask layers;
        bool useIgnoreTags = false;
        std::vector<std::string> tagsToIgnore;
        bool tells = false, tellsAnother = false;
        ref<sceneObject> told;
    };
    void takeBlade(const grabbedWeaponInfo& kind);
    void giveBladeBack();
    void callBackFromWhereItLay();
    void undoProfile();
    void tellOfDrop(const grabbedWeaponInfo& kind, ref<sceneObject> weaponObject);
    void strafe(bool state);
    void endStrafe(const grabbedWeaponInfo& kind);
    void placeWeaponAt(const ref<transform>& pose);
    void endCutting();
    bladeSettings bladeBefore;                          // as it is without a bearer
    bool previousStrafeMode = false;

    // Blows
    bool mayStrike();
    bool attacksPaused() const { return meleeAttackInputPaused || pausedForAWhile; }
    bool chooseBlow(const std::string& attackType);
    int attacksOfType(const std::string& attackType) const;
    void sharpenBlade(const attackInfo& blow);
    void goUpToTarget(const attackInfo& blow);
    routine activateGrabbedObjectMeleeAttackRoutine(shared<attackInfo> blow);
    routine pauseAttackRoutine(float pauseDuration);
    routineSlot attackRoutine, damageWindows, attackPauseRoutine;
    bool pausedForAWhile = false;                       // `meleeAttackInputPaused` lasts until somebody ends it
    bool attackKeyIsDown = false;

    // When the blade hurts
    struct placeOnWeapon {
        ref<transform> parent;
        vector3 position;
        rotation turned;
    };
    routine activateDamageTriggerCoroutine(shared<attackInfo> blow);
    void openOrCloseWindow(const attackInfo& blow, const damageTriggerActiveInfo& window);
    void fireFrom(const attackInfo& blow, const damageTriggerActiveInfo& window);
    void ceaseFire();
    std::vector<shared<rangeAttackInfo>> firing;       // until a later window of this blow
    void sweepBefore(const damageTriggerActiveInfo& window);
    void hangBladeOn(const ref<transform>& bone);
    void putBladeBack();
    placeOnWeapon bladeHungOn, eyeHungOn;
    std::vector<ref<sceneObject>> detectedObjectsOnReturn;      // met by this sweep already
    vector3 originalHitCombatColliderSize, originalHitCombatColliderPosition;
    moment lastTimeDamageTriggerActivated;

    // The guard
    routine pauseBlockRoutine(float pauseDuration);
    routine disableHasExitTimeAnimatorRoutine();
    routineSlot blockPauseRoutine, exitTimeRoutine;
    int blockID(bool strafes) const;           ///< How he catches a blow: with the blade, or with the shield before it.
    void raiseBlock();
    void takeBlockStance(bool strafes);
    void leaveBlockStance();
    bool blocksWithShield() const;
    bool takeEmptyWeaponForShield();
    float blockProtection() const;
    raisedBlock block;
    std::string blockAction;                            // the act that shows it

    // Out of the hand
    routine throwObjectRoutine();
    routine flyRoutine();                               // until it is called back, when it lies
    void setThrown(states next);
    void launch();
    void freeHandsOfThrower();
    void turnInFlight(vector3 way);
    bool cut();                                         // true: it went through something
    void takeShieldAndBumperBack();
    void spendStamina(bool enabled, const std::string& stateName, float amount, float refillDelay);
    void endThrow();                                    // at once, however far it is: for `switchedOff`
    ray aim() const;
    void faceAim();
    void findObjectToFollow();
    float longestFlight() const;
    vector3 middleBeside(vector3 place) const;
    std::optional<rayHit> meetOnWay(vector3 from, vector3 to) const;
    void land(std::optional<rayHit> met);
    void strike(ref<sceneObject> met);
    void stickIn(const rayHit& met, bool couldBeDamaged);
    void letFall();
    void setFalling(bool state);
    void settlePivot();
    void turnTipForward();
    void keepGripOutOf(const rayHit& met);
    void leaveBehind();
    moment flight;                                      // its begin
    vector3 throwDirection;
    rotation launchRotation;
    rayHit hitToQuicklyTeleport;
    bool surfaceToQuicklyTeleportLocated = false, isOnBone = false;
    float timeToReachSurfaceOnQuickTeleport = 0;
    ref<transform> objectToFollow;
    ref<sceneObject> surfaceDetecetedOnObjectThrown;

    // And back
    struct poseInHand {
        ref<transform> parent, reference;
        vector3 position;
        rotation turned;
    };
    routine returnObjectRoutine();
    routine flyBackRoutine();
    routine activateTeleportRoutine();
    void layPathOfReturn();
    void pullOut();
    void hurtOnReturn(vector3 from, vector3 to);
    void turnOnReturn(float straightened);
    poseInHand placeInHand() const;
    void catchObject();
    routineSlot throwRoutine, returnRoutine, teleportRoutine;

    // What is hit
    void tellSurface(ref<sceneObject> met, ref<meleeAttackSurfaceInfo>);
    void pushStruck(const attackInfo&, ref<sceneObject> met);
    void findPlaceOn(ref<sceneObject> met, meleeSurfaces::landing&) const;
    bool castToward(vector3 from, vector3 point, float beyond, rayHit& found) const;
    bool isStriking() const;
    bool cutActivatedOnAttackChecked = false;
    meleeSurfaces surfaces;                             // each blow begins it anew
};
