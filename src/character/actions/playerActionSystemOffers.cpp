#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerController.h"
#include "character/traversal/climbLedgeSystem.h"
#include "core/playerComponentsManager.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/physics/collider.h"

// What a character does next: what places offer it, what waits meanwhile, and what comes after an action.

static bool startsAutomatically(const actionInfo& step) {
    return !step.useInteractionButtonToActivateAnimation && !step.animationTriggeredByExternalEvent;
}

static bool waitsForRequest(const ref<actionSystem>& action) {
    const auto step = action ? action->getCurrentactionInfo() : nullptr;
    return step && !startsAutomatically(*step);
}

void playerActionSystem::logDebug(const std::string& text) const {
    if (showDebugPrint) logInformation(text, this);
}

void playerActionSystem::setPlayerActionActive(ref<actionSystem> newActionSystem) {
    if (newActionSystem && !newActionSystem->ignorePlayerList && !contains(nearbyActions, newActionSystem))
        nearbyActions.push_back(newActionSystem);
    offerOrStart(newActionSystem, false);
}

void playerActionSystem::setPlayerActionDeactivate(ref<actionSystem> newActionSystem) {
    std::erase(nearbyActions, newActionSystem);
    if (isBusy() && newActionSystem == currentActionSystem) return;
    std::erase(actionSystemListStoredToPlay, newActionSystem);
    if (newActionSystem == actionFoundWaitingResume) removeActionFoundWaitingToPlayerResume();
    if (newActionSystem == currentActionSystem) setPlayerActionDeactivate();
    offerNearbyAction();
}

void playerActionSystem::setPlayerActionDeactivate() {
    if (!isBusy()) setState(phase::none);
}

/// Forced: it begins now or not at all. Otherwise it waits for its key, or for the end of the action that runs.
void playerActionSystem::offerOrStart(ref<actionSystem> newAction, bool forced) {
    const auto step = newAction ? newAction->getCurrentactionInfo() : nullptr;
    if (!step) return;
    if (isBusy() && newAction == currentActionSystem) {
        if (!forced) return logDebug(newAction->object().name + " is already the current action system, avoiding to activate it again");
        if (currentState != phase::awaitingInput && needsInterruptEvents(*newAction) && canPlayStep(*newAction, *step))
            callInterruptEvents(newAction, newAction);
        return newAction && newAction == currentActionSystem ? playStep(currentActionInfoIndex) : void();
    }
    if (!newAction->actionTransform) newAction->actionTransform = &newAction->object().transform;
    const bool canBegin = (forced || startsAutomatically(*step)) && canPlayStep(*newAction, *step) && playsInThisView(*newAction);
    if (forced && !canBegin) return;
    if (isBusy()) {
        const bool mayInterrupt = forced || newAction->canStopPreviousAction || canInterrupt(*newAction);
        if (!mayInterrupt || !canBegin || !conditionHolds(*step)) return forced ? void() : setWaitingAction(newAction);
    }
    setCurrentAction(newAction);
    if (currentActionSystem != newAction) return;
    if (canBegin) playWhenReady();
    if (useEventOnActionDetected && !(currentState == phase::awaitingCondition && startsAutomatically(*step))) eventOnActionDetected();
}

/// After an action, what waits for its key is offered again. What starts automatically does so only as one enters.
void playerActionSystem::offerNearbyAction() {
    if (currentState != phase::none && (currentState != phase::offered || (currentActionSystem && !currentActionSystem->ignorePlayerList)))
        return;
    for (std::size_t i = nearbyActions.size(); i-- > 0;)
        if (waitsForRequest(nearbyActions[i])) return setCurrentAction(nearbyActions[i]);
}

void playerActionSystem::withdrawOffer() {
    setPlayerActionDeactivate();
    offerNearbyAction();
}

/// Triggers are not told when the capsule is switched off and comes back elsewhere. So what waits for a key is withdrawn, and
/// offered anew where it still is. What starts automatically is not, or it would throw him down again as he gets up.
void playerActionSystem::refreshNearbyActions() {
    if (!mainCollider) return;
    if (!mainCollider->isEnabled()) nearbyActionsStale = true;
    else if (!isBusy() && std::exchange(nearbyActionsStale, false))
        for (const auto& action : std::vector(nearbyActions))
            if (waitsForRequest(action)) action->setPlayerActionDeactivate(&mainPlayerController->object());
}

void playerActionSystem::setWaitingAction(ref<actionSystem> newAction) {
    actionFoundWaitingToPlayerResume = true;
    actionFoundWaitingResume = newAction;
}

void playerActionSystem::offerWaitingAction() {
    if (isBusy()) return;  // an event has begun another one
    const auto next = actionFoundWaitingResume;
    removeActionFoundWaitingToPlayerResume();
    if (!next || mainPlayerController->isPlayerDead()) return;
    logDebug("action waiting for resume to being activated");
    offerOrStart(next, next->ignorePlayerList);  // played by name: it awaits no key
}

void playerActionSystem::removeActionFoundWaitingToPlayerResume() {
    actionFoundWaitingToPlayerResume = false;
    actionFoundWaitingResume = nullptr;
}

bool playerActionSystem::canInterrupt(const actionSystem& newAction) const {
    if (!newAction.canInterruptOtherActionActive || !isBusy() || !currentActionSystem) return false;
    return newAction.useCategoryToCheckInterrupt ? contains(newAction.actionCategoryListToInterrupt, currentActionSystem->categoryName)
                                                 : contains(newAction.actionListToInterrupt, currentActionName);
}

/// One that can stop any action does it silently. Custom actions announce it, forced ones only if they are set so.
bool playerActionSystem::needsInterruptEvents(actionSystem& newAction) const {
    if (!canInterrupt(newAction)) return false;
    if (!newAction.canStopPreviousAction) return true;
    const auto custom = customActionOf(&newAction);
    return custom && (!newAction.canForceToPlayCustomAction || custom->canForceInterruptOtherActionActive);
}

void playerActionSystem::callInterruptEvents(ref<actionSystem> newAction, ref<actionSystem> interrupted) {
    const bool notifiesInterrupted = newAction->useCategoryToCheckInterrupt;
    newAction->eventOnInterrupOtherActionActive();
    if (notifiesInterrupted && interrupted && interrupted->useEventOnInterruptedAction) interrupted->eventOnInterruptedAction();
}

void playerActionSystem::setCurrentAction(ref<actionSystem> newAction) {
    const auto custom = customActionOf(newAction);
    const bool interrupts = isBusy(), needsEvents = needsInterruptEvents(*newAction);
    const auto previous = currentActionSystem;
    const auto interruptedStep = interrupts ? currentActionInfo : nullptr;
    if (needsEvents && newAction->useCategoryToCheckInterrupt)
        logDebug("action " + (custom ? custom->Name : newAction->object().name) + " can force stop " + currentActionName + " by category "
                + previous->categoryName);
    if (interrupts) {
        const auto endedBefore = lastEndedAction;
        stopStepRoutines();
        cleanUpInterruptedStep();
        stopStepAnimation();
        lastEndedAction = endedBefore;  // this one is cut, not over
    }
    horizontalInput = verticalInput = 0;
    rawHorizontalInput = rawVerticalInput = 0;
    updateAnimatorParemeters();

    currentActionSystem = newAction;
    currentActionSystemSceneObject = &newAction->object();
    currentActionSystemTransform = newAction->actionTransform;
    loadCurrentStep();
    currentCustomActionName = custom ? custom->Name : "";
    if (custom) currentActionCategoryActive = custom->categoryName;
    if (newAction->addActionToListStoredToPlay && !contains(actionSystemListStoredToPlay, newAction))
        actionSystemListStoredToPlay.push_back(newAction);
    setState(interrupts ? phase::preparing : phase::offered);
    logDebug("Assigning new current action info " + currentActionName);

    if (interruptedStep) callStopEvents(interruptedStep);
    if (needsEvents && newAction) callInterruptEvents(newAction, previous);
}

void playerActionSystem::loadCurrentStep() {
    currentActionInfoIndex = currentActionSystem->currentActionInfoIndex;
    currentActionInfo = currentActionSystem->getCurrentactionInfo();
    currentActionName = currentActionInfo->Name;
}

void playerActionSystem::stopStepRoutines() {
    stopPlayAnimationRoutine();
    stopCheckActionEventInfoList();
    stopSetPlayerWalkState();
}

// Beginning
bool playerActionSystem::canPlayAnimation() {
    return currentActionSystem && currentActionInfo && canPlayStep(*currentActionSystem, *currentActionInfo);
}

bool playerActionSystem::canPlayStep(const actionSystem& action, const actionInfo& step) {
    const playerController& controller = *mainPlayerController;
    if (!isEnabled() || !object().isActiveInScene() || controller.isPlayerDead() || !controller.canPlayerRagdollMove()) return false;
    if (const auto ledges = partOf(&controller.object(), &playerComponentsManager::mainClimbLedgeSystem);
            ledges && ledges->isBehaviorActive())
        return false;
    if (step.checkIfPlayerOnGround && !controller.isPlayerOnGround()) return false;
    if (step.checkPlayerToNotCrouch && controller.isCrouching()) return false;
    if (step.checkIfPlayerCanGetUpFromCrouch && !controller.playerCanGetUpFromCrouch()) return false;
    if (action.useMinDistanceToActivateAction && !usingAINavmesh) {
        currentDistanceToTarget = distance(action.actionTransform->position(), playerTransform->position());
        if (currentDistanceToTarget > action.minDistanceToActivateAction) return false;
    }
    if (usingAINavmesh ? step.checkUseMinAngleToActivateAction : action.useMinAngleToActivateAction) {
        currentAngleWithTarget = signedAngle(playerTransform->forward(), action.actionTransform->forward(), playerTransform->up());
        const float angle = std::fabs(currentAngleWithTarget);
        if (angle > action.minAngleToActivateAction && (!action.checkOppositeAngle || 180 - angle > action.minAngleToActivateAction))
            return false;
    }
    logDebug(controller.object().name + " can play animation " + step.Name);
    return true;
}

bool playerActionSystem::checkConditionsToPlayAnimation() const {
    return actionFound && currentActionInfo && conditionHolds(*currentActionInfo);
}

bool playerActionSystem::conditionHolds(const actionInfo& step) const {
    return !step.checkConditionsToStartActionOnUpdate || !step.playerMovingToStartAction || mainPlayerController->isPlayerMoving(0.4f);
}

bool playerActionSystem::playsInThisView(const actionSystem& action) const {
    if (!mainPlayerController->isPlayerOnFirstPerson() || action.changeCameraViewToThirdPersonOnAction
            || changeCameraViewToThirdPersonOnActionOnAnyAction)
        return true;
    logDebug(
            "The action system is only used on third person for now. In the next update, the actions will be done in first person as well");
    return false;
}

void playerActionSystem::playWhenReady() {
    if (!isBusy() && currentActionInfo->checkConditionsToStartActionOnUpdate) setState(phase::awaitingCondition);
    else playAnimation();
}

void playerActionSystem::playStep(int index) {
    const auto& steps = currentActionSystem->actionInfoList;
    if (index < 0 || index >= static_cast<int>(steps.size())) return;
    const auto step = steps[index];
    if (!canPlayStep(*currentActionSystem, *step) || (isBusy() && !conditionHolds(*step))) return;
    currentActionInfoIndex = index;
    currentActionInfo = step;
    currentActionName = step->Name;
    if (isBusy()) {
        stopStepRoutines();
        setState(phase::preparing);  // or it counts as `isLaterStep`
    }
    playWhenReady();
}

void playerActionSystem::playCurrentAnimation() {
    if (currentState == phase::awaitingInput) return playStep(currentActionInfoIndex);
    if (currentState != phase::offered || (startsAutomatically(*currentActionInfo) && !usingAINavmesh) || !canPlayAnimation()) return;
    playWhenReady();
}

void playerActionSystem::forcePlayCurrentAnimation(int newCurrentActionInfoIndex) {
    if (actionFound) playStep(newCurrentActionInfoIndex);
}

void playerActionSystem::inputPlayCurrentAnimation() {
    const auto isChosen = [&](const ref<sceneObject>& candidate) {
        return candidate && mainUsingDevicesSystem && mainUsingDevicesSystem->existInDeviceList(candidate)
                && mainUsingDevicesSystem->isCurrentDeviceToUseFound(candidate);
    };
    if (!isBusy() && !isChosen(currentActionSystemSceneObject))  // of several places here, another one is nearer
        for (const auto& action : std::vector(nearbyActions))
            if (action && isChosen(&action->object())) offerOrStart(action, false);
    if (!isChosen(currentActionSystemSceneObject))
        return logDebug("object not found or is not the current one to use in the using devices system");
    logDebug("pressing button to play current animation");
    playCurrentAnimation();
}

// What comes after an action
void playerActionSystem::forgetCurrentAction() {
    setState(phase::none);
    currentActionSystem = nullptr;
    currentActionSystemSceneObject = nullptr;
    currentActionInfo = nullptr;
    currentActionName = "";
}

void playerActionSystem::checkDestroyAction() {
    if (!lastEndedAction.step || !lastEndedAction.step->destroyActionOnEnd) return;
    const auto endedSystem = std::exchange(lastEndedAction, {}).system;
    if (!isBusy() && currentActionSystem == endedSystem) forgetCurrentAction();
    if (endedSystem) endedSystem->destroyAction();
}

void playerActionSystem::checkRemoveAction() {
    const auto endedAction = std::exchange(lastEndedAction, {});
    if (!endedAction.step) return;
    std::erase(actionSystemListStoredToPlay, endedAction.system);
    if (endedAction.step->removeActionOnEnd) std::erase(nearbyActions, endedAction.system);
    const bool isGone = endedAction.step->removeActionOnEnd || !endedAction.system
            || (!endedAction.system->ignorePlayerList && !contains(nearbyActions, endedAction.system));
    if (isGone && !isBusy() && currentActionSystem == endedAction.system) forgetCurrentAction();
    if (endedAction.step->removeActionOnEnd && endedAction.system) leaveAndPlayNext(*endedAction.system, *endedAction.step);
    offerNearbyAction();
}

void playerActionSystem::leaveAndPlayNext(actionSystem& removed, const actionInfo& lastStep) {
    removed.removePlayerFromList(&mainPlayerController->object());
    logDebug("remove action finished " + lastStep.Name + " " + mainPlayerController->object().name);
    if (removed.activateCustomActionAfterActionComplete) return activateCustomAction(removed.customActionToActiveAfterActionComplete);
    if (actionFound || actionSystemListStoredToPlay.empty()) return;
    const auto next = actionSystemListStoredToPlay.front();
    if (next->playActionAutomaticallyIfStoredAtEnd) activateCustomAction(next->actionInfoList.front()->Name);
    else offerOrStart(next, false);
}
