// Bodies to come; each goes when the real one stands.
#include "weapons/firing/simpleWeaponSystem.h"
#include "weapons/firing/weaponSystem.h"

// Gives simpleWeaponSystem and weaponSystem the same kind of inert bodies, from input through
// firing to reloading. Holding the button starts no routine, getAmmo adds no rounds, and the frame
// hooks advance nothing. Neither class hands work to the other.
void simpleWeaponSystem::inputHoldOrReleaseShootWeapon(bool holding) {}
void simpleWeaponSystem::setHoldShootWeaponState(bool state) {}
void simpleWeaponSystem::stopUpdateHoldShootWeaponRoutine() {}
void simpleWeaponSystem::shootWeaponExternally() {}
void simpleWeaponSystem::shootWeapon(bool state) {}
void simpleWeaponSystem::letGo() {}
void simpleWeaponSystem::reloadWeapon(float waitTimeAmount) {}
void simpleWeaponSystem::manualReload() {}
void simpleWeaponSystem::getAmmo(int amount) {}
void simpleWeaponSystem::created() {}
void simpleWeaponSystem::frame() {}
void simpleWeaponSystem::fillRecord(projectileInfo&) {}
void simpleWeaponSystem::completeOrder(shotOrder&) {}
ref<soundSource> simpleWeaponSystem::nextSource() { return {}; }
routine simpleWeaponSystem::updateHoldShootWeaponRoutine() { co_return; }
// Ends without waiting for seconds or calling reloadWeapon, so a wait of 3 is over as soon as one
// of 0.
routine simpleWeaponSystem::waitToReload(float seconds) { co_return; }
void weaponSystem::getWeaponComponents(ref<playerWeaponsManager> newPlayerWeaponsManager) {}
void weaponSystem::setUsingWeaponState(bool state) {}
void weaponSystem::inputShootWeaponOnPressDown() {}
void weaponSystem::inputShootWeaponOnPress() {}
void weaponSystem::inputShootWeaponOnPressUp() {}
void weaponSystem::letGo() {}
void weaponSystem::manualReload() {}
void weaponSystem::getAmmo(int amount) {}
// Calls neither getAmmo nor roundsChanged, so the amount isn't counted and no display hears of it.
void weaponSystem::getAndUpdateAmmo(int amount) {}
void weaponSystem::created() {}
void weaponSystem::frame() {}
void weaponSystem::roundsChanged() {}
void weaponSystem::fillRecord(projectileInfo&) {}
void weaponSystem::completeOrder(shotOrder&) {}
ref<soundSource> weaponSystem::nextSource() { return {}; }
// False at all times; the inputShootWeapon bodies above return without asking it.
bool weaponSystem::readyForInput() { return {}; }
void weaponSystem::shootWeapon(bool state) {}
// Two bools pick this overload and one bool picks the one above. Neither calls the other, so a
// change to one doesn't carry over.
void weaponSystem::shootWeapon(bool isThirdPersonView, bool shootAtKeyDown) {}
vector3 weaponSystem::setProjectileSpread() const { return {}; }
void weaponSystem::checkCarryAndAimStates() {}
void weaponSystem::setWeaponCarryState(bool thirdPersonCarry, bool firstPersonCarry) {}
void weaponSystem::setWeaponAimState(bool thirdPersonAim, bool firstPersonAim) {}
void weaponSystem::checkParableTrayectory(bool usingThirdPerson, bool usingFirstPerson) {}
void weaponSystem::reloadWeapon(float waitTimeAmount) {}
routine weaponSystem::waitToReload(float waitTimeAmount) { co_return; }
