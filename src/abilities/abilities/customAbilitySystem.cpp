/*
 * Raises an ability's events for press, hold and release, timing holds and releases from the
 * moment that onKeyDown stamps.
 */
#include "abilities/abilities/customAbilitySystem.h"

void customAbilitySystem::onKeyDown() {
    lastTimePressDownUsed.setToNow();
    // Each new press may raise its one hold event again.
    eventTriggeredOnPressHold = false;
}

void customAbilitySystem::useAbilityPressDown() {
    if (useEventOnPressDown) eventOnPressDown();
    checkUseEventOnUseAbility();
    if (showDebugPrint) logInformation("down");
}

void customAbilitySystem::useAbilityPressHold() {
    if (!useEventOnPressHold) return;
    if (useDelayTimeToUseEventOnPressHold) {
        if ((useEventOnPressHoldJustOnce && eventTriggeredOnPressHold) || !lastTimePressDownUsed.hasElapsed(delayTimeToUseEventOnPressHold))
            return;
        eventTriggeredOnPressHold = useEventOnPressHoldJustOnce;
    }
    eventOnPressHold();
}

void customAbilitySystem::useAbilityPressUp() {
    if (!useEventOnPressUp || (useEventOnPressHoldJustOnce && eventTriggeredOnPressHold)) return;
    // With 0.3 for before and 1 for after, a release at 0.2 raises the first event, one at 1.5 the
    // second, and one at 0.5 neither.
    if (useEventOnPressUpBeforeAndAfter) {
        if (lastTimePressDownUsed.elapsed() < delayTimeToUseEventOnPressUpBefore) eventOnPressUpBefore();
        else if (lastTimePressDownUsed.hasElapsed(delayTimeToUseEventOnPressUpAfter)) eventOnPressUpAfter();
    } else if (!useDelayTimeToUseEventOnPressUp || lastTimePressDownUsed.hasElapsed(delayTimeToUseEventOnPressUp)) eventOnPressUp();
    if (showDebugPrint) logInformation("up");
}
