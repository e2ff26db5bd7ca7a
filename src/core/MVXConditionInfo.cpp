#include "core/MVXConditionInfo.h"
#include "blocks/on.h"
#include "core/MVXConditionSystem.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/collider.h"

void MVXConditionInfo::setCurrentPlayer(ref<sceneObject> newPlayer) {
    currentPlayer = newPlayer;
    playerAssignedProperly = bool(newPlayer);
    cameByTrigger = false;
}
void MVXConditionInfo::findPlayerOnScene() { if (searchPlayerOnSceneIfNotAssigned) setCurrentPlayer(MVX_Utils::findMainPlayerOnScene()); }

/// The latest of those who are still inside takes his place.
void MVXConditionInfo::currentPlayerLeaves() {
    const auto others = inside.all();
    setCurrentPlayer(others.empty() ? nullptr : others.back());
    cameByTrigger = !others.empty();
}
void MVXConditionInfo::checkIfConditionCompleteFor(ref<MVXConditionSystem> asking) {
    inside.takeGone();
    for (const auto& who : inside.all())
        if (partOf(who, &playerComponentsManager::mainMVXConditionSystem) == asking) {
            setCurrentPlayer(who);
            cameByTrigger = true;
        }
    checkIfConditionComplete();
}

bool MVXConditionInfo::checkIfPlayerAssigned() {
    inside.takeGone();                         // got into a seat and drove away: nobody left the trigger
    if (cameByTrigger && !inside.has(currentPlayer)) currentPlayerLeaves();
    if (playerAssignedProperly && currentPlayer) return true;
    if (currentPlayer) return false;           // somebody wrote the field alone
    findPlayerOnScene();
    if (currentPlayer) return true;
    logWarning("WARNING: no player controller has been assigned to the mission. Make sure to use a trigger to activate the mission or assign the player manually", this);
    return false;
}
void MVXConditionInfo::setConditionResult(bool state) {
    if (showDebugPrint) logInformation("Condition result: " + toText(state), this);
    (state ? eventOnConditionComplete : eventOnConditionNotComplete)();
}

void MVXConditionInfo::checkTriggerInfo(ref<collider> col, bool isEnter) {
    if (!isEnter) inside.leave(col);
    if (!conditionCheckEnabled || checkConditionPaused || !layermaskToCheck.has(col->object().layer())) return;
    const ref<sceneObject> who = &col->object();
    if (!isEnter) {
        if (who == currentPlayer && !inside.has(who)) currentPlayerLeaves();
        return;
    }
    if (!on<playerComponentsManager>(who)) return;   // a thing, the sole of a foot
    inside.enter(col, who);
    setCurrentPlayer(who);
    cameByTrigger = true;
    const auto holder = partOf(who, &playerComponentsManager::mainMVXConditionSystem);
    if (!holder) return;
    holder->setCurrentMVXConditionInfo(this);
    if (checkConditionCompleteOnTriggerEnterEnabled) holder->checkIfConditionComplete();
}
