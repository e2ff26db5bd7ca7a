#include "input/playerInputManager.h"
#include "character/locomotion/playerController.h"
#include "input/boundActions.h"
#include "input/keyDisplayNames.h"
#include "platform/ui/pointing.h"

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
        for (const auto& group : multiAxesList)
            if (group->axesCount == 0) group->axesCount = static_cast<int>(group->axes.size());
        resolveActionIndices(multiAxesList, *input, *this);
    } else if (std::any_of(multiAxesList.begin(), multiAxesList.end(), [](const auto& group) { return !group->axes.empty(); }))
        logWarning("no key does anything: the scene has no inputManager, as the template input/actions brings one", this);
    currentMultiAxesCount = static_cast<int>(multiAxesList.size());
}

void playerInputManager::frame() {
    playerIsDead = playerControllerManager && playerControllerManager->isPlayerDead();
    if (input) gameManagerPaused = input->gameManagerPaused;
    if (input && inputEnabled && !ignorePlayerActionsInput && !inputPaused) dispatchActions();
    readAxes();
}

/// What is let go while nobody listens, in a menu or a photograph, ends as soon as somebody does again. A release that is an act of
/// its own ends nothing: a pause that was closed with that key down would close at once when it opens again.
bool playerInputManager::pollAction(const multiAxes& group, const Axes& action) {
    inputManager& manager = *input;
    const auto isInState = [&](inputManager::buttonType type) {
        return manager.checkPlayerInputButtonFromMultiAxesList(group.multiAxesStringIndex, action.axesStringIndex, type, playerID,
                action.canBeUsedOnPausedGame, useOnlyKeyboard);
    };
    if (action.buttonPressType != inputManager::buttonType::getKeyUp) return isInState(action.buttonPressType);
    if ((manager.gameManagerPaused || manager.editInputMenuOpened)
            && (manager.isPlayedByTouch(useOnlyKeyboard) || !action.canBeUsedOnPausedGame))
        return false;
    pollState& last = pollStates[&action];
    const std::uint64_t frame = gameTime().frame;
    const bool endsSomething = std::ranges::any_of(group.axes, [&](const auto& other) {
        return other->axesStringIndex == action.axesStringIndex && other->buttonPressType != action.buttonPressType;
    });
    const bool isHiddenButton = isUsingTouchControls() && !isInState(inputManager::buttonType::getKeyDown);  // which tells of no release
    const bool missedRelease = last.isDown && endsSomething && (last.frame + 1 < frame || isHiddenButton);
    last = {frame, isInState(inputManager::buttonType::getKey)};
    return isInState(inputManager::buttonType::getKeyUp) || (missedRelease && !last.isDown);
}

/// Whoever is paused begins nothing, but ends what he lets go of.
void playerInputManager::dispatchActions() {
    const auto rebindMenu = input->editInputMenuOpened ? input->editInputMenu : nullptr;
    const bool isBehindMenu = rebindMenu && !object().transform.isSameOrBelow(&rebindMenu->transform);  // then not even a menu opens
    // a press in a menu is not a jump
    const bool isPressConsumed = keysConsumedFrame == gameTime().frame || hasPressedElementThisFrame(useOnlyKeyboard ? 0 : playerID);
    const bool isPressPossible =
            !isPressConsumed && (anyKeyWentDown() || isUsingTouchControls() || input->isPlayedByGamepad(useOnlyKeyboard));
    ::dispatchActions(
            multiAxesList, currentMultiAxesCount,
            [&](const multiAxes& group, const Axes& action) {
                const bool isRelease = action.buttonPressType == inputManager::buttonType::getKeyUp && action.canBeUsedOnPausedGame;
                if (isBehindMenu && !isRelease) return false;
                if (!isPressPossible && action.buttonPressType == inputManager::buttonType::getKeyDown) return false;
                if (avoidInputActive && !group.canUseInputOnPlayerPaused && !isRelease) return false;
                return (inputCurrentlyActive || action.canBeUsedOnPausedGame) && pollAction(group, action);
            },
            [&](const Axes& action) {
                if (showDebugActions) logInformation(action.Name, this);
                action.buttonEvent();
                return bool(input);
            });
}

bool playerInputManager::checkPlayerInputButtonFromMultiAxesList(int multiAxesIndex, int axesIndex, inputManager::buttonType type,
        bool canBeUsedOnPausedGame) {
    if (!input || !inputEnabled || inputPaused || playerIsDead) return false;
    return input->checkPlayerInputButtonFromMultiAxesList(multiAxesIndex, axesIndex, type, playerID, canBeUsedOnPausedGame,
            useOnlyKeyboard);
}

bool playerInputManager::checkPlayerInputButtonWithoutEvents(int multiAxesStringIndex, int axesStringIndex,
        inputManager::buttonType buttonType) {
    return checkPlayerInputButtonFromMultiAxesList(multiAxesStringIndex, axesStringIndex, buttonType, false);
}

bool playerInputManager::isKeyboardButtonPressed(const std::string& multiAxesName, const std::string& axesName) const {
    return input && input->isKeyboardButtonPressed(playerID, multiAxesName, axesName);
}

std::string playerInputManager::getButtonKey(const std::string& buttonName) const {
    return input ? input->getButtonKey(buttonName, useOnlyKeyboard) : std::string();
}

std::string playerInputManager::keyLabel(const std::string& buttonName) const {
    const std::string caption = isUsingTouchControls() ? touchButtonCaption(*input, buttonName) : std::string();
    return caption.empty() ? keyDisplayName(getButtonKey(buttonName)) : caption;
}

bool playerInputManager::lacksGamepad() const {
    const std::size_t index = playerID - 1;
    return !useOnlyKeyboard && !isUsingTouchControls() && (index >= gamepadNames().size() || gamepadNames()[index].empty());
}

int playerInputManager::checkNumberInput(int numberAmount) const {
    const bool isInactive = !inputCurrentlyActive || avoidInputActive;
    const bool isBlocked = !input || input->isGameManagerPaused() || isInactive || playerIsDead;  // as for buttons
    const bool acceptsInput = !isBlocked && inputEnabled && !ignorePlayerActionsInput && !inputPaused;
    if (!acceptsInput || !input->isPlayedByKeyboard(useOnlyKeyboard)) return -1;
    for (int i = 0; i < std::min(numberAmount, 10); ++i)
        if (keyWentDown(static_cast<keyCode>(static_cast<int>(keyCode::Alpha0) + i))) return i;
    return -1;
}

void playerInputManager::hold(held what, ref<component> holder, bool state) {
    state ? holders.hold(what, holder) : holders.letGo(what, holder);
    avoidInputActive = holders.isHeld(held::avoidInputActive);
    inputPausedForExternalComponents = holders.isHeld(held::inputPausedForExternalComponents);
    inputPaused = holders.isHeld(held::inputPaused);
    inputCurrentlyActive = !holders.isHeld(held::inputNotActive);
}

void playerInputManager::setPlayerInputEnabledStateWithDelay(bool state) {
    if (state) enablePlayerInputRoutine = enableAfterDelay();
    else inputEnabled = false;
}

routine playerInputManager::enableAfterDelay() {
    co_await seconds(0.3);
    inputEnabled = true;
}

/// Its routine ends here, so input comes back at once.
void playerInputManager::switchedOff() {
    if (enablePlayerInputRoutine.running()) inputEnabled = true;
}

// Groups and actions by name

void playerInputManager::setPlayerInputActionState(bool playerInputActionState, const std::string& multiAxesInputName,
        const std::string& axesInputName) {
    setActionEnabled(multiAxesList, playerInputActionState, multiAxesInputName, axesInputName);
}

bool playerInputManager::getPlayerInputMultiAxesState(const std::string& multiAxesInputName) const {
    const auto group = firstNamed(multiAxesList, multiAxesInputName, &multiAxes::axesName);
    return group && group->currentlyActive;
}

void playerInputManager::setPlayerInputMultiAxesState(bool playerInputMultiAxesState, const std::string& multiAxesInputName) {
    setPlayerInputMultiAxesStateAndGetPreviousState(playerInputMultiAxesState, multiAxesInputName);
}

bool playerInputManager::setPlayerInputMultiAxesStateAndGetPreviousState(bool playerInputMultiAxesState,
        const std::string& multiAxesInputName) {
    const auto group = firstNamed(multiAxesList, multiAxesInputName, &multiAxes::axesName);
    return group && std::exchange(group->currentlyActive, playerInputMultiAxesState);
}

bool playerInputManager::blockGroupIfOn(const std::string& multiAxesInputName, ref<component> holder) {
    const bool wasOn =
            setPlayerInputMultiAxesStateAndGetPreviousState(false, multiAxesInputName) || blockedGroups.isHeld(multiAxesInputName);
    if (wasOn) blockedGroups.hold(multiAxesInputName, holder);
    return wasOn;
}

void playerInputManager::unblockGroup(const std::string& multiAxesInputName, ref<component> holder) {
    blockedGroups.letGo(multiAxesInputName, holder);
    if (!blockedGroups.isHeld(multiAxesInputName)) setPlayerInputMultiAxesState(true, multiAxesInputName);
}

void playerInputManager::setMultiAxesEnabledState(bool state) {
    for (const auto& group : multiAxesList) group->currentlyActive = state;
}

void playerInputManager::setAllActionsEnabledState(int multiAxesListIndex, bool state) {
    setGroupActionsEnabled(multiAxesList, multiAxesListIndex, state);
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
