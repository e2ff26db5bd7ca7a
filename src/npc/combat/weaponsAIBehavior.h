#pragma once
#include "npc/combat/AIBehaviorInfo.h"

class AIFireWeaponsSystemBrain;

/// It fights with firearms.
class weaponsAIBehavior : public AIBehaviorInfo {
public:
    ref<AIFireWeaponsSystemBrain> mainAIFireWeaponsSystemBrain;

    using AIBehaviorInfo::updateAIBehaviorState;
    void updateAI() override;
    void updateAIAttackState(bool canUseAttack) override;
    void updateInsideRangeDistance(bool state) override;
    void updateAIBehaviorState() override;
    void dropWeapon() override;
    void checkIfDrawWeaponsWhenResumingAI() override;
    void resetBehaviorStates() override;
    void resetAttackState() override;
    void stopAim() override;
    void disableOnSpottedState() override;
    void updateWeaponsAvailableState() override;
};
