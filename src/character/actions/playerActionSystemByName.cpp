#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerController.h"

// The actions that a character plays by name: dodges, rolls, reactions.

shared<playerActionSystem::customActionStateInfo> playerActionSystem::findCustomAction(const std::string& name) const {
    for (const auto& entry : customActionStateInfoDictionaryList)
        if (lowerCase(entry.Name) == lowerCase(name))
            return customActionStateCategoryInfoList.at(entry.categoryIndex)->actionStateInfoList.at(entry.actionIndex);
    return nullptr;
}

static bool includesAction(const playerActionSystem::customActionStateInfo& custom, const ref<actionSystem>& action) {
    return custom.mainActionSystem == action || custom.mainActionSystemOnAir == action || contains(custom.randomActionSystemList, action);
}

shared<playerActionSystem::customActionStateInfo> playerActionSystem::customActionOf(const ref<actionSystem>& action) const {
    if (lastCustomAction && includesAction(*lastCustomAction, action)) return lastCustomAction;
    for (const auto& category : customActionStateCategoryInfoList)
        for (const auto& custom : category->actionStateInfoList)
            if (includesAction(*custom, action)) return custom;
    return nullptr;
}

bool playerActionSystem::fitsCameraAndAim(const customActionStateInfo& custom) const {
    return (!custom.checkLockedCameraState || custom.lockedCameraState == mainPlayerController->isLockedCameraStateActive())
            && (!custom.checkAimingState || custom.aimingState == mainPlayerController->isPlayerAiming());
}

void playerActionSystem::activateCustomAction(const std::string& actionName) { tryCustomAction(actionName, false); }

void playerActionSystem::forceActivateCustomAction(const std::string& actionName) { tryCustomAction(actionName, true); }

/// The rules are set for the name; the action that is played has to know them.
static void copyRules(const playerActionSystem::customActionStateInfo& from, actionSystem& to) {
    to.categoryName = from.categoryName;
    if (from.useProbabilityToActivateAction) {
        to.useProbabilityToActivateAction = true;
        to.probablityToActivateAction = from.probablityToActivateAction;
    }
    if (from.useEventOnInterruptedAction) {
        to.useEventOnInterruptedAction = true;
        to.eventOnInterruptedAction = from.eventOnInterruptedAction;
    }
    if (!from.canInterruptOtherActionActive) return;
    to.canInterruptOtherActionActive = true;
    to.useCategoryToCheckInterrupt = from.useCategoryToCheckInterrupt;
    if (from.useCategoryToCheckInterrupt) to.actionCategoryListToInterrupt = from.actionCategoryListToInterrupt;
    else to.actionListToInterrupt = from.actionListToInterrupt;
    to.eventOnInterrupOtherActionActive = from.eventOnInterrupOtherActionActive;
}

void playerActionSystem::tryCustomAction(const std::string& name, bool forced) {
    if (!customActionStatesEnabled || activateCustomActionsPaused || currentStepBlocksOthers) return;
    logDebug("check action to play " + name);
    const auto custom = findCustomAction(name);
    if (!custom || !custom->stateEnabled || !fitsCameraAndAim(*custom)) return;
    currentActionCategoryActive = custom->categoryName;
    if (custom->useProbabilityToActivateAction && custom->probablityToActivateAction * 100 < randomIntBelow(0, 100)) return;
    logDebug("action can be played " + custom->Name + " " + mainPlayerController->object().name);

    const auto action = chooseCustomAction(custom);
    if (!action) return;
    const bool mayFollow = action == currentActionSystem ? currentState == phase::awaitingInput : action->canStopPreviousAction;
    const bool mayTakeOver = forced || mayFollow || action->canForceToPlayCustomAction;
    offerOrStart(action, !isBusy() || mayTakeOver || canInterrupt(*action));
}

void playerActionSystem::checkCustomActionToActivate(int categoryIndex, int actionIndex) {
    offerOrStart(chooseCustomAction(customActionStateCategoryInfoList.at(categoryIndex)->actionStateInfoList.at(actionIndex)), false);
}

ref<actionSystem> playerActionSystem::chooseCustomAction(shared<customActionStateInfo> custom) {
    lastCustomAction = custom;
    logDebug("current custom action to check " + custom->Name);
    if (!custom->useRandomActionSystemList) logDebug("Trigger Activate Custom Action function on action system " + custom->Name);
    ref<actionSystem> action =
            custom->useActionOnAir && !mainPlayerController->isPlayerOnGround() ? custom->mainActionSystemOnAir : custom->mainActionSystem;
    if (custom->useRandomActionSystemList) {
        const auto& list = custom->randomActionSystemList;
        if (list.empty()) return {};
        const int count = static_cast<int>(list.size());
        action = list[custom->followActionsOrder ? custom->currentActionIndex % count : randomIntBelow(0, count)];
        if (custom->followActionsOrder) custom->currentActionIndex = (custom->currentActionIndex + 1) % count;
    }
    if (!action) return {};
    action->ignorePlayerList = true;
    copyRules(*custom, *action);
    return action;
}

bool playerActionSystem::isCustomActionWaiting(const std::string& actionName) const {
    const auto custom = findCustomAction(actionName);
    return custom && actionFoundWaitingResume && includesAction(*custom, actionFoundWaitingResume);
}

/// Also one that he might not begin now.
void playerActionSystem::stopCustomAction(const std::string& actionName) {
    const auto custom = findCustomAction(actionName);
    if (!custom) return;
    std::erase_if(actionSystemListStoredToPlay, [&](const auto& action) { return includesAction(*custom, action); });
    if (isCustomActionWaiting(actionName)) removeActionFoundWaitingToPlayerResume();
    if (!currentActionSystem || !includesAction(*custom, currentActionSystem)) return;
    isBusy() ? interruptAction() : withdrawOffer();
}

void playerActionSystem::enableOrDisableCustomActionByName(const std::string& actionName, bool state) {
    if (const auto custom = findCustomAction(actionName)) custom->stateEnabled = state;
}

void playerActionSystem::setCustomActionTransform(const std::string& actionName, ref<transform> newTransform) {
    const auto custom = findCustomAction(actionName);
    if (!custom || !custom->stateEnabled) return;
    for (const auto& action : custom->useRandomActionSystemList ? custom->randomActionSystemList : std::vector{custom->mainActionSystem})
        if (action) action->setCustomActionTransform(newTransform);
}

void playerActionSystem::updateActionList(bool updatingListIngame) {
    auto& categories = customActionStateCategoryInfoList;
    if (categories.empty()) {
        categories.push_back(std::make_shared<customActionStateCategoryInfo>());
        categories.back()->Name = "Action List";
        categories.back()->actionStateInfoList = customActionStateInfoList;
    }
    customActionStateInfoDictionaryList.clear();
    std::string report;
    for (std::size_t c = 0; c < categories.size(); ++c) {
        report += "Category " + categories[c]->Name + "\n\n";
        const auto& actions = categories[c]->actionStateInfoList;
        for (std::size_t a = 0; a < actions.size(); ++a) {
            customActionStateInfoDictionaryList.push_back({actions[a]->Name, static_cast<int>(c), static_cast<int>(a)});
            report += "Action " + actions[a]->Name + "\n";
        }
        report += "\n\n\n\n";
    }
    const std::string count = toText(static_cast<int>(customActionStateInfoDictionaryList.size()));
    if (!updatingListIngame)
        logInformation(report + "\n\nCustom Action List Updated with a total of " + count + " actions configured", this);
}

void playerActionSystem::checkActions() {
    std::vector<std::string> names;
    for (const auto& category : customActionStateCategoryInfoList)
        for (const auto& custom : category->actionStateInfoList) names.push_back(custom->Name);
    const auto count = [&](const std::string& name) { return std::ranges::count(names, name); };
    for (const auto& custom : customActionStateInfoList) {
        if (!count(custom->Name)) logInformation(custom->Name + " not found", this);
        if (count(custom->Name) > 2) logInformation(custom->Name + " duplicated", this);
    }
    for (const auto& name : names)
        if (count(name) > 1) logInformation(name + " duplicated", this);
    logInformation("actions counter " + toText(static_cast<int>(names.size())), this);
}
