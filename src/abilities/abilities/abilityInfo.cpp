#include "abilities/abilities/abilityInfo.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/abilities/playerAbilitiesUISystem.h"

void abilityInfo::enableAbilityExternally() {
    const bool isNew = !std::exchange(abilityEnabled, true);
    enableAbility();
    const auto abilitiesUI = mainPlayerAbilitiesSystem ? mainPlayerAbilitiesSystem->mainPlayerAbilitiesUISystem : nullptr;
    if (isNew && abilitiesUI) abilitiesUI->assignFreeKey(*this);
}

void abilityInfo::disableAbilityExternally() {
    abilityEnabled = isCurrentAbility = false;
    stopActivateUpdateAbility();
    disableAbilityCurrentActiveFromPressState();
    disableAbility();
}

/// Deactivating the object ends cool-down and time limit.
void abilityInfo::switchedOff() {
    if (world().isClearing()) return;
    isCurrentAbility = false;
    stopActivateUpdateAbility();
    disableAbilityCurrentActiveFromPressState();
    deactivateAbility();
}

bool abilityInfo::wasBusyAtPress() const { return mainPlayerAbilitiesSystem && mainPlayerAbilitiesSystem->playerCurrentlyBusy; }

void abilityInfo::activateUpdateAbility() {
    updateAbilityRoutine.stop();
    if (updateAbilityActive) updateAbilityRoutine = runUpdates();
}

routine abilityInfo::runUpdates() {
    while (true) {
        co_await afterPhysicsStep();
        updateAbilityState();
    }
}

void abilityInfo::activateCoolDown() {
    if (!useCoolDown) return;
    stopActivateTimeLimit();
    coolDownRoutine = runCoolDown();
}

void abilityInfo::stopActivateCoolDown() { coolDownRoutine.stop(); }

routine abilityInfo::runCoolDown() {
    const scopedFlag coolDownFlag(coolDownInProcess, coolDownRoutine);
    countdownStartedAt.setToNow();
    eventOnCoolDownActivate();
    co_await seconds(coolDownDuration);
}

void abilityInfo::activateTimeLimit() {
    if (useTimeLimit) timeLimitRoutine = runTimeLimit();
}

void abilityInfo::stopActivateTimeLimit() { timeLimitRoutine.stop(); }

routine abilityInfo::runTimeLimit() {
    {
        const scopedFlag timeLimitFlag(timeLimitInProcess, timeLimitRoutine);
        countdownStartedAt.setToNow();
        eventOnTimeLimitBefore();
        co_await seconds(timeLimit);
    }
    eventOnTimeLimitAfter();
    if (callInputToDeactivateAbilityOnTimeLimit) {
        if (mainPlayerAbilitiesSystem) mainPlayerAbilitiesSystem->playerCurrentlyBusy = false;  // it ends in a menu, too
        if (std::exchange(abilityCurrentlyActiveFromPressDown, false)) useAbilityPressDown();
        if (std::exchange(abilityCurrentlyActiveFromPressUp, false)) useAbilityPressUp();
        if (abilityCurrentlyActiveFromPressDown) deactivateAbility();  // that press was used for something else
    }
    if (resetAbilityCurrentlyActiveFromPressStateOnTimeLimit) disableAbilityCurrentActiveFromPressState();
    if (activateCoolDownAfterTimeLimit) activateCoolDown();
}
