#include "input/inputManager.h"
#include "blocks/assignMissing.h"
#include "core/MVX_Utils.h"
#include "core/gameManager.h"
#include "core/playerCharactersManager.h"
#include "input/playerInputManager.h"
#include "input/touch/touchButtonListener.h"
#include "input/touch/touchJoystick.h"
#include "ui/menuPause.h"
#include "ui/menus/buttonSounds.h"

void inputManager::start() {
    touchPlatform = touchJoystick::checkTouchPlatform();
    if (!charactersManager) charactersManager = world().first<playerCharactersManager>();
    getGameManagerSettings();
    usingTouchControls = isUsingTouchControlsOnGameManager();
    if (charactersManager) pauseManager = charactersManager->getPauseManagerFromPlayerByIndex(0);
    else assignMissingFromScene(pauseManager);
    if (pauseManager) bindClickSounds(object(), pauseManager->object());
    if (touchPlatform && !usingTouchControls) {
        if (mainGameManager) mainGameManager->setUseTouchControlsState(true);
        if (pauseManager) {
            pauseManager->useTouchControls = true;
            pauseManager->reloadStart();
        }
        usingTouchControls = true;
    }
    loadButtonsInput();
    if (!isGamepadIgnored()) updateGamepadNames();
    setGamePadList();
    setKeyboardControls(!usingTouchControls);  // shows the controls for it, hides the others
}

/// Where the input files lie.
void inputManager::getGameManagerSettings() {
    if (!mainGameManager) mainGameManager = world().first<gameManager>();
    if (!mainGameManager) return;
    const std::string suffix = " " + mainGameManager->getVersionNumber() + mainGameManager->getFileExtension();
    saveFileFolderName = mainGameManager->saveInputFileFolderName;
    saveFileName = mainGameManager->saveInputFileName + suffix;
    defaultSaveFileName = mainGameManager->defaultInputSaveFileName + suffix;
    useRelativePath = mainGameManager->useRelativePath;
    mainGameManager->setCurrentPersistentDataPath();
}

void inputManager::loadButtonsInput() {
    assignMissingTouchButtons();
    loadOrCreateBindings();
    for (const auto& group : multiAxesList)
        for (const auto& action : group->axes) action->keyButton = keyName(action->key);
    resolveTouchButtons();
    for (const auto& group : multiAxesList)
        for (const auto& action : group->axes)
            if (const auto button = action->touchButtonPanelIndex > 0 ? touchButtonOf(*action) : nullptr)
                if (isInTouchButtonToDisableList(&button->object())) button->object().setActive(false);
    if (showActionKeysOnMenu) getCurrentAxesListFromInspector();
    numberOfMultiAxes = static_cast<int>(multiAxesList.size());
    multiAxesIndexList.clear();
    for (const auto& group : multiAxesList) multiAxesIndexList.push_back(static_cast<int>(group->axes.size()));
}

/// Scene data need not list the buttons on the screen, nor count them.
void inputManager::assignMissingTouchButtons() {
    if (playerInputManagerList.empty() && charactersManager) {
        for (const auto& player : charactersManager->playerList)
            if (player->playerInput) playerInputManagerList.push_back(player->playerInput);
    } else if (playerInputManagerList.empty())  // a small scene has a character, and nobody who counts them
        for (const auto& player : world().all<playerInputManager>())
            if (player->touchPanel) playerInputManagerList.push_back(player);
    if (touchButtonList.empty() && !playerInputManagerList.empty() && playerInputManagerList[0]
            && !playerInputManagerList[0]->getTouchPanelsList().empty())
        getTouchButtonList();
    if (touchButtonsInfoList.empty()) return;
    for (const auto& group : multiAxesList)
        for (const auto& action : group->axes) {
            if (action->touchButtonPanelIndex > 0 || action->touchButtonPanel.empty()) continue;
            if (action->touchButtonName.empty()) action->touchButtonName = action->Name;
            if (const auto panel = updateTouchPanelIndex(*action)) updateTouchButtonIndex(*action, *panel);
        }
}

/// Finds the actions' buttons among all those on the screen.
void inputManager::resolveTouchButtons() {
    numberOfTouchControls = static_cast<int>(touchButtonList.size());
    for (const auto& group : multiAxesList)
        for (const auto& action : group->axes)
            if (action->touchButtonPanelIndex > 0) resolveTouchButton(*group, *action);
}

void inputManager::resolveTouchButton(const multiAxes& group, Axes& action) {
    action.currentTouchButtonIndex = -1;  // nobody else's button
    const auto warn = [&](const std::string& what) {
        logWarning("WARNING: The axes list " + group.axesName + " is trying to use a touch " + what
                        + ", make sure to check the touch button input option in the action" + action.Name,
                this);
    };
    const auto panelIndex = static_cast<std::size_t>(action.touchButtonPanelIndex - 1),
               buttonIndex = static_cast<std::size_t>(action.touchButtonIndex);
    if (panelIndex >= touchButtonsInfoList.size()) return warn("panel which is not correct");
    const auto& buttons = touchButtonsInfoList[panelIndex]->touchButtonList;
    if (buttonIndex >= buttons.size())
        return warn("button which is not correct, in the touch panel " + touchButtonsInfoList[panelIndex]->Name);
    const auto found = std::find(touchButtonList.begin(), touchButtonList.end(), buttons[buttonIndex]);
    if (found == touchButtonList.end() || !*found) action.touchButtonPanelIndex = 0;
    else action.currentTouchButtonIndex = static_cast<int>(found - touchButtonList.begin());
}

void inputManager::frame() {
    usingTouchControls = isUsingTouchControlsOnGameManager();
    gameManagerPaused = mainGameManager ? mainGameManager->isGamePaused() : gameCurrentlyPaused;
    if (gameManagerPaused) currentNumberOfTouchButtonsPressed = 0;
    checkConnectedGamepads();
    if (usingGamepad && isGamepadIgnored()) {
        currentGamepadConnectedNameArray.clear();
        setGamePadList();
    }
    if (!lastKeyPressedOnKeyboard && !lastButtonPressedOnGamepad && usedGamepadLast && usingGamepad) {
        MVX_Utils::eventOnPressingGamepadInput(1);
        checkButtonPressedOnGamepadOrKeyboard(false);
    }
    updateRebindMenuAccess();
    matchMenuToDevice();
    selectFirstOnKeyPress();
    if (editingInput) updateCapture();
    if (!showDebugKeyPressed) return;
    for (const keyCode key : allKeys())
        if (keyWentDown(key)) logInformation("KeyCode Pressed: " + std::string(keyName(key)));
}

// Keyboard or controls on the screen

bool inputManager::isUsingTouchControlsOnGameManager() const {
    return mainGameManager ? mainGameManager->useTouchControls : useTouchControls;
}

void inputManager::setKeyboardControls(bool state) {
    if (mainGameManager) mainGameManager->setUseTouchControlsState(!state);
    if (pauseManager) pauseManager->useTouchControls = !state;
    useTouchControls = !state;
    for (const auto& player : std::vector(playerInputManagerList))
        if (player) player->changeControlsType(!state);
}

void inputManager::enableOrDisableTouchButtonByName(bool state, const std::string& touchButtonName) {
    for (const auto& button : std::vector(touchButtonList))
        if (button && button->object().name == touchButtonName) button->object().setActive(state);
}

void inputManager::setTouchButtonVisibleState(bool state) {
    const auto& ignored = buttonsToIgnoreSetVisibleStateList;
    for (const auto& button : touchButtonList)
        if (button && std::find(ignored.begin(), ignored.end(), button) == ignored.end()) button->setButtonColorVisibleState(state);
    for (const auto& player : playerInputManagerList)
        if (player) player->setJoystickColorVisibleState(state);
}

void inputManager::toggleTouchButtonsVisibleState() {
    touchButtonsCurrentlyVisible = !touchButtonsCurrentlyVisible;
    setTouchButtonVisibleState(touchButtonsCurrentlyVisible);
}

void inputManager::increaseCurrentNumberOfTouchButtonsPressed() {
    logInformation("increase " + toText(++currentNumberOfTouchButtonsPressed));
}

void inputManager::decreaseCurrentNumberOfTouchButtonsPressed() {
    currentNumberOfTouchButtonsPressed = std::max(currentNumberOfTouchButtonsPressed - 1, 0);
    logInformation("decrease " + toText(currentNumberOfTouchButtonsPressed));
}
