#include "online/roomEnemy.h"

void roomEnemy::damage(int amount, attackerKind, ref<transform>, int, bool) {
    if (amount <= 0 || healthAmount <= 0) return;
    healthAmount = std::max(healthAmount - amount, 0);
    if (healthAmount == 0) eventOnDeath();
}

void roomEnemy::RPCDamage(int amount) { damage(amount, attackerKind::player, {}, 100, false); }
