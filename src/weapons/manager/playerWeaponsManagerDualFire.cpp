// Each hand has a trigger of its own.
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/inside/playerWeaponsManager.h"

void playerWeaponsManager::inputHoldOrReleaseShootRightWeapon(bool holdingButton) {
    holdOrReleaseShootRightOrLeftDualWeapon(holdingButton, true);
}

void playerWeaponsManager::inputHoldOrReleaseShootLeftWeapon(bool holdingButton) {
    holdOrReleaseShootRightOrLeftDualWeapon(holdingButton, false);
}

void playerWeaponsManager::holdOrReleaseShootRightOrLeftDualWeapon(bool holdingButton, bool isRightWeapon) {
    inner->pressOrReleaseTrigger(isRightWeapon ? internals::triggerSide::right : internals::triggerSide::left, holdingButton);
}

void playerWeaponsManager::inputHoldShootRightWeapon() { holdShootRightOrLeftDualWeapon(true); }

void playerWeaponsManager::inputHoldShootLeftWeapon() { holdShootRightOrLeftDualWeapon(false); }

void playerWeaponsManager::holdShootRightOrLeftDualWeapon(bool isRightWeapon) {
    inner->keepTriggerHeld(isRightWeapon ? internals::triggerSide::right : internals::triggerSide::left);
}

void playerWeaponsManager::shootDualWeapon(bool state, bool rightWeapon, bool shootBothWeapons) {
    if (rightWeapon || shootBothWeapons) inner->fireOrRelease(internals::triggerSide::right, state);
    if (!rightWeapon || shootBothWeapons) inner->fireOrRelease(internals::triggerSide::left, state);
}

bool playerWeaponsManager::currentDualWeaponWithHandsInPosition(bool isRightWeapon) {
    return isRightWeapon ? currentRightIKWeapon->thirdPersonWeaponInfo->rightHandDualWeaopnInfo.handsInPosition
                         : currentLeftIkWeapon->thirdPersonWeaponInfo->leftHandDualWeaponInfo.handsInPosition;
}
