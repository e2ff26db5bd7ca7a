#pragma once
#include "npc/combat/combatBrain.h"

class AINavMesh;
class pickUpObject;
class playerWeaponsManager;

/// Makes an NPC fight with firearms: it draws, aims and fires as a player's keys do. Without a weapon it may look for one that lies around.
class AIFireWeaponsSystemBrain : public combatBrain {
public:
    bool weaponsSystemEnabled = true, weaponsSystemActive = false;     ///< Without the first nothing switches the second any more.
    bool drawWeaponsWhenResumingAI = false, drawWeaponWhenAttackModeSelected = false;
    bool keepWeaponsIfNotTargetsToAttack = false;          ///< It puts the weapon away then, not only down.
    bool attackEnabled = false;
    float fireWeaponAttackRate = 0.17f;
    bool searchWeaponsPickupsOnLevelIfNoWeaponsAvailable = false;
    bool useEventOnNoWeaponToPickFromScene = false, useEventsOnNoWeaponsAvailable = false, useEventsOnCombatActive = false;
    event<> eventOnNoWeaponToPickFromScene;
    event<> eventOnNoWeaponsAvailable;                     onlyWith(useEventsOnNoWeaponsAvailable)
    event<> eventOnCombatActive, eventOnCombatDeactivate;  onlyWith(useEventsOnCombatActive)
    ref<playerWeaponsManager> mainPlayerWeaponsManager;
    ref<AINavMesh> mainAINavmeshManager;

    bool weaponEquiped = false, aimingWeapon = false;      ///< In hand and up, or soon.
    bool insideMinDistanceToAttack = false, checkIfDrawWeaponActive = false, AIPaused = false;
    bool characterHasWeapons = false, searchingWeapon = false, checkIfSearchWeapon = false;
    ref<sceneObject> currentWeaponToGet;

    void updateAI() override;
    void fight() override { updateMainFireWeaponsBehavior(); }
    void updateMainFireWeaponsBehavior();
    void updateInsideMinDistance(bool newInsideMinDistanceToAttack) override;
    void updateMainFireWeaponsAttack(bool newCanUseAttackActiveState) { canUseAttackActive = newCanUseAttackActiveState; }
    void setWeaponsSystemActiveState(bool state);
    void checkEventsOnCombatStateChange(bool state);
    void setDrawOrHolsterWeaponState(bool state);
    void setAimWeaponState(bool state);
    void setShootWeaponState(bool state);
    void shootTarget() { setShootWeaponState(true); }
    void dropWeapon();
    void stopAim() { if (aimingWeapon) setAimWeaponState(false); }
    void checkIfDrawWeaponsWhenResumingAI() { if (drawWeaponsWhenResumingAI && !weaponEquiped) setDrawOrHolsterWeaponState(true); }
    void updateWeaponsAvailableState();
    void checkAttackState();
    void resetBehaviorStates() override;
    void resetAttackState() { weaponEquiped = aimingWeapon = false; }
    void disableOnSpottedState() {}

protected:
    void switchedOff() override { setShootWeaponState(false); }

private:
    bool isInRange() const override { return insideMinDistanceToAttack; }
    bool mayStepAside() const override { return !searchingWeapon; }
    void syncWeaponState();                                     // others draw it and put it away, too
    void shootFromPlace();
    void aimByDistance();
    void lookAtTarget(bool state);
    void aimWhenReady();
    bool prepareShot();
    void setHasWeapons(bool state);
    bool hasAnyWeapon() const;
    void checkForWeapon();
    bool searchWeapon();
    void takeWeapon();
    void updateSearch();
    bool canTake(pickUpObject&) const;
    bool triggerHeld = false, isUnarmed = false;
    timestamp lastTimeTriggerPulled, lastTimeFireWeaponAttackAtDistance, lastTimeSearched;
};
