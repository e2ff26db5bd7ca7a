// Not built yet: whoever builds a thing deletes its line here.
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeAttackInfo.h"

// Defines input, attack, weapon-info and lifecycle members of grabbedObjectMeleeAttackSystem with
// bodies that do no work. The setters drop their arguments, so nothing passed in can show up later
// in a getter. The getters return value-initialised results, and the three routines run to their
// end without a pause. Other members of this class are defined in hits.cpp; a member found in both
// would be a duplicate definition at link time.
void grabbedObjectMeleeAttackSystem::setNewGrabPhysicalObjectMeleeAttackSystem(ref<grabPhysicalObjectMeleeAttackSystem>) {}
void grabbedObjectMeleeAttackSystem::removeGrabPhysicalObjectMeleeAttackSystem() {}
void grabbedObjectMeleeAttackSystem::activateGrabbedObjectMeleeAttack(const std::string&) {}
void grabbedObjectMeleeAttackSystem::inputSetPressDownState() {}
void grabbedObjectMeleeAttackSystem::inputSetPressUpState() {}
void grabbedObjectMeleeAttackSystem::setPressDownState() {}
void grabbedObjectMeleeAttackSystem::setPressUpState() {}
// False on every call, so a guard of the form `if (playerIsBusy()) return;` lets its caller go on.
bool grabbedObjectMeleeAttackSystem::playerIsBusy() const { return {}; }
void grabbedObjectMeleeAttackSystem::setNextAttackIndex() {}
void grabbedObjectMeleeAttackSystem::disableCurrentAttackInProcess() {}
void grabbedObjectMeleeAttackSystem::resumeState() {}
void grabbedObjectMeleeAttackSystem::checkEventsOnAttack(bool) {}
void grabbedObjectMeleeAttackSystem::disableMeleeAttackInputPausedStateWithDuration(float) {}
void grabbedObjectMeleeAttackSystem::resetActivateDamageTriggerRoutine() {}
void grabbedObjectMeleeAttackSystem::setHitCombatScale(vector3) {}
// The bodyBone is not looked at, so two different bones give the same default-built ref.
ref<transform> grabbedObjectMeleeAttackSystem::getCharacterHumanBone(bodyBone) const { return {}; }
void grabbedObjectMeleeAttackSystem::checkGrabbedWeaponInfoStateAtStart(const std::string&, bool) {}
void grabbedObjectMeleeAttackSystem::checkGrabbedWeaponInfoStateAtEnd() {}
void grabbedObjectMeleeAttackSystem::checkGrabbedMeleeWeaponLocalPositionRotationValues() {}
void grabbedObjectMeleeAttackSystem::checkKeepMeleeWeaponLocalPositionRotationValues() {}
ref<transform> grabbedObjectMeleeAttackSystem::getCustomGrabbedWeaponReferencePosition() const { return {}; }
ref<transform> grabbedObjectMeleeAttackSystem::getCustomReferencePositionToKeepObject() const { return {}; }
// `{}` builds a real std::string of length 0, not a null pointer, so callers can compare it or ask
// its size.
std::string grabbedObjectMeleeAttackSystem::getCurrentMeleeWeaponTypeName() const { return {}; }
std::string grabbedObjectMeleeAttackSystem::getCurrentMeleeWeaponName() const { return {}; }
bool grabbedObjectMeleeAttackSystem::isSecondaryAbilityActiveOnCurrentWeapon() const { return {}; }
// False whatever name is passed, so a caller that tests the result takes its false branch.
bool grabbedObjectMeleeAttackSystem::setDamageTypeAndReactionInfo(const std::string&) { return {}; }
void grabbedObjectMeleeAttackSystem::drawOrKeepMeleeWeapon() {}
void grabbedObjectMeleeAttackSystem::drawOrKeepMeleeWeaponWithoutCheckingInputActive() {}
void grabbedObjectMeleeAttackSystem::created() {}
void grabbedObjectMeleeAttackSystem::frame() {}
void grabbedObjectMeleeAttackSystem::step() {}
void grabbedObjectMeleeAttackSystem::switchedOff() {}
void grabbedObjectMeleeAttackSystem::become(states) {}
// The co_return is what makes this a coroutine. With an empty pair of braces it would be a plain
// function that ends without returning its routine, which is undefined behaviour. The shared_ptr
// comes by value, so the coroutine frame holds its own share of the attackInfo while the frame
// lives.
routine grabbedObjectMeleeAttackSystem::activateGrabbedObjectMeleeAttackRoutine(std::shared_ptr<attackInfo>) { co_return; }
routine grabbedObjectMeleeAttackSystem::activateDamageTriggerCoroutine(std::shared_ptr<attackInfo>) { co_return; }
// The float is not waited on: 2 and 0 both finish as soon as the body runs.
routine grabbedObjectMeleeAttackSystem::pauseAttackRoutine(float) { co_return; }
void grabbedObjectMeleeAttackSystem::sweep(float, float) {}
