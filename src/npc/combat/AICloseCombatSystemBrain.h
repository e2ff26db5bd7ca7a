#pragma once
#include "melee/closecombat/closeCombatSettings.h"
#include "npc/combat/closeRangeCombatBrain.h"

class closeCombatSystem;

/// Makes an NPC fight with fists and feet: it says when the next attack is due, and which combo.
class AICloseCombatSystemBrain : public closeRangeCombatBrain {
public:
    AICloseCombatSystemBrain() { minWaitTimeAfterRollActive = 1; }

    bool combatSystemEnabled = false, controlledByAI = false;
    bool closeCombatSystemActive = false;
    float maxTimeToResetAttacksState = 0;  ///< The combo restarts so long after the last attack; 0: never.
    bool useEventsOnStateChange = false;
    onlyWith(useEventsOnStateChange) event<> evenOnStateEnabled, eventOnStateDisabled;
    ref<closeCombatSystem> mainCloseCombatSystem;

    bool canActivateAttack = false, checkComboCompleteState = false;
    float currentMinWaitTimeToNextAttack = 0;
    shared<closeCombatSettings::combatTypeInfo> currentComboInProcess;

    void updateAI() override {
        if (closeCombatSystemActive) endFinishedDefence();
    }

    void fight() override { updateMainCloseCombatBehavior(); }

    void updateMainCloseCombatBehavior();

    void updateMainCloseCombatAttack(bool newCanUseAttackActiveState) { canUseAttackActive = newCanUseAttackActiveState; }

    void updateInsideMinDistance(bool newInsideMinDistanceToMeleeValue) override {
        insideMinDistanceToMelee = newInsideMinDistanceToMeleeValue;
    }

    void AICloseCombatAttack();
    void activateAttack(const std::string& attackName);
    void setCloseCombatSystemActiveState(bool state);
    void checkEventsOnStateChange(bool state);
    void setBlockEnabledState(bool state);
    void setRollEnabledState(bool state);

    void startOverride() { controlledByAI = false; }

    void stopOverride() { controlledByAI = true; }

    void overrideTurretControlState(bool state) { controlledByAI = !state; }

    void resetBehaviorStates() override;

private:
    using combo = shared<closeCombatSettings::combatTypeInfo>;
    bool isAttacking() const override;
    void setBlocking(bool state) override;

    void onDefenceScheduled() override {}  // no new delay before the next block or roll

    bool isOfCurrentStyle(const combo&) const;
    combo randomCombo() const;
    combo nextCombo();
    void chooseFullCombo();
    bool tryContinueCombo();  // false: no attack was left
    bool tryAttackOnce();
    void abandonCombo();

    void logDebug(const std::string& line) const {
        if (showDebugPrint) logInformation(line, this);
    }
};
