#pragma once
#include "melee/grabbedObjectMeleeAttackSystem.h"

/// Lets an animation say when its blow really begins: the windows in which it hurts are counted from there.
class meleeCombatAttackStartState : public component {
public:
    bool attackResetEnabled = true;
    ref<grabbedObjectMeleeAttackSystem> mainGrabbedObjectMeleeAttackSystem;

    void resetActivateDamageTriggerRoutine() {
        if (attackResetEnabled && mainGrabbedObjectMeleeAttackSystem)
            mainGrabbedObjectMeleeAttackSystem->resetActivateDamageTriggerRoutine();
    }
};
