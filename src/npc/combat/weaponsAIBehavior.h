#pragma once
#include "npc/combat/AIBehaviorInfo.h"

class AIFireWeaponsSystemBrain;

/// It fights with firearms.
class weaponsAIBehavior : public AIBehaviorInfo {
public:
    ref<AIFireWeaponsSystemBrain> mainAIFireWeaponsSystemBrain;

    void setDrawOrHolsterWeaponState(bool state) override;
    void dropWeapon() override;
    void checkIfDrawWeaponsWhenResumingAI() override;
    void resetAttackState() override;
    void stopAim() override;
    void disableOnSpottedState() override;
    void updateWeaponsAvailableState() override;

protected:
    combatBrain* ownCombatBrain() const override;
};
