#include "npc/combat/powersAIBehavior.h"
#include "abilities/powers/otherPowers.h"

void powersAIBehavior::setAimWeaponState(bool state) { if (behaviorEnabled) mainOtherPowers->inputSetAimPowerState(state); }
void powersAIBehavior::setShootWeaponState(bool state) { if (behaviorEnabled) mainOtherPowers->inputHoldOrReleaseShootPower(state); }
void powersAIBehavior::setHoldShootWeaponState(bool) { if (behaviorEnabled) mainOtherPowers->inputHoldShootPower(); }
