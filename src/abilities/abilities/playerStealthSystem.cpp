#include "abilities/abilities/playerStealthSystem.h"

void playerStealthSystem::setStealthModeState(bool state) {
    if (!stealthModeEnabled) return;
    stealthModeActive = abilityCurrentlyActiveFromPressDown = state;  // however it ended, the next press starts it again
    (state ? eventToActivateStealthMode : eventToDeactivateStealthMode)();
}

void playerStealthSystem::disableAbility() {
    deactivateAbility();
    stealthModeEnabled = false;
}

void playerStealthSystem::useAbilityPressDown() {
    if (wasBusyAtPress()) return;
    setStealthModeState(!stealthModeActive);
    checkUseEventOnUseAbility();
}

routine playerStealthSystem::endAfterLimit() {
    co_await seconds(timeLimit);
    deactivateAbility();
}
