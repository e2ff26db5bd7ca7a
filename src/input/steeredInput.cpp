#include "input/steeredInput.h"
#include "input/boundActions.h"
#include "input/playerInputManager.h"

/// Before anybody's frame: nothing lags behind the hands, and no key changes the game in the midst of another's turn.
class handsSystem : public frameSystem {
public:
    void afterSteps() override { for (steeredInput& s : all) if (s.isSteered()) s.hearHands(); }
    memberList<steeredInput> all;
};
static handsSystem hands;
static const faults keys[] = {{[](const steeredInput& its) { return boundElsewhere(its.multiAxesList); }}};

void steeredInput::switchedOn() { world().install(hands), hands.all.enter(*this); }
void steeredInput::switchedOff() { hands.all.leave(*this); }

void steeredInput::start() {
    if (findTable()) findActionsByName(multiAxesList, *input, *this);
    currentMultiAxesCount = static_cast<int>(multiAxesList.size());
}
bool steeredInput::findTable() {
    if (!input) input = world().first<inputManager>();
    return bool(input);
}
void steeredInput::hearHands() {
    dispatchActions(multiAxesList, currentMultiAxesCount, [&](const multiAxes& group, const Axes& asked) {
        return (asked.canBeUsedOnPausedGame || isHeeded())
            && playerInput->checkPlayerInputButtonFromMultiAxesList(group.multiAxesStringIndex, asked.axesStringIndex, asked.buttonPressType, asked.canBeUsedOnPausedGame);
    }, [&, his = playerInput](const Axes& fired) {
        if (showDebugActions) logInformation(fired.Name, this);
        fired.buttonEvent();
        if (!isSteered() && his) his->dropKeysOfThisFrame();
        return isSteered();
    });
}
void steeredInput::setAllActionsEnabledState(int multiAxesListIndex, bool state) { setAllActionsState(multiAxesList, multiAxesListIndex, state); }

// For tools

void steeredInput::addNewAxes() { if (findTable()) addGroup(multiAxesList, *input); }
void steeredInput::addNewAction(int multiAxesIndex) {
    if (multiAxes* group = groupAt(multiAxesList, multiAxesIndex); findTable() && group) addAction(*group, *input, multiAxesIndex);
}
/// The groups take over the names that the table has by now.
void steeredInput::updateMultiAxesList() {
    if (!findTable()) return;
    for (const auto& group : multiAxesList) {
        group->multiAxesStringList = groupNames(*input);
        if (const auto bound = groupAt(input->multiAxesList, group->multiAxesStringIndex)) group->axesName = bound->axesName;
    }
}
void steeredInput::updateAxesList(int multiAxesListIndex) {
    const multiAxes* group = groupAt(multiAxesList, multiAxesListIndex);
    if (findTable() && group) for (const auto& action : group->axes) action->axesStringList = actionNames(*input, group->multiAxesStringIndex);
}
void steeredInput::setAllAxesList(int multiAxesListIndex) {
    if (multiAxes* group = groupAt(multiAxesList, multiAxesListIndex); findTable() && group) bindAllActions(*group, *input, multiAxesListIndex);
}
