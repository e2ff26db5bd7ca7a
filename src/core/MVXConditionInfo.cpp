#include "core/MVXConditionInfo.h"
#include "core/MVXConditionSystem.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/collider.h"

void MVXConditionInfo::setCurrentPlayer(ref<sceneObject> newPlayer) {
    currentPlayer = newPlayer;
    playerAssignedProperly = bool(newPlayer);
}
void MVXConditionInfo::findPlayerOnScene() { if (searchPlayerOnSceneIfNotAssigned) setCurrentPlayer(MVX_Utils::findMainPlayerOnScene()); }

bool MVXConditionInfo::checkIfPlayerAssigned() {
    if (playerAssignedProperly) return true;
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
    if (!conditionCheckEnabled || checkConditionPaused || !layermaskToCheck.has(col->object().layer())) return;
    const ref<sceneObject> who = &col->object();
    if (!isEnter) {
        if (who == currentPlayer) setCurrentPlayer({});
        return;
    }
    setCurrentPlayer(who);
    const auto holder = partOf(who, &playerComponentsManager::mainMVXConditionSystem);
    if (!holder) return;
    holder->setCurrentMVXConditionInfo(this);
    if (checkConditionCompleteOnTriggerEnterEnabled) holder->checkIfConditionComplete();
}
