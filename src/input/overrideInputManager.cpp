#include "input/overrideInputManager.h"
#include "character/locomotion/playerController.h"
#include "core/overrideElementControlSystem.h"
#include "core/playerComponentsManager.h"
#include "input/boundActions.h"
#include "input/playerInputManager.h"

/// Who is in a menu steers nothing.
bool overrideInputManager::isHeeded() const { return isSteered() && !(playerControllerManager && playerControllerManager->isPlayerMenuActive()); }
vector2 overrideInputManager::getCustomMovementAxis() const { return isHeeded() ? playerInput->getPlayerMovementAxis() : vector2(); }
vector2 overrideInputManager::getCustomRawMovementAxis() const { return isHeeded() ? playerInput->getPlayerRawMovementAxis() : vector2(); }
vector2 overrideInputManager::getCustomMouseAxis() const { return isHeeded() ? playerInput->getPlayerMouseAxis() : vector2(); }
vector2 overrideInputManager::getCustomMouseMotion() const { return isHeeded() ? playerInput->getPlayerMouseMotion() : vector2(); }

// Who steers it

void overrideInputManager::overrideControlState(bool state, ref<sceneObject> newPlayer) {
    if (state) {
        currentPlayer = newPlayer;
        playerControllerManager = partOf(newPlayer, &playerComponentsManager::mainPlayerController);
        currentOverrideElementControlSystem = partOf(newPlayer, &playerComponentsManager::mainOverrideElementControlSystem);
        if (!isPlayerController) playerInput = partOf(newPlayer, &playerComponentsManager::mainPlayerInputManager);
    }
    lendHands(state);
    (state ? startOverrideFunction : stopOverrideFunction)();
}
/// Meanwhile the player's own actions rest.
void overrideInputManager::lendHands(bool state) {
    inputEnabled = state;
    const auto hands = partOf(currentPlayer, &playerComponentsManager::mainPlayerInputManager);
    if (isPlayerController && playerInput) {
        if (state && hands) playerInput->switchPlayerID(hands->getPlayerID());
        playerInput->setPlayerInputEnabledState(state);
    } else if (playerInput) playerInput->hold(playerInputManager::held::inputNotActive, this, state);
    if (activateActionScreen && !actionScreenName.empty() && hands) hands->enableOrDisableActionScreen(actionScreenName, state);
}
/// Shot, or put away: nobody stays without hands.
void overrideInputManager::switchedOff() {
    if (inputEnabled) lendHands(false);
    steeredInput::switchedOff();
}

void overrideInputManager::setPreOverrideControlState(bool state) { if (usePreOverrideFunctions) (state ? preStartOverrideFunction : preStopOverrideFunction)(); }
void overrideInputManager::stopOverride() { if (inputEnabled && currentOverrideElementControlSystem) currentOverrideElementControlSystem->stopCurrentOverrideControl(); }
void overrideInputManager::removeNewTemporalObjectFromOverrideControlSystem(ref<sceneObject> newObject) {
    if (currentOverrideElementControlSystem) currentOverrideElementControlSystem->removeNewTemporalObject(newObject);
}

// Groups and actions by name

void overrideInputManager::setPlayerInputActionState(bool playerInputActionState, const std::string& multiAxesInputName, const std::string& axesInputName) {
    setActionState(multiAxesList, playerInputActionState, multiAxesInputName, axesInputName);
}
void overrideInputManager::setPlayerInputMultiAxesState(bool playerInputMultiAxesState, const std::string& multiAxesInputName) {
    for (const auto& group : multiAxesList) if (group->axesName == multiAxesInputName) group->currentlyActive = playerInputMultiAxesState;
}
