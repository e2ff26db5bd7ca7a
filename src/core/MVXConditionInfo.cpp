#include "core/MVXConditionInfo.h"
#include "blocks/occupants.h"
#include "core/MVXConditionSystem.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "platform/physics/collider.h"

void MVXConditionInfo::setCurrentPlayer(ref<sceneObject> newPlayer) {
    currentPlayer = newPlayer;
    playerAssignedProperly = bool(newPlayer);
    seenInStep = 0;
}
void MVXConditionInfo::findPlayerOnScene() { if (searchPlayerOnSceneIfNotAssigned) setCurrentPlayer(MVX_Utils::findMainPlayerOnScene()); }

bool MVXConditionInfo::checkIfPlayerAssigned() {
    if (seenInStep && seenInStep + 1 < gameTime().stepCount) setCurrentPlayer({});  // got into a seat and drove away: nobody left the trigger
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
    if (!conditionCheckEnabled || checkConditionPaused || !layermaskToCheck.has(col->object().layer())) return;
    const ref<sceneObject> who = &col->object();
    if (!isEnter) {
        if (who == currentPlayer) setCurrentPlayer({});
        return;
    }
    if (col->isTrigger && occupants::ownerOf(col) != who) return;  // the sole of a foot
    setCurrentPlayer(who);
    seenInStep = gameTime().stepCount;
    const auto holder = partOf(who, &playerComponentsManager::mainMVXConditionSystem);
    if (!holder) return;
    holder->setCurrentMVXConditionInfo(this);
    if (checkConditionCompleteOnTriggerEnterEnabled) holder->checkIfConditionComplete();
}
void MVXConditionInfo::triggerStayed(ref<collider> col) { if (seenInStep && &col->object() == currentPlayer) seenInStep = gameTime().stepCount; }
