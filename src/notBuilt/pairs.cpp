// Not built yet: whoever builds a thing deletes its line here.
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

// Takes every dual-weapon request, from raw input to drawing and shooting, and does nothing with
// it. The input bodies don't pass on to the hold, shoot or draw members, and no right or left
// weapon is recorded by name. Drawing, keeping and separating can therefore come in any order
// without changing what is carried.
void playerWeaponsManager::changeDualWeapons(const std::string&, const std::string&) {}
void playerWeaponsManager::drawDualWeapons() {}
void playerWeaponsManager::keepDualWeapons() {}
void playerWeaponsManager::keepDualWeaponAndDrawSingle(bool) {}
void playerWeaponsManager::disableCurrentDualWeapon() {}
void playerWeaponsManager::disableDualWeaponStateOnWeapons() {}
void playerWeaponsManager::shootDualWeapon(bool, bool, bool) {}
void playerWeaponsManager::setCurrentRightIkWeaponByName(const std::string&) {}
void playerWeaponsManager::setCurrentLeftIKWeaponByName(const std::string&) {}
void playerWeaponsManager::dualWeaponReadyToMove(bool) {}
void playerWeaponsManager::dualWeaponReadyToMoveDirectlyOnDrawHand(bool) {}
// Together with setCurrentWeaponAsTwoHandsWield this leaves the grip as it was; calling one
// doesn't undo the other.
void IKWeaponSystem::setCurrentWeaponAsOneHandWield() {}
void IKWeaponSystem::setCurrentWeaponAsTwoHandsWield() {}
void playerWeaponsManager::drawRightWeapon() {}
void playerWeaponsManager::drawLeftWeapon() {}
void playerWeaponsManager::drawCurrentDualWeaponSelected(bool) {}
void playerWeaponsManager::separateDualWeapons() {}
void playerWeaponsManager::drawDualWeaponsIfNotCarryingWeapons() {}
void playerWeaponsManager::removeWeaponConfiguredAsDualWeaponState(int) {}
void playerWeaponsManager::inputDrawRightWeapon() {}
void playerWeaponsManager::inputDrawLeftWeapon() {}
void playerWeaponsManager::inputKeepDualWeapons() {}
void playerWeaponsManager::inputHoldOrReleaseShootRightWeapon(bool) {}
void playerWeaponsManager::inputHoldOrReleaseShootLeftWeapon(bool) {}
void playerWeaponsManager::inputHoldShootRightWeapon() {}
void playerWeaponsManager::inputHoldShootLeftWeapon() {}
void playerWeaponsManager::holdOrReleaseShootRightOrLeftDualWeapon(bool, bool) {}
void playerWeaponsManager::holdShootRightOrLeftDualWeapon(bool) {}
void playerWeaponsManager::setHoldRightShootWeaponState(bool) {}
void playerWeaponsManager::setHoldLeftShootWeaponState(bool) {}
// False whichever hand is asked about, so a caller that waits in a loop for true doesn't get past
// it.
bool playerWeaponsManager::currentDualWeaponWithHandsInPosition(bool) { return {}; }
// Ends after one pass and contains no loop, so holding the button doesn't repeat shots from here.
// The left-hand routine does the same, and both need co_return to count as coroutines.
routine playerWeaponsManager::updateHoldShootRightWeaponRoutine() { co_return; }
routine playerWeaponsManager::updateHoldShootLeftWeaponRoutine() { co_return; }
