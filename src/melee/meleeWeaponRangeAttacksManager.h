/*
 * Declares the part of a character that fires shots for the melee weapon in hand. Its list of
 * firing systems belongs to the character, while the muzzle places and shot events come from the
 * component on the weapon; both are matched by rangeWeaponID. The manager must be made active
 * before shots or aim input have an effect, and it keeps the current pair from then on for all
 * firing methods.
 */
#pragma once
#include "melee/meleeWeaponRangeAttacksSystem.h"

class grabbedObjectMeleeAttackSystem;
class headTrack;
class playerCamera;
class playerController;
class simpleWeaponSystem;

/// Fires what the melee weapon in hand can shoot. Events of its blows and keys say when.
class meleeWeaponRangeAttacksManager : public component {
public:
    /// What fires shots of one kind, and how the character stands meanwhile.
    struct rangeWeaponSystemInfo {
        std::string Name;
        // Must equal the rangeWeaponID of an entry on the weapon, or its shots aren't fired by ID.
        int rangeWeaponID = 0;
        // Written by setCurrentRangeWeaponSystemByID, which clears it on all entries with another
        // ID.
        bool isCurrentWeapon = false;
        bool useStrafeMode = false;
        int strafeIDUsed = 0;
        bool previousStrafeMode = false;
        int previousStrafeID = -1;  ///< -1: nothing to give back.
        bool setNewCrouchID = false;
        int crouchIDUsed = 0, previousCrouchID = -1;
        ref<simpleWeaponSystem> mainSimpleWeaponSystem;
    };

    bool rangeAttacksActive = false;
    float aimingActiveBodyWeight = 0.5f;  ///< How far the body turns to where it fires; 0: as always.
    bool showDebugPrint = false;
    // The ID is that of the weapon's first entry, set on activation; the second number is a place
    // in the weapon's list.
    int currentRangeWeaponID = 0, currentRangeWeaponInfo = 0;
    bool aimingActive = false;
    std::vector<shared<rangeWeaponSystemInfo>> rangeWeaponSystemInfoList;
    bool useEventsOnAim = false;
    event<> eventOnStartAiming, eventOnStopAiming;
    bool callEventsOnDisableRangeAttacksState = false;
    ref<grabbedObjectMeleeAttackSystem> mainGrabbedObjectMeleeAttackSystem;
    ref<playerCamera> mainPlayerCamera;
    ref<playerController> mainPlayerController;
    ref<headTrack> mainHeadTrack;
    ref<meleeWeaponRangeAttacksSystem> currentMeleeWeaponRangeAttacksSystem;
    // Holds the stance settings of the current firing system; an unknown ID leaves it as it was.
    shared<rangeWeaponSystemInfo> currentRangeWeaponSystemInfo;
    ref<simpleWeaponSystem> currentSimpleWeaponSystem;
    bool currentSimpleWeaponSystemAssigned = false, firingCurrentSimpleWeaponSystem = false;

    void setMeleeWeaponRangeAttackManagerActiveState(bool state);
    void setCurrentRangeWeaponSystemByID(int rangeWeaponID);
    void fireCurrentRangeWeapon();

    void fireCurrentRangeWeaponByAttackRangeID(int newRangeID) {
        // The selection comes first, so a weapon without that ID fires nothing.
        if (rangeAttacksActive && selectRangeWeapon(newRangeID)) fireCurrentRangeWeapon();
    }

    void startFireCurrentRangeWeapon();
    void stopFireCurrentRangeWeapon();
    void startFireCurrentRangeWeaponByAttackRangeID(int newRangeID);

    void enableCustomReticle(const std::string& reticleName);
    void disableCustomReticle(const std::string& reticleName);
    void disableAllCustomReticle();

    // Input is dropped while the manager is inactive; setAimState itself doesn't ask.
    void inputSetAimState(bool state) {
        if (rangeAttacksActive) setAimState(state);
    }

    void setAimState(bool state);

    void inputToggleAimState() { inputSetAimState(!aimingActive); }

    void checkEventsOnStateChange(bool state) {
        if (useEventsOnAim) state ? eventOnStartAiming() : eventOnStopAiming();
    }

protected:
    // Otherwise the character would keep the firing stance after this component goes off.
    void switchedOff() override { stopFireCurrentRangeWeapon(); }

private:
    bool hasActiveWeapon() const;
    bool selectRangeWeapon(int rangeWeaponID);  // false: the weapon in hand has none of that kind
    void callShotEvent();
    void setFiringStance(bool firing);
};
