// Each hand has a trigger of its own.
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void playerWeaponsManager::inputHoldOrReleaseShootRightWeapon(bool holdingButton) { holdOrReleaseShootRightOrLeftDualWeapon(holdingButton, true); }
void playerWeaponsManager::inputHoldOrReleaseShootLeftWeapon(bool holdingButton) { holdOrReleaseShootRightOrLeftDualWeapon(holdingButton, false); }
void playerWeaponsManager::holdOrReleaseShootRightOrLeftDualWeapon(bool holdingButton, bool isRightWeapon) { press(isRightWeapon ? triggers::right : triggers::left, holdingButton); }
void playerWeaponsManager::inputHoldShootRightWeapon() { holdShootRightOrLeftDualWeapon(true); }
void playerWeaponsManager::inputHoldShootLeftWeapon() { holdShootRightOrLeftDualWeapon(false); }
void playerWeaponsManager::holdShootRightOrLeftDualWeapon(bool isRightWeapon) { keepDown(isRightWeapon ? triggers::right : triggers::left); }
void playerWeaponsManager::shootDualWeapon(bool state, bool rightWeapon, bool shootBothWeapons) {
    if (rightWeapon || shootBothWeapons) pull(triggers::right, state);
    if (!rightWeapon || shootBothWeapons) pull(triggers::left, state);
}
bool playerWeaponsManager::currentDualWeaponWithHandsInPosition(bool isRightWeapon) {
    return isRightWeapon ? currentRightIKWeapon->thirdPersonWeaponInfo->rightHandDualWeaopnInfo.handsInPosition : currentLeftIkWeapon->thirdPersonWeaponInfo->leftHandDualWeaponInfo.handsInPosition;
}

void playerWeaponsManager::setHoldRightShootWeaponState(bool state) {
    holdShootRightWeaponRoutine.stop();
    if (state) holdShootRightWeaponRoutine = updateHoldShootRightWeaponRoutine();
}
void playerWeaponsManager::setHoldLeftShootWeaponState(bool state) {
    holdShootLeftWeaponRoutine.stop();
    if (state) holdShootLeftWeaponRoutine = updateHoldShootLeftWeaponRoutine();
}
routine playerWeaponsManager::updateHoldShootRightWeaponRoutine() { return updateHeld(triggers::right); }
routine playerWeaponsManager::updateHoldShootLeftWeaponRoutine() { return updateHeld(triggers::left); }
