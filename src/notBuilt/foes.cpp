// Called by others, not built yet. Whoever builds a thing deletes its line here.
#include "npc/brain/findObjectivesSystem.h"

// Defines the findObjectivesSystem members that notice, list and choose targets. Detection does
// not feed the lists: checkTriggerInfo does not pass its collider to checkObject, and addEnemy
// stores nothing for closestTarget to pick from. The queries give false or 0, and the two routines
// complete without a wait. The attack side of the class is defined in attack.cpp.
void findObjectivesSystem::checkTriggerInfo(ref<collider> col, bool isEnter) {}
void findObjectivesSystem::checkObject(ref<sceneObject> objectToCheck) {}
void findObjectivesSystem::setObjectOutOfRange(ref<sceneObject> objectToCheck) {}
void findObjectivesSystem::forceFovTriggerToDetectAnythingAround() {}
// False for both values of damageReceived, so being hit does not change the answer.
bool findObjectivesSystem::checkCharacterFaction(ref<sceneObject> character, bool damageReceived) { return {}; }
void findObjectivesSystem::addEnemy(ref<sceneObject> enemyToAdd) {}
void findObjectivesSystem::removeEnemy(ref<sceneObject> enemyToRemove) {}
void findObjectivesSystem::enemyDetected(ref<sceneObject> col) {}
void findObjectivesSystem::addNotEnemey(ref<sceneObject> notEnemy) {}
void findObjectivesSystem::removeNotEnemy(ref<sceneObject> notEnemy) {}
void findObjectivesSystem::checkCharactersAroundAI() {}
void findObjectivesSystem::sendSignalToRemoveCharacterAsTarget(ref<sceneObject> objectToRemove) {}
void findObjectivesSystem::removeCharacterAsTargetOnSameFaction() {}
void findObjectivesSystem::searchEnemiesAround() {}
void findObjectivesSystem::resetAITargets() {}
void findObjectivesSystem::closestTarget() {}
void findObjectivesSystem::targetAdquired() {}
void findObjectivesSystem::removeTargetInfo() {}
void findObjectivesSystem::checkEventOnSpottedStateChange() {}
void findObjectivesSystem::resumeRegularActivity() {}
void findObjectivesSystem::checkResumeRegularActivity() {}
void findObjectivesSystem::enableViewTrigger() {}
// Gives false with no line-of-sight test, for suspects and known targets alike.
bool findObjectivesSystem::checkIfTargetIsPhysicallyVisible(ref<sceneObject> targetToCheck, bool checkingSuspect) { return {}; }
// Gives 0 with or without a target, so a range test such as distance <= 5 passes (0 <= 5).
float findObjectivesSystem::getDistanceToTarget() const { return {}; }
void findObjectivesSystem::setPauseTargetDetectionOnTriggerDuration(float newDuration) {}
void findObjectivesSystem::switchedOn() {}
void findObjectivesSystem::start() {}
void findObjectivesSystem::frame() {}
void findObjectivesSystem::switchedOff() {}
void findObjectivesSystem::lookAround() {}
// Refuses on every call, so a caller that asks first does not go on to take a target.
bool findObjectivesSystem::mayAcquire() { return {}; }
void findObjectivesSystem::chase() {}
// The index is not used to reach into a list, so one past the end has no effect here.
void findObjectivesSystem::dropEnemy(size_t index) {}
// Ends without waiting and does not call enableViewTrigger.
routine findObjectivesSystem::enableViewTriggerRoutine() { co_return; }
routine findObjectivesSystem::resumeRegularActivityRoutine() { co_return; }
