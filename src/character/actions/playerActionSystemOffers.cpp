#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerController.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/platform.h"

// What a character does next: what places offer it, what waits meanwhile, and what comes after an act.

static bool beginsByItself(const actionInfo& step) { return !step.useInteractionButtonToActivateAnimation && !step.animationTriggeredByExternalEvent; }

void playerActionSystem::trace(const std::string& text) const { if (showDebugPrint) logInformation(text, this); }

void playerActionSystem::setPlayerActionActive(ref<actionSystem> newActionSystem) { offer(newActionSystem, false); }

void playerActionSystem::setPlayerActionDeactivate(ref<actionSystem> newActionSystem) {
    if (isBusy() && newActionSystem == currentActionSystem) {
        leftMeanwhile = true;
        return;
    }
    std::erase(actionSystemListStoredToPlay, newActionSystem);
    if (newActionSystem == actionFoundWaitingResume) removeActionFoundWaitingToPlayerResume();
    if (newActionSystem == currentActionSystem) setPlayerActionDeactivate();
}
void playerActionSystem::setPlayerActionDeactivate() { if (!isBusy()) setState(state::none); }

/// Forced: it begins now or not at all. Otherwise it waits for its key, or for the end of the act that runs.
void playerActionSystem::offer(ref<actionSystem> newcomer, bool forced) {
    const auto step = newcomer ? newcomer->getCurrentactionInfo() : nullptr;
    if (!step) return;
    if (isBusy() && newcomer == currentActionSystem) {
        leftMeanwhile = false;
        if (forced) return playStep(currentActionInfoIndex);
        return trace(newcomer->object().name + " is already the current action system, avoiding to activate it again");
    }
    if (!newcomer->actionTransform) newcomer->actionTransform = &newcomer->object().transform;
    const bool begins = (forced || beginsByItself(*step)) && canPlay(*newcomer, *step) && playsInThisView(*newcomer);
    if (forced && !begins) return;
    if (isBusy()) {
        const bool cuts = forced || newcomer->canStopPreviousAction || mayInterrupt(*newcomer);
        if (!cuts || !begins || !conditionHolds(*step)) return forced ? void() : queue(newcomer);
    } else if (forced && currentState == state::offered && !currentActionSystem->ignorePlayerList && !beginsByItself(*currentActionInfo)) {
        queue(currentActionSystem);            // a lever is still there after a dodge
    }
    select(newcomer);
    if (currentActionSystem != newcomer) return;
    if (begins) begin();
    if (useEventOnActionDetected && currentState != state::waiting) eventOnActionDetected();
}
void playerActionSystem::queue(ref<actionSystem> newcomer) {
    actionFoundWaitingToPlayerResume = true;
    actionFoundWaitingResume = newcomer;
}
void playerActionSystem::removeActionFoundWaitingToPlayerResume() {
    actionFoundWaitingToPlayerResume = false;
    actionFoundWaitingResume = nullptr;
}
bool playerActionSystem::mayInterrupt(const actionSystem& newcomer) const {
    if (!newcomer.canInterruptOtherActionActive || !isBusy() || !currentActionSystem) return false;
    return newcomer.useCategoryToCheckInterrupt ? contains(newcomer.actionCategoryListToInterrupt, currentActionSystem->categoryName)
                                                : contains(newcomer.actionListToInterrupt, currentActionName);
}
void playerActionSystem::select(ref<actionSystem> newcomer) {
    const auto cut = isBusy() ? currentActionSystem : nullptr;
    const bool announced = mayInterrupt(*newcomer);
    if (cut) stopStep();
    horizontalInput = verticalInput = 0;
    rawHorizontalInput = rawVerticalInput = 0;
    updateAnimatorParemeters();

    currentActionSystem = newcomer;
    currentActionSystemSceneObject = &newcomer->object();
    currentActionSystemTransform = newcomer->actionTransform;
    currentActionInfoIndex = newcomer->currentActionInfoIndex;
    currentActionInfo = newcomer->getCurrentactionInfo();
    currentActionName = currentActionInfo->Name;
    const auto custom = customActionOf(newcomer);
    currentCustomActionName = custom ? custom->Name : "";
    leftMeanwhile = false;
    if (newcomer->addActionToListStoredToPlay && !contains(actionSystemListStoredToPlay, newcomer)) actionSystemListStoredToPlay.push_back(newcomer);
    setState(cut ? state::preparing : state::offered);
    trace("Assigning new current action info " + currentActionName);

    if (!announced) return;
    newcomer->eventOnInterrupOtherActionActive();
    if (cut && newcomer->useCategoryToCheckInterrupt && cut->useEventOnInterruptedAction) cut->eventOnInterruptedAction();
}
void playerActionSystem::stopStep() {
    stopPlayAnimationRoutine();
    stopCheckActionEventInfoList();
    stopSetPlayerWalkState();
}

// Beginning
bool playerActionSystem::canPlayAnimation() { return currentActionSystem && currentActionInfo && canPlay(*currentActionSystem, *currentActionInfo); }
bool playerActionSystem::canPlay(const actionSystem& act, const actionInfo& step) {
    const playerController& body = *mainPlayerController;
    if (!object().isActiveInScene() || body.isPlayerDead() || !body.canPlayerRagdollMove()) return false;
    if (step.checkIfPlayerOnGround && !body.isPlayerOnGround()) return false;
    if (step.checkPlayerToNotCrouch && body.isCrouching()) return false;
    if (step.checkIfPlayerCanGetUpFromCrouch && !body.playerCanGetUpFromCrouch()) return false;
    if (act.useMinDistanceToActivateAction && !usingAINavmesh) {
        currentDistanceToTarget = distance(act.actionTransform->position(), playerTransform->position());
        if (currentDistanceToTarget > act.minDistanceToActivateAction) return false;
    }
    if (usingAINavmesh ? step.checkUseMinAngleToActivateAction : act.useMinAngleToActivateAction) {
        currentAngleWithTarget = signedAngle(playerTransform->forward(), act.actionTransform->forward(), playerTransform->up());
        const float off = std::fabs(currentAngleWithTarget);
        if (off > act.minAngleToActivateAction && (!act.checkOppositeAngle || 180 - off > act.minAngleToActivateAction)) return false;
    }
    trace(body.object().name + " can play animation " + step.Name);
    return true;
}
bool playerActionSystem::checkConditionsToPlayAnimation() const { return actionFound && currentActionInfo && conditionHolds(*currentActionInfo); }
bool playerActionSystem::conditionHolds(const actionInfo& step) const {
    return !step.checkConditionsToStartActionOnUpdate || !step.playerMovingToStartAction || mainPlayerController->isPlayerMoving(0.4f);
}
bool playerActionSystem::playsInThisView(const actionSystem& act) const {
    if (!mainPlayerController->isPlayerOnFirstPerson() || act.changeCameraViewToThirdPersonOnAction || changeCameraViewToThirdPersonOnActionOnAnyAction) return true;
    trace("The action system is only used on third person for now. In the next update, the actions will be done in first person as well");
    return false;
}
void playerActionSystem::begin() {
    if (!isBusy() && currentActionInfo->checkConditionsToStartActionOnUpdate) setState(state::waiting);
    else playAnimation();
}
void playerActionSystem::playStep(int index) {
    const auto& steps = currentActionSystem->actionInfoList;
    if (index < 0 || index >= static_cast<int>(steps.size())) return;
    const auto step = steps[index];
    if (!canPlay(*currentActionSystem, *step) || (isBusy() && !conditionHolds(*step))) return;
    currentActionInfoIndex = index;
    currentActionInfo = step;
    currentActionName = step->Name;
    if (isBusy()) {
        stopStep();
        setState(state::preparing);
    }
    begin();
}
void playerActionSystem::playCurrentAnimation() {
    if (currentState == state::awaitingInput) return playStep(currentActionInfoIndex);
    if (currentState != state::offered || (beginsByItself(*currentActionInfo) && !usingAINavmesh) || !canPlayAnimation()) return;
    begin();
}
void playerActionSystem::forcePlayCurrentAnimation(int newCurrentActionInfoIndex) { if (actionFound) playStep(newCurrentActionInfoIndex); }
void playerActionSystem::inputPlayCurrentAnimation() {
    const auto& its = currentActionSystemSceneObject;
    if (!its || !mainUsingDevicesSystem || !mainUsingDevicesSystem->existInDeviceList(its) || !mainUsingDevicesSystem->isCurrentDeviceToUseFound(its))
        return trace("object not found or is not the current one to use in the using devices system");
    trace("pressing button to play current animation");
    playCurrentAnimation();
}

// What comes after an act
void playerActionSystem::forgetCurrentAction() {
    setState(state::none);
    currentActionSystem = nullptr;
    currentActionSystemSceneObject = nullptr;
    currentActionInfo = nullptr;
    currentActionName = "";
}
void playerActionSystem::checkDestroyAction() {
    if (!ended.step || !ended.step->destroyActionOnEnd) return;
    const auto over = std::exchange(ended, {}).system;
    if (!isBusy() && currentActionSystem == over) forgetCurrentAction();
    if (over) over->destroyAction();
}
void playerActionSystem::checkRemoveAction() {
    const auto over = std::exchange(ended, {});
    if (!over.step) return;
    std::erase(actionSystemListStoredToPlay, over.system);
    const bool removed = over.step->removeActionOnEnd;
    if (!isBusy() && currentActionSystem == over.system && (removed || leftMeanwhile)) forgetCurrentAction();
    if (!removed || !over.system) return;
    over.system->removePlayerFromList(&mainPlayerController->object());
    trace("remove action finished " + over.step->Name + " " + mainPlayerController->object().name);
    if (over.system->activateCustomActionAfterActionComplete) return activateCustomAction(over.system->customActionToActiveAfterActionComplete);
    if (actionFound || actionSystemListStoredToPlay.empty()) return;
    const auto next = actionSystemListStoredToPlay.front();
    if (next->playActionAutomaticallyIfStoredAtEnd) activateCustomAction(next->actionInfoList.front()->Name);
    else setPlayerActionActive(next);
}
