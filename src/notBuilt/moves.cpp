// Not built yet: whoever builds a thing deletes its line here.
#include "weapons/attachments/laserAttachment.h"
#include "weapons/attachments/laserDotOnScreenSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/manager/weaponAnimatorSystem.h"

// Takes the animation, melee and laser calls made around a weapon and returns without touching an
// animator, an icon or a position. The state setters don't remember their bool, so setting one
// state doesn't clear another and resetActiveStates has nothing to reset. The bodies don't call
// one another.
void weaponAnimatorSystem::setIdleState(bool) {}
void weaponAnimatorSystem::setWalkState(bool) {}
void weaponAnimatorSystem::setRunState(bool) {}
void weaponAnimatorSystem::setShootState(bool) {}
void weaponAnimatorSystem::setReloadState(bool) {}
void weaponAnimatorSystem::setAimState(bool) {}
void weaponAnimatorSystem::setDrawState(bool) {}
void weaponAnimatorSystem::setHolsterState(bool) {}
void weaponAnimatorSystem::setWeaponInFirstPersonStateActiveState(bool) {}
void IKWeaponSystem::walkOrMeleeAttackWeaponPosition() {}
void IKWeaponSystem::checkMeleeAttackExternally() {}
void weaponAnimatorSystem::setMeleeAttackState(bool) {}
void weaponAnimatorSystem::setMeleeAttackInfo() {}
// The start, middle and end durations are each 0, so a wait summed from them is 0 + 0 + 0 and
// takes no time. Don't divide by these values to get an animation speed.
float weaponAnimatorSystem::getMeleeAttackStartDuration() const { return {}; }
float weaponAnimatorSystem::getMeleeAttackMiddleDuration() const { return {}; }
float weaponAnimatorSystem::getMeleeAttackEndDuration() const { return {}; }
void weaponAnimatorSystem::resetActiveStates() {}
void weaponAnimatorSystem::stopAnimatorRoutine() {}
void weaponAnimatorSystem::enableOrDisableWeaponAnimator(bool) {}
void laserDotOnScreenSystem::setLasetDotIconActiveState(bool) {}
void laserDotOnScreenSystem::updateLaserDotPosition(vector3) {}
void laserDotOnScreenSystem::beforeDrawing() {}
void laserAttachment::setLaserEnabledState(bool) {}
void laserAttachment::initializeComponents() {}
void IKWeaponSystem::checkMeleeAttackDamage() {}
void IKWeaponSystem::checkMeleeAttackShakeInfo() {}
// Neither float is used as a wait, and the damage and shake checks above aren't called from here.
routine IKWeaponSystem::weaponStartMeleeAttack(float, float) { co_return; }
