#pragma once
#include "platform/scene/component.h"

/// An enemy that has no `health` but counts whole points of its own, so that all players of a room can fight it together:
/// a `sharedObject` beside it takes the hits to every copy.
class roomEnemy : public component {
public:
    enum class attackerKind { player, other };
    int healthAmount = 100;
    event<> eventOnDeath;

    void damage(int amount, attackerKind, ref<transform> attacker, int ragdollForce, bool criticalHit);
    void RPCDamage(int amount);                ///< The same, called by any player of the room.
};
