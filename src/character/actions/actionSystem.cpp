#include "character/actions/actionSystem.h"
#include "character/actions/playerActionSystem.h"
#include "core/playerComponentsManager.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/physics/collider.h"

static ref<playerActionSystem> actionsOf(const ref<sceneObject>& player) {
    return partOf(player, &playerComponentsManager::mainPlayerActionSystem);
}

void actionSystem::activateCustomAction(ref<sceneObject> player) {
    ignorePlayerList = true;
    setPlayerActionActive(player);
}

void actionSystem::setPlayerActionActive(ref<sceneObject> player) {
    if (!ignorePlayerList) {
        if (!player || contains(playerList, player)) return;
        removeDestroyedPlayers();
        playerList.push_back(player);
        if (useEventsOnPlayerInsideOutside && playerList.size() == 1) eventOnPlayerInside();
    }
    if (const auto actions = actionsOf(player)) actions->setPlayerActionActive(this);
}

void actionSystem::setPlayerActionDeactivate(ref<sceneObject> player) {
    if (!ignorePlayerList && !std::erase(playerList, player)) return;
    if (const auto actions = actionsOf(player)) actions->setPlayerActionDeactivate(this);
    notifyIfEmpty();
}

void actionSystem::removeDestroyedPlayers() {
    std::erase_if(playerList, [](const auto& player) { return !player; });
}

void actionSystem::removePlayerFromList(ref<sceneObject> player) {
    if (std::erase(playerList, player)) notifyIfEmpty();
}

void actionSystem::notifyIfEmpty() {
    removeDestroyedPlayers();
    if (!ignorePlayerList && useEventsOnPlayerInsideOutside && playerList.empty()) eventOnPlayerOutside();
}

void actionSystem::inputPlayCurrentAnimation() {
    for (const auto& player : std::vector(playerList)) {
        const auto actions = actionsOf(player);
        if (!actions) continue;
        if (const auto devices = partOf(player, &playerComponentsManager::mainUsingDevicesSystem)) devices->updateClosestDeviceList();
        if (actions->currentActionSystem == this) actions->inputPlayCurrentAnimation();
    }
}

void actionSystem::disableAction() {
    for (const auto& player : std::vector(playerList)) {
        if (const auto devices = partOf(player, &playerComponentsManager::mainUsingDevicesSystem)) devices->removeDeviceFromList(&object());
        setPlayerActionDeactivate(player);
    }
    if (!mainTrigger) mainTrigger = object().get<collider>();
    if (mainTrigger) mainTrigger->setEnabled(false);
}

void actionSystem::destroyAction() {
    for (const auto& info : actionInfoList)
        if (info->setObjectParent && info->objectToSetParent) world().destroy(&info->objectToSetParent->object());
    world().destroy(&object());
}

void actionSystem::switchedOff() {
    if (world().isClearing()) return;
    for (const auto& player : std::vector(playerList)) setPlayerActionDeactivate(player);
    for (const auto& actions : world().all<playerActionSystem>()) {  // who plays it may have left its area
        if (actions->currentActionSystem == this) actions->stopAllActions();
        actions->setPlayerActionDeactivate(this);
    }
}

shared<actionInfo> actionSystem::getCurrentactionInfo() const {
    return currentActionInfoIndex >= 0 && currentActionInfoIndex < static_cast<int>(actionInfoList.size())
            ? actionInfoList[currentActionInfoIndex]
            : nullptr;
}

void actionSystem::setCurrentActionInfoIndex(int newIndex) {
    currentActionInfoIndex = std::max(0, std::min(newIndex, static_cast<int>(actionInfoList.size()) - 1));
}

void actionSystem::checkSendCurrentPlayerOnEvent(ref<sceneObject> player) {
    if (sendCurrentPlayerOnEvent) eventToSendCurrentPlayer(player);
}

void actionSystem::checkEventOnStartAction() {
    if (useEventsOnStartEndAction) eventOnStartAction();
}

void actionSystem::checkEventOnEndAction() {
    if (useEventsOnStartEndAction) eventOnEndAction();
}

void actionSystem::checkEventAfterResumePlayer() {
    if (useEventAfterResumePlayer) eventAfterResumePlayer();
}

void actionSystem::checkEventOnEnableActionObject() {
    if (useEventsToEnableDisableActionObject) eventToEnableActionObject();
}

void actionSystem::checkEventOnDisableActionObject() {
    if (useEventsToEnableDisableActionObject) eventToDisableActionObject();
}

void actionSystem::addNewAction() {
    actionInfoList.push_back(std::make_shared<actionInfo>());
    actionInfoList.back()->Name = "New Action";
}

void actionSystem::addNewEvent(int actionInfoIndex) {
    actionInfoList.at(actionInfoIndex)->eventInfoList.push_back(std::make_shared<eventInfo>());
}
