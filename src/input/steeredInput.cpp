#include "input/steeredInput.h"
#include "input/boundActions.h"
#include "input/playerInputManager.h"

/// Before anybody's frame: nothing lags behind the hands, and no key changes the game in the midst of another's turn.
class steeredInputSystem : public frameSystem {
public:
    void afterSteps() override {
        for (steeredInput& s : all)
            if (s.isPlayerInControl()) s.pollInput();
    }

    componentList<steeredInput> all;
};

static steeredInputSystem steeredInputs;
static const faults actionFaults[] = {{[](const steeredInput& checked) { return describeWrongGroup(checked.multiAxesList); }}};

void steeredInput::switchedOn() { world().install(steeredInputs), steeredInputs.all.add(*this); }

void steeredInput::switchedOff() { steeredInputs.all.remove(*this); }

void steeredInput::start() {
    if (findInputManager()) resolveActionIndices(multiAxesList, *input, *this);
    currentMultiAxesCount = static_cast<int>(multiAxesList.size());
}

bool steeredInput::findInputManager() {
    if (!input) input = world().first<inputManager>();
    return bool(input);
}

void steeredInput::pollInput() {
    dispatchActions(
            multiAxesList, currentMultiAxesCount,
            [&](const multiAxes& group, const Axes& action) {
                return (action.canBeUsedOnPausedGame || acceptsInput())
                        && playerInput->checkPlayerInputButtonFromMultiAxesList(group.multiAxesStringIndex, action.axesStringIndex,
                                action.buttonPressType, action.canBeUsedOnPausedGame);
            },
            [&, player = playerInput](const Axes& action) {
                if (showDebugActions) logInformation(action.Name, this);
                action.buttonEvent();
                if (!isPlayerInControl() && player) player->consumeKeys();
                return isPlayerInControl();
            });
}

void steeredInput::setAllActionsEnabledState(int multiAxesListIndex, bool state) {
    setGroupActionsEnabled(multiAxesList, multiAxesListIndex, state);
}

// For tools

void steeredInput::addNewAxes() {
    if (findInputManager()) addGroup(multiAxesList, *input);
}

void steeredInput::addNewAction(int multiAxesIndex) {
    if (multiAxes* group = groupAt(multiAxesList, multiAxesIndex); findInputManager() && group) addAction(*group, *input, multiAxesIndex);
}

/// The groups take over the names that the table has by now.
void steeredInput::updateMultiAxesList() {
    if (!findInputManager()) return;
    for (const auto& group : multiAxesList) {
        group->multiAxesStringList = groupNames(*input);
        if (const auto tableGroup = groupAt(input->multiAxesList, group->multiAxesStringIndex)) group->axesName = tableGroup->axesName;
    }
}

void steeredInput::updateAxesList(int multiAxesListIndex) {
    const multiAxes* group = groupAt(multiAxesList, multiAxesListIndex);
    if (findInputManager() && group)
        for (const auto& action : group->axes) action->axesStringList = actionNames(*input, group->multiAxesStringIndex);
}

void steeredInput::setAllAxesList(int multiAxesListIndex) {
    if (multiAxes* group = groupAt(multiAxesList, multiAxesListIndex); findInputManager() && group)
        copyInputActions(*group, *input, multiAxesListIndex);
}
