#pragma once
#include "weapons/manager/playerWeaponsManager.h"

/// What the manager keeps for itself. Only its own sources read this, so that a change here builds little anew.
struct playerWeaponsManager::internals {
    explicit internals(playerWeaponsManager& owner) : manager(owner) {}

    playerWeaponsManager& manager;

    /// For the right and the left weapon of a pair, else for the current one.
    template <class F>
    void forEachCurrentWeapon(F&& f) const {
        if (manager.usingDualWeapon) {
            if (manager.currentRightIKWeapon) f(*manager.currentRightIKWeapon);
            if (manager.currentLeftIkWeapon) f(*manager.currentLeftIkWeapon);
        } else if (manager.currentIKWeapon) f(*manager.currentIKWeapon);
    }

    /// The one that answers for what is in hand: the right one of a pair.
    const ref<IKWeaponSystem>& mainHandWeapon() const {
        return manager.usingDualWeapon ? manager.currentRightIKWeapon : manager.currentIKWeapon;
    }

    bool isWeaponSelected() const;  // who has no weapon chosen can't use one

    bool isCarriedInThisView() const {
        return manager.isThirdPersonView ? manager.carryingWeaponInThirdPerson : manager.carryingWeaponInFirstPerson;
    }

    bool isPairSelected() const { return manager.usingDualWeapon || manager.changingDualWeapon; }  // in hand or on the way there

    // Set-up
    bool weaponsInitialized = false;
    void assignMissingParts();
    void setUpWeapon(IKWeaponSystem& weapon);
    void addWeaponsToInventory();
    void setUpForView(IKWeaponSystem& weapon, bool isFirstPerson, bool movesToHolster);  // at rest, where that view has it

    // A frame, a step
    bool updateWeaponsMode();  // true: a key has asked for another one
    void holsterIfIdle();
    void handlePendingRequests();
    void handleSwipe();
    int swipingFinger = -1;
    bool tryChangeByNumberKey();  // true: one has changed the weapon
    void updateSway();
    void turnWeaponPivot();

    // From one weapon to another: who wants that has written `choosedWeapon` or the names
    enum class changeKind { none, singleToSingle, toPair, fromPair };
    void setWeaponChange(changeKind next, bool skipsHolster);  // writes the four flags
    void continueWeaponChange();
    void redirectWeaponChange();
    void replaceLostWeapon(int lostIndex, bool drawsNext);  // who has none in hand now
    void changeToChosen();                                  // at once with empty hands, quickly, or by the motions
    void deselectCurrentWeapon();
    void chooseAdjacentWeapon(int direction, bool isDroppingWeapon, bool checkIfMoreThanOneWeaponAvailable);
    int adjacentWeaponIndex(int key, int direction) const;
    bool tryChangeToWeaponAt(int index);  // as by its number key: true when that has changed the weapon
    void requestHolsterAfterChange();     // if there is one: the hands are needed elsewhere
    bool holstersAfterChange = false;
    timestamp lastWeaponMotionTime;  // or a change began

    // In hand
    void freeHands();
    void drawOrHolster(bool draws, bool atOnce);  // usual way in and out
    void drawOrHolsterFirstPerson(bool draws);
    void drawOrHolsterAnimated(bool draws);
    void drawOrHolsterAtOnce(bool draws);
    void forceHolster(bool wasFirstPerson);
    void setCarried(bool state);  // in this view; both flags and the firearm's
    void updateDualWeaponIK();

    // Why it is aimed
    enum class aimReason { none, manual, freeFire, afterShot, shotIn2_5d };
    void setAimReason(aimReason newState);  // writes the flags here and those of the controller
    void stopAiming();                      // gives all back that aiming has borrowed, whatever the view
    void aimByKey();
    void drawToAim();
    void prepareAimAssist();
    bool runStartedByAim = false;
    static routine easeExtraRotation(playerWeaponsManager& manager, bool toTarget);
    static routine changeWeaponsCameraFovRoutine(playerWeaponsManager& manager, float targetFov, float speed);
    routineSlot changeExtraRotation, cameraFovRoutine;

    // The triggers: of the weapon in hand, or of each of two. Keys write down what they ask, and `updateTrigger` does it
    enum class triggerSide { single, right, left };
    static constexpr triggerSide allTriggers[] = {triggerSide::single, triggerSide::right, triggerSide::left};

    struct trigger {
        const ref<IKWeaponSystem>& weapon;
        const ref<playerWeaponSystem>& gun;
        bool &shooting, &isHeld;
        timestamp& bufferedAt;  // a press that has not fired yet
    };

    trigger triggerFor(triggerSide which);

    bool hasTrigger(triggerSide which) const { return manager.usingDualWeapon == (which != triggerSide::single); }

    bool isAnyTriggerHeld() const { return manager.holdShootActive || manager.holdRightShootActive || manager.holdLeftShootActive; }

    bool acceptsInput() const;
    bool acceptsFireInput() const;
    void pressOrReleaseTrigger(triggerSide which, bool isDown);
    void keepTriggerHeld(triggerSide which);
    void updateTrigger(triggerSide which);
    void startRequestedReload();
    void fireOrRelease(triggerSide which, bool fires);
    void releaseTrigger(triggerSide which);
    void releaseTriggers();
    void clearInputBuffer();  // he has something else in mind
    timestamp singleBufferedAt, rightBufferedAt, leftBufferedAt, reloadBufferedAt;
    bool isSwitchingWeapon() const;           // in or out: whatever is asked is meant for what comes up
    bool tryRaiseForShot(triggerSide which);  // true: it is up
    void updateAimAfterShot();
    bool nextShotDrawsWeapon = false;  // until one is in hand, or the mode ends
    bool castAimRay(float reach, layerMask layers);
    bool looksAtTag(float reach, layerMask layers, const std::vector<std::string>& tags, bool anythingOfLayers);
    template <class F>
    void forEachReadyForMelee(F&& f);
    bool autoShooting = false;  // it pulled the trigger, so it lets go
    bool loweredOnAvoidShoot = false;

    // Two at a time
    void drawOrHolsterOneOfPair(bool isRightWeapon, bool draws);
    void stopUsingPair();                         // one of them stays the chosen one
    void changeToPairOf(IKWeaponSystem& weapon);  // the one that it belongs to
    void pairUp(const std::string& rightWeaponName, const std::string& lefWeaponName);
    void unpair(IKWeaponSystem& weapon);

    bool isInCurrentPair(const ref<IKWeaponSystem>& weapon) const {
        return manager.usingDualWeapon && (weapon == manager.currentRightIKWeapon || weapon == manager.currentLeftIkWeapon);
    }

    // Had and lost
    void addToOwned(IKWeaponSystem& weapon);
    void addRounds(IKWeaponSystem& weapon, int amount);
    ref<playerWeaponSystem> findOwnedGun(const std::string& weaponName) const;
    void removeFromOwned(IKWeaponSystem& weapon);  // owned and chosen flags, mesh, hands, pair
    void trySwitchTo(ref<IKWeaponSystem> weapon, bool draws);
    void removeFromHands(const ref<IKWeaponSystem>& weapon);
    static void cancelReload(IKWeaponSystem& weapon);
    ref<IKWeaponSystem> ownedOfSamePocket(const IKWeaponSystem& weapon) const;
    ref<sceneObject> templateToDrop(const IKWeaponSystem& weapon);
    bool isDroppable(const IKWeaponSystem& weapon);
    void dropWeapons(const std::vector<ref<IKWeaponSystem>>& weapons, bool ignoreRagdollCollision, bool drawsNext);
    timestamp dropButtonHeldSince;
    shared<weaponListOnPocket> subPocketOf(const IKWeaponSystem& weapon) const;

    void labelTouchButtons(const char* eventName);  // by that remote event

    void labelTouchButtonsForBareHands() { labelTouchButtons("Buttons For Bare Hands"); }

    static routine disableWeaponHUDAfterDelayRoutine(playerWeaponsManager& manager);
    static routine showObjectMessageRoutine(playerWeaponsManager& manager, std::string message, float messageDuration,
            ref<sceneObject> messagePanel);
    routineSlot disableWeaponHUDRoutine, weaponMessageRoutine;
    ref<sceneObject> shownMessagePanel;
};
