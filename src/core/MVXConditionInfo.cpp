#include "core/MVXConditionInfo.h"
#include "blocks/getFrom.h"
#include "core/MVXConditionSystem.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/collider.h"

void MVXConditionInfo::setCurrentPlayer(ref<sceneObject> newPlayer) {
    currentPlayer = newPlayer;
    playerAssignedProperly = bool(newPlayer);
    playerCameByTrigger = false;
}

void MVXConditionInfo::findPlayerOnScene() {
    if (searchPlayerOnSceneIfNotAssigned) setCurrentPlayer(MVX_Utils::findMainPlayerOnScene());
}

/// The latest of those who are still inside takes his place.
void MVXConditionInfo::chooseLatestOccupant() {
    const auto others = zoneOccupants.all();
    setCurrentPlayer(others.empty() ? nullptr : others.back());
    playerCameByTrigger = !others.empty();
}

void MVXConditionInfo::checkIfConditionCompleteFor(ref<MVXConditionSystem> requester) {
    zoneOccupants.removeInactive();
    for (const auto& occupant : zoneOccupants.all())
        if (partOf(occupant, &playerComponentsManager::mainMVXConditionSystem) == requester) {
            setCurrentPlayer(occupant);
            playerCameByTrigger = true;
        }
    checkIfConditionComplete();
}

bool MVXConditionInfo::checkIfPlayerAssigned() {
    zoneOccupants.removeInactive();  // got into a seat and drove away: nobody left the trigger
    if (playerCameByTrigger && !zoneOccupants.has(currentPlayer)) chooseLatestOccupant();
    if (playerAssignedProperly && currentPlayer) return true;
    if (currentPlayer) return false;  // somebody wrote the field alone
    findPlayerOnScene();
    if (currentPlayer) return true;
    logWarning(
            "WARNING: no player controller has been assigned to the mission. Make sure to use a trigger to activate the mission or assign the player manually",
            this);
    return false;
}

void MVXConditionInfo::setConditionResult(bool state) {
    if (showDebugPrint) logInformation("Condition result: " + toText(state), this);
    (state ? eventOnConditionComplete : eventOnConditionNotComplete)();
}

void MVXConditionInfo::checkTriggerInfo(ref<collider> col, bool isEnter) {
    if (!isEnter) zoneOccupants.leave(col);
    if (!conditionCheckEnabled || checkConditionPaused || !layermaskToCheck.has(col->object().layer())) return;
    const ref<sceneObject> visitor = &col->object();
    if (!isEnter) {
        if (visitor == currentPlayer && !zoneOccupants.has(visitor)) chooseLatestOccupant();
        return;
    }
    if (!getFrom<playerComponentsManager>(visitor)) return;  // an item, a foot's trigger
    zoneOccupants.enter(col, visitor);
    setCurrentPlayer(visitor);
    playerCameByTrigger = true;
    const auto conditionSystem = partOf(visitor, &playerComponentsManager::mainMVXConditionSystem);
    if (!conditionSystem) return;
    conditionSystem->setCurrentMVXConditionInfo(this);
    if (checkConditionCompleteOnTriggerEnterEnabled) conditionSystem->checkIfConditionComplete();
}
