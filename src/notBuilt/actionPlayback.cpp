// Deleted by whoever builds these.
#include "character/actions/playerActionSystem.h"
// Starts no routine, so stopPlayAnimationRoutine has nothing to stop and may be called at any
// time.
void playerActionSystem::playAnimation() {}
void playerActionSystem::activateAnimation() {}
void playerActionSystem::stopPlayAnimationRoutine() {}
void playerActionSystem::updateActionRootMotion() {}
// The target is not stored; the body stays where the animation or the mover has left it.
void playerActionSystem::matchTarget(vector3, rotation, matchedPart, vector3, float, float, float) {}
void playerActionSystem::checkActionEventInfoList() {}
void playerActionSystem::stopCheckActionEventInfoList() {}
void playerActionSystem::checkSetObjectParent() {}
void playerActionSystem::stopCheckSetObjectParent() {}
void playerActionSystem::checkSetActionState() {}
void playerActionSystem::checkDisableHasExitTimeAnimator() {}
void playerActionSystem::getInputValuesForActionSystem() {}
void playerActionSystem::updateAnimatorParemeters() {}
void playerActionSystem::updateLastDirectionValues() {}
void playerActionSystem::setNewActionIDExternally(int) {}
// Each routine here ends without waiting for anything, so code that waits for one is not held up
// by a turn, a slide or an animation.
routine playerActionSystem::playAnimationRoutine() { co_return; }
routine playerActionSystem::turnToFacingDirection() { co_return; }
routine playerActionSystem::slideToPlace() { co_return; }
routine playerActionSystem::checkActionEventInfoListRoutine() { co_return; }
routine playerActionSystem::checkSetObjectParentRoutine() { co_return; }
routine playerActionSystem::pulseExitTime() { co_return; }
// The event info is not read, so none of its events is raised.
void playerActionSystem::raise(const actionInfo::eventInfo&) {}
void playerActionSystem::placeByRootMotion() {}
void playerActionSystem::checkEndOfStep() {}
void playerActionSystem::endStep() {}
void playerActionSystem::resetActionIndex() {}
// Zero, from the empty braces. Code that divides by the length of a step has to check for that
// first.
float playerActionSystem::stepDuration() const { return {}; }
