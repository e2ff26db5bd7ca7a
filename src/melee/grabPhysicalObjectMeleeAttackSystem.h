/*
 * Describes a carried thing as a weapon: many settings for its user to read, and a little state
 * that has to travel with the thing and not with whoever holds it. grabbedObjectMeleeAttackSystem
 * copies some of the settings when it takes the weapon, and finds here whether the weapon was
 * thrown before it was put away. A buff works by overwriting generalDamageTypeID, and the check
 * methods fire events and the trail only where the matching flag allows it.
 */
#pragma once
#include "melee/meleeAttackInfo.h"
#include "weapons/manager/weaponObjectInfo.h"

class grabPhysicalObjectSystem;
class hitCombat;
class trailDrawer;

/// Makes a weapon of a thing that is carried in the hands: what it is called, how it strikes, blocks, flies and comes back.
class grabPhysicalObjectMeleeAttackSystem : public weaponObjectInfo {
public:
    /// What a buff turns its damage into.
    struct damageTypeAndReactionInfo {
        // Buffs are looked up by buffObjectName; Name plays no part in that search.
        std::string Name, buffObjectName;
        // Set when the buff is chosen and cleared by endBuff. The next change of buff uses it to
        // find the ones whose deactivation event is still due.
        bool effectCurrentlyActive = false;
        int damageTypeID = -1;
        // Without a duration the buff stays until another one replaces it; with one,
        // damageTypeDuration is added to the game time at the start.
        bool useDamageTypeDuration = false;
        float damageTypeDuration = 0;
        bool useEventToActivateDamageType = false, useEventToDeactivateDamageType = false;
        event<> eventToActivateDamageType, eventToDeactivateDamageType;
    };

    struct remoteEventOnSurfaceDetectedInfo {
        // An entry stays in the list when it is switched off, so it can be switched on again by
        // the same name.
        std::string remoteEventName;
        bool remoteEventActive = false;
    };

    std::string weaponName, weaponInfoName;  ///< The second: its kind's profile.
    bool useRandomAttackIndex = false, onlyAttackIfNoPreviousAttackInProcess = false;
    float minDelayBetweenAttacks = 0.5f;
    bool resetIndexIfNotAttackAfterDelay = false;  ///< The combo begins anew.
    float delayToResetIndexAfterAttack = 0;
    bool objectUsesStaminaOnAttacks = true;
    bool hideWeaponMeshWhenNotUsed = false, disableMeleeObjectCollider = true;
    bool attacksEnabled = true;
    bool useAnimationPercentageDuration = false, useAnimationPercentageOver100 = false;
    bool useGeneralDamageTypeID = false;
    // Overwritten by each buff that starts and by setNewGeneralDamageTypeID, so a value configured
    // here is only the first one.
    int generalDamageTypeID = -1;
    std::vector<shared<attackInfo>> attackInfoList;
    std::vector<ref<transform>> raycastCheckTransfromList;
    onlyWith(useGeneralDamageTypeID) std::vector<shared<damageTypeAndReactionInfo>> damageTypeAndReactionInfoList;

    // Blocking
    bool canUseBlock = false;
    std::string blockActionName;
    float blockDamageProtectionAmount = 1, reducedBlockDamageProtectionAmount = 0.1f;  ///< The share that it takes away.
    bool useMaxBlockRangeAngle = false;
    float maxBlockRangeAngle = 360;
    int blockID = 0;
    bool canUseShieldBlock = false;
    std::string shieldBlockActionName;
    int shieldBlockID = 0;  ///< Nobody reads these three: those of its kind count.

    // Thrown, and called back
    bool canThrowObject = false, canReturnObject = false, canReUseObjectIfNotReturnActive = true;
    float throwSpeed = 0, returnSpeed = 0, returnSplineSpeed = 0, resetObjectRotationSpeed = 0;
    float delayToThrowObject = 0, delayToReturnObject = 0, maxTimeOnAirIfNoSurfaceFound = 0;
    bool throwObjectWithRotation = true, returnObjectWithRotation = true, useSplineForReturn = true;
    bool canReturnWeaponIfNoSurfaceFound = false, rotateWeaponToSurfaceLocatedWhenCloseEnough = false;
    float attachToSurfaceAdjustSpeed = 5;
    bool useCutOnThrowObject = false, useCutOnReturnObject = false, returnWeaponIfObjectDetected = false;
    bool useMatchPositionSystemOnAllAttacks = false;
    float matchPositionOffsetOnAllAttacks = 1.6f;
    bool teleportPlayerOnThrowEnabled = true, throwWeaponQuicklyAndTeleportIfSurfaceFound = false;
    float extraSpeedOnThrowWeaponQuicklyAndTeleport = 6;
    // Divides the growth of the fade, so a larger value makes the trail last longer. At frames of
    // 0.02 seconds, 10 takes 32 frames and 40 takes 63: four times the value gives about twice the
    // time.
    float trailSpeed = 10;
    bool useTrailOnThrowReturn = false;
    bool useThrowActionName = false, useStartReturnActionName = false, useEndReturnActionName = false;
    std::string throwActionName, startReturnActionName, endReturnActionName;
    float forceToApplyToSurfaceFound = 0, forceExtraToApplyOnVehiclesFound = 0;
    float capsuleCastRadius = 1, capsuleCastDistance = 2;
    float damageOnSurfaceDetectedOnThrow = 0;
    bool applyDamageOnSurfaceDetectedOnReturn = false, applyDamageOnObjectReturnPath = true;
    float damageOnSurfaceDetectedOnReturn = 0, damageOnObjectReturnPath = 20;
    // Governs the events alone; the trail of the same throw has its own flag, so either can be
    // used without the other.
    bool useEventsOnThrowReturn = false;
    onlyWith(useEventsOnThrowReturn) event<> eventOnThrowStart, eventOnThrowEnd, eventOnReturnStart, eventOnReturnEnd;

    // Cutting
    bool canActivateCuttingMode = false;
    vector3 cutOverlapBoxSize;
    ref<transform> cutPositionTransform, cutDirectionTransform, planeDefiner1, planeDefiner2, planeDefiner3;

    // Put away
    ref<sceneObject> weaponMesh, customWeaponMeshToInstantiate;
    bool useCustomWeaponMeshToInstantiate = false;
    // Written by the bearer from its own profile for this kind when it takes the weapon. The flag
    // below is overwritten each time, this place only when the profile has one.
    ref<transform> referencePositionToKeepObjectMesh, customReferencePositionToKeepObjectMesh;
    bool useCustomReferencePositionToKeepObjectMesh = false;
    bool useEventsOnKeepOrDrawMeleeWeapon = false;
    onlyWith(useEventsOnKeepOrDrawMeleeWeapon) event<> eventsOnKeepMeleeWeapon, eventsOnDrawMeleeWeapon;

    bool useRemoteEventOnSurfacesDetected = false;
    onlyWith(useRemoteEventOnSurfacesDetected) std::vector<shared<remoteEventOnSurfaceDetectedInfo>> remoteEventNameListOnSurfaceDetected;
    bool useAbilitiesListToEnableOnWeapon = false, useAbilitiesListToDisableOnWeapon = false;  ///< Switched on with it; off after it.
    std::vector<std::string> abilitiesListToEnableOnWeapon, abilitiesListToDisableOnWeapon;

    // May be empty, as with a shield that is carried without a weapon; the bearer then sets up no
    // hitbox.
    ref<hitCombat> mainHitCombat;
    ref<collider> mainObjectCollider;
    ref<transform> objectRotationPoint, objectRotationPointParent;      ///< It turns about it in flight.
    ref<transform> raycastCheckTransfrom, raycastCheckTransformParent;  ///< The blade is swept from there.
    ref<trailDrawer> mainTraileRenderer;
    ref<transform> attachToCharactersReferenceTransform, mainDamagePositionTransform;
    ref<grabPhysicalObjectSystem> mainGrabPhysicalObjectSystem;

    // objectThrown is kept here because the bearer forgets the weapon when letting go. If it is
    // still set when the weapon is taken again, the weapon is called back instead of being placed
    // in the hand. previousStrafeMode is collected and cleared by the bearer on letting go.
    bool keepGrabbedObjectState = false, objectThrown = false, previousStrafeMode = false, secondaryAbilityActive = false;

    std::string getWeaponName() override { return weaponName; }

    bool isMeleeWeapon() override { return true; }

    int getAttackListCount() const { return static_cast<int>(attackInfoList.size()); }

    ref<hitCombat> getMainHitCombat() const { return mainHitCombat; }

    void setMainObjectColliderEnabledState(bool state);

    void setKeepOrCarryGrabbebObjectState(bool state) { keepGrabbedObjectState = state; }

    bool iskeepGrabbedObjectStateActive() const { return keepGrabbedObjectState; }

    // On letting go the bearer clears it, unless the weapon is flying or lying somewhere and stays
    // in the manager's list.
    void setObjectThrownState(bool state) { objectThrown = state; }

    bool isObjectThrown() const { return objectThrown; }

    void setPreviousStrafeModeState(bool state) { previousStrafeMode = state; }

    bool wasStrafeModeActivePreviously() const { return previousStrafeMode; }

    ref<grabPhysicalObjectSystem> getGrabPhysicalObjectMeleeAttackSystem() const { return mainGrabPhysicalObjectSystem; }

    void setSecondaryAbilityActiveState(bool state) { secondaryAbilityActive = state; }

    bool isSecondaryAbilityActive() const { return secondaryAbilityActive; }

    // Changes the number alone: an active buff stays marked as active, and its time runs on.
    void setNewGeneralDamageTypeID(int newValue) { generalDamageTypeID = newValue; }

    void checkEventOnThrow(bool state);
    void checkEventOnReturn(bool state);
    void checkEventWhenKeepingOrDrawingMeleeWeapon(bool isKept);

    // Its trail
    void setTrailActiveState(bool state);

    void checkDisableTrail() {
        if (useTrailOnThrowReturn) setTrailActiveState(false);
    }

    // Stops the shortening where it is and leaves the renderer on; setTrailActiveState decides
    // what happens to it next.
    void stopDisableTrailRoutine() { trailFade.stop(); }

    // Remote events on what it hits
    void enableOrDisableRemoteEventsOnSurfacesDetected(bool state) { useRemoteEventOnSurfacesDetected = state; }

    void enableOrDisableRemoteEventsOnSurfacesDetectedElement(bool state, const std::string& remoteEventName);

    void enableRemoteEventsOnSurfacesDetectedElement(const std::string& remoteEventName) {
        enableOrDisableRemoteEventsOnSurfacesDetectedElement(true, remoteEventName);
    }

    void disableRemoteEventsOnSurfacesDetectedElement(const std::string& remoteEventName) {
        enableOrDisableRemoteEventsOnSurfacesDetectedElement(false, remoteEventName);
    }

    // A name that is listed but switched off gives false. If a name is listed twice, one active
    // entry is enough.
    bool isRemoteEventIncluded(const std::string& remoteEventName) const;
    // Writes into the attacks themselves, so it replaces whatever each of them had set for
    // useRemoteEvent.
    void enableOrDisableRemoteEventsOnAttackList(bool state);

    // Buffs
    bool setDamageTypeAndReactionInfo(const std::string& newBuffObjectName);  ///< False: none of its own has that name.

    // Stops only the waiting. The buff stays active and timedBuff stays set, so the next
    // switchedOn starts the wait again with the same end time.
    void stopDamageTypeAndReactionInfoRoutine() { buffRoutine.stop(); }

protected:
    void switchedOn() override;

private:
    routine disableTrailRoutine();
    routine damageTypeAndReactionInfoRoutine(shared<damageTypeAndReactionInfo> buff);
    // Clears the mark before it fires the event, so a listener already finds the buff inactive.
    static void endBuff(damageTypeAndReactionInfo& buff);
    routineSlot trailFade, buffRoutine;
    // Empty unless a buff with a duration is running. It must be cleared whenever that buff ends,
    // or switchedOn would start a wait for it again.
    shared<damageTypeAndReactionInfo> timedBuff;
    double buffEndTime = 0;  // in game time: it runs out in the sheath, too
};
