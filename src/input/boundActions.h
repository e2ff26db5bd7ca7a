#pragma once
#include "blocks/named.h"
#include "input/inputManager.h"
#include "platform/scene/rules.h"

// Lists of actions that are bound to the scene's table, in groups, as players have them and whatever they steer.
// Names decide; the numbers follow.

inline std::vector<std::string> groupNames(const inputManager& table) {
    std::vector<std::string> names;
    for (const auto& group : table.multiAxesList) names.push_back(group->axesName);
    return names;
}

/// None when there is no such group.
inline std::vector<std::string> actionNames(const inputManager& table, int groupIndex) {
    std::vector<std::string> names;
    if (groupIndex >= 0 && groupIndex < static_cast<int>(table.multiAxesList.size()))
        for (const auto& action : table.multiAxesList[groupIndex]->axes) names.push_back(action->Name);
    return names;
}

template <class Groups>
auto groupAt(const Groups& groups, int index) {
    return index >= 0 && index < static_cast<int>(groups.size()) ? groups[index].get() : nullptr;
}

/// Scene data may name groups and actions without their indices.
template <class Groups>
void resolveActionIndices(const Groups& groups, const inputManager& table, const component& owner) {
    for (const auto& group : groups) {
        if (group->multiAxesStringIndex < 0)
            group->multiAxesStringIndex = lastIndexNamed(table.multiAxesList, group->axesName, &inputManager::multiAxes::axesName);
        const int index = group->multiAxesStringIndex;
        const auto* actions =
                index >= 0 && index < static_cast<int>(table.multiAxesList.size()) ? &table.multiAxesList[index]->axes : nullptr;
        for (const auto& action : group->axes) {
            if (action->axesStringIndex >= 0) continue;
            if (actions) action->axesStringIndex = lastIndexNamed(*actions, action->Name);
            if (action->axesStringIndex < 0) logWarning("there is no input action " + group->axesName + "/" + action->Name, &owner);
        }
    }
}

/// What `findDataFaults` says of an action that the table has in another group only.
template <class Groups>
std::string describeWrongGroup(const Groups& groups) {
    const auto table = checkedScene::find<inputManager>();
    if (table)
        for (const auto& group : groups)
            for (const auto& action : group->axes) {
                const auto hasAction = [&](const auto& tableGroup) { return firstNamed(tableGroup->axes, action->Name) != nullptr; };
                const auto namedGroup = lastNamed(table->multiAxesList, group->axesName, &inputManager::multiAxes::axesName);
                const auto otherGroup = std::ranges::find_if(table->multiAxesList, hasAction);
                if (namedGroup && !hasAction(namedGroup) && otherGroup != table->multiAxesList.end())
                    return "\"" + action->Name + "\" does nothing: bound in the group \"" + group->axesName + "\", it has its key in \""
                            + (*otherGroup)->axesName + "\"";
            }
    return {};
}

/// Raises the events of all that fired. What an action does may switch off others that follow, or exchange the lists;
/// `raise` answers whether the others are still to be asked.
template <class Groups, class Predicate, class Raise>
void dispatchActions(const Groups& groups, int groupCount, Predicate isTriggered, Raise raise) {
    for (int i = 0; i < std::min<int>(groupCount, groups.size()); ++i) {
        const auto group = groups[i];
        if (!group->currentlyActive) continue;
        const auto count = [&] {
            if constexpr (requires { group->axesCount; }) return std::min<int>(group->axesCount, group->axes.size());
            else return static_cast<int>(group->axes.size());
        };
        for (int a = 0; a < count(); ++a) {
            if (!group->axes[a]->actionEnabled || !isTriggered(*group, *group->axes[a])) continue;
            const auto action = group->axes[a];
            if (!raise(*action)) return;
        }
    }
}

template <class Groups>
void setActionEnabled(const Groups& groups, bool state, const std::string& groupName, const std::string& actionName) {
    for (const auto& group : groups)
        if (group->axesName == groupName)
            for (const auto& action : group->axes)
                if (action->Name == actionName) action->actionEnabled = state;
}

template <class Groups>
void setGroupActionsEnabled(const Groups& groups, int index, bool state) {
    if (const auto group = groupAt(groups, index))
        for (const auto& action : group->axes) action->actionEnabled = state;
}

template <class Groups>
void addGroup(Groups& groups, const inputManager& table) {
    groups.push_back(std::make_shared<typename Groups::value_type::element_type>());
    groups.back()->multiAxesStringList = groupNames(table);
}

template <class Group>
void addAction(Group& group, const inputManager& table, int ownGroupIndex) {
    const auto added = std::make_shared<typename std::remove_cvref_t<decltype(group.axes)>::value_type::element_type>();
    added->axesStringList = actionNames(table, group.multiAxesStringIndex);
    added->multiAxesStringIndex = ownGroupIndex;
    group.axes.push_back(added);
}

/// All that the table has in that group, bound to nothing yet.
template <class Group>
void copyInputActions(Group& group, const inputManager& table, int ownGroupIndex) {
    group.axes.clear();
    const auto names = actionNames(table, group.multiAxesStringIndex);
    for (const auto& name : names) {
        const auto action = std::make_shared<typename std::remove_cvref_t<decltype(group.axes)>::value_type::element_type>();
        action->Name = action->actionName = name;
        action->axesStringList = names;
        action->axesStringIndex = static_cast<int>(group.axes.size());
        action->multiAxesStringIndex = ownGroupIndex;
        group.axes.push_back(action);
    }
}
