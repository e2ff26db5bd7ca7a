#include "ui/hud/infoPanelOnScreenSystem.h"
#include "blocks/getFrom.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"
#include "ui/hud/playerInfoPanelOnScreenSystem.h"

static const faults hints[] = {
        {[](const infoPanelOnScreenSystem& hint) { return hint.tagsToCheck.empty(); }, "nobody reads it: its tagsToCheck are empty"}};

void infoPanelOnScreenSystem::triggerEntered(ref<collider> other) { checkTriggerInfo(other, true); }

void infoPanelOnScreenSystem::triggerLeft(ref<collider> other) { checkTriggerInfo(other, false); }

void infoPanelOnScreenSystem::step() {
    for (const auto& player : playersInside.removeInactive(&object())) handlePlayerLeft(player);
}

void infoPanelOnScreenSystem::switchedOff() {
    disablePanelInfoFromAllPlayersRemotely();
    playersInside.clear();
    playerFoundList.clear();
    currentPlayer = nullptr;
}

void infoPanelOnScreenSystem::checkTriggerInfo(ref<collider> col, bool isEnter) {
    if (!col) return;
    const auto player = occupants::bodyObjectOf(col);
    if (!isEnter) {
        if (playersInside.leave(col)) handlePlayerLeft(player);
        return;
    }
    const sceneObject& colliderObject = col->object();
    if (!infoPanelEnabled || !layermaskToCheck.has(colliderObject.layer()) || !contains(tagsToCheck, colliderObject.tag())
            || !playersInside.enter(col))
        return;
    playerFoundList.push_back(player);
    currentPlayer = player;
    enableOrdisablePanelInfoFromPlayer(player, true);
}

void infoPanelOnScreenSystem::handlePlayerLeft(const ref<sceneObject>& player) {
    std::erase_if(playerFoundList, [&](const auto& p) { return !p || p == player; });
    if (playerFoundList.empty()) currentPlayer = nullptr;
    enableOrdisablePanelInfoFromPlayer(player, false);
}

void infoPanelOnScreenSystem::enableOrdisablePanelInfoFromPlayer(ref<sceneObject> playerToCheck, bool enablePanel) {
    const auto parts = getFrom<playerComponentsManager>(playerToCheck);
    const auto panels = parts ? parts->getPlayerInfoPanelOnScreenSystem() : nullptr;
    if (!panels) return;
    if (!objectToFollow) objectToFollow = &object().transform;
    if (enablePanel) panels->getNewPanelInfo(this);
    else panels->disableHint(this);
}

void infoPanelOnScreenSystem::disablePanelInfoFromAllPlayersRemotely() {
    for (const auto& player : std::vector(playerFoundList)) enableOrdisablePanelInfoFromPlayer(player, false);
}

void infoPanelOnScreenSystem::disablePanelText() {
    infoPanelEnabled = false;
    disablePanelInfoFromAllPlayersRemotely();
    object().setActive(false);
}
