// Not built yet: whoever builds a thing deletes its line here.
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeAttackInfo.h"

void grabbedObjectMeleeAttackSystem::inputActivateBlock() {}
void grabbedObjectMeleeAttackSystem::inputDeactivateBlock() {}
void grabbedObjectMeleeAttackSystem::setBlockActiveState(bool) {}
void grabbedObjectMeleeAttackSystem::disableBlockState() {}
void grabbedObjectMeleeAttackSystem::disableBlockStateInProcess() {}
void grabbedObjectMeleeAttackSystem::checkIfBlockActive() {}
void grabbedObjectMeleeAttackSystem::checkIfBlockInputIsCurrentlyInUse() {}
void grabbedObjectMeleeAttackSystem::setBlockDamageProtectionValue(bool) {}
void grabbedObjectMeleeAttackSystem::updateBlockShieldState() {}
void grabbedObjectMeleeAttackSystem::disableBlockInputPausedStateWithDuration(float) {}
void grabbedObjectMeleeAttackSystem::checkDisableHasExitTimeAnimator() {}
void grabbedObjectMeleeAttackSystem::checkEventsOnBlockDamage(bool) {}
void grabbedObjectMeleeAttackSystem::setShieldInfo(const std::string&, ref<sceneObject>, ref<transform>, ref<transform>, bool) {}
void grabbedObjectMeleeAttackSystem::setShieldActiveState(bool) {}
void grabbedObjectMeleeAttackSystem::setShieldParentState(bool) {}
void grabbedObjectMeleeAttackSystem::inputThrowOrReturnObject() {}
void grabbedObjectMeleeAttackSystem::throwObject() {}
void grabbedObjectMeleeAttackSystem::returnObject() {}
void grabbedObjectMeleeAttackSystem::continueThrowObject() {}
void grabbedObjectMeleeAttackSystem::cancelThrowObject() {}
void grabbedObjectMeleeAttackSystem::inputActivateTeleport() {}
void grabbedObjectMeleeAttackSystem::activateTeleport() {}
void grabbedObjectMeleeAttackSystem::stopActivateTeleportRoutine() {}
void grabbedObjectMeleeAttackSystem::setGrabbedObjectClonnedColliderEnabledState(bool) {}
void grabbedObjectMeleeAttackSystem::checkEventOnThrowOrReturnObject(bool) {}
routine grabbedObjectMeleeAttackSystem::pauseBlockRoutine(float) { co_return; }
routine grabbedObjectMeleeAttackSystem::disableHasExitTimeAnimatorRoutine() { co_return; }
routine grabbedObjectMeleeAttackSystem::throwObjectRoutine() { co_return; }
routine grabbedObjectMeleeAttackSystem::flyRoutine() { co_return; }
routine grabbedObjectMeleeAttackSystem::returnObjectRoutine() { co_return; }
routine grabbedObjectMeleeAttackSystem::activateTeleportRoutine() { co_return; }
void grabbedObjectMeleeAttackSystem::drawOrSheatheShield(bool) {}
void grabbedObjectMeleeAttackSystem::setShieldActiveFieldValueDirectly(bool) {}
void grabbedObjectMeleeAttackSystem::disableShieldBlockActive() {}
std::string grabbedObjectMeleeAttackSystem::getEmptyWeaponToUseOnlyShield() const { return {}; }
void grabbedObjectMeleeAttackSystem::updateShieldStateOnAnimator() {}
