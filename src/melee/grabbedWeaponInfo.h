/*
 * Plain settings for one kind of weapon; nothing here acts on them. Flags stand beside the fields
 * they govern, and onlyWith names the flag a field goes with. A blow takes its range attacks from
 * here, and its windows start and stop them by ID.
 */
#pragma once
#include "platform/scene/component.h"

/// What follows when a certain blow has hurt somebody.
struct eventOnDamageInfo {
    int damageInfoID = 0;
    event<> eventOnDamageDetected;
    bool useRemoteEvent = false;
    onlyWith(useRemoteEvent) std::vector<std::string> remoteEventNameList;
};

// IDs need not be unique: fireFrom goes through the whole list, so two entries with ID 2 both
// start when a window names 2.
struct rangeAttackInfo {
    int rangeAttackID = 0;
    // The second is called by the window that disables the ID, or by ceaseFire if the blow ends
    // before that window comes.
    event<> eventOnRangeAttack, eventOnDisableRangeAttack;
};

/// How a character moves, blocks and holds his weapon with one kind of melee weapon in hand.
struct grabbedWeaponInfo {
    std::string Name;
    bool useStrafeMode = false;
    int strafeIDUsed = 0;
    bool setPreviousStrafeModeOnDropObject = false, activateStrafeModeOnLockOnTargetActive = false, toggleStrafeModeIfRunningActive = false;
    bool setSprintEnabledStateWithWeapon = false, sprintEnabledStateWithWeapon = false;
    bool setNewCrouchID = false, setNewMovementID = false;
    int crouchIDUsed = 0, movementIDUsed = 0;

    bool weaponCanUseShield = false;
    std::string regularMovementBlockShieldActionName;
    int strafeMovementBlockShieldID = 0, shieldIDFreeMovement = 0, shieldIDStrafeMovement = 0;
    bool isEmptyWeaponToUseOnlyShield = false;

    bool useEventsOnGrabDropObject = false;
    onlyWith(useEventsOnGrabDropObject) event<> eventOnGrabObject, eventOnDropObject;
    bool useRemoteEventsOnGrabObject = false, useRemoteEventsOnDropObject = false;
    onlyWith(useRemoteEventsOnGrabObject) std::vector<std::string> remoteEventOnGrabObject;
    onlyWith(useRemoteEventsOnDropObject) std::vector<std::string> remoteEventOnDropObject;
    bool attacksCantBeBlocked = false;
    std::vector<int> attackIDCantBeBlockedList;
    bool useEventsOnDamageDetected = false, checkObjectsToUseRemoteEventsOnDamage = false;
    layerMask layerToUseRemoteEventsOnDamage{1};
    onlyWith(useEventsOnDamageDetected) std::vector<shared<eventOnDamageInfo>> eventOnDamageInfoList;
    // While this is off, fireFrom returns at once, whatever IDs the windows name.
    bool useRangeAttackID = false;
    onlyWith(useRangeAttackID) std::vector<shared<rangeAttackInfo>> rangeAttackInfoList;
    bool useEventsOnPressDownState = false, useEventsOnPressUpState = false;
    onlyWith(useEventsOnPressDownState) event<> eventOnPressDownState;
    onlyWith(useEventsOnPressUpState) event<> eventOnPressUpState;

    bool useCustomGrabbedWeaponReferencePosition = false, useCustomReferencePositionToKeepObjectMesh = false,
         useCustomReferencePositionToKeepObject = false;
    ref<transform> customGrabbedWeaponReferencePosition, customReferencePositionToKeepObjectMesh, customReferencePositionToKeepObject;
};
