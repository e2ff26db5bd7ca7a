#include "input/inputManager.h"
#include "core/gameManager.h"
#include "core/playerCharactersManager.h"
#include "input/playerInputManager.h"
#include "input/touch/touchJoystick.h"

void inputManager::start() {
    touchPlatform = touchJoystick::checkTouchPlatform();
    if (!mainGameManager) mainGameManager = world().first<gameManager>();
    if (!charactersManager) charactersManager = world().first<playerCharactersManager>();
    usingTouchControls = isUsingTouchControlsOnGameManager();
    if (charactersManager) pauseManager = charactersManager->getPauseManagerFromPlayerByIndex(0);
    if (usingTouchControls) ignoreGamepad = true;
    if (!ignoreGamepad) takeConnectedNames(true);
    setGamePadList();
}

void inputManager::frame() {
    usingTouchControls = isUsingTouchControlsOnGameManager();
    gameManagerPaused = mainGameManager && mainGameManager->isGamePaused();
    if (gameManagerPaused) currentNumberOfTouchButtonsPressed = 0;
    checkConnectedGamepads();
    if (usingGamepad && ignoreGamepad) {
        currentGamepadConnectedNameArray.clear();
        setGamePadList();
    }
    if (usingTouchControls && usingGamepad) ignoreGamepad = usingKeyBoard = true;
}

bool inputManager::isUsingTouchControlsOnGameManager() const { return mainGameManager && mainGameManager->useTouchControls; }

void inputManager::increaseCurrentNumberOfTouchButtonsPressed() {
    logInformation("increase " + toText(++currentNumberOfTouchButtonsPressed));
}
void inputManager::decreaseCurrentNumberOfTouchButtonsPressed() {
    currentNumberOfTouchButtonsPressed = std::max(currentNumberOfTouchButtonsPressed - 1, 0);
    logInformation("decrease " + toText(currentNumberOfTouchButtonsPressed));
}
