// Called by others, not built yet. Whoever builds a thing deletes its line here.
#include "npc/brain/findObjectivesSystem.h"

// Gives the findObjectivesSystem members for attacking, aiming, suspects and noise a body that
// links, so code that calls them can be built and run. The void members return at once and touch
// no field, so the order in which they are called makes no difference. The three that return a
// value hand back a value-initialised one: false or 0. Further members of the same class are
// defined in foes.cpp. A non-inline member may have just one definition in the program, so a line
// here has to go in the same change that adds another body for it.
void findObjectivesSystem::disableAttackMode() {}
void findObjectivesSystem::setMeleeAttackModeAtDistanceState(bool state) {}
void findObjectivesSystem::setAttackMode(bool attackTargetDirectly, bool targetCurrentlyVisible) {}
// For bool, `return {}` gives false, so a caller that branches on this check takes the false side
// on every call.
bool findObjectivesSystem::checkIfMinimumAngleToAttack() { return {}; }
void findObjectivesSystem::lootAtTarget(ref<transform> objective) {}
void findObjectivesSystem::lootAtDirection(vector3 direction) {}
void findObjectivesSystem::resetLookAtDirection() {}
void findObjectivesSystem::setRandomWalkPositionState(float newRandomWalkRadius) {}
// Gives 0 wherever the target is, so a test such as remaining < 2 holds at once (0 < 2). The const
// is part of the signature and has to match the class declaration.
float findObjectivesSystem::getRemainingDistanceToTarget() const { return {}; }
void findObjectivesSystem::startAimPower() {}
void findObjectivesSystem::stopAimPower() {}
void findObjectivesSystem::startShootPower() {}
void findObjectivesSystem::holdShootPower() {}
void findObjectivesSystem::stopShootPower() {}
void findObjectivesSystem::updateFireWeaponsBehavior() {}
void findObjectivesSystem::updateCloseCombatBehavior() {}
void findObjectivesSystem::updateMeleeBehavior() {}
void findObjectivesSystem::updateFireWeaponsAttack() {}
void findObjectivesSystem::updateCloseCombatAttack() {}
void findObjectivesSystem::updateMeleeAttack() {}
void findObjectivesSystem::updateFireWeaponsInsideMinRange() {}
void findObjectivesSystem::updateCloseCombatInsideMinRange() {}
void findObjectivesSystem::updateMeleeInsideMinRange() {}
void findObjectivesSystem::resetAttackState() {}
void findObjectivesSystem::resetBehaviorStates() {}
void findObjectivesSystem::dropWeapon() {}
void findObjectivesSystem::updateWeaponsAvailableValue() {}
// The state is not kept: pauseAction(true) followed by pauseAction(false) leaves the object just
// as if neither had been called.
void findObjectivesSystem::pauseAction(bool state) {}
void findObjectivesSystem::setExtraMinDistanceState(bool state, float extraDistance) {}
void findObjectivesSystem::checkSuspect(ref<sceneObject> currentSuspect) {}
void findObjectivesSystem::cancelCheckSuspect(ref<sceneObject> currentSuspect) {}
void findObjectivesSystem::checkCurrentThreat() {}
void findObjectivesSystem::resetCheckThreatValues() {}
void findObjectivesSystem::checkNoisePosition(vector3 noisePosition, float noiseDecibels) {}
void findObjectivesSystem::checkIfResumeAfterCheckingNoise() {}
void findObjectivesSystem::resetCheckingNoiseState() {}
void findObjectivesSystem::enemyAlert(ref<sceneObject> target) {}
void findObjectivesSystem::checkShootOrigin(ref<sceneObject> attacker) {}
void findObjectivesSystem::alertAIFactionFromTargetToAttack(ref<sceneObject> newTarget) {}
void findObjectivesSystem::alertAIFactionToSearchAndAttackPlayer() {}
void findObjectivesSystem::alertAIFactionToSearchAndAttackPlayerOnDeath() {}
void findObjectivesSystem::select(AIAttackType type) {}
void findObjectivesSystem::checkAttack() {}
void findObjectivesSystem::checkStrafe(bool attacking) {}
void findObjectivesSystem::fitDistancesToTarget() {}
// The distance is not read and no ray is cast, so 0 and 100 both give false.
bool findObjectivesSystem::checkIfTargetVisible(float raycastDistance) { return {}; }
void findObjectivesSystem::endStrafe() {}
void findObjectivesSystem::turnHead(rotation wanted) {}
void findObjectivesSystem::stopWatching() {}
