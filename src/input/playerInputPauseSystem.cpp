#include "input/playerInputPauseSystem.h"
#include "input/playerInputManager.h"

template <class F>
void playerInputPauseSystem::eachGroup(const std::string& categoryName, F&& act) {
    if (!mainPlayerInputManager) return;
    for (const auto& category : inputCategoryInfoList)
        if (category->Name == categoryName)
            for (const auto& currentInputInfo : category->inputInfoList) act(*currentInputInfo);
}

void playerInputPauseSystem::pauseInputByCategory(const std::string& categoryName) {
    eachGroup(categoryName, [this](inputInfo& group) {  // a second pause finds the group off already
        group.previousActiveState |= mainPlayerInputManager->blockGroupIfOn(group.inputName, this);
    });
}

void playerInputPauseSystem::resumeInputByCategory(const std::string& categoryName) {
    eachGroup(categoryName, [this](inputInfo& group) {
        if (std::exchange(group.previousActiveState, false) && !isPaused(group.inputName))
            mainPlayerInputManager->unblockGroup(group.inputName, this);
    });
}

/// By any category.
bool playerInputPauseSystem::isPaused(const std::string& groupName) const {
    return std::ranges::any_of(inputCategoryInfoList, [&](const auto& category) {
        return std::ranges::any_of(category->inputInfoList,
                [&](const auto& group) { return group->previousActiveState && group->inputName == groupName; });
    });
}

void playerInputPauseSystem::removedFromScene() {
    for (const auto& category : inputCategoryInfoList) resumeInputByCategory(category->Name);
}
