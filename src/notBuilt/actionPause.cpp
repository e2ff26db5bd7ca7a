// Deleted by whoever builds these.
#include "character/actions/playerActionSystem.h"
// Pausing saves nothing, so resumePlayer may come without it and has nothing to restore.
void playerActionSystem::pausePlayer() {}
void playerActionSystem::resumePlayer() {}
void playerActionSystem::stopAllActions() {}
void playerActionSystem::checkIfEventOnStopAction() {}
void playerActionSystem::checkIfPauseInputListDuringActionActive(bool) {}
// The list is only borrowed and its entries are not switched, so none has to be switched back.
void playerActionSystem::checkInputListToPauseDuringAction(const std::vector<std::shared_ptr<inputToPauseOnActionIfo>>&, bool) {}
void playerActionSystem::updateCurrentInputList() {}
void playerActionSystem::inputCheckIfResumePlayerOnJump() {}
void playerActionSystem::resetAllActionStates() {}
void playerActionSystem::holdForStep() {}
void playerActionSystem::letGoOfBody() {}
void playerActionSystem::checkIfResumePlayerInAir() {}
// No record is taken, hence giveRecordBack can't overwrite the player's settings with empty ones.
void playerActionSystem::takeRecord() {}
void playerActionSystem::giveRecordBack(bool) {}
void playerActionSystem::takeWeaponsAndPowers() {}
void playerActionSystem::giveWeaponsAndPowersBack(bool) {}
void playerActionSystem::takeCamera() {}
void playerActionSystem::giveCameraBack(bool) {}
// co_return makes this a coroutine that ends without raising an event. With empty braces it would
// return no routine at all.
routine playerActionSystem::raiseAfterResume(ref<actionSystem>) { co_return; }
