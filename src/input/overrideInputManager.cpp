#include "input/overrideInputManager.h"
#include "character/locomotion/playerController.h"
#include "core/overrideElementControlSystem.h"
#include "core/playerComponentsManager.h"
#include "input/boundActions.h"
#include "input/playerInputManager.h"

/// Who is in a menu steers nothing.
bool overrideInputManager::acceptsInput() const {
    return isPlayerInControl() && !(playerControllerManager && playerControllerManager->isPlayerMenuActive());
}

vector2 overrideInputManager::getCustomMovementAxis() const { return acceptsInput() ? playerInput->getPlayerMovementAxis() : vector2(); }

vector2 overrideInputManager::getCustomRawMovementAxis() const {
    return acceptsInput() ? playerInput->getPlayerRawMovementAxis() : vector2();
}

vector2 overrideInputManager::getCustomMouseAxis() const { return acceptsInput() ? playerInput->getPlayerMouseAxis() : vector2(); }

vector2 overrideInputManager::getCustomMouseMotion() const { return acceptsInput() ? playerInput->getPlayerMouseMotion() : vector2(); }

// Who steers it

void overrideInputManager::overrideControlState(bool state, ref<sceneObject> newPlayer) {
    if (state) {
        currentPlayer = newPlayer;
        playerControllerManager = partOf(newPlayer, &playerComponentsManager::mainPlayerController);
        currentOverrideElementControlSystem = partOf(newPlayer, &playerComponentsManager::mainOverrideElementControlSystem);
        if (!isPlayerController) playerInput = partOf(newPlayer, &playerComponentsManager::mainPlayerInputManager);
    }
    setInputRedirected(state);
    (state ? startOverrideFunction : stopOverrideFunction)();
}

/// Meanwhile the player's own actions rest.
void overrideInputManager::setInputRedirected(bool state) {
    inputEnabled = state;
    const auto operatorInput = partOf(currentPlayer, &playerComponentsManager::mainPlayerInputManager);
    if (isPlayerController && playerInput) {
        if (state && operatorInput) {
            playerInput->useOnlyKeyboard = operatorInput->useOnlyKeyboard;
            playerInput->switchPlayerID(operatorInput->getPlayerID());
        }
        playerInput->setPlayerInputEnabledState(state);
    } else if (playerInput) playerInput->hold(playerInputManager::held::inputNotActive, this, state);
    if (activateActionScreen && !actionScreenName.empty() && operatorInput)
        operatorInput->enableOrDisableActionScreen(actionScreenName, state);
}

/// Destroyed or switched off, it gives the player his input back.
void overrideInputManager::switchedOff() {
    if (inputEnabled) setInputRedirected(false);
    steeredInput::switchedOff();
}

void overrideInputManager::setPreOverrideControlState(bool state) {
    if (usePreOverrideFunctions) (state ? preStartOverrideFunction : preStopOverrideFunction)();
}

void overrideInputManager::stopOverride() {
    if (inputEnabled && currentOverrideElementControlSystem) currentOverrideElementControlSystem->stopCurrentOverrideControl();
}

void overrideInputManager::removeNewTemporalObjectFromOverrideControlSystem(ref<sceneObject> newObject) {
    if (currentOverrideElementControlSystem) currentOverrideElementControlSystem->removeNewTemporalObject(newObject);
}

// Groups and actions by name

void overrideInputManager::setPlayerInputActionState(bool playerInputActionState, const std::string& multiAxesInputName,
        const std::string& axesInputName) {
    setActionEnabled(multiAxesList, playerInputActionState, multiAxesInputName, axesInputName);
}

void overrideInputManager::setPlayerInputMultiAxesState(bool playerInputMultiAxesState, const std::string& multiAxesInputName) {
    for (const auto& group : multiAxesList)
        if (group->axesName == multiAxesInputName) group->currentlyActive = playerInputMultiAxesState;
}
