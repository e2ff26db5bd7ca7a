// Deleted by whoever builds these.
#include "character/actions/playerActionSystem.h"
// No body here logs anything. A call leaves no trace, and the state of the actions is the same
// after it as before.
void playerActionSystem::activateCustomAction(const std::string&) {}
void playerActionSystem::forceActivateCustomAction(const std::string&) {}
void playerActionSystem::stopCustomAction(const std::string&) {}
void playerActionSystem::checkCustomActionToActivate(int, int) {}
void playerActionSystem::enableOrDisableCustomActionByName(const std::string&, bool) {}
void playerActionSystem::setCustomActionTransform(const std::string&, ref<transform>) {}
void playerActionSystem::setPlayerActionActive(ref<actionSystem>) {}
void playerActionSystem::setPlayerActionDeactivate(ref<actionSystem>) {}
void playerActionSystem::setPlayerActionDeactivate() {}
void playerActionSystem::removeActionFoundWaitingToPlayerResume() {}
// An empty pair of braces makes a bool false, so this and the check below it both refuse.
bool playerActionSystem::canPlayAnimation() { return {}; }
bool playerActionSystem::checkConditionsToPlayAnimation() const { return {}; }
void playerActionSystem::playCurrentAnimation() {}
void playerActionSystem::forcePlayCurrentAnimation(int) {}
void playerActionSystem::inputPlayCurrentAnimation() {}
void playerActionSystem::checkDestroyAction() {}
void playerActionSystem::checkRemoveAction() {}
void playerActionSystem::updateActionList(bool) {}
void playerActionSystem::checkActions() {}
// Returns null and leaves both int references as the caller set them. Test the pointer before
// trusting either index.
playerActionSystem::customActionStateInfo* playerActionSystem::find(const std::string&, int&, int&) const { return {}; }
bool playerActionSystem::fitsCameraAndAim(const customActionStateInfo&) const { return {}; }
// False for every action: by this answer, none may break into the one that is running.
bool playerActionSystem::mayInterrupt(const actionSystem&) const { return {}; }
// The offered action is not put on a list, so select and choose don't depend on an offer made
// before.
void playerActionSystem::offer(ref<actionSystem>, bool) {}
void playerActionSystem::select(ref<actionSystem>) {}
void playerActionSystem::forgetCurrentAction() {}
// An empty ref; the state info comes in by reference but is not changed.
ref<actionSystem> playerActionSystem::choose(customActionStateInfo&) { return {}; }
