#pragma once
#include "npc/combat/AIBehaviorInfo.h"

class otherPowers;

/// It fights with its powers, without a `combatBrain`: it uses the player's input functions.
class powersAIBehavior : public AIBehaviorInfo {
public:
    ref<otherPowers> mainOtherPowers;

    void setAimWeaponState(bool state) override;
    void setShootWeaponState(bool state) override;
    void setHoldShootWeaponState(bool state) override;
    void resetBehaviorStates() override;
};
