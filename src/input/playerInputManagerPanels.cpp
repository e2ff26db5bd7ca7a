#include "blocks/screenParts.h"
#include "blocks/named.h"
#include "input/boundActions.h"
#include "input/inputManager.h"
#include "input/playerInputManager.h"
#include "input/touch/playerInputPanelSystem.h"
#include "input/touch/touchButtonListener.h"
#include "input/touch/touchJoystick.h"
#include "platform/scene/rules.h"

static std::string describeMissingButton(const playerInputManager& player) {
    const auto input = player.mainPlayerInputPanelSystem ? checkedScene::find<inputManager>() : nullptr;
    if (input)
        for (const auto& group : player.multiAxesList)
            for (const auto& boundAction : group->axes)
                for (const auto& tableGroup : input->multiAxesList) {
                    const auto action = firstNamed(tableGroup->axes, boundAction->Name);
                    const auto panel =
                            action ? firstNamed(player.mainPlayerInputPanelSystem->touchPanelsInfoList, action->touchButtonPanel) : nullptr;
                    if (!panel || !panel->touchPanel) continue;
                    const std::string& buttonName = action->touchButtonName.empty() ? action->Name : action->touchButtonName;
                    if (std::ranges::none_of(panel->touchPanel->allBelow<touchButtonListener>(true),
                                [&](const auto& button) { return button->object().name == buttonName; }))
                        return "fingers have no button for \"" + action->Name + "\": none below " + panel->touchPanel->path()
                                + " is called \"" + buttonName + "\"";
                }
    return {};
}

static const faults bindingFaults[] = {
        {describeMissingButton}, {[](const playerInputManager& player) { return describeWrongGroup(player.multiAxesList); }}};

void playerInputManager::changeControlsType(bool isTouch) {
    enableOrDisableTouchControls(isTouch);
    enableOrDisableScreenActionParent(!isTouch);
}

void playerInputManager::setUsedByAIState(bool state) {
    usedByAI = state;
    if (input && !usedByAI) input->takeTouchButtonsOf(this);
    enableOrDisableTouchControls(isUsingTouchControls());
}

/// Only the first player has them: a second one's would lie over his.
void playerInputManager::enableOrDisableTouchControls(bool state) {
    if (playerID > 1 || usedByAI) state = false;
    setActiveIfPresent(touchPanel, state);
    // on the panel it goes with that, and a scheme may hide it
    if (touchCameraControl && !(touchPanel && touchCameraControl->object().transform.isSameOrBelow(&touchPanel->transform)))
        touchCameraControl->object().setActive(state);
    enableOrDisableTouchMovementJoystickForButtons(state);
}

void playerInputManager::enableOrDisableTouchMovementJoystickForButtons(bool state) {
    const bool showButtons = state && !usingTouchMovementJoystick;
    if (touchMovementControl) touchMovementControl->object().setActive(state && usingTouchMovementJoystick);
    setActiveIfPresent(horizontalTouchMovementButtons, showButtons && useHorizontaTouchMovementButtons);
    setActiveIfPresent(verticalTouchMovementButtons, showButtons && useVerticalTouchMovementButtons);
}

void playerInputManager::setPartButtonsShown(const component& part, bool state) {
    if (!touchPanel) return;
    const auto buttons = touchPanel->allBelow<touchButtonListener>(true);
    for (const auto& group : multiAxesList)
        for (const auto& boundAction : group->axes) {
            if (!boundAction->buttonEvent.hasListener()
                    || !std::ranges::all_of(boundAction->buttonEvent.listeners(),
                            [&](const binding& listener) { return listener.target.get() == &part; }))
                continue;
            for (const auto& button : buttons)
                if (button->object().name == boundAction->Name) button->object().setActive(state);
        }
}

void playerInputManager::setOriginalTouchMovementInputState() {
    usingTouchMovementJoystick = originalUsingTouchMovementJoystickValue;
    enableOrDisableTouchMovementJoystickForButtons(true);
}

void playerInputManager::setJoystickColorVisibleState(bool state) {
    for (const auto& stick : {touchMovementControl, touchCameraControl})
        if (stick) stick->setJoystickColorVisibleState(state);
}

void playerInputManager::checkPanelsActiveOnGamepadOrKeyboard(bool checkKeyboard) {
    if (mainPlayerInputPanelSystem) mainPlayerInputPanelSystem->checkPanelsActiveOnGamepadOrKeyboard(checkKeyboard);
    checkButtonPressedOnGamepadOrKeyboard(checkKeyboard);
}

void playerInputManager::checkButtonPressedOnGamepadOrKeyboard(bool checkKeyboard) {
    lastKeyPressedOnKeyboard = checkKeyboard;
    lastButtonPressedOnGamepad = !checkKeyboard;
}

// The character's panels do the rest

std::vector<shared<touchPanelsInfo>> playerInputManager::getTouchPanelsList() const {
    return mainPlayerInputPanelSystem ? mainPlayerInputPanelSystem->touchPanelsInfoList : std::vector<shared<touchPanelsInfo>>();
}

void playerInputManager::enableOrDisableTouchPanelByName(const std::string& panelName, bool state) {
    if (mainPlayerInputPanelSystem) mainPlayerInputPanelSystem->enableOrDisableTouchPanelByName(panelName, state);
}

void playerInputManager::enableTouchPanelSchemeByName(const std::string& panelName) {
    if (mainPlayerInputPanelSystem) mainPlayerInputPanelSystem->enableTouchPanelSchemeByName(panelName);
}

void playerInputManager::enablePreviousTouchPanelScheme() {
    if (mainPlayerInputPanelSystem) mainPlayerInputPanelSystem->enablePreviousTouchPanelScheme();
}

void playerInputManager::enableOrDisableActionScreen(const std::string& actionScreenName) {
    if (mainPlayerInputPanelSystem) mainPlayerInputPanelSystem->enableOrDisableActionScreen(actionScreenName);
}

void playerInputManager::enableOrDisableActionScreen(const std::string& actionScreenName, bool state) {
    if (mainPlayerInputPanelSystem) mainPlayerInputPanelSystem->enableOrDisableActionScreen(actionScreenName, state);
}

void playerInputManager::enableActionScreen(const std::string& actionScreenName) {
    if (mainPlayerInputPanelSystem) mainPlayerInputPanelSystem->enableActionScreen(actionScreenName);
}

void playerInputManager::disableActionScreen(const std::string& actionScreenName) {
    if (mainPlayerInputPanelSystem) mainPlayerInputPanelSystem->disableActionScreen(actionScreenName);
}

void playerInputManager::enableSingleActionScreen(const std::string& actionScreenName) {
    if (mainPlayerInputPanelSystem) mainPlayerInputPanelSystem->enableSingleActionScreen(actionScreenName);
}

void playerInputManager::enablePreviousActionScreen() {
    if (mainPlayerInputPanelSystem) mainPlayerInputPanelSystem->enablePreviousActionScreen();
}

void playerInputManager::enableOrDisableScreenActionParent(bool state) {
    if (mainPlayerInputPanelSystem) mainPlayerInputPanelSystem->enableOrDisableScreenActionParent(state);
}
