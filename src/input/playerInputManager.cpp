#include "input/playerInputManager.h"
#include "blocks/named.h"
#include "character/locomotion/playerController.h"

void playerInputManager::start() {
    if (!input) input = world().first<inputManager>();
    if (playerControllerManager) {
        if (useOnlyKeyboard) playerControllerManager->setPlayerID(0);
        playerID = playerControllerManager->getPlayerID();
    }
    switchPlayerID(playerID);
    originalUsingTouchMovementJoystickValue = usingTouchMovementJoystick;
    if (input) {
        usingTouchControls = input->usingTouchControls;
        findActionsByName();
    }
    currentMultiAxesCount = static_cast<int>(multiAxesList.size());
}

/// Scene data need not count.
void playerInputManager::findActionsByName() {
    for (const auto& group : multiAxesList) {
        if (group->axesCount == 0) group->axesCount = static_cast<int>(group->axes.size());
        if (group->multiAxesStringIndex < 0) group->multiAxesStringIndex = lastIndexNamed(input->multiAxesList, group->axesName, &inputManager::multiAxes::axesName);
        const int index = group->multiAxesStringIndex;
        const auto* actions = index >= 0 && index < static_cast<int>(input->multiAxesList.size()) ? &input->multiAxesList[index]->axes : nullptr;
        for (const auto& action : group->axes) {
            if (action->axesStringIndex >= 0) continue;
            if (actions) action->axesStringIndex = lastIndexNamed(*actions, action->Name);
            if (action->axesStringIndex < 0) logWarning("there is no input action " + group->axesName + "/" + action->Name, this);
        }
    }
}

void playerInputManager::frame() {
    playerIsDead = playerControllerManager && playerControllerManager->isPlayerDead();
    if (input && inputEnabled && !ignorePlayerActionsInput) {
        gameManagerPaused = input->gameManagerPaused;
        if (!inputPaused) dispatchActions();
        if (input) updateAxes();
    } else if (ignorePlayerActionsInput) movementAxis = rawMovementAxis = mouseAxis = mouseMotion = touchButtonsAxis = {};
    takeInjectedValues();
}

/// What an action does may switch off others that follow, or exchange the lists.
void playerInputManager::dispatchActions() {
    inputManager& table = *input;
    for (int MAIndex = 0; MAIndex < std::min<int>(currentMultiAxesCount, multiAxesList.size()); ++MAIndex) {
        const std::shared_ptr<multiAxes> currentMultiAxes = multiAxesList[MAIndex];
        if (!currentMultiAxes->currentlyActive || (avoidInputActive && !currentMultiAxes->canUseInputOnPlayerPaused)) continue;
        const auto& axes = currentMultiAxes->axes;
        for (int AIndex = 0; AIndex < std::min<int>(currentMultiAxes->axesCount, axes.size()); ++AIndex) {
            const Axes& asked = *axes[AIndex];
            if (!asked.actionEnabled || !(inputCurrentlyActive || asked.canBeUsedOnPausedGame)) continue;
            if (!table.checkPlayerInputButtonFromMultiAxesList(currentMultiAxes->multiAxesStringIndex, asked.axesStringIndex, asked.buttonPressType, playerID,
                                                                asked.canBeUsedOnPausedGame, useOnlyKeyboard)) continue;
            const std::shared_ptr<Axes> currentAxes = axes[AIndex];
            if (showDebugActions) logInformation(currentAxes->Name, this);
            currentAxes->buttonEvent();
            if (!input) return;
        }
    }
}

bool playerInputManager::checkPlayerInputButtonFromMultiAxesList(int multiAxesIndex, int axesIndex, inputManager::buttonType type, bool canBeUsedOnPausedGame) {
    if (!input || !inputEnabled || inputPaused || playerIsDead) return false;
    return input->checkPlayerInputButtonFromMultiAxesList(multiAxesIndex, axesIndex, type, playerID, canBeUsedOnPausedGame, useOnlyKeyboard);
}
bool playerInputManager::checkPlayerInputButtonWithoutEvents(int multiAxesStringIndex, int axesStringIndex, inputManager::buttonType buttonType) {
    return checkPlayerInputButtonFromMultiAxesList(multiAxesStringIndex, axesStringIndex, buttonType, false);
}
bool playerInputManager::isKeyboardButtonPressed(const std::string& multiAxesName, const std::string& axesName) const {
    return input && input->isKeyboardButtonPressed(playerID, multiAxesName, axesName);
}
std::string playerInputManager::getButtonKey(const std::string& buttonName) const { return input ? input->getButtonKey(buttonName, useOnlyKeyboard) : std::string(); }
int playerInputManager::checkNumberInput(int numberAmount) const {
    if (!anyKeyWentDown()) return -1;
    for (int i = 0; i < std::min(numberAmount, 10); ++i) if (keyWentDown(static_cast<keyCode>(static_cast<int>(keyCode::Alpha0) + i))) return i;
    return -1;
}

void playerInputManager::setPlayerInputEnabledStateWithDelay(bool state) {
    if (state) enablePlayerInputRoutine = enableAfterDelay();
    else inputEnabled = false;
}
routine playerInputManager::enableAfterDelay() {
    co_await seconds(0.3);
    inputEnabled = true;
}
/// Who is put away meanwhile does not wait: nobody would end it.
void playerInputManager::switchedOff() { if (enablePlayerInputRoutine.running()) inputEnabled = true; }

// Groups and actions by name

void playerInputManager::setPlayerInputActionState(bool playerInputActionState, const std::string& multiAxesInputName, const std::string& axesInputName) {
    for (const auto& group : multiAxesList)
        if (group->axesName == multiAxesInputName)
            for (const auto& action : group->axes) if (action->Name == axesInputName) action->actionEnabled = playerInputActionState;
}
bool playerInputManager::getPlayerInputMultiAxesState(const std::string& multiAxesInputName) const {
    const auto group = firstNamed(multiAxesList, multiAxesInputName, &multiAxes::axesName);
    return group && group->currentlyActive;
}
void playerInputManager::setPlayerInputMultiAxesState(bool playerInputMultiAxesState, const std::string& multiAxesInputName) {
    setPlayerInputMultiAxesStateAndGetPreviousState(playerInputMultiAxesState, multiAxesInputName);
}
bool playerInputManager::setPlayerInputMultiAxesStateAndGetPreviousState(bool playerInputMultiAxesState, const std::string& multiAxesInputName) {
    const auto group = firstNamed(multiAxesList, multiAxesInputName, &multiAxes::axesName);
    return group && std::exchange(group->currentlyActive, playerInputMultiAxesState);
}
void playerInputManager::setMultiAxesEnabledState(bool state) { for (const auto& group : multiAxesList) group->currentlyActive = state; }
void playerInputManager::setAllActionsEnabledState(int multiAxesListIndex, bool state) {
    if (multiAxesListIndex < 0 || multiAxesListIndex >= static_cast<int>(multiAxesList.size())) return;
    for (const auto& action : multiAxesList[multiAxesListIndex]->axes) action->actionEnabled = state;
}

void playerInputManager::updateCurrentActiveInputList() {
    if (playerControllerManager && playerControllerManager->checkIfPlayerDeadFromHealthComponent()) return;
    inputCurrentlyActiveInfoList.clear();
    for (const auto& group : multiAxesList) inputCurrentlyActiveInfoList.push_back({group->axesName, group->currentlyActive});
}
void playerInputManager::setCurrentActiveInputList() {
    for (std::size_t i = 0; i < std::min(multiAxesList.size(), inputCurrentlyActiveInfoList.size()); ++i)
        multiAxesList[i]->currentlyActive = inputCurrentlyActiveInfoList[i].currentState;
}
