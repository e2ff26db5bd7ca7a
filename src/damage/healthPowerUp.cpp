#include "damage/healthPowerUp.h"
#include "damage/health.h"

void healthPowerUp::TryAddHealth() {
    playerHealthScript = collidedPlayer ? collidedPlayer->get<health>() : nullptr;
    if (playerHealthScript) playerHealthScript->addHealth(healAmount);
}
