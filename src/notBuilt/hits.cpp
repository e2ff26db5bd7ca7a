// Not built yet: whoever builds a thing deletes its line here.
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/hitCombat.h"
#include "melee/meleeAttackInfo.h"

// Defines the hit members of grabbedObjectMeleeAttackSystem and hitCombat. A trigger contact stops
// at checkTriggerInfo: it does not reach the detection, damage, push or force members, so objects
// that are struck stay as they were. Both bool members give false.
void grabbedObjectMeleeAttackSystem::setDamageDetectedOnTriggerById(int) {}
void grabbedObjectMeleeAttackSystem::setNoDamageDetectedOnTriggerById(ref<sceneObject>) {}
void grabbedObjectMeleeAttackSystem::checkSurfaceFoundOnAttack(bool) {}
void grabbedObjectMeleeAttackSystem::checkSurfaceFoundOnAttackToProcess(const std::string&, bool, vector3, vector3, bool, bool) {}
void grabbedObjectMeleeAttackSystem::checkSurfaceOnThrowWeapon(ref<sceneObject>) {}
void grabbedObjectMeleeAttackSystem::checkObjectsDetectedOnCuttingMode() {}
void hitCombat::checkTriggerInfo(ref<collider>, bool) {}
bool hitCombat::checkObjectDetection(ref<sceneObject>, bool) { return {}; }
void hitCombat::checkObjectDetected(ref<sceneObject>, bool) {}
void hitCombat::checkDamageToApplyOnObject(ref<sceneObject>) {}
void hitCombat::checkPushCharactersOnObject(ref<sceneObject>) {}
void hitCombat::checkForceToApplyOnObject(ref<sceneObject>) {}
// False means that a caller testing the result treats the hit as one that did no damage.
bool hitCombat::activateDamage(ref<sceneObject>) { return {}; }
void hitCombat::setCurrentState(bool) {}
void hitCombat::getOwner(ref<sceneObject>) {}
void hitCombat::assignMainCollider() {}
// Gives a default-built ref even after assignMainCollider, which stores no collider for it to
// return.
ref<collider> hitCombat::getMainCollider() { return {}; }
void hitCombat::setMainColliderEnabledState(bool) {}
void hitCombat::setUseCastAllDamageDetectionState(bool) {}
void hitCombat::setNewSphereColliderTriggerRadius(float) {}
void hitCombat::setNewBoxColliderTriggerSize(vector3) {}
void hitCombat::created() {}
