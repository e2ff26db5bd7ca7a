#include "input/playerInputManager.h"
#include "character/locomotion/playerController.h"

void playerInputManager::start() {
    if (!input) input = world().first<inputManager>();
    if (playerControllerManager) {
        if (useOnlyKeyboard) playerControllerManager->setPlayerID(0);
        switchPlayerID(playerControllerManager->getPlayerID());
    }
    originalUsingTouchMovementJoystickValue = usingTouchMovementJoystick;
    if (input) usingTouchControls = input->usingTouchControls;
}

void playerInputManager::frame() {
    playerIsDead = playerControllerManager && playerControllerManager->isPlayerDead();
    if (input && inputEnabled && !ignorePlayerActionsInput) {
        gameManagerPaused = input->gameManagerPaused;
        updateAxes();
    }
    takeInjectedValues();
}

void playerInputManager::checkPanelsActiveOnGamepadOrKeyboard(bool checkKeyboard) {
    checkButtonPressedOnGamepadOrKeyboard(checkKeyboard);
}
void playerInputManager::checkButtonPressedOnGamepadOrKeyboard(bool checkKeyboard) {
    lastKeyPressedOnKeyboard = checkKeyboard;
    lastButtonPressedOnGamepad = !checkKeyboard;
}
