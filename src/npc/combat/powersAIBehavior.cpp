#include "npc/combat/powersAIBehavior.h"
#include "abilities/powers/otherPowers.h"
#include "core/MVX_Utils.h"
#include "npc/combat/AIMeleeCombatSystemBrain.h"
#include "platform/scene/rules.h"

static const faults fighters[] = {
        {[](const powersAIBehavior& behavior) { return !behavior.mainOtherPowers; }, "its way to fight does nothing: say mainOtherPowers"}};

void powersAIBehavior::setAimWeaponState(bool state) {
    if (!behaviorEnabled) return;
    if (state && !mainOtherPowers->isPowersModeActive()) {
        // first: it notes the held weapon
        if (const auto meleeBrain = mainOtherPowers->object().get<AIMeleeCombatSystemBrain>()) meleeBrain->resetBehaviorStates();
        MVX_Utils::keepMeleeWeaponGrabbed(&mainOtherPowers->object());
        mainOtherPowers->setPowersModeState(true);
    }
    mainOtherPowers->inputSetAimPowerState(state);
}

void powersAIBehavior::setShootWeaponState(bool state) {
    if (behaviorEnabled) mainOtherPowers->inputHoldOrReleaseShootPower(state);
}

void powersAIBehavior::setHoldShootWeaponState(bool) {
    if (behaviorEnabled) mainOtherPowers->inputHoldShootPower();
}

void powersAIBehavior::resetBehaviorStates() {
    if (behaviorEnabled && mainOtherPowers->isPowersModeActive()) mainOtherPowers->setPowersModeState(false);
}
