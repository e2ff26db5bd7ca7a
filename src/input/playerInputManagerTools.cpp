#include "input/boundActions.h"
#include "input/playerInputManager.h"

// For whoever prepares a scene: which of the table's actions a character is bound to. Names decide; the numbers follow.

bool playerInputManager::findInputManager() {
    if (!input) input = world().first<inputManager>();
    return bool(input);
}

/// The last one of that name, -1 when there is none.
static int lastIndexOf(const std::vector<std::string>& names, const std::string& name) {
    const auto found = std::find(names.rbegin(), names.rend(), name);
    return static_cast<int>(names.rend() - found) - 1;
}

/// Stores an index that was found again, and says so.
static void updateIndex(int& index, int found, const std::string& name, const component& owner) {
    if (found == index) logInformation(upperCase(name) + " keeps the same index " + toText(index), &owner);
    else logInformation(upperCase(name) + " updated with index " + toText(found), &owner);
    index = found;
}

void playerInputManager::addNewAxes() {
    if (findInputManager()) addGroup(multiAxesList, *input);
}

void playerInputManager::addNewAction(int multiAxesIndex) {
    multiAxes* group = groupAt(multiAxesList, multiAxesIndex);
    if (!findInputManager() || !group) return;
    addAction(*group, *input, multiAxesIndex);
    group->axesCount = static_cast<int>(group->axes.size());
}

void playerInputManager::setAxesActionName(int multiAxesIndex, int axesIndex) {
    const multiAxes* group = groupAt(multiAxesList, multiAxesIndex);
    if (!findInputManager() || !group || axesIndex < 0 || axesIndex >= static_cast<int>(group->axes.size())) return;
    Axes& action = *group->axes[axesIndex];
    logInformation(toText(action.axesStringIndex), this);
    if (action.axesStringIndex < 0)
        return logWarning(
                "WARNING: Action no properly configured, make sure the Multi Axes exist on the Input Manager and inside of it,there is an action configured for this current element",
                this);
    if (action.axesStringIndex < static_cast<int>(action.axesStringList.size()))
        action.actionName = action.axesStringList[action.axesStringIndex];
}

void playerInputManager::updateMultiAxesList() {
    if (!findInputManager()) return;
    for (const auto& group : multiAxesList) {
        group->multiAxesStringList = groupNames(*input);
        group->axesCount = static_cast<int>(group->axes.size());
        const int found = lastIndexOf(group->multiAxesStringList, group->axesName);
        if (found >= 0) updateIndex(group->multiAxesStringIndex, found, group->axesName, *this);
        else {
            group->multiAxesStringIndex = -1;
            logWarning("WARNING: Multi axes called " + upperCase(group->axesName)
                            + " hasn't been found, make sure to configure a multi axes with that name in the main input manager",
                    this);
        }
    }
}

void playerInputManager::updateAxesList(int multiAxesListIndex) {
    multiAxes* group = groupAt(multiAxesList, multiAxesListIndex);
    if (!findInputManager() || !group) return;
    for (const auto& action : group->axes) {
        action->axesStringList = actionNames(*input, group->multiAxesStringIndex);
        const int found = lastIndexOf(action->axesStringList, action->Name);
        if (found >= 0) updateIndex(action->axesStringIndex, found, action->actionName, *this);
        else {
            action->axesStringIndex = -1;
            logWarning("WARNING: Action called " + upperCase(action->Name)
                            + " hasn't been found, make sure to configure an action with that name in the main input manager",
                    this);
        }
    }
    group->axesCount = static_cast<int>(group->axes.size());
}

void playerInputManager::setAllAxesList(int multiAxesListIndex) {
    multiAxes* group = groupAt(multiAxesList, multiAxesListIndex);
    if (!input || !group) return;
    copyInputActions(*group, *input, multiAxesListIndex);
    group->axesCount = static_cast<int>(group->axes.size());
}

void playerInputManager::updateCurrentInputValues() {
    logInformation("Player Input Manager settings updated", this);
    for (const auto& group : multiAxesList) group->axesCount = static_cast<int>(group->axes.size());
}
