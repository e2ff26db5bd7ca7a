// Bodies to come; each goes when the real one stands.
#include "weapons/firing/firingComponent.h"
#include "weapons/firing/playerWeaponSystem.h"

// Gives playerWeaponSystem a full set of bodies that keep no state, from setup through aiming and
// firing to the HUD. A shot request stops in shootWeapon: it doesn't ask maySend, fill a record,
// complete an order or take a sound source. created and initializeComponents prepare nothing, so
// calling them first or last makes no difference. Values come back as false, 0 or a default
// object.
void playerWeaponSystem::shootWeapon(bool isThirdPersonView, bool shootAtKeyDown) {}
void playerWeaponSystem::checkWeaponAbilityHoldButton() {}
void playerWeaponSystem::letGo() {}
void playerWeaponSystem::activateWeaponUpdate() {}
void playerWeaponSystem::stopActivateWeaponUpdate() {}
void playerWeaponSystem::updateWeaponState() {}
void playerWeaponSystem::initializeComponents() {}
void playerWeaponSystem::getWeaponComponents() {}
void playerWeaponSystem::setCharacter(ref<sceneObject> character, ref<sceneObject> cameraRig) {}
void playerWeaponSystem::setWeaponParent(ref<transform> newParent, ref<animator> newAnimator) {}
void playerWeaponSystem::setWeaponCarryState(bool thirdPersonCarry, bool firstPersonCarry) {}
void playerWeaponSystem::setWeaponAimState(bool thirdPersonAim, bool firstPersonAim) {}
// The spelling has to match the class declaration; changing it only here would define a member the
// class doesn't declare, and that doesn't compile.
void playerWeaponSystem::checkParableTrayectory(bool usingThirdPerson, bool usingFirstPerson) {}
void playerWeaponSystem::setCurrentWeaponState(bool state) {}
void playerWeaponSystem::checkEventsOnWeaponActivatedOrDeactivated(bool state) {}
void playerWeaponSystem::setUsingDualWeaponState(bool state) {}
void playerWeaponSystem::setUsingRightHandDualWeaponState(bool state) {}
// False here and from isWeaponOnRecoil, so the weapon reads as still and settled at every moment.
bool playerWeaponSystem::weaponIsMoving() const { return {}; }
bool playerWeaponSystem::isWeaponOnRecoil() const { return {}; }
void playerWeaponSystem::resetWeaponMeshTransform() {}
void playerWeaponSystem::checkMeleeAttackShakeInfo() {}
void playerWeaponSystem::playSound(ref<soundClip> clipToPlay) {}
// False at all times, but the secondary action bodies below don't consult it.
bool playerWeaponSystem::canUseSecondaryAction() const { return {}; }
void playerWeaponSystem::activateSecondaryAction() {}
void playerWeaponSystem::activateSecondaryActionOnDownPress() {}
void playerWeaponSystem::activateSecondaryActionOnUpPress() {}
void playerWeaponSystem::activateSecondaryActionOnUpHold() {}
void playerWeaponSystem::activateForwardAcion() {}
void playerWeaponSystem::activateBackwardAcion() {}
void playerWeaponSystem::enableHUD(bool state) {}
void playerWeaponSystem::enableHUDTemporarily(bool state) {}
void playerWeaponSystem::changeHUDPosition(bool thirdPerson) {}
// The setOriginal members read no saved value. A change made elsewhere to fire mode, damage or
// ammo state therefore stays in place after they are called.
void playerWeaponSystem::setOriginalAutomaticFireMode() {}
void playerWeaponSystem::setOriginalFireRate() {}
void playerWeaponSystem::setProjectileDamageMultiplier(float multiplier) {}
void playerWeaponSystem::setOriginalProjectileDamage() {}
void playerWeaponSystem::setBurstModeState(bool state) {}
void playerWeaponSystem::setOriginalBurstMode() {}
void playerWeaponSystem::setOriginalSpreadState() {}
void playerWeaponSystem::setOriginalExplosiveAmmoState() {}
void playerWeaponSystem::setOriginalDamageOverTimeAmmoState() {}
void playerWeaponSystem::setRemoveDamageOverTimeAmmoState(bool state) {}
void playerWeaponSystem::setOriginalRemoveDamageOverTimeAmmoState() {}
void playerWeaponSystem::setSedateAmmoState(bool state) {}
void playerWeaponSystem::setOriginalSedateAmmoState() {}
void playerWeaponSystem::resetAmmoState(bool state) {}
void playerWeaponSystem::setOriginalPushCharacterState() {}
void playerWeaponSystem::setOriginalWeaponProjectile() {}
void playerWeaponSystem::setOriginalProjectileWithAbilityValue() {}
void playerWeaponSystem::setNumberKey(int newNumberKey) {}
void playerWeaponSystem::created() {}
void playerWeaponSystem::switchedOff() {}
// Gives 0 for every weapon. Used as a delay, that means no gap between shots; used as a divisor,
// it gives no usable rate, so check for 0 first.
float playerWeaponSystem::pace() { return {}; }
// The record comes in by reference and goes back unchanged, so each field keeps the value the
// caller gave it. completeOrder treats its shotOrder the same way.
void playerWeaponSystem::fillRecord(projectileInfo&) {}
void playerWeaponSystem::completeOrder(shotOrder&) {}
// Returns a default ref and doesn't draw on getAudioSourceFromPool, which returns a default one
// too.
ref<soundSource> playerWeaponSystem::nextSource() { return {}; }
// False for both values of shootAtKeyDown, so a caller that asks first sends no shot.
bool playerWeaponSystem::maySend(bool shootAtKeyDown) { return {}; }
void playerWeaponSystem::clickEmpty(bool shootAtKeyDown) {}
void playerWeaponSystem::checkWeaponCameraShake() {}
vector3 playerWeaponSystem::setProjectileSpread() const { return {}; }
// False whatever the rounds left, so a caller that relies on it doesn't start a reload on its own.
bool playerWeaponSystem::isAutomaticReloadDue() const { return {}; }
void playerWeaponSystem::checkWeaponAimEvents() {}
void playerWeaponSystem::checkSniperSightUsedOnWeapon() {}
void playerWeaponSystem::makeHolsterPlaces() {}
// Finishes without calling updateWeaponState, so starting it doesn't give the weapon a running
// update.
routine playerWeaponSystem::updateWeaponStateRoutine() { co_return; }
ref<soundSource> playerWeaponSystem::getAudioSourceFromPool() { return {}; }
