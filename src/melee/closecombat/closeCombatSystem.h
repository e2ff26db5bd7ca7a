#pragma once
#include "abilities/lastingPower.h"
#include "blocks/timestamp.h"
#include "melee/closecombat/closeCombatSettings.h"
#include "melee/meleeImpactEffects.h"
#include "melee/raisedBlock.h"
#include "platform/physics/rayHit.h"

class grabObjects;

/// Fights with fists and feet. Keys and brains ask for combos; the clips of the attacks say when each starts and ends, and
/// the limbs report what they hit. `setState` alone changes what it does, and writes the flags.
class closeCombatSystem : public component, public closeCombatSettings, public lastingPower {
public:
    // State
    bool currentPlayerMode = false;  ///< The fists are up.
    bool combatPlaying = false, blockActive = false;
    bool blockActivePreviously = false;  ///< The guard is wanted again as soon as it can be.
    float timerCombat = 0;               ///< What is left of all attacks that were asked for.
    float lastTimeComboAttack = 0;
    std::string currentComboInProcessName;
    bool attackInputPaused = false, blockInputPaused = false;
    bool reducedBlockDamageProtectionActive = false, canCancelBlockToStartAttackActive = false, currentAttackCanBeBlocked = false;
    std::vector<int> limbIndexListOnCurrentAttack;

    // Combos
    void inputAttack(const std::string& attackName);
    void useAttack(const std::string& attackName);  ///< The combo of that name begins, or goes on.
    void setAttackStartState(const std::string& attackName);
    void setAttackEndState(const std::string& attackName);
    bool canUseCombat() const;

    bool isCurrentPlayerMode() const { return currentPlayerMode; }

    bool isAttackInProcess() const { return combatPlaying; }

    bool hasActiveHitbox() const;
    shared<combatTypeInfo> getCombatTypeInfoByName(const std::string& comboName) const;

    void setCombatTypeID(int newValue) { combatTypeID = newValue; }

    int getCombatTypeID() const { return combatTypeID; }

    void disableCombat();  ///< The one end of a combo.

    void stopAllAttacks() {
        if (timerCombat > 0) disableCombat();
    }

    void disableCurrentAttackInProcess() { stopAllAttacks(); }

    void letGo() override { stopAllAttacks(); }

    bool movesBody() const override { return true; }

    void resetAttacksIndex(int combatTypeIndexToIgnore);
    void resetAttackIdOnAnimator();

    void stopResetAttackIdOnAnimatorRoutine() { attackIDRoutine.stop(); }

    void callEventWithDelay(shared<combatAttackInfo> currentCombatAttackInfoEvent, bool playAtStart);
    void checkEventInfoList(shared<combatAttackInfo> currentCombatAttackInfo);

    void stopCheckEventInfoList() { attackEventsRoutine.stop(); }

    void setMeleeAttackInputPausedState(bool state) { attackInputPaused = state; }

    void disableMeleeAttackInputPausedStateWithDuration(float pauseDuration);

    void stopDisableMeleeAttackInputPausedStateWithDurationRoutine() { attackPauseRoutine.stop(); }

    // The mode
    void setCurrentPlayerMode(bool state);
    void lowerFists();  ///< Those that went up for a blow, once it is over.
    void checkEventsOnStateChange(bool state);
    void checkLookAtTargetActiveState();
    void checkLookAtTargetDeactivateState();

    // The guard
    void inputSetBlockState(bool state);
    void setBlockActiveState(bool state);
    void disableBlockState();
    void disableBlockStateInProcess();

    void setUsedByAIState(bool state) {
        if (state) disableBlockStateInProcess();
    }

    void checkIfBlockActive();
    void checkIfBlockInputIsCurrentlyInUse();
    void checkEventsOnBlockDamage(bool state);
    void setBlockDamageProtectionValue(bool isReduced);

    void updateRegularBlockDamageProtectionValue() { setBlockDamageProtectionValue(false); }

    void updateReducedBlockDamageProtectionValue() { setBlockDamageProtectionValue(true); }

    void disableBlockInputPausedStateWithDuration(float pauseDuration);

    void stopDisableBlockInputPausedStateWithDurationRoutine() { blockPauseRoutine.stop(); }

    void setCanCancelBlockToStartAttackActiveState(bool state) { canCancelBlockToStartAttackActive = state; }

    // The limbs
    void changeCollidersState(bool state, colliderPlace limbs, int combatTypeIndex, int attackIndex);
    void setCollidersExtraDamageValue(float extraDamageValue);
    void enableOrDisableCloseCombatTriggers(bool state);
    void enableOrDisableTriggers(bool value);  ///< False: the character has fallen.

    void stopActivateDamageTriggerRoutine() { hitWindowRoutine.stop(); }

    void setDamageDetectedOnTriggerById(int newId);
    void setNoDamageDetectedOnTriggerById(ref<sceneObject> objectDetected);
    void checkEventOnDamage(int combatTypeIndex, int attackIndex, ref<sceneObject> objectDetected, int combatLimbID);
    void checkSurfaceFoundOnAttack(bool surfaceLocated, ref<sceneObject> lastSurfaceDetected, int combatLimbID);
    void checkSurfaceFoundOnAttackToProcess(const std::string& surfaceName, bool surfaceLocated, vector3 attackPosition,
            vector3 attackNormal, bool ignoreBounceEvent);

    // For who builds a character
    void getCombatTemplates(ref<sceneObject> newHitCombatTemplate) { hitCombatTemplate = newHitCombatTemplate; }

    void assignBasicCombatTriggers();
    void addCombatPlace(const std::string& name, float hitDamage, ref<sceneObject> limb, colliderPlace limbType);
    void udpateHitCombatInfo();
    void removeLimbParts();

protected:
    void start() override;
    void frame() override;

    void switchedOff() override { endFight(); }

private:
    enum class states { idle, combo, blocking };
    void setState(states next);  // writes the flags
    bool isBlockPressed() const;
    void endFight();           // also the guard
    ref<grabObjects> grabber;  // fists strike only while it holds nothing

    struct comboStep {
        int combatTypeIndex = -1, attackIndex = -1;
    };

    comboStep findComboStep(const std::string& attackName) const;
    shared<combatAttackInfo> attackAt(int combatTypeIndex, int attackIndex) const;
    shared<combatTypeInfo> runningCombo() const;
    bool canCancel(const combatTypeInfo& activeCombo) const;
    bool canRaiseFists() const;
    bool mustCoolDown(combatTypeInfo&) const;  // true: it must wait

    bool hasBufferedAttack(const combatTypeInfo& combo) const { return combo.comboCounter < combo.currentAttackIndex - 1; }

    float playbackSpeed() const;
    bool tryPlayNext(combatTypeInfo&);  // false: too early
    void play(const combatAttackInfo&);
    void continueOrEndCombo(combatTypeInfo&, int attackIndex);

    void logDebug(const std::string& line) const {
        if (showDebugPrint) logInformation(line, this);
    }

    routine resetAttackIDLater();
    routine callEventLater(event<> delayed, float delay);
    routine pauseAttacksFor(float pauseDuration);
    routineSlot attackIDRoutine, attackEventsRoutine, attackPauseRoutine;

    void enterStance();
    void leaveStance();
    void tryRaiseFists();
    timestamp fistsRaisedAt;
    bool fistsRaisedAutomatically = false;  // nobody has chosen the mode
    bool previousStrafeMode = false;        // before the fists went up
    int previousStrafeID = -1;

    float blockProtection() const;
    void tryResumeGuard();
    routine resumeGuard();
    routine pauseBlockFor(float pauseDuration);
    routine cancelBlockReaction();
    routineSlot guardResumeRoutine, blockPauseRoutine, reactionCancelRoutine;
    raisedBlock block;

    routine runHitWindowsOf(shared<combatAttackInfo> attack);
    void applyHitWindow(const damageTriggerActiveInfo&, const combatAttackInfo&);
    void activateHitbox(hitCombat&, const combatAttackInfo&);
    routineSlot hitWindowRoutine;
    bool hitWindowsPassed = false;

    void findHitPoint(ref<sceneObject> hitObject, ref<sceneObject> limb, rayHit& hit) const;
    meleeImpactEffects impactEffects;
};
