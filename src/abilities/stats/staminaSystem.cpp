/*
 * Lowers stamina by single costs or by the summed rate of the states in use, and brings it back
 * with a coroutine. Each use stops a running refill and restarts the wait; step begins the next
 * refill once the wait is over and no state is in use. Reaching zero raises the empty events and
 * can begin a refill with its own delay. The start must come before any use, because it takes the
 * maximum from the amount set until then.
 */
#include "abilities/stats/staminaSystem.h"
#include "blocks/named.h"
#include "blocks/screenParts.h"
#include "platform/ui/uiGroup.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiSlider.h"

void staminaSystem::start() {
    // Set before the check for the UI, so that the maximum also exists for a character without a
    // display.
    originalStaminaAmount = auxStaminaAmount = staminaAmount;
    if (!UIElementsAssigned) return;
    staminaSliderHidden = !staminaObjectAlwaysActive;
    setActiveIfPresent(staminaPanel, staminaObjectAlwaysActive);
    regularStaminaColor.a = closeToEmptyStaminaColor.a = enabledAlphaValue;
    if (regularStaminaSlider) regularStaminaSlider->setMaxValue(originalStaminaAmount);
    showAmount();
}

void staminaSystem::step() {
    // A running refill suspends all of this, including continuous spending, so whoever spends must
    // stop the refill and clear its flag first.
    if (!useStaminaEnabled || refillingStamina) return;
    if (!staminaObjectAlwaysActive) hidePanelWhenFull();
    // The longer delay counts: with 1 and 2.5 seconds, the wait is 2.5.
    const bool hasRested = lastTimeStaminaUsed.hasElapsed(std::max(refillStaminaDelayAfterUse, customRefillStaminaDelayAfterUse));
    if (!staminaRefilled && !usingStamina && hasRested && !anyStaminaStateInUse()) refillStamina(0);
    if (!refillingStamina && usingStamina && !staminaUsePaused) spend(totalStaminaRateAmount * frameTime());
}

// Spending

bool staminaSystem::anyStaminaStateInUse() const { return std::ranges::any_of(staminaStateInfoList, &staminaStateInfo::staminaStateInUse); }

void staminaSystem::activeStaminaState(const std::string& staminaName) {
    if (!useStaminaEnabled) return;
    // An exhausted character starts nothing, but the state's empty event is raised again so that
    // the one asking learns of the refusal.
    if (isExhausted()) {
        const auto state = firstNamed(staminaStateInfoList, staminaName);
        if (state && state->stateEnabled) state->eventOnStaminaEmpty();
        return;
    }
    for (const auto& state : staminaStateInfoList) {
        if (state->Name != staminaName) continue;
        if (!state->stateEnabled) break;
        state->staminaStateInUse = true;
        // Each activation adds the rate again, so activations and endings must be paired. Rates of
        // 5 and 8 together spend 13 a second.
        totalStaminaRateAmount += state->staminaUseRate;
        postponeRefill(*state, 0);
        usingStamina = true;
    }
}

/// Also while the system is disabled.
void staminaSystem::disableStaminaState(const std::string& staminaName) {
    for (const auto& state : staminaStateInfoList) {
        if (state->Name != staminaName || !state->stateEnabled) continue;
        state->staminaStateInUse = false;
        totalStaminaRateAmount -= state->staminaUseRate;
        applyRefillDelay(*state);
    }
    // A state that ends after a finished refill has already zeroed the sum would leave it at -5,
    // for example; setting it to 0 keeps that out of the next state's rate.
    if (totalStaminaRateAmount > 0) return;
    totalStaminaRateAmount = 0;
    usingStamina = false;
}

void staminaSystem::activeStaminaStateWithCustomAmount(const std::string& staminaName, float customAmountToUse, float newDelayAfterUse) {
    if (!useStaminaEnabled || customAmountToUse <= 0 || isExhausted()) return;
    for (const auto& state : staminaStateInfoList) {
        if (state->Name != staminaName) continue;
        if (!state->stateEnabled) break;
        // This must come before spending: spend may begin a refill on reaching zero, which
        // postponing afterwards would stop again.
        postponeRefill(*state, newDelayAfterUse);
        spend(customAmountToUse);
    }
}

void staminaSystem::useStaminaAmountExternally(float amount) {
    if (amount <= 0) return;
    refillRoutine.stop();
    refillingStamina = staminaRefilled = false;
    // Makes the wait at least one second: a general delay of 0.4 becomes 1, one of 3 stays 3.
    customRefillStaminaDelayAfterUse = 1;
    spend(amount);
}

void staminaSystem::postponeRefill(const staminaStateInfo& state, float customDelay) {
    refillRoutine.stop();
    // Stopping the coroutine skips its last lines, so the flag is cleared by hand; left set, it
    // would keep step from doing anything.
    refillingStamina = staminaRefilled = false;
    // A custom delay can lengthen the pending one but not shorten it: 2 asked with 3 pending stays
    // 3.
    if (customDelay > 0) customRefillStaminaDelayAfterUse = std::max(customDelay, customRefillStaminaDelayAfterUse);
    else applyRefillDelay(state);
}

/// A state without its own resets it.
void staminaSystem::applyRefillDelay(const staminaStateInfo& state) {
    customRefillStaminaDelayAfterUse = state.useCustomRefillStaminaDelayAfterUse
            ? std::max(customRefillStaminaDelayAfterUse, state.customRefillStaminaDelayAfterUse)
            : 0;
}

void staminaSystem::spend(float amount) {
    lastTimeStaminaUsed.setToNow();
    showPanel();
    staminaAmount = auxStaminaAmount = std::max(staminaAmount - amount, 0.f);
    showAmount();
    if (staminaAmount > 0) return;
    staminaEmpty = true;
    setStaminaRefilledOrEmptyOnStateList(false);
    // Both are asked again because listeners of the empty event may have ended their states or
    // topped up the stamina. If a state is still in use, step begins the refill after it ends.
    if (staminaEmpty && !anyStaminaStateInUse()) refillStamina(refillStaminaDelayAfterEmpty);
}

// Coming back

void staminaSystem::getStamina(float amount) {
    if (!useStaminaEnabled) return;
    staminaAmount += amount;
    updateStaminaState();
    // Cleared before the events, so that a listener can start its state again at once without
    // being refused.
    staminaEmpty = false;
    setStaminaRefilledOrEmptyOnStateList(true);
}

routine staminaSystem::refill(float delay) {
    refillingStamina = true;
    co_await seconds(delay);
    // Without waiting for full stamina, the states hear of the refill here, after the delay but
    // before any amount is back; otherwise they hear at the end.
    if (!waitToStaminaFilledToUseAgain) setStaminaRefilledOrEmptyOnStateList(true);
    // At a rate of 18, 40 missing points take about 2.2 seconds. At a rate of 0, only stamina from
    // elsewhere can end the loop.
    while (staminaAmount < originalStaminaAmount) {
        staminaAmount += frameTime() * refillStaminaRate;
        updateStaminaState();
        co_await nextFrame();
    }
    refillingStamina = staminaEmpty = false;
    staminaRefilled = true;
    // The time until the panel is hidden counts from here.
    lastTimeStaminaRefilled.setToNow();
    totalStaminaRateAmount = 0;
    if (waitToStaminaFilledToUseAgain) setStaminaRefilledOrEmptyOnStateList(true);
}

void staminaSystem::increaseTotalStaminaAmount(float extraValue) {
    // Before the start there is no maximum yet, so the extra goes into the amount that start will
    // take as maximum. Later it also fills up: 30 of 100 with 20 extra becomes 120 of 120.
    if (awaitsStart()) return void(staminaAmount += extraValue);  // it begins with more
    originalStaminaAmount += extraValue;
    staminaAmount = auxStaminaAmount = originalStaminaAmount;
    if (regularStaminaSlider) regularStaminaSlider->setMaxValue(originalStaminaAmount);
    showAmount();
}

void staminaSystem::setStaminaRefilledOrEmptyOnStateList(bool state) {
    // Every enabled state is told, whether in use or not.
    for (const auto& info : staminaStateInfoList)
        if (info->stateEnabled) (state ? info->eventOnStaminaRefilled : info->eventOnStaminaEmpty)();
}

// What the player sees

void staminaSystem::updateStaminaState() {
    if (!useStaminaEnabled) return;
    staminaAmount = auxStaminaAmount = std::min(staminaAmount, originalStaminaAmount);
    showAmount();
}

void staminaSystem::showAmount() {
    if (!UIElementsAssigned) return;
    if (useSliderCircle && circleStaminaSlider) {
        circleStaminaSlider->setColor(staminaAmount > closeToEmptyStaminaAmount ? regularStaminaColor : closeToEmptyStaminaColor);
        // A maximum of 0 would make this 0/0, which is not a number.
        circleStaminaSlider->setFillAmount(finiteOrZero(staminaAmount / originalStaminaAmount));
    } else if (!useSliderCircle && regularStaminaSlider) regularStaminaSlider->setValue(staminaAmount);
    writeText(staminaAmountText, toText(roundToInt(staminaAmount)));
}

void staminaSystem::showPanel() {
    if (!UIElementsAssigned) return;
    setActiveIfPresent(staminaPanel, true);
    if (useFade) setStaminaSliderAlphaValue(enabledAlphaValue);
    staminaSliderHidden = false;
}

void staminaSystem::hidePanelWhenFull() {
    if (!UIElementsAssigned || !staminaRefilled || staminaSliderHidden) return;
    if (useFade && staminaCanvasGroup) {
        // The time is divided by the fade's length: over 2 seconds, a frame of 0.02 takes off
        // 0.01. A length of 0 hides it at once and avoids dividing by zero.
        setStaminaSliderAlphaValue(fadeSpeed > 0 ? staminaCanvasGroup->alpha - frameTime() / fadeSpeed : 0);
        staminaSliderHidden = staminaCanvasGroup->alpha <= 0;
    } else if (lastTimeStaminaRefilled.hasElapsed(timeToDisableStaminaObject)) {
        setActiveIfPresent(staminaPanel, false);
        staminaSliderHidden = true;
    }
}

void staminaSystem::setStaminaSliderAlphaValue(float value) {
    if (UIElementsAssigned && staminaCanvasGroup) staminaCanvasGroup->setAlpha(value);
}
