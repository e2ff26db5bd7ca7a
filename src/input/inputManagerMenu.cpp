#include "core/playerCharactersManager.h"
#include "input/editButtonInput.h"
#include "input/editInputPanelInfo.h"
#include "input/inputManager.h"
#include "input/playerInputManager.h"
#include "platform/scene/eachOf.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiScrollBar.h"
#include "platform/ui/uiText.h"
#include "ui/menuPause.h"

// The rebind menu: a panel for each group of actions, a button for each action

static ref<sceneObject> copyOf(const ref<sceneObject>& original, const ref<sceneObject>& parent, const std::string& name) {
    const auto copy = world().copy(original, parent);
    copy->name = name;
    copy->transform.setLocalScale({1, 1, 1});
    return copy;
}

void inputManager::instantiateRebindMenusAndActionsPanels(bool updateComponentActive) {
    destroyRebindMenusAndActionsPanels();
    if (!editInputPanelTemplate) return;
    const int panelCount = createRebindInputMenuWithCurrentAxes ? static_cast<int>(multiAxesList.size()) : rebindInputMenuPanelsAmount;
    if (panelCount <= 0)
        return logWarning("WARNING: Make sure to configure an amount of panels or use the current multi axes list amount", this);
    for (int i = 0; i < panelCount; ++i) {
        const auto panel = copyOf(editInputPanelTemplate, editInputPanelTemplate->parent(), "Input Panel " + toText(i + 1));
        panel->setActive(true);
        const auto panelEntry = std::make_shared<multiAxesEditButtonInput>();
        panelEntry->multiAxesEditPanel = panel;
        panelEntry->multiAxesEditPanelActive = false;  // until it has a group
        multiAxesEditButtonInputList.push_back(panelEntry);
        if (const auto info = panel->get<editInputPanelInfo>(); info && info->editButtonInputSceneObject)
            fillPanel(*panelEntry, *info,
                    createRebindInputMenuWithCurrentAxes ? static_cast<int>(multiAxesList[i]->axes.size())
                                                         : rebindInputMenuActionsPerPanelAmount);
        panel->setActive(false);
    }
    if (updateComponentActive) logInformation("Rebind Input Panels and actions buttons created in editor", this);
}

void inputManager::fillPanel(multiAxesEditButtonInput& panel, const editInputPanelInfo& info, int buttonCount) {
    info.editButtonInputSceneObject->setActive(false);
    for (int j = 0; j < buttonCount; ++j) {
        const auto button = copyOf(info.editButtonInputSceneObject,
                info.buttonsParent ? &info.buttonsParent->object() : panel.multiAxesEditPanel, "Input Button " + toText(j + 1));
        const auto editButton = button->get<editButtonInput>();
        if (editButton) editButton->editButtonSceneObject = button;
        panel.buttonsList.push_back(editButton);
    }
    if (!info.bottomSceneObject) return;
    info.bottomSceneObject->transform.moveToLast();
    info.bottomSceneObject->setActive(false);
}

void inputManager::destroyRebindMenusAndActionsPanels() {
    for (const auto& panel : multiAxesEditButtonInputList)
        if (panel->multiAxesEditPanel) world().destroyNow(panel->multiAxesEditPanel);
    multiAxesEditButtonInputList.clear();
}

void inputManager::getCurrentAxesListFromInspector() {
    if (!editInputMenu) return;
    if (multiAxesEditButtonInputList.empty()) {
        createRebindInputMenuWithCurrentAxes = true;
        instantiateRebindMenusAndActionsPanels(false);
    }
    editInputMenu->setActive(true);
    if (editInputPanelTemplate) editInputPanelTemplate->setActive(false);
    for (std::size_t i = 0; i < std::min(multiAxesList.size(), multiAxesEditButtonInputList.size()); ++i) {
        const auto& group = *multiAxesList[i];
        auto& panel = *multiAxesEditButtonInputList[i];
        if (!group.currentlyActive) continue;
        panel.multiAxesEditPanelActive = group.multiAxesEditPanelActive;
        if (panel.multiAxesEditPanel) {
            panel.multiAxesEditPanel->name = group.axesName;
            panel.multiAxesEditPanel->setActive(group.multiAxesEditPanelActive);
        }
        for (std::size_t j = 0; j < std::min(group.axes.size(), panel.buttonsList.size()); ++j) {
            const auto& action = *group.axes[j];
            const auto& button = panel.buttonsList[j];
            if (!button || !action.actionEnabled) continue;
            button->object().name = action.Name;
            button->editButtonInputActive = true;
            if (button->actionNameText) button->actionNameText->setText(action.Name);
            button->multiAxesIndex = static_cast<int>(i);
            button->axesIndex = static_cast<int>(j);
            button->object().setActive(action.showActionInRebindPanel);
        }
    }
    updateRebindButtons();
    editInputMenu->setActive(false);
}

/// What the buttons show for either device.
void inputManager::updateRebindButtons() {
    for (const auto& panel : multiAxesEditButtonInputList)
        for (const auto& button : panel->buttonsList) {
            const Axes* action = button && button->editButtonInputActive ? actionAt(button->multiAxesIndex, button->axesIndex) : nullptr;
            if (!action) continue;
            button->keyboardActionKey = action->keyButton;
            button->gamepadActionKey = action->joystickButton == joystickButtons::None
                    ? std::string()
                    : std::string(joystickButtonName(action->joystickButton));
        }
    setKeyNamesInActionsList();
}

/// Where one player has the keys and another the gamepad, it belongs to whoever can open it.
bool inputManager::shouldMenuShowGamepad() const {
    const auto menuInput = object().get<playerInputManager>();
    return showsGamepadButtons(menuInput && menuInput->useOnlyKeyboard);
}

void inputManager::setKeyNamesInActionsList() {
    menuShowsGamepad = shouldMenuShowGamepad();
    for (const auto& panel : multiAxesEditButtonInputList) {
        if (!panel->multiAxesEditPanelActive) continue;
        for (const auto& button : panel->buttonsList)
            if (button && button->editButtonInputActive && button->actionKeyText) {
                button->isForGamepad = menuShowsGamepad;
                button->actionKeyText->setText(menuShowsGamepad ? button->gamepadActionKey : button->keyboardActionKey);
            }
    }
}

void inputManager::openInputMenu() {
    if (!showActionKeysOnMenu) return;
    currentInputPanelListIndex = -1;
    setNextInputPanel();
    setKeyNamesInActionsList();
    if (menuShowsGamepad)
        for (const auto& panel : multiAxesEditButtonInputList)
            if (panel->multiAxesEditPanel) selectFirstControl(*panel->multiAxesEditPanel);
}

void inputManager::leaveInputMenu() {
    if (tryEndCapture()) showMessage(menuShowsGamepad ? "What closes this menu can't be chosen" : "");  // Escape gives up everywhere
    else object().send("activateDevice");
}

void inputManager::setEditInputMenuOpenedState(bool state) {
    editInputMenuOpened = state;
    // the human may play another character by now
    if (const auto current = charactersManager ? charactersManager->currentPlayeraInfoActive : nullptr; state && current)
        pauseManager = current->pauseManager;
    if (pauseManager) pauseManager->setPauseScreenWithoutPausingGameState(state);  // the mouse is its own, and turns no view
    if (!state) tryEndCapture();
    showMessage("");
}

void inputManager::setNextInputPanel() { switchPanel(1); }

void inputManager::setPreviousInputPanel() { switchPanel(-1); }

/// The next one that is part of the menu, going round at the ends.
void inputManager::switchPanel(int direction) {
    showMessage("");
    tryEndCapture();
    const int count = static_cast<int>(multiAxesEditButtonInputList.size());
    for (int steps = 0; steps < count; ++steps) {
        currentInputPanelListIndex += direction;
        if (currentInputPanelListIndex >= count) currentInputPanelListIndex = 0;
        if (currentInputPanelListIndex < 0) currentInputPanelListIndex = count - 1;
        if (multiAxesEditButtonInputList[currentInputPanelListIndex]->multiAxesEditPanelActive) break;
    }
    updateCurrentInputPanel(currentInputPanelListIndex);
}

void inputManager::updateCurrentInputPanel(int index) {
    for (int i = 0; i < static_cast<int>(multiAxesEditButtonInputList.size()); ++i) {
        const auto& panel = multiAxesEditButtonInputList[i]->multiAxesEditPanel;
        if (!panel) continue;
        panel->setActive(i == index);
        if (i == index && currentInputPanelListText) currentInputPanelListText->setText(panel->name);
    }
    if (!scroller && editInputMenu) scroller = editInputMenu->getBelow<uiScrollBar>(true);
    if (scroller) scroller->setValue(1);
}

void inputManager::reloadInputMenu() {
    updateCurrentInputPanel(currentInputPanelListIndex);
    setKeyNamesInActionsList();
}

/// It covers the whole screen, so nobody may have another menu open.
void inputManager::updateRebindMenuAccess() {
    const auto menuInput = object().get<playerInputManager>();
    if (menuInput) menuInput->setInputCurrentlyActiveState(!anyOf<menuPause>([](const menuPause& menus) { return menus.isAnyMenuOpen(); }));
}

/// The player has taken up another device, or lost one, while the menu is open.
void inputManager::matchMenuToDevice() {
    if (!editInputMenuOpened || menuShowsGamepad == shouldMenuShowGamepad() || (editingInput && usingGamepad)) return;
    if (editingInput) cancelEditingInput();
    if (newKeyAssigned) saveButtonsInput();
    reloadInputMenu();
}

/// Keys alone will do, too: they begin with the first action of the page.
void inputManager::selectFirstOnKeyPress() {
    if (editInputMenuOpened && !editingInput)
        for (const auto& panel : multiAxesEditButtonInputList)
            if (panel->multiAxesEditPanel) selectControlOnKeyPress(*panel->multiAxesEditPanel);
}
