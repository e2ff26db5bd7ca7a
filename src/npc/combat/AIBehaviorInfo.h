#pragma once
#include "platform/scene/component.h"

class combatBrain;

/// One way in which an NPC fights. Its brain talks to this one, which passes it on to who really fights.
class AIBehaviorInfo : public component {
public:
    bool behaviorEnabled = true;

    virtual void updateAI();                                   ///< Each frame.
    virtual void updateAIBehaviorState(bool) {}
    virtual void updateAIAttackState(bool canUseAttack);       ///< It may strike: it faces its foe and sees it.
    virtual void updateInsideRangeDistance(bool state);
    virtual void updateAIBehaviorState();                      ///< One step of the fight.
    virtual void setDrawOrHolsterWeaponState(bool) {}
    virtual void setAimWeaponState(bool) {}
    virtual void setShootWeaponState(bool) {}
    virtual void setHoldShootWeaponState(bool) {}
    virtual void dropWeapon() {}
    virtual void checkIfDrawWeaponsWhenResumingAI() {}
    virtual void resetBehaviorStates();                        ///< It was interrupted.
    virtual void resetAttackState() {}                         ///< It fights otherwise from now on.
    virtual void stopAim() {}
    virtual void disableOnSpottedState() {}
    virtual void updateWeaponsAvailableState() {}

protected:
    virtual combatBrain* ownCombatBrain() const { return nullptr; }

private:
    combatBrain* enabledCombatBrain() const { return behaviorEnabled ? ownCombatBrain() : nullptr; }
};
