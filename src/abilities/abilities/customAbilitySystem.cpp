#include "abilities/abilities/customAbilitySystem.h"

void customAbilitySystem::keyWentDown() {
    lastTimePressDownUsed.set();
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
        if ((useEventOnPressHoldJustOnce && eventTriggeredOnPressHold) || !lastTimePressDownUsed.isOver(delayTimeToUseEventOnPressHold)) return;
        eventTriggeredOnPressHold = useEventOnPressHoldJustOnce;
    }
    eventOnPressHold();
}
void customAbilitySystem::useAbilityPressUp() {
    if (!useEventOnPressUp || (useEventOnPressHoldJustOnce && eventTriggeredOnPressHold)) return;
    if (useEventOnPressUpBeforeAndAfter) {
        if (lastTimePressDownUsed.passed() < delayTimeToUseEventOnPressUpBefore) eventOnPressUpBefore();
        else if (lastTimePressDownUsed.isOver(delayTimeToUseEventOnPressUpAfter)) eventOnPressUpAfter();
    } else if (!useDelayTimeToUseEventOnPressUp || lastTimePressDownUsed.isOver(delayTimeToUseEventOnPressUp)) eventOnPressUp();
    if (showDebugPrint) logInformation("up");
}
