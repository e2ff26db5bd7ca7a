#include "abilities/effects/characterSlowDownVelocity.h"
#include "character/locomotion/playerController.h"

void characterSlowDownVelocity::activateStateAffected(float stateDuration, float stateAmount) {
    if (!animationSpeedCanBeChanged || !mainPlayerController->usedByAI) return;
    mainPlayerController->setNewAnimSpeedMultiplierDuringXTime(stateDuration);
    mainPlayerController->setReducedVelocity(stateAmount);
}
