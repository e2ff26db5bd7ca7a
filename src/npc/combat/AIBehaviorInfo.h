#pragma once
#include "platform/scene/component.h"

class combatBrain;

/// One of an NPC's ways to fight. `findObjectivesSystem` calls it, and it forwards the calls to its `combatBrain`.
class AIBehaviorInfo : public component {
public:
    bool behaviorEnabled = true;

    virtual void updateAI();  ///< Each frame.

    virtual void updateAIBehaviorState(bool) {}

    virtual void updateAIAttackState(bool canUseAttack);  ///< True: it faces its enemy and sees it.
    virtual void updateInsideRangeDistance(bool state);
    virtual void updateAIBehaviorState();  ///< One step of the fight.

    virtual void setDrawOrHolsterWeaponState(bool) {}

    virtual void setAimWeaponState(bool) {}

    virtual void setShootWeaponState(bool) {}

    virtual void setHoldShootWeaponState(bool) {}

    virtual void dropWeapon() {}

    virtual void checkIfDrawWeaponsWhenResumingAI() {}

    virtual void resetBehaviorStates();  ///< It was interrupted.

    virtual void resetAttackState() {}  ///< The attack type has changed.

    virtual void stopAim() {}

    virtual void disableOnSpottedState() {}

    virtual void updateWeaponsAvailableState() {}

protected:
    virtual combatBrain* ownCombatBrain() const { return nullptr; }

private:
    combatBrain* enabledCombatBrain() const { return behaviorEnabled ? ownCombatBrain() : nullptr; }
};
