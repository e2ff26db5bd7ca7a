#include "input/editButtonInput.h"
#include "input/inputManager.h"
#include "platform/ui/uiText.h"

// The player chooses an action in the rebind menu and presses what it is to be done with. Closing the menu saves it.

static bool isGamepadKey(keyCode key) { return key >= keyCode::Joystick1Button0; }

void inputManager::startEditingInput(ref<sceneObject> button) {
    const auto chosen = button ? button->get<editButtonInput>() : nullptr;
    if (editingInput || !chosen || !chosen->actionKeyText) return;
    if (doesCaptureAct() && chosen == currentEditButtonInputToRebind) return;  // a captured button that clicks, too
    dropDoubtfulChoice();
    editingRoutine = beginEditing(chosen);
}
routine inputManager::beginEditing(ref<editButtonInput> button) {
    co_await nextFrame();                      // the click that chose the button is not meant
    if (!button) co_return;
    if (menuShowsGamepad != menuIsForGamepad()) setKeyNamesInActionsList();
    currentEditButtonInputToRebind = button;
    currentEditButtonInputPreviouseValue = button->actionKeyText->text();
    button->actionKeyText->setText("...");
    editingInput = true;
    axesRested = false;
}

void inputManager::cancelEditingInput() {
    editingRoutine.stop();
    if (currentEditButtonInputToRebind) {
        if (!editingInput) newKeyAssigned = newKeyAssignedBefore;  // something was captured already
        logInformation(currentEditButtonInputPreviouseValue, this);
        currentEditButtonInputToRebind->actionKeyText->setText(currentEditButtonInputPreviouseValue);
        currentEditButtonInputToRebind = nullptr;
    }
    editingInput = false;
    lastKeyCaptured = keyCode::None;
    logInformation("Canceling input rebind", this);
}

/// What was captured last went down in this frame, or was let go: if something happens now, it comes from that.
bool inputManager::doesCaptureAct() const {
    return lastKeyCaptured != keyCode::None && (keyWentDown(lastKeyCaptured) || !keyIsDown(lastKeyCaptured));
}
/// Whoever closes the menu, turns its page or picks another action chooses nothing, though the press was captured.
void inputManager::dropDoubtfulChoice() {
    if (editingInput || editingRoutine.running() || doesCaptureAct()) cancelEditingInput();
}

/// Looks whether something was pressed that can be used.
void inputManager::captureInput() {
    if (!currentEditButtonInputToRebind) {     // its menu is gone
        editingInput = false;
        return;
    }
    const std::string chosen = menuShowsGamepad ? capturedGamepadButton() : capturedKey();
    if (chosen.empty()) return;
    if (showPressedKeyWhenEditingInput) logInformation(chosen, this);
    currentEditButtonInputToRebind->actionKeyText->setText(chosen);
    editingInput = false;
    newKeyAssignedBefore = std::exchange(newKeyAssigned, true);
}

std::string inputManager::capturedGamepadButton() {
    static constexpr std::array axes{"DPad Y1", "DPad X1", "Right Trigger 1", "Left Trigger 1"};
    axesRested = axesRested || std::none_of(axes.begin(), axes.end(), [this](const char* name) { return axisValue(name) != 0; });
    const auto axis = [this](const char* name) { return currentAxisValue = axesRested ? axisValue(name) : 0; };
    joystickButtons button = joystickButtons::None;
    lastKeyCaptured = keyCode::None;
    if (const float y = axis("DPad Y1"); y != 0) button = y < 0 ? joystickButtons::TopDPadY : joystickButtons::BottomDPadY;
    else if (const float x = axis("DPad X1"); x != 0) button = x < 0 ? joystickButtons::LeftDPadX : joystickButtons::RightDPadX;
    else if (axis("Right Trigger 1") != 0) button = joystickButtons::RightTrigger;
    else if (axis("Left Trigger 1") != 0) button = joystickButtons::LeftTrigger;
    else
        for (int pad = 1; pad <= numberOfGamepads; ++pad)
            for (auto b = joystickButtons::A; !isAxis(b); b = static_cast<joystickButtons>(static_cast<int>(b) + 1))
                if (const keyCode key = gamepadKey(pad, static_cast<int>(b)); keyWentDown(key)) button = b, lastKeyCaptured = key;
    return button == joystickButtons::None ? std::string() : std::string(joystickButtonName(button));
}

std::string inputManager::capturedKey() {
    for (const keyCode key : allKeys()) {
        if (!keyWentDown(key) || (isGamepadKey(key) && usingGamepad) || isKeyTaken(key)) continue;
        lastKeyCaptured = key;
        return std::string(keyName(key));
    }
    return {};
}
/// What an action is done with once the menu closes.
std::string inputManager::keyInMenu(std::size_t group, std::size_t action) const {
    const auto& panels = multiAxesEditButtonInputList;
    const bool isOffered = group < panels.size() && panels[group]->multiAxesEditPanelActive && action < panels[group]->buttonsList.size();
    const auto button = isOffered ? panels[group]->buttonsList[action] : nullptr;
    return button && button->editButtonInputActive && button->actionKeyText ? button->actionKeyText->text() : multiAxesList[group]->axes[action]->keyButton;
}
/// Another action has it already, as far as that matters.
bool inputManager::isKeyTaken(keyCode key) {
    if (!checkInputKeyDuplicatedOnRebindAction) return false;
    const auto& button = *currentEditButtonInputToRebind;
    const Axes* target = actionAt(button.multiAxesIndex, button.axesIndex);
    if (!target) return false;
    const std::string name(keyName(key));
    for (std::size_t group = 0; group < multiAxesList.size(); ++group) {
        if (checkInputKeyDuplicatedOnlyOnSameInputCategory && group != static_cast<std::size_t>(button.multiAxesIndex)) continue;
        const auto& actions = multiAxesList[group]->axes;
        for (std::size_t i = 0; i < actions.size(); ++i) {
            if (actions[i]->Name == target->Name || !actions[i]->showActionInRebindPanel || keyInMenu(group, i) != name) continue;   // hidden ones work where the others rest
            logInformation("Key " + name + " already assigned on the action " + actions[i]->Name, this);
            return true;
        }
    }
    if (checkInputKeyDuplicatedOnlyOnSameInputCategory)
        logInformation("No key " + name + " assigned to other action on the category " + multiAxesList[button.multiAxesIndex]->axesName +
                       ".\nNew key assigned to action " + target->Name, this);
    return false;
}

// Saving

inputManager::Axes* inputManager::actionAt(int multiAxesIndex, int axesIndex) const {
    const auto group = static_cast<std::size_t>(multiAxesIndex), action = static_cast<std::size_t>(axesIndex);
    return group < multiAxesList.size() && action < multiAxesList[group]->axes.size() ? multiAxesList[group]->axes[action].get() : nullptr;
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
    takeKeysFromTable();
    if (!writeTable(saveFileName)) return;
    newKeyAssigned = false;
    logInformation("Input Saved in " + saveFileName, this);
}
void inputManager::checkIfSaveInputAfterRebind() {
    dropDoubtfulChoice();
    if (newKeyAssigned) saveButtonsInput();
}
