/*
 * Keeps the state of an NPC that fights with firearms and ties it to the shared dodging of
 * combatBrain. fight() runs the attack behaviour, while insideMinDistanceToAttack tells the base
 * whether a roll is worth planning. An unarmed NPC goes through handleUnarmed(), which may start a
 * walk to a pickup; searchingWeapon stays set during that walk and holds back new dodges until
 * updateWeaponSearch() ends it.
 */
#pragma once
#include "npc/combat/combatBrain.h"

class AINavMesh;
class pickUpObject;
class playerWeaponsManager;

/// Makes an NPC fight with firearms: it draws, aims and fires like a player's input. Without a weapon it may search for a pickup.
class AIFireWeaponsSystemBrain : public combatBrain {
public:
    bool weaponsSystemEnabled = true, weaponsSystemActive = false;  ///< The first must be set to change the second.
    bool drawWeaponsWhenResumingAI = false, drawWeaponWhenAttackModeSelected = false;
    bool keepWeaponsIfNotTargetsToAttack = false;  ///< It holsters the weapon then instead of lowering it.
    bool attackEnabled = false;
    float fireWeaponAttackRate = 0.17f;
    bool searchWeaponsPickupsOnLevelIfNoWeaponsAvailable = false;
    bool useEventOnNoWeaponToPickFromScene = false, useEventsOnNoWeaponsAvailable = false, useEventsOnCombatActive = false;
    event<> eventOnNoWeaponToPickFromScene;
    onlyWith(useEventsOnNoWeaponsAvailable) event<> eventOnNoWeaponsAvailable;
    onlyWith(useEventsOnCombatActive) event<> eventOnCombatActive, eventOnCombatDeactivate;
    ref<playerWeaponsManager> mainPlayerWeaponsManager;
    ref<AINavMesh> mainAINavmeshManager;

    bool weaponEquiped = false, aimingWeapon = false;  ///< True also while drawing or raising it.
    bool insideMinDistanceToAttack = false, checkIfDrawWeaponActive = false, AIPaused = false;
    // checkIfSearchWeapon works as a stop: once set, handleUnarmed() returns at once.
    // setHasWeapons(true) lifts it.
    bool characterHasWeapons = false, searchingWeapon = false, checkIfSearchWeapon = false;
    ref<sceneObject> currentWeaponToGet;

    void updateAI() override;

    void fight() override { updateMainFireWeaponsBehavior(); }

    void updateMainFireWeaponsBehavior();
    void updateInsideMinDistance(bool newInsideMinDistanceToAttack) override;

    // Records the permission and does nothing else: no shot starts or stops here.
    void updateMainFireWeaponsAttack(bool newCanUseAttackActiveState) { canUseAttackActive = newCanUseAttackActiveState; }

    void setWeaponsSystemActiveState(bool state);
    void checkEventsOnCombatStateChange(bool state);
    void setDrawOrHolsterWeaponState(bool state);
    void setAimWeaponState(bool state);
    void setShootWeaponState(bool state);

    void shootTarget() { setShootWeaponState(true); }

    void dropWeapon();

    void stopAim() {
        if (aimingWeapon) setAimWeaponState(false);
    }

    void checkIfDrawWeaponsWhenResumingAI() {
        if (drawWeaponsWhenResumingAI && !weaponEquiped) setDrawOrHolsterWeaponState(true);
    }

    void updateWeaponsAvailableState();
    void checkAttackState();
    void resetBehaviorStates() override;

    // Changes the two flags alone; no call to holster or lower the weapon goes out from here.
    void resetAttackState() { weaponEquiped = aimingWeapon = false; }

    void disableOnSpottedState() {}

protected:
    // Switching off must also end the shooting that shootTarget() began.
    void switchedOff() override { setShootWeaponState(false); }

private:
    bool isEnemyInRange() const override { return insideMinDistanceToAttack; }

    // checkWalkState() and checkRollState() ask this before they plan anything, so no new dodge
    // interrupts the walk to a pickup.
    bool isFreeToDodge() const override { return !searchingWeapon; }

    void readWeaponState();  // others may draw or holster it, too
    void attackInPlace();
    void aimWithinRange();
    void setLookingAtTarget(bool state);
    void aimIfReady();
    bool canShoot();
    void setHasWeapons(bool state);
    bool hasAnyWeapon() const;
    void handleUnarmed();
    bool tryStartWeaponSearch();
    void takeWeaponIfNear();
    void updateWeaponSearch();
    bool canFetch(pickUpObject&) const;
    // unarmedReported limits the no-weapon events to one report for each loss: handleUnarmed()
    // sets it, setHasWeapons(true) clears it.
    bool triggerHeld = false, unarmedReported = false;
    // lastTimeSearched keeps the scans for pickups at least a second apart.
    timestamp lastTimeTriggerPulled, lastTimeFireWeaponAttackAtDistance, lastTimeSearched;
};
