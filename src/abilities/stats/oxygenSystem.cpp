/*
 * Drains oxygenAmount while usingOxygen is set and brings it back through the refill routine
 * afterwards. Activation picks a state and sets the flag; each step then consumes, redraws and, at
 * zero, suffocates the character through mainHealth. Ending the use starts a refill, while dying
 * in use leaves that to step once the character lives again. The flags usingOxygen,
 * refillingOxygen and oxygenRefilled decide which of these paths step takes, so they have to
 * change together. start must run first, because it turns the configured amount into the maximum
 * that clamps and the bar rely on.
 */
#include "abilities/stats/oxygenSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/named.h"
#include "blocks/oneDecimalText.h"
#include "blocks/screenParts.h"
#include "damage/health.h"
#include "platform/audio/soundSource.h"
#include "platform/ui/uiImage.h"

void oxygenSystem::start() {
    assignMissing(object(), mainHealth);
    originalOxygenAmount = auxOxygenAmount = oxygenAmount;
    setActiveIfPresent(oxygenObject, false);
    oxygenSliderHidden = true;
    setOxygenStateByName(oxygenStateNameByDefault);
}

void oxygenSystem::step() {
    // A running refill keeps the rest of the step out, so no second one is started on top of it.
    if (!oxygenSystemEnabled || refillingOxygen) return;
    if (!oxygenObjectAlwaysActive) hidePanelWhenFull();
    if (usingOxygen) return consumeOxygen();
    if (mainHealth && mainHealth->dead) return;
    // After a death in use both conditions hold in turn: oxygenRefilled is still false, so a full
    // refill comes first, and only a later step resumes the use that the death broke off.
    if (!oxygenRefilled) refillOxygen(0);  // refilling was interrupted, or he was revived
    else if (diedUsingOxygen) activeOxygenState();
}

/// First its own event, then that of the place.
void oxygenSystem::callEvents(event<> oxygenSystem::*systemEvent, event<> oxygenStateInfo::*stateEvent) {
    // Held in a local because a listener of the first event may select another state; both events
    // then still belong to the same use.
    const auto state = currentOxygenStateInfo;
    (this->*systemEvent)();
    if (state) ((*state).*stateEvent)();
}

// Where there is no air

void oxygenSystem::setOxygenStateByName(const std::string& oxygenStateName) {
    // A name that is unknown or disabled leaves the present state selected, so once a state has
    // been found this never goes back to none.
    const auto state = lastNamed(onlyWhere(oxygenStateInfoList, &oxygenStateInfo::stateEnabled), oxygenStateName);
    if (state) currentOxygenStateInfo = state;
}

// While oxygen is already in use this only swaps the state: damage and sound follow the new one
// from the next step, without another activation event.
void oxygenSystem::activateOxygenState(const std::string& oxygenStateName) {
    setOxygenStateByName(oxygenStateName);
    activeOxygenState();
}

void oxygenSystem::activeOxygenState() {
    if (!oxygenSystemEnabled || usingOxygen) return;
    // With waitToOxygenFilledToUseAgain an emptied supply stays locked until oxygenEmpty is
    // cleared; without it, any amount above 0 is enough.
    if (oxygenEmpty && (waitToOxygenFilledToUseAgain || oxygenAmount <= 0)) return;
    if (!currentOxygenStateInfo) return logWarning("WARNING: no oxygen state is configured, so nothing uses it", this);
    // The refill has to end before the flags change, or it would go on adding oxygen during use
    // and finally mark the supply as full.
    refillRoutine.stop();
    refillingOxygen = oxygenRefilled = diedUsingOxygen = false;
    usingOxygen = true;
    callEvents(&oxygenSystem::eventOnOxygenActive, &oxygenStateInfo::eventOnOxygenActive);
}

// The state is switched before the use ends, so the deactivation event that fires is that of the
// named state.
void oxygenSystem::disableOxygenState(const std::string& oxygenStateName) {
    setOxygenStateByName(oxygenStateName);
    disableOxygenState();
}

/// Also while the system is disabled.
void oxygenSystem::disableOxygenState() {
    // Cleared even when nothing is in use: whoever died without air and has since left the place
    // must not resume consuming on revival.
    diedUsingOxygen = false;
    if (!usingOxygen) return;
    // Started before the deactivation events, so that a listener which activates oxygen again also
    // stops this refill.
    refillOxygen(refillOxygenDelayAfterUse);
    stopUsingOxygen();
}

void oxygenSystem::disableOxygenOnDeath() {
    diedUsingOxygen = true;
    stopUsingOxygen();
    eventOnOxygenEmptyDeath();
}

void oxygenSystem::stopUsingOxygen() {
    lastTimeOxygenDepleted.clear();
    lastTimeOxygenStateDepleted.clear();
    // Set before the events go out, so a listener already finds the use ended and can start a new
    // one.
    usingOxygen = false;
    setActiveIfPresent(firstPersonOxygenPanel, false);
    callEvents(&oxygenSystem::eventOnOxygenDeactivate, &oxygenStateInfo::eventOnOxygenDeactivate);
}

void oxygenSystem::consumeOxygen() {
    if (mainHealth && mainHealth->dead) disableOxygenOnDeath();
    const auto state = currentOxygenStateInfo;
    // At a rate of 5, a frame of 0.02 seconds takes 0.1. The lower clamp makes an empty supply
    // exactly 0, which showPanels compares with.
    oxygenAmount = auxOxygenAmount = clamp(oxygenAmount - oxygenUseRate * frameTime(), 0, originalOxygenAmount);
    showPanels();
    if (oxygenAmount <= 0) suffocate(*state);
    // Asked again because death or an event in suffocate may have ended the use in this same step.
    if (state->useOxygenSound && usingOxygen) updateBreathSound(*state);
}

void oxygenSystem::suffocate(const oxygenStateInfo& state) {
    // The exchange lets the empty event through once; it can fire again only after a refill or
    // getOxygen has cleared the flag.
    if (!std::exchange(oxygenEmpty, true)) callEvents(&oxygenSystem::eventOnOxygenEmpty, &oxygenStateInfo::eventOnOxygenEmpty);
    if (lastTimeOxygenDepleted.hasElapsed(eventOnOxygenDepletedRate)) {
        lastTimeOxygenDepleted.advanceToDueTime(eventOnOxygenDepletedRate);
        eventOnOxygenDepleted();
    }
    // The event just sent may have ended the use, and then no harm is done.
    if (!usingOxygen || !mainHealth) return;
    if (state.killPlayerOnOxygenEmpty) mainHealth->killByButton();
    else if (lastTimeOxygenStateDepleted.hasElapsed(state.damagePlayerOnOxygenEmptyRate)) {
        lastTimeOxygenStateDepleted.advanceToDueTime(state.damagePlayerOnOxygenEmptyRate);
        mainHealth->takeConstantDamageWithoutShield(state.damagePlayerOnOxygenEmptyAmount);
    }
}

void oxygenSystem::updateBreathSound(const oxygenStateInfo& state) {
    // With the default values a breath is heard every 2 seconds above 15, and every second at 15
    // or less.
    curretnOxygenSoundRate = oxygenAmount > state.oxygenAmountToIncreaseSoundRate ? state.oxygenSoundRate : state.oxygenSoundIncreasedRate;
    if (!lastTimeOxygenSoundPlayed.hasElapsed(curretnOxygenSoundRate)) return;
    lastTimeOxygenSoundPlayed.setToNow();
    if (state.oxygenSoundSource) state.oxygenSoundSource->playOnce(state.clipToUseOnOxygenSound);
}

// Where there is some again

void oxygenSystem::getOxygen(float amount) {
    oxygenAmount += amount;
    updateOxygenState();
    // Any top-up unlocks the supply, even with waitToOxygenFilledToUseAgain set and the amount
    // still below the maximum.
    oxygenEmpty = false;
    callEvents(&oxygenSystem::eventOnOxygenRefilled, &oxygenStateInfo::eventOnOxygenRefilled);
}

void oxygenSystem::refillOxygen(float refillDelay) { refillRoutine = refill(refillDelay); }

routine oxygenSystem::refill(float delay) {
    refillingOxygen = true;
    co_await seconds(delay);
    // The refilled event means "usable again": it comes right after the delay when partial oxygen
    // may be used, otherwise only once the supply is full.
    if (!waitToOxygenFilledToUseAgain) callEvents(&oxygenSystem::eventOnOxygenRefilled, &oxygenStateInfo::eventOnOxygenRefilled);
    while (oxygenAmount < originalOxygenAmount) {
        // At the default rate of 18, going from 10 to 100 takes 5 seconds; updateOxygenState cuts
        // off what the last frame adds too much.
        oxygenAmount += frameTime() * refillOxygenRate;
        updateOxygenState();
        co_await nextFrame();
    }
    refillingOxygen = oxygenEmpty = false;
    oxygenRefilled = true;
    lastTimeOxygenRefilled.setToNow();
    if (waitToOxygenFilledToUseAgain) callEvents(&oxygenSystem::eventOnOxygenRefilled, &oxygenStateInfo::eventOnOxygenRefilled);
}

void oxygenSystem::increaseTotalOxygenAmount(float extraValue) {
    // Before start only the amount grows, since start copies it into the maximum. Later the
    // maximum grows and the supply is filled: 30 of 100 with 20 extra becomes 120 of 120.
    if (awaitsStart()) return void(oxygenAmount += extraValue);  // it begins with more
    originalOxygenAmount += extraValue;
    oxygenAmount = auxOxygenAmount = originalOxygenAmount;
}

// What the player sees

void oxygenSystem::updateOxygenState() {
    oxygenAmount = auxOxygenAmount = std::min(oxygenAmount, originalOxygenAmount);
    showAmount(toText(roundToInt(oxygenAmount)));
}

void oxygenSystem::showAmount(const std::string& number) {
    const bool isLow = oxygenAmount <= closeToEmptyOxygenAmount;
    if (oxygenSlider) {
        oxygenSlider->setColor(isLow ? closeToEmptyOxygenColor : regularOxygenColor);
        // The fill is a share of the maximum, 30 of 120 giving 0.25; a maximum of 0 would divide
        // by zero, hence finiteOrZero.
        oxygenSlider->setFillAmount(finiteOrZero(oxygenAmount / originalOxygenAmount));
    }
    if (!oxygenAmountText) return;
    oxygenAmountText->setColor(isLow ? closeToEmptyOxygenTextColor : regularOxygenTextColor);
    oxygenAmountText->setText(number);
}

void oxygenSystem::showPanels() {
    const std::string number = oxygenAmount == 0 ? "0" : oneDecimalText(oxygenAmount);
    showAmount(number);
    writeText(firstPersonOxygenAmountText, number);
    // In the step in which the character dies, the use has already ended; without this return the
    // panel that was just hidden would reappear.
    if (!usingOxygen) return;
    setActiveIfPresent(firstPersonOxygenPanel, useOxygenUIOnScreenOnAnyView || firstPersonActive);
    if (!useOxygenUIOnScreenOnAnyView) setActiveIfPresent(oxygenObject, !firstPersonActive);
    oxygenSliderHidden = false;
}

void oxygenSystem::hidePanelWhenFull() {
    // oxygenSliderHidden keeps the panel from being switched off anew in each step, and showPanels
    // clears it when oxygen is used again.
    if (!oxygenRefilled || oxygenSliderHidden || !lastTimeOxygenRefilled.hasElapsed(timeToDisableOxygenObject)) return;
    setActiveIfPresent(oxygenObject, false);
    oxygenSliderHidden = true;
}
