// What becomes of the ability key: who may press, hold and release, and what it costs.
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/abilities/playerAbilitiesUISystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "input/playerInputManager.h"

// What refuses a press

bool playerAbilitiesSystem::isOff() const {
    return !abilitiesSystemEnabled
            || (disableAbilitySystemOnFirstPerson && mainPlayerController && mainPlayerController->isPlayerOnFirstPerson());
}

bool playerAbilitiesSystem::isSelectingAbility() const {
    return mainPlayerAbilitiesUISystem && mainPlayerAbilitiesUISystem->selectingAbility;
}

bool playerAbilitiesSystem::isBlockedByTimer(const abilityInfo& ability) const {
    const bool isLimited = ability.useTimeLimit && ability.timeLimitInProcess && ability.avoidAbilityInputWhileLimitActive;
    return isLimited || (ability.useCoolDown && ability.coolDownInProcess);
}

bool playerAbilitiesSystem::playerIsBusy() const {
    if (!mainPlayerController) return false;
    const playerController& controller = *mainPlayerController;
    const bool isActing = controller.isActionActive() && !(currentAbilityInfo && currentAbilityInfo->ownsCurrentAction());
    const bool usesDevice = controller.isUsingDevice() && !pauseCheckUsingDeviceOnAbilityInput;
    return usesDevice || controller.isUsingSubMenu() || controller.isPlayerMenuActive() || isActing;
}

/// In a pause or photo mode, where a release may arrive late.
bool playerAbilitiesSystem::isInputSuspended() const {
    return mainPlayerController
            && (mainPlayerController->isGamePaused() || mainPlayerController->isHeld(playerController::held::actionKeys));
}

bool playerAbilitiesSystem::checkIfAbilityCanBeActivated() const {
    return currentAbilityInfo
            && !(currentAbilityInfo->canBeUsedOnlyOnGround && mainPlayerController && !mainPlayerController->isPlayerOnGround());
}

// Energy is a stat; its owner hears of what is spent

float playerAbilitiesSystem::energy() const {
    return mainPlayerStatsSystem ? mainPlayerStatsSystem->getStatValueByIndex(energyStatIndex) : -1;
}

void playerAbilitiesSystem::usePowerBar(float powerAmount) {
    if (mainPlayerStatsSystem) mainPlayerStatsSystem->usePlayerStatByIndex(energyStatIndex, powerAmount);
}

bool playerAbilitiesSystem::checkIfAbilityNeedsEnergy() const {
    return !currentAbilityInfo || !currentAbilityInfo->useEnergyOnAbility || energy() >= currentAbilityInfo->energyAmountUsed;
}

void playerAbilitiesSystem::checkAbilityUseEnergy() {
    if (currentAbilityInfo && currentAbilityInfo->useEnergyOnAbility && !currentAbilityInfo->useEnergyWithRate)
        usePowerBar(currentAbilityInfo->energyAmountUsed);
}

void playerAbilitiesSystem::checkAbilityUseEnergyInUpdate() {
    if (!currentAbilityInfo || !currentAbilityInfo->useEnergyOnAbility || !currentAbilityInfo->useEnergyWithRate) return;
    if (isThereEnergyAvailable()) usePowerBar(currentAbilityInfo->energyAmountUsed);
    else currentAbilityInfo->deactivateAbility();
}

// Press, hold, release

void playerAbilitiesSystem::pressDownUseCurrentAbility() {
    pressedAbility = nullptr;
    if (isOff() || cancellingCurrentAbilityPress || !currentAbilityInfo) return;
    abilityInfo& ability = *currentAbilityInfo;
    ability.onKeyDown();
    playerCurrentlyBusy = playerIsBusy();
    const bool switchesOff = ability.abilityCurrentlyActiveFromPressDown;
    if (playerCurrentlyBusy || !ability.useInputOnPressDown || !checkIfAbilityCanBeActivated()) return;
    if (isBlockedByTimer(ability) || isSelectingAbility()) return;
    if (!switchesOff && !checkIfAbilityNeedsEnergy()) return;

    if (!ability.isCurrentAbility && ability.abilityEnabled) {  // it was deactivated while still chosen
        ability.isCurrentAbility = true;
        ability.activateUpdateAbility();
    }
    pressedAbility = &ability;
    if (ability.useEnergyOnPressDown && !(switchesOff && ability.useEnergyOnceOnPressDown)) checkAbilityUseEnergy();
    ability.abilityCurrentlyActiveFromPressDown = !switchesOff;
    ability.useAbilityPressDown();
    if (ability.disableAbilityInputInUseStateOnPressDown) abilityInputInUse = false;
    const bool isOn = ability.abilityCurrentlyActiveFromPressDown;  // a kind may have taken it back
    if (ability.useTimeLimitOnPressDown && isOn == ability.useLimitWhenAbilityCurrentActiveFromPress) ability.activateTimeLimit();
    if (ability.useCoolDownOnPressDown && isOn == ability.useCoolDownWhenAbilityCurrentlyActiveFromPress) ability.activateCoolDown();
}

/// Each frame; the cost doesn't depend on the frame rate.
void playerAbilitiesSystem::pressHoldUseCurrentAbility() {
    if (isOff() || cancellingCurrentAbilityPress || !currentAbilityInfo) return;
    if (pressedAbility && pressedAbility != currentAbilityInfo) return;
    abilityInfo& ability = *currentAbilityInfo;
    playerCurrentlyBusy = playerIsBusy();
    if (playerCurrentlyBusy || !ability.useInputOnPressHold || !checkIfAbilityCanBeActivated()) return;
    if (!checkIfAbilityNeedsEnergy() || isSelectingAbility()) return;
    const bool costsEnergy = ability.useEnergyOnPressHold && ability.useEnergyOnAbility && !ability.useEnergyWithRate;
    if (costsEnergy) usePowerBar(ability.energyAmountUsed * frameTime() * 60);
    ability.useAbilityPressHold();
}

/// What a press has begun ends with its release, whatever has opened meanwhile.
void playerAbilitiesSystem::pressUpUseCurrentAbility() {
    const auto releasedAbility = std::exchange(pressedAbility, nullptr);
    const bool endsPress = releasedAbility && releasedAbility == currentAbilityInfo;
    if (!abilitiesSystemEnabled || (!endsPress && isOff())) return;
    if (std::exchange(cancellingCurrentAbilityPress, false) || !currentAbilityInfo || (releasedAbility && !endsPress)) return;
    abilityInfo& ability = *currentAbilityInfo;
    playerCurrentlyBusy = std::exchange(suspendedDuringPress, false) || playerIsBusy() || isInputSuspended();
    const bool switchesOff = ability.abilityCurrentlyActiveFromPressUp;
    if (!endsPress && (playerCurrentlyBusy || isSelectingAbility() || isBlockedByTimer(ability))) return;
    if (!ability.useInputOnPressUp || (ability.checkIfInputPressDownBeforeActivateUp && !ability.abilityCurrentlyActiveFromPressDown))
        return;
    const bool skipsEnergyCheck = endsPress && !ability.useEnergyOnPressUp;
    if (!skipsEnergyCheck && !switchesOff && !checkIfAbilityNeedsEnergy()) return;

    if (ability.useEnergyOnPressUp && !playerCurrentlyBusy && (switchesOff || !ability.useEnergyOnceOnPressUp)) checkAbilityUseEnergy();
    ability.abilityCurrentlyActiveFromPressUp = !switchesOff;
    ability.useAbilityPressUp();
    const bool isOn = ability.abilityCurrentlyActiveFromPressUp;
    if (ability.useTimeLimitOnPressUp && isOn == ability.useLimitWhenAbilityCurrentActiveFromPress) ability.activateTimeLimit();
    if (ability.useCoolDownOnPressUp && isOn == ability.useCoolDownWhenAbilityCurrentlyActiveFromPress) ability.activateCoolDown();
}

// Keys

void playerAbilitiesSystem::resetKeyState() {
    abilityInputInUse = cancellingCurrentAbilityPress = false;
    pressedAbility = nullptr;
}

/// Ends a held press as if the player were busy.
void playerAbilitiesSystem::forceRelease() {
    suspendedDuringPress = true;
    if (pressedAbility) pressUpUseCurrentAbility();
    resetKeyState();
    checkPreviousAbilityActive();
}

void playerAbilitiesSystem::setAbilitiesSystemEnabledState(bool state) {
    if (!state) forceRelease();
    abilitiesSystemEnabled = state;
    if (const auto input = object().get<playerInputManager>()) input->setPartButtonsShown(*this, state);
}

/// Then the ability key is ignored: the two would toggle each other's press.
bool playerAbilitiesSystem::isDirectKeyHeld() const {
    return mainPlayerAbilitiesUISystem && mainPlayerAbilitiesUISystem->currentAbilityPressedIndex >= 0;
}

void playerAbilitiesSystem::inputPressDownUseCurrentAbility() {
    if (isDirectKeyHeld()) return;
    abilityInputInUse = true;
    pressDownUseCurrentAbility();
}

void playerAbilitiesSystem::inputPressUpUseCurrentAbility() {
    if (isDirectKeyHeld()) return;
    abilityInputInUse = false;
    pressUpUseCurrentAbility();
}

void playerAbilitiesSystem::inputSelectAndPressDownNewAbility(const std::string& abilityName) {
    const bool isChosen = chooseToUse(abilityName);
    abilityInputInUse = true;
    if (isChosen) pressDownUseCurrentAbility();
    else cancelPressAbility();  // its release must not meet the present one either
}

/// With two keys held, only the first stores what was chosen before.
void playerAbilitiesSystem::rememberCurrentAbility() {
    if (currentAbilityInfo && previousAbilityActiveName.empty()) previousAbilityActiveName = currentAbilityInfo->Name;
}

void playerAbilitiesSystem::checkPreviousAbilityActive() {
    if (const std::string name = std::exchange(previousAbilityActiveName, {}); !name.empty()) setCurrentAbilityByNameWithoutChecks(name);
}

void playerAbilitiesSystem::inputSelectAndPressDownNewSeparatedAbility(const std::string& abilityName) {
    rememberCurrentAbility();
    inputSelectAndPressDownNewAbility(abilityName);
}

void playerAbilitiesSystem::inputSelectAndPressUpNewSeparatedAbility() {
    inputPressUpUseCurrentAbility();
    checkPreviousAbilityActive();
}

/// A used item has no key release.
void playerAbilitiesSystem::inputSelectAndPressDownNewAbilityTemporally(const std::string& abilityName, bool abilityIsTemporallyActivated) {
    if (!abilityIsTemporallyActivated) return inputSelectAndPressDownNewAbility(abilityName);
    rememberCurrentAbility();
    if (chooseToUse(abilityName)) pressDownUseCurrentAbility();
    resetKeyState();
    checkPreviousAbilityActive();
}
