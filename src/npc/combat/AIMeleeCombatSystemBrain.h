#pragma once
#include "npc/combat/closeRangeCombatBrain.h"

class grabPhysicalObjectMeleeAttackSystem;
class grabbedObjectMeleeAttackSystem;

/// Makes an NPC fight with the melee weapon in its hand. It blocks and rolls in turn, and may block its enemy's attacks.
class AIMeleeCombatSystemBrain : public closeRangeCombatBrain {
public:
    bool combatSystemEnabled = true, combatSystemActive = false;
    bool attackEnabled = false;
    std::vector<std::string> meleeAttackTypes;
    std::vector<int> meleeAttackTypesAmount;  ///< How many attacks each has; replaced by the weapon's own.
    float meleeAttackAtDistanceRate = 0;
    event<> eventToStartAimMeleeWeapon, eventToStopAimMeleeWeapon, eventToMeleeAttackAtDistance;
    bool checkCurrentTargetState = false, activateBlockIfTargetAttack = false;
    float probabilityToActiveBlockIfTargetAttack = 100, reactionTimeToActiveBlockIfTargetAttack = 0;
    vector2 randomBlockDurationIfTargetAttack, randomWaitTimeToActivateBlockIfTargetAttack;
    bool useEventsOnCombatActive = false;
    onlyWith(useEventsOnCombatActive) event<> eventOnCombatActive, eventOnCombatDeactivate;
    ref<grabbedObjectMeleeAttackSystem> mainGrabbedObjectMeleeAttackSystem;

    int currentActionPriority = 1;  ///< 1: the next defence is a block, 2: a roll.
    bool currentMeleeWeaponAtDistance = false, aimingMeleeWeapon = false, rollPaused = false, weaponInfoStored = false;
    bool checkIfDrawMeleeWeaponActive = true;  ///< Once the enemy is near.
    int currentAttackTypeIndex = 0, currentAttackIndex = 0;
    ref<sceneObject> currentTarget;  ///< Whose attacks it may block.
    ref<grabbedObjectMeleeAttackSystem> targetGrabbedObjectMeleeAttackSystem;
    bool targetCurrentlyAttacking = false, waitingToActivateBlockFromAttack = false;
    float currentWaitTimeToActivateBlockIfTargetAttack = 0;

    void updateAI() override;

    void fight() override { updateMainMeleeBehavior(); }

    void updateMainMeleeBehavior();
    void updateInsideMinDistance(bool newInsideMinDistanceToMeleeValue) override;

    void updateMainMeleeAttack(bool newCanUseAttackActiveState) { canUseAttackActive = newCanUseAttackActiveState; }

    void checkAttackState();
    void useAttack(const std::string& attackType);
    void setCombatSystemActiveState(bool state);
    void checkEventsOnCombatStateChange(bool state);
    void setCurrentMeleeWeaponAtDistanceState(bool state);
    void setAimMeleeWeaponState(bool state);
    void setPauseRollState(bool state);
    void resetStates() override;
    void resetBehaviorStates() override;

private:
    bool isAttacking() const override;
    void setBlocking(bool state) override;

    float attackHalfAngle() const override { return 75; }

    bool canScheduleDefence(defence, const timestamp& lastDefenceTime) const override;
    void onDefenceScheduled() override;

    void pickNextDefence() { currentActionPriority = randomIntBelow(1, 3); }

    void retrieveWeapon();
    ref<grabPhysicalObjectMeleeAttackSystem> weaponToRetrieve;  // held at the last interruption
    void continueCombo();
    void attackOnce();
    void strike(const std::string& attackType);
    void reactToTarget();
    void updateReactiveBlock();
    bool willBlockAttack = false;  // decided once for each attack of the target
    timestamp lastTimeMeleeAttackAtDistance, lastTimeWaitingToActivateBlockFromAttack, lastTimeBlockActiveFromAttack;

    void logDebug(const std::string& line) const {
        if (showDebugPrint) logInformation(line, this);
    }
};
