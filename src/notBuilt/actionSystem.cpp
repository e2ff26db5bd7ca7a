// Deleted by whoever builds these.
#include "character/actions/actionSystem.h"
// The object passed in is not remembered, so the matching deactivation doesn't need to find it.
void actionSystem::activateCustomAction(ref<sceneObject>) {}
void actionSystem::setPlayerActionActive(ref<sceneObject>) {}
void actionSystem::setPlayerActionDeactivate(ref<sceneObject>) {}
void actionSystem::inputPlayCurrentAnimation() {}
void actionSystem::disableAction() {}
void actionSystem::destroyAction() {}
void actionSystem::removePlayerFromList(ref<sceneObject>) {}
// An empty pointer whatever index setCurrentActionInfoIndex was given, since that index isn't
// stored. Test it before reaching into it.
std::shared_ptr<actionSystem::actionInfo> actionSystem::getCurrentactionInfo() const { return {}; }
void actionSystem::setCurrentActionInfoIndex(int) {}
void actionSystem::checkSendCurrentPlayerOnEvent(ref<sceneObject>) {}
void actionSystem::checkEventOnStartAction() {}
void actionSystem::checkEventOnEndAction() {}
void actionSystem::checkEventAfterResumePlayer() {}
void actionSystem::checkEventOnEnableActionObject() {}
void actionSystem::checkEventOnDisableActionObject() {}
void actionSystem::addNewAction() {}
// Adds nothing and checks no index, so a number out of range does no harm here.
void actionSystem::addNewEvent(int) {}
// Nothing was taken while switched on, so there is nothing to give back.
void actionSystem::switchedOff() {}
