#include "blocks/named.h"
#include "core/gameManager.h"
#include "input/inputManager.h"
#include "input/playerInputManager.h"
#include "input/touch/playerInputPanelSystem.h"
#include "input/touch/touchButtonListener.h"
#include "ui/menuPause.h"

// For whoever prepares a scene: the table's structure, the numbers by which actions know their buttons on the screen, and a listing

void inputManager::addNewAxesList() {
    multiAxesList.push_back(std::make_shared<multiAxes>());
    multiAxesList.back()->axesName = "New Axes List";
}

void inputManager::addNewAxe(int axeListIndex) {
    if (axeListIndex < 0 || axeListIndex >= static_cast<int>(multiAxesList.size())) return;
    const auto added = std::make_shared<Axes>();
    added->Name = "New Action";
    added->joystickButton = joystickButtons::None;
    multiAxesList[axeListIndex]->axes.push_back(added);
}

static const char axesListHint[] = "\n Make sure to update the axes list in the Player Input Manager inspector of the main player";

void inputManager::removeAxesList(int multiAxesIndex) {
    if (multiAxesIndex < 0 || multiAxesIndex >= static_cast<int>(multiAxesList.size())) return;
    const std::string name = upperCase(multiAxesList[multiAxesIndex]->axesName);
    multiAxesList.erase(multiAxesList.begin() + multiAxesIndex);
    logInformation("IMPORTANT: Multi Axes List " + name + " has been removed." + axesListHint, this);
}

void inputManager::removeAxesElement(int multiAxesIndex, int axesIndex) {
    if (!actionAt(multiAxesIndex, axesIndex)) return;
    auto& group = *multiAxesList[multiAxesIndex];
    group.axes.erase(group.axes.begin() + axesIndex);
    logInformation("IMPORTANT: Axes elements in the group of actions called " + group.axesName + " has changed." + axesListHint, this);
}

int inputManager::getAxesListIndexByName(const std::string& axesName) const {
    return indexNamed(multiAxesList, axesName, &multiAxes::axesName);
}

int inputManager::getTouchPanelIndexByName(const std::string& touchPanelName) const {
    return indexNamed(touchButtonsInfoList, touchPanelName);
}

static int buttonIndexNamed(const inputManager::touchButtonsInfo& panel, const std::string& name) {
    const auto& buttons = panel.touchButtonList;
    const auto found = std::find_if(buttons.begin(), buttons.end(), [&](const auto& b) { return b && b->object().name == name; });
    return found == buttons.end() ? -1 : static_cast<int>(found - buttons.begin());
}

int inputManager::getTouchButtonIndexByName(const std::string& touchPanelName, const std::string& touchButtonName) const {
    for (const auto& panel : touchButtonsInfoList)
        if (panel->Name == touchPanelName)
            if (const int index = buttonIndexNamed(*panel, touchButtonName); index >= 0) return index;
    return -1;
}

bool inputManager::isInTouchButtonToDisableList(ref<sceneObject> touchButton) const {
    return std::find(buttonsDisabledAtStart.begin(), buttonsDisabledAtStart.end(), touchButton) != buttonsDisabledAtStart.end();
}

// The buttons on the screen

void inputManager::getTouchButtonList() {
    touchButtonList.clear();
    touchButtonsInfoList.clear();
    if (touchPanel) touchPanel->setActive(true);
    if (!playerInputManagerList.empty() && playerInputManagerList[0])
        for (const auto& panel : playerInputManagerList[0]->getTouchPanelsList()) {
            const auto info = std::make_shared<touchButtonsInfo>();
            info->Name = panel->Name;
            if (panel->touchPanel) info->touchButtonList = panel->touchPanel->allBelow<touchButtonListener>(true);
            for (const auto& button : info->touchButtonList) {
                touchButtonList.push_back(button);
                button->setButtonIconComponent();
            }
            touchButtonsInfoList.push_back(info);
        }
    if (touchPanel && !usingTouchControls) touchPanel->setActive(false);
    if (pauseManager) pauseManager->updateTouchButtonsComponents();
}

void inputManager::takeTouchButtonsOf(const ref<playerInputManager>& player) {
    const auto place = std::find(playerInputManagerList.begin(), playerInputManagerList.end(), player);
    if (place == playerInputManagerList.end() || place == playerInputManagerList.begin()) return;
    std::iter_swap(playerInputManagerList.begin(), place);
    getTouchButtonList();
    resolveTouchButtons();
}

void inputManager::updateTouchButtonListString() {
    touchButtonListString = {"None"};
    touchButtonsStringInfoList = {std::make_shared<touchButtonsStringInfo>()};
    for (const auto& panel : touchButtonsInfoList) {
        touchButtonListString.push_back(panel->Name);
        const auto names = std::make_shared<touchButtonsStringInfo>();
        names->Name = panel->Name;
        for (const auto& button : panel->touchButtonList)
            names->touchButtonListString.push_back(button ? button->object().name : std::string());
        touchButtonsStringInfoList.push_back(names);
    }
}

void inputManager::getTouchButtonListString() {
    getTouchButtonList();
    updateTouchButtonListString();
    updateTouchButtonList();
    logInformation("Touch panels and buttons stored properly", this);
}

/// Finds an action's panel by name; without one the action loses its button.
const inputManager::touchButtonsInfo* inputManager::updateTouchPanelIndex(Axes& action) {
    const int panelIndex = getTouchPanelIndexByName(action.touchButtonPanel);
    action.touchButtonPanelIndex = panelIndex + 1;
    if (panelIndex >= 0) return touchButtonsInfoList[panelIndex].get();
    action.touchButtonIndex = 0;
    logWarning("WARNING: Touch Panel called " + upperCase(action.touchButtonPanel)
                    + " hasn't been found, make sure to configure an action with that name in the main input manager",
            this);
    return nullptr;
}

/// The same with its button; true when that stands elsewhere now.
bool inputManager::updateTouchButtonIndex(Axes& action, const touchButtonsInfo& panel) {
    const int buttonIndex = buttonIndexNamed(panel, action.touchButtonName);
    if (buttonIndex >= 0) return std::exchange(action.touchButtonIndex, buttonIndex) != buttonIndex;
    action.touchButtonPanelIndex = action.touchButtonIndex = 0;
    logWarning("WARNING: Touch Button called " + upperCase(action.touchButtonName)
                    + " hasn't been found, make sure to configure an action with that name in the main input manager",
            this);
    return false;
}

void inputManager::updateTouchButtonList() {
    for (const auto& group : multiAxesList)
        for (const auto& action : group->axes) {
            const auto panel = action->touchButtonPanelIndex > 0 ? updateTouchPanelIndex(*action) : nullptr;
            if (panel && updateTouchButtonIndex(*action, *panel))
                logInformation("Multi axes " + group->axesName + " " + upperCase(action->Name) + " updated with index "
                                + toText(action->touchButtonIndex) + " for " + action->touchButtonName,
                        this);
        }
}

void inputManager::removeTouchPanel(int touchPanelIndex) {
    if (touchPanelIndex < 0 || touchPanelIndex >= static_cast<int>(touchButtonsInfoList.size())) return;
    const std::string name = touchButtonsInfoList[touchPanelIndex]->Name;
    touchButtonsInfoList.erase(touchButtonsInfoList.begin() + touchPanelIndex);
    logInformation("Touch panel  " + name + " removed. Updating all touch panel list\n\n", this);
    for (const auto& group : multiAxesList)
        for (const auto& action : group->axes) {
            const int previousIndex = action->touchButtonPanelIndex;
            if (previousIndex <= 0) continue;
            if (previousIndex == touchPanelIndex + 1) {
                action->touchButtonPanelIndex = action->touchButtonIndex = 0;
                logInformation("The touch panel and button assigned to the action " + action->Name
                                + " has been removed, make sure to set a new touch button for that action",
                        this);
            } else if (updateTouchPanelIndex(*action) && action->touchButtonPanelIndex != previousIndex)
                logInformation(upperCase(action->Name) + " action updated with touch panel index " + toText(action->touchButtonPanelIndex),
                        this);
        }
    updateTouchButtonListString();
}

void inputManager::removeTouchButton(int touchPanelIndex, int touchButtonIndex) {
    if (touchPanelIndex < 0 || touchPanelIndex >= static_cast<int>(touchButtonsInfoList.size())) return;
    auto& panel = *touchButtonsInfoList[touchPanelIndex];
    if (touchButtonIndex < 0 || touchButtonIndex >= static_cast<int>(panel.touchButtonList.size())) return;
    const auto& removed = panel.touchButtonList[touchButtonIndex];
    const std::string name = removed ? removed->object().name : std::string();
    panel.touchButtonList.erase(panel.touchButtonList.begin() + touchButtonIndex);
    logInformation("Touch button  " + name + " removed. Updating " + panel.Name + " touch panel list\n\n", this);
    for (const auto& group : multiAxesList)
        for (const auto& action : group->axes) {
            if (action->touchButtonPanelIndex != touchPanelIndex + 1) continue;
            if (action->touchButtonIndex == touchButtonIndex) {
                action->touchButtonPanelIndex = action->touchButtonIndex = 0;
                logInformation("The touch button assigned to the action " + action->Name
                                + " has been removed, make sure to set a new touch button for that action",
                        this);
            } else if (updateTouchButtonIndex(*action, panel))
                logInformation(upperCase(action->Name) + " action updated with touch button index " + toText(action->touchButtonIndex),
                        this);
        }
    updateTouchButtonListString();
}

// The listing

void inputManager::showCurrentInputActionList(bool showOnlyKeys, bool showOnlyJoystick) {
    const bool filtered = keyFilterActive || joystickFilterActive;
    int actionCount = 0, matchCount = 0;
    currentInputActionList = {"TOTAL INPUT LIST AMOUNT: " + toText(static_cast<int>(multiAxesList.size())) + "\n\n\n"};
    for (const auto& group : multiAxesList) {
        std::string lines;
        for (const auto& action : group->axes) {
            ++actionCount;
            const std::string key(keyName(action->key)), button(joystickButtonName(action->joystickButton));
            std::string line = action->Name;
            if (filtered) {
                if (keyFilterActive ? action->key != actionKeyToFilter : action->joystickButton != joystickButtonToFilter) continue;
                ++matchCount;
            } else if (showOnlyKeys) line = key;
            else if (showOnlyJoystick) line = button;
            else line += "  ------>  " + upperCase(key) + "  ------>  " + upperCase(button) + " ";
            lines += "     -" + line + "\n";
        }
        if (!filtered || !lines.empty()) currentInputActionList.push_back(upperCase(group->axesName) + "\n" + lines + "\n\n");
    }
    if (filtered)
        currentInputActionList.push_back(matchCount ? "\n\n TOTAL ACTIONS FOUND: " + toText(matchCount) + "\n\n"
                                                    : "\n\n NO ACTIONS FOUND\n\n");
    currentInputActionList.push_back("\n\nTOTAL ACTIONS AMOUNT: " + toText(actionCount) + "\n\n");
}

void inputManager::showCurrentInputActionListByKeyFilter() {
    keyFilterActive = true;
    joystickFilterActive = false;
    showCurrentInputActionList(false, false);
    keyFilterActive = false;
}

void inputManager::showCurrentInputActionListByJoystickFilter() {
    joystickFilterActive = true;
    keyFilterActive = false;
    showCurrentInputActionList(false, false);
    joystickFilterActive = false;
}

void inputManager::setKeyboardControlsFromEditor(bool state) {
    if (mainGameManager) mainGameManager->setUseTouchControlsStateFromEditor(!state);
    if (pauseManager) pauseManager->setUseTouchControlsStateFromEditor(!state);
    useTouchControls = !state;
    for (const auto& player : std::vector(playerInputManagerList))
        if (player) player->changeControlsType(!state);
}

void inputManager::updateInputInspector() { logInformation("Input Manager Inspector updated", this); }
