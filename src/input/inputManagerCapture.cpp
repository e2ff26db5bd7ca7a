#include "input/editButtonInput.h"
#include "input/inputManager.h"
#include "input/keyDisplayNames.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiText.h"

// The player chooses an action in the rebind menu and presses what it is to be done with. Closing the menu saves it.

static bool isGamepadKey(keyCode key) { return key >= keyCode::Joystick1Button0; }

void inputManager::startEditingInput(ref<sceneObject> button) {
    const auto chosenButton = button ? button->get<editButtonInput>() : nullptr;
    if (!editingInput && chosenButton && chosenButton->actionKeyText) captureStartRoutine = beginCapture(chosenButton);
}

routine inputManager::beginCapture(ref<editButtonInput> button) {
    co_await nextFrame();  // the click that chose the button is not meant
    if (!button) co_return;
    if (menuShowsGamepad != shouldMenuShowGamepad()) setKeyNamesInActionsList();
    currentEditButtonInputToRebind = button;
    currentEditButtonInputPreviouseValue = button->actionKeyText->text();
    button->actionKeyText->setText("...");
    showMessage(menuShowsGamepad ? "Press the new button" : "Press the new key");
    editingInput = true;
    gamepadAxesReleased = false;
    capturedKeyName.clear();
}

void inputManager::cancelEditingInput() {
    captureStartRoutine.stop();
    if (const auto button = std::exchange(currentEditButtonInputToRebind, nullptr)) {
        logInformation(currentEditButtonInputPreviouseValue, this);
        button->actionKeyText->setText(currentEditButtonInputPreviouseValue);
        showMessage("");
    }
    editingInput = false;
    logInformation("Canceling input rebind", this);
}

/// Whoever closes the menu or turns its page chooses nothing, though he does it by a key. What he already holds he has
/// chosen. False: nothing waited for a key.
bool inputManager::tryEndCapture() {
    if (currentEditButtonInputToRebind && !capturedKeyName.empty() && keyIsDown(capturedKeyCode) && !keyWentDown(capturedKeyCode))
        applyCapture();
    const bool wasWaiting = editingInput || captureStartRoutine.running();
    if (wasWaiting) cancelEditingInput();
    return wasWaiting;
}

void inputManager::showMessage(const std::string& text) {
    if (editInputMessage) editInputMessage->setText(text);
}

static bool isClickIn(const ref<sceneObject>& menu) {
    const auto elements = keyWentDown(keyCode::Mouse0) && menu ? elementsAt(mousePosition()) : std::vector<ref<sceneObject>>();
    return !elements.empty() && elements.front()->transform.isSameOrBelow(&menu->transform);
}

/// What was pressed is chosen once it is let go: until then it may do something in the menu, too.
void inputManager::updateCapture() {
    if (!currentEditButtonInputToRebind) {  // its menu is gone
        editingInput = false;
        return;
    }
    const bool clickedMenu = !menuShowsGamepad && isClickIn(editInputMenu);  // with what lies there, maybe before the key is up
    if (clickedMenu && capturedKeyName.empty()) return cancelEditingInput();
    if (capturedKeyName.empty()) capturedKeyName = menuShowsGamepad ? captureGamepadButton() : captureKey();
    if (capturedKeyName.empty()) return;
    currentEditButtonInputToRebind->actionKeyText->setText(capturedKeyName);
    if (clickedMenu || !(keyIsDown(capturedKeyCode) || keyWentUp(capturedKeyCode))) applyCapture();
}

void inputManager::applyCapture() {
    if (showPressedKeyWhenEditingInput) logInformation(capturedKeyName, this);
    swapKeys(capturedKeyName);
    currentEditButtonInputToRebind = nullptr;
    editingInput = false;
    newKeyAssigned = true;
}

/// The action and whoever had that key change places, so that nothing is left without one; what shared a key goes on sharing it.
void inputManager::swapKeys(const std::string& chosenKey) {
    const std::string noKey(keyName(keyCode::None)),
            oldKey = currentEditButtonInputPreviouseValue.empty() ? noKey : currentEditButtonInputPreviouseValue;
    std::string swappedActions;
    for (const auto& panel : multiAxesEditButtonInputList) {
        if (!panel->multiAxesEditPanelActive || oldKey == chosenKey) continue;
        for (const auto& button : panel->buttonsList) {
            if (!button || !button->editButtonInputActive || !button->actionKeyText || button == currentEditButtonInputToRebind) continue;
            const std::string buttonKey = button->actionKeyText->text();
            const bool isShown = button->object().isActive(), sharesOldKey = buttonKey == oldKey && oldKey != noKey,
                       hasChosenKey = buttonKey == chosenKey && (isShown || oldKey != noKey);
            if (!sharesOldKey && !hasChosenKey) continue;
            button->actionKeyText->setText(sharesOldKey ? chosenKey : oldKey);
            if (hasChosenKey && isShown) swappedActions += (swappedActions.empty() ? "" : ", ") + button->object().name;
        }
    }
    showMessage(swappedActions.empty()
                    ? ""
                    : swappedActions + " now on " + (oldKey == noKey ? "nothing" : currentEditButtonInputToRebind->displayName(oldKey)));
}

std::string inputManager::captureGamepadButton() {
    static constexpr std::array axes{"DPad Y1", "DPad X1", "Right Trigger 1", "Left Trigger 1"};
    gamepadAxesReleased =
            gamepadAxesReleased || std::none_of(axes.begin(), axes.end(), [](const char* name) { return axisValue(name) != 0; });
    const auto readAxis = [this](const char* name) { return currentAxisValue = gamepadAxesReleased ? axisValue(name) : 0; };
    joystickButtons button = joystickButtons::None;
    capturedKeyCode = keyCode::None;
    if (const float y = readAxis("DPad Y1"); y != 0) button = y < 0 ? joystickButtons::TopDPadY : joystickButtons::BottomDPadY;
    else if (const float x = readAxis("DPad X1"); x != 0) button = x < 0 ? joystickButtons::LeftDPadX : joystickButtons::RightDPadX;
    else if (readAxis("Right Trigger 1") != 0) button = joystickButtons::RightTrigger;
    else if (readAxis("Left Trigger 1") != 0) button = joystickButtons::LeftTrigger;
    else
        for (int pad = 1; pad <= numberOfGamepads; ++pad)
            for (auto b = joystickButtons::A; !isAxis(b); b = static_cast<joystickButtons>(static_cast<int>(b) + 1))
                if (const keyCode key = gamepadKey(pad, static_cast<int>(b)); keyWentDown(key)) button = b, capturedKeyCode = key;
    const std::string chosenKey(button == joystickButtons::None ? "" : joystickButtonName(button));
    return chosenKey.empty() || rejectIfReserved(chosenKey) ? std::string() : chosenKey;
}

/// These always walk, whatever the table says.
static bool isMovementKey(keyCode key) {
    constexpr std::array keys{
            keyCode::W, keyCode::A, keyCode::S, keyCode::D, keyCode::UpArrow, keyCode::LeftArrow, keyCode::DownArrow, keyCode::RightArrow};
    return std::find(keys.begin(), keys.end(), key) != keys.end();
}

/// Some actions are not the player's to change, like the pause. Where one of his shares their button, he may move that.
bool inputManager::rejectIfReserved(const std::string& chosenKey) {
    bool isReserved = false;
    for (std::size_t g = 0; g < multiAxesList.size(); ++g)
        for (std::size_t a = 0; a < multiAxesList[g]->axes.size(); ++a) {
            const Axes& action = *multiAxesList[g]->axes[a];
            const bool isEditable = multiAxesList[g]->multiAxesEditPanelActive;
            const std::string actionKey = isEditable ? keyInMenu(g, a)
                    : menuShowsGamepad               ? std::string(joystickButtonName(action.joystickButton))
                                                     : action.keyButton;
            if (actionKey != chosenKey) continue;
            if (isEditable && action.showActionInRebindPanel) return false;
            isReserved |= !isEditable;
        }
    if (isReserved) showMessage(currentEditButtonInputToRebind->displayName(chosenKey) + " can't be changed");
    return isReserved;
}

std::string inputManager::captureKey() {
    for (const keyCode key : allKeys()) {
        if (!keyWentDown(key) || (isGamepadKey(key) && usingGamepad)) continue;
        const std::string name(keyName(key));
        if (isMovementKey(key)) showMessage(keyDisplayName(key) + " is for walking");
        else if (!rejectIfReserved(name) && !rejectIfTaken(key)) {
            capturedKeyCode = key;
            return name;
        }
    }
    return {};
}

/// What an action is done with once the menu closes.
std::string inputManager::keyInMenu(std::size_t groupIndex, std::size_t actionIndex) const {
    const auto& panels = multiAxesEditButtonInputList;
    const bool isEditable = groupIndex < panels.size() && panels[groupIndex]->multiAxesEditPanelActive
            && actionIndex < panels[groupIndex]->buttonsList.size();
    const auto button = isEditable ? panels[groupIndex]->buttonsList[actionIndex] : nullptr;
    return button && button->editButtonInputActive && button->actionKeyText ? button->actionKeyText->text()
                                                                            : multiAxesList[groupIndex]->axes[actionIndex]->keyButton;
}

/// True, and the menu says so, when another action has it already, as far as that matters.
bool inputManager::rejectIfTaken(keyCode key) {
    if (!checkInputKeyDuplicatedOnRebindAction) return false;
    const auto& button = *currentEditButtonInputToRebind;
    const Axes* editedAction = actionAt(button.multiAxesIndex, button.axesIndex);
    if (!editedAction) return false;
    const std::string name(keyName(key));
    for (std::size_t groupIndex = 0; groupIndex < multiAxesList.size(); ++groupIndex) {
        if (checkInputKeyDuplicatedOnlyOnSameInputCategory && groupIndex != static_cast<std::size_t>(button.multiAxesIndex)) continue;
        const auto& actions = multiAxesList[groupIndex]->axes;
        for (std::size_t i = 0; i < actions.size(); ++i) {
            // hidden actions work only where the others don't
            if (actions[i]->Name == editedAction->Name || !actions[i]->showActionInRebindPanel || keyInMenu(groupIndex, i) != name)
                continue;
            logInformation("Key " + name + " already assigned on the action " + actions[i]->Name, this);
            showMessage(keyDisplayName(key) + " is for " + actions[i]->Name);
            return true;
        }
    }
    if (checkInputKeyDuplicatedOnlyOnSameInputCategory)
        logInformation("No key " + name + " assigned to other action on the category " + multiAxesList[button.multiAxesIndex]->axesName
                        + ".\nNew key assigned to action " + editedAction->Name,
                this);
    return false;
}

// Saving

inputManager::Axes* inputManager::actionAt(int multiAxesIndex, int axesIndex) const {
    const auto groupIndex = static_cast<std::size_t>(multiAxesIndex), actionIndex = static_cast<std::size_t>(axesIndex);
    return groupIndex < multiAxesList.size() && actionIndex < multiAxesList[groupIndex]->axes.size()
            ? multiAxesList[groupIndex]->axes[actionIndex].get()
            : nullptr;
}

void inputManager::changeKeyValue(const std::string& keyButton, int multiAxesIndex, int axesIndex) {
    Axes* action = actionAt(multiAxesIndex, axesIndex);
    const keyCode key = keyNamed(keyButton);
    if (!action || (key == keyCode::None && keyButton != keyName(keyCode::None))) return;
    logInformation(action->Name + " " + keyButton, this);
    action->key = key;
    action->keyButton = keyName(key);
}

void inputManager::changeGamepadKeyValue(const std::string& keyButton, int multiAxesIndex, int axesIndex) {
    Axes* action = actionAt(multiAxesIndex, axesIndex);
    const auto button = joystickButtonNamed(keyButton);
    if (!action || !button) return;
    logInformation(action->Name + " " + keyButton, this);
    action->joystickButton = *button;
}

void inputManager::saveButtonsInput() {
    for (const auto& panel : multiAxesEditButtonInputList) {
        if (!panel->multiAxesEditPanelActive) continue;
        for (const auto& button : panel->buttonsList) {
            if (!button || !button->editButtonInputActive) continue;
            const std::string text = button->actionKeyText->text();
            if (menuShowsGamepad) changeGamepadKeyValue(text, button->multiAxesIndex, button->axesIndex);
            else changeKeyValue(text, button->multiAxesIndex, button->axesIndex);
        }
    }
    updateRebindButtons();
    if (!writeBindings(saveFileName)) return;
    newKeyAssigned = false;
    logInformation("Input Saved in " + saveFileName, this);
}

void inputManager::checkIfSaveInputAfterRebind() {
    tryEndCapture();
    if (newKeyAssigned) saveButtonsInput();
}
