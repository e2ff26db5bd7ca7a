#include "blocks/named.h"
#include "blocks/pointerTouches.h"
#include "core/MVX_Utils.h"
#include "input/inputManager.h"
#include "input/playerInputManager.h"
#include "input/touch/MouseOperations.h"
#include "input/touch/touchButtonListener.h"
#include "platform/input/keyLabels.h"
#include "platform/input/pressFromLastScene.h"

using buttonType = inputManager::buttonType;

static bool isTriggered(keyCode key, buttonType type) {
    switch (type) {
    case buttonType::getKey: return keyIsDown(key);
    case buttonType::getKeyDown: return keyWentDown(key) && !isPressFromLastScene(key);
    case buttonType::getKeyUp: return keyWentUp(key);
    default: return false;
    }
}

static std::string pressTypeText(buttonType type) {
    return type == buttonType::getKey ? ": " : type == buttonType::getKeyDown ? " Down: " : " Up: ";
}

/// The action of these numbers, if it can be pressed now.
inline const inputManager::Axes* inputManager::usableAction(int multiAxesIndex, int axesIndex, const char* warningSuffix) {
    const auto groupIndex = static_cast<std::size_t>(multiAxesIndex), actionIndex = static_cast<std::size_t>(axesIndex);
    if (groupIndex >= multiAxesIndexList.size() || groupIndex >= multiAxesList.size()
            || actionIndex >= static_cast<std::size_t>(multiAxesIndexList[groupIndex])
            || actionIndex >= multiAxesList[groupIndex]->axes.size()) {
        reportStaleIndex(multiAxesIndex, axesIndex, warningSuffix);
        return nullptr;
    }
    const Axes* found = multiAxesList[groupIndex]->axes[actionIndex].get();
    return multiAxesList[groupIndex]->currentlyActive && found->actionEnabled ? found : nullptr;
}

void inputManager::reportStaleIndex(int multiAxesIndex, int axesIndex, const char* warningSuffix) {
    const std::pair indices(multiAxesIndex, axesIndex);
    if (std::find(reportedIndices.begin(), reportedIndices.end(), indices) != reportedIndices.end()) return;
    reportedIndices.push_back(indices);
    const std::string warning = "WARNING: The input manager is trying to access to ";
    if (multiAxesIndex >= numberOfMultiAxes) logWarning(warning + "an action which has changed or has been removed" + warningSuffix, this);
    else if (multiAxesIndex < 0 || axesIndex < 0)
        logWarning(warning + "a multi axes which has changed or has been removed" + warningSuffix, this);
    else {
        const std::string name =
                multiAxesIndex < static_cast<int>(multiAxesList.size()) ? multiAxesList[multiAxesIndex]->axesName : std::string();
        logWarning(warning + "an action which has changed or has been removed in the Group of actions called " + name
                        + " \n Please, check the Player Input Manager to configure properly this group of actions according to the settings in the main custom Input Manager of MVX",
                this);
    }
}

inline bool inputManager::isTriggeredOnKeyboard(const Axes& currentKeyButtonToCheck, buttonType type) const {
    if (type == buttonType::negMouseWheel) return axisValue("Mouse ScrollWheel") < 0;
    if (type == buttonType::posMouseWheel) return axisValue("Mouse ScrollWheel") > 0;
    if (!isTriggered(currentKeyButtonToCheck.key, type)) return false;
    if (showKeyboardPressed) logInformation("Get Key" + pressTypeText(type) + currentKeyButtonToCheck.keyButton);
    if (showKeyboardPressedAction) logInformation("Action Name On Key" + pressTypeText(type) + currentKeyButtonToCheck.Name);
    return true;
}

inline bool inputManager::isTriggeredOnGamepad(const Axes& currentJoystickButtonToCheck, int multiAxesIndex, int axesIndex, buttonType type,
        int controllerNumber) {
    if (currentJoystickButtonToCheck.joystickButton == joystickButtons::None) return false;
    const int keyIndexPressed = static_cast<int>(currentJoystickButtonToCheck.joystickButton);
    if (isAxis(currentJoystickButtonToCheck.joystickButton))
        return getAxisValue(controllerNumber, keyIndexPressed, multiAxesIndex, axesIndex, type);
    if (!isTriggered(gamepadKey(controllerNumber, keyIndexPressed), type)) return false;
    const std::string number = toText(controllerNumber);
    if (showGamepadPressed)
        logInformation(number + " Get Key" + pressTypeText(type) + "joystick " + number + " button " + toText(keyIndexPressed));
    if (showGamepadPressedAction) logInformation(number + " Action On Key" + pressTypeText(type) + currentJoystickButtonToCheck.Name);
    return true;
}

bool inputManager::isKeyboardReserved() const {
    return playerInputManagerList.size() > 1
            && std::ranges::any_of(playerInputManagerList, [](const auto& player) { return player && player->useOnlyKeyboard; });
}

static constexpr char gamepadWarningSuffix[] = ", use the Update Input List button on Player Input Manager.";

/// Asked for each action of each player in each frame: the action is looked up once for both devices.
bool inputManager::checkPlayerInputButtonFromMultiAxesList(int multiAxesIndex, int axesIndex, buttonType type, int controllerNumber,
        bool canBeUsedOnPausedGame, bool useOnlyKeyboard) {
    if (isPlayedByTouch(useOnlyKeyboard)) return getTouchButtonFromMultiAxesList(multiAxesIndex, axesIndex, type);
    if (areKeysBlocked(canBeUsedOnPausedGame)) return false;
    const bool asksGamepad = isPlayedByGamepad(useOnlyKeyboard) && hasGamepad(controllerNumber),
               asksKeyboard = isPlayedByKeyboard(useOnlyKeyboard);
    if (!asksGamepad && !asksKeyboard) return false;
    const Axes* action = usableAction(multiAxesIndex, axesIndex, asksGamepad ? gamepadWarningSuffix : "");
    if (!action) return false;
    if (asksGamepad && isTriggeredOnGamepad(*action, multiAxesIndex, axesIndex, type, controllerNumber)) {
        if (!lastButtonPressedOnGamepad) MVX_Utils::eventOnPressingGamepadInput(controllerNumber);
        checkButtonPressedOnGamepadOrKeyboard(false);
        return true;
    }
    if (asksKeyboard && isTriggeredOnKeyboard(*action, type)) {
        if (MouseOperations::hasSimulatedClick()) return true;  // a gamepad steers the pointer
        if (!lastKeyPressedOnKeyboard) MVX_Utils::eventOnPressingKeyboardInput(controllerNumber);
        checkButtonPressedOnGamepadOrKeyboard(true);
        return true;
    }
    return false;
}

bool inputManager::getKeyboardButtonFromMultiAxesList(int multiAxesIndex, int axesIndex, buttonType type, bool canBeUsedOnPausedGame) {
    if (areKeysBlocked(canBeUsedOnPausedGame)) return false;
    const Axes* action = usableAction(multiAxesIndex, axesIndex);
    return action && isTriggeredOnKeyboard(*action, type);
}

bool inputManager::getJoystickButtonFromMultiAxesList(int multiAxesIndex, int axesIndex, buttonType type, int controllerNumber,
        bool canBeUsedOnPausedGame) {
    if (areKeysBlocked(canBeUsedOnPausedGame) || !hasGamepad(controllerNumber)) return false;
    const Axes* action = usableAction(multiAxesIndex, axesIndex, gamepadWarningSuffix);
    return action && isTriggeredOnGamepad(*action, multiAxesIndex, axesIndex, type, controllerNumber);
}

/// Whether this finger, or the mouse in its place, is doing just that; -1: whether any is.
static bool hasTouchInPhase(int finger, buttonType type) {
    const auto matches = [finger, type](const touchRecord& currentTouch) {
        if (finger >= 0 && currentTouch.fingerId != finger) return false;
        switch (currentTouch.phase) {
        case touchPhase::Began: return type == buttonType::getKeyDown;
        case touchPhase::Moved:
        case touchPhase::Stationary: return type == buttonType::getKey;
        case touchPhase::Ended:
        case touchPhase::Canceled: return type == buttonType::getKeyUp;
        }
        return false;
    };
    const auto fingers = pointerTouches();
    return std::any_of(fingers.begin(), fingers.end(), matches);
}

bool inputManager::getTouchButtonFromMultiAxesList(int multiAxesIndex, int axesIndex, buttonType type) {
    if (gameManagerPaused || !usingTouchControls) return false;
    const Axes* currentTouchButtonToCheck = usableAction(multiAxesIndex, axesIndex);
    const auto currentTouchButtonListener = currentTouchButtonToCheck ? touchButtonOf(*currentTouchButtonToCheck) : nullptr;
    if (!currentTouchButtonListener) return false;
    const bool isInState = type == buttonType::getKey ? currentTouchButtonListener->pressed
            : type == buttonType::getKeyDown          ? currentTouchButtonListener->pressedDown
                                                      : type == buttonType::getKeyUp && currentTouchButtonListener->pressedUp;
    const bool needsNoFinger =
            currentTouchButtonListener->isTapped() || (type == buttonType::getKey && currentTouchButtonListener->isLatched());
    return isInState && (needsNoFinger || hasTouchInPhase(currentTouchButtonListener->currentFingerId, type));
}

ref<touchButtonListener> inputManager::touchButtonOf(const Axes& action) const {
    const int i = action.currentTouchButtonIndex;
    return action.touchButtonPanelIndex > 0 && i >= 0 && i < std::min<int>(numberOfTouchControls, touchButtonList.size())
            ? touchButtonList[i]
            : nullptr;
}

bool inputManager::isKeyboardButtonPressed(int controllerNumber, const std::string& multiAxesName, const std::string& axesName) {
    const int groupIndex = indexNamedIgnoringCase(multiAxesList, multiAxesName, &multiAxes::axesName);
    const int actionIndex = groupIndex < 0 ? -1 : indexNamedIgnoringCase(multiAxesList[groupIndex]->axes, axesName);
    if (actionIndex < 0) return false;
    const Axes& action = *multiAxesList[groupIndex]->axes[actionIndex];
    if (isPlayedByTouch(controllerNumber < 1)) {
        const auto button = touchButtonOf(action);
        return button && button->pressed;
    }
    if (isPlayedByKeyboard(controllerNumber < 1) && keyIsDown(action.key)) return true;
    if (action.joystickButton == joystickButtons::None || !hasGamepad(controllerNumber)) return false;
    const int button = static_cast<int>(action.joystickButton);
    return isAxis(action.joystickButton) ? getAxisValue(controllerNumber, button, groupIndex, actionIndex, buttonType::getKey)
                                         : keyIsDown(gamepadKey(controllerNumber, button));
}

std::string inputManager::getButtonKey(const std::string& actionName, bool useOnlyKeyboard) {
    for (const auto& group : multiAxesList)
        for (const auto& action : group->axes) {
            if (action->Name != actionName) continue;
            const bool isGamepadButton = action->joystickButton != joystickButtons::None && showsGamepadButtons(useOnlyKeyboard);
            return std::string(isGamepadButton ? joystickButtonName(action->joystickButton) : labelOf(action->key));
        }
    logWarning("WARNING: no input key found for the action called " + actionName, this);
    return {};
}

std::string inputManager::getKeyPressed(buttonType type, bool canBeUsedOnGamePaused) {
    const auto pressed = getKeysPressed(type, canBeUsedOnGamePaused);
    return pressed.empty() ? std::string() : pressed[0];
}

std::vector<std::string> inputManager::getKeysPressed(buttonType type, bool canBeUsedOnGamePaused) {
    std::vector<std::string> pressed;
    if (areKeysBlocked(canBeUsedOnGamePaused)) return pressed;
    for (const keyCode key : allKeys())
        if (isTriggered(key, type)) pressed.emplace_back(labelOf(key));
    return pressed;
}

bool inputManager::checkJoystickButton(const std::string& joystickString, buttonType type) {
    return usingGamepad && !isGamepadIgnored() && type != buttonType::getKey && isTriggered(keyNamed(joystickString), type);
}
