#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerController.h"
#include "character/traversal/climbLedgeSystem.h"
#include "core/playerComponentsManager.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/physics/collider.h"

// What a character does next: what places offer it, what waits meanwhile, and what comes after an act.

static bool beginsByItself(const actionInfo& step) { return !step.useInteractionButtonToActivateAnimation && !step.animationTriggeredByExternalEvent; }
static bool waitsForKey(const ref<actionSystem>& place) {
    const auto step = place ? place->getCurrentactionInfo() : nullptr;
    return step && !beginsByItself(*step);
}

void playerActionSystem::trace(const std::string& text) const { if (showDebugPrint) logInformation(text, this); }

void playerActionSystem::setPlayerActionActive(ref<actionSystem> newActionSystem) {
    if (newActionSystem && !newActionSystem->ignorePlayerList && !contains(placesHere, newActionSystem)) placesHere.push_back(newActionSystem);
    offer(newActionSystem, false);
}
void playerActionSystem::setPlayerActionDeactivate(ref<actionSystem> newActionSystem) {
    std::erase(placesHere, newActionSystem);
    if (isBusy() && newActionSystem == currentActionSystem) return;
    std::erase(actionSystemListStoredToPlay, newActionSystem);
    if (newActionSystem == actionFoundWaitingResume) removeActionFoundWaitingToPlayerResume();
    if (newActionSystem == currentActionSystem) setPlayerActionDeactivate();
    offerPlace();
}
void playerActionSystem::setPlayerActionDeactivate() { if (!isBusy()) setState(phase::none); }

/// Forced: it begins now or not at all. Otherwise it waits for its key, or for the end of the act that runs.
void playerActionSystem::offer(ref<actionSystem> newcomer, bool forced) {
    const auto step = newcomer ? newcomer->getCurrentactionInfo() : nullptr;
    if (!step) return;
    if (isBusy() && newcomer == currentActionSystem) {
        if (!forced) return trace(newcomer->object().name + " is already the current action system, avoiding to activate it again");
        if (currentState != phase::awaitingInput && announcesCut(*newcomer) && canPlay(*newcomer, *step)) announceCut(newcomer, newcomer);
        return newcomer && newcomer == currentActionSystem ? playStep(currentActionInfoIndex) : void();
    }
    if (!newcomer->actionTransform) newcomer->actionTransform = &newcomer->object().transform;
    const bool begins = (forced || beginsByItself(*step)) && canPlay(*newcomer, *step) && playsInThisView(*newcomer);
    if (forced && !begins) return;
    if (isBusy()) {
        const bool cuts = forced || newcomer->canStopPreviousAction || mayInterrupt(*newcomer);
        if (!cuts || !begins || !conditionHolds(*step)) return forced ? void() : queue(newcomer);
    }
    select(newcomer);
    if (currentActionSystem != newcomer) return;
    if (begins) begin();
    if (useEventOnActionDetected && !(currentState == phase::waiting && beginsByItself(*step))) eventOnActionDetected();
}
/// A lever is still there after a dodge, and no news. What begins by itself does so only when one comes.
void playerActionSystem::offerPlace() {
    if (currentState != phase::none && (currentState != phase::offered || (currentActionSystem && !currentActionSystem->ignorePlayerList))) return;
    for (std::size_t i = placesHere.size(); i-- > 0;)
        if (waitsForKey(placesHere[i])) return select(placesHere[i]);
}
void playerActionSystem::withdrawOffer() {
    setPlayerActionDeactivate();
    offerPlace();
}
/// Areas do not hear of a capsule that is switched off and comes back elsewhere; where it still is, it comes anew. What begins
/// by itself stays as it was, or whoever it has thrown down would meet it again on getting up.
void playerActionSystem::leavePlacesUnseen() {
    if (!mainCollider) return;
    if (!mainCollider->isEnabled()) wasUnseen = true;
    else if (!isBusy() && std::exchange(wasUnseen, false))
        for (const auto& place : std::vector(placesHere)) if (waitsForKey(place)) place->setPlayerActionDeactivate(&mainPlayerController->object());
}
void playerActionSystem::queue(ref<actionSystem> newcomer) {
    actionFoundWaitingToPlayerResume = true;
    actionFoundWaitingResume = newcomer;
}
void playerActionSystem::offerWaiting() {
    if (isBusy()) return;                      // an event has begun another one
    const auto next = actionFoundWaitingResume;
    removeActionFoundWaitingToPlayerResume();
    if (!next || mainPlayerController->isPlayerDead()) return;
    trace("action waiting for resume to being activated");
    offer(next, next->ignorePlayerList);       // by name: its key was pressed already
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
/// What may stop anything does so silently. A name announces it, though; one that is forced only if it says so.
bool playerActionSystem::announcesCut(actionSystem& newcomer) const {
    if (!mayInterrupt(newcomer)) return false;
    if (!newcomer.canStopPreviousAction) return true;
    const auto custom = customActionOf(&newcomer);
    return custom && (!newcomer.canForceToPlayCustomAction || custom->canForceInterruptOtherActionActive);
}
void playerActionSystem::announceCut(ref<actionSystem> newcomer, ref<actionSystem> before) {
    const bool tellsBefore = newcomer->useCategoryToCheckInterrupt;
    newcomer->eventOnInterrupOtherActionActive();
    if (tellsBefore && before && before->useEventOnInterruptedAction) before->eventOnInterruptedAction();
}
void playerActionSystem::select(ref<actionSystem> newcomer) {
    const auto custom = customActionOf(newcomer);
    const bool cuts = isBusy(), announced = announcesCut(*newcomer);
    const auto before = currentActionSystem;
    const auto cutStep = cuts ? currentActionInfo : nullptr;
    if (announced && newcomer->useCategoryToCheckInterrupt)
        trace("action " + (custom ? custom->Name : newcomer->object().name) + " can force stop " + currentActionName + " by category " + before->categoryName);
    if (cuts) {
        const auto over = ended;
        stopStep();
        noteCut();
        endAnimation();
        ended = over;                          // this one is cut, not over
    }
    horizontalInput = verticalInput = 0;
    rawHorizontalInput = rawVerticalInput = 0;
    updateAnimatorParemeters();

    currentActionSystem = newcomer;
    currentActionSystemSceneObject = &newcomer->object();
    currentActionSystemTransform = newcomer->actionTransform;
    takeStepOfSystem();
    currentCustomActionName = custom ? custom->Name : "";
    if (custom) currentActionCategoryActive = custom->categoryName;
    if (newcomer->addActionToListStoredToPlay && !contains(actionSystemListStoredToPlay, newcomer)) actionSystemListStoredToPlay.push_back(newcomer);
    setState(cuts ? phase::preparing : phase::offered);
    trace("Assigning new current action info " + currentActionName);

    if (cutStep) raiseStopped(cutStep);
    if (announced && newcomer) announceCut(newcomer, before);
}
void playerActionSystem::takeStepOfSystem() {
    currentActionInfoIndex = currentActionSystem->currentActionInfoIndex;
    currentActionInfo = currentActionSystem->getCurrentactionInfo();
    currentActionName = currentActionInfo->Name;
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
    if (!isEnabled() || !object().isActiveInScene() || body.isPlayerDead() || !body.canPlayerRagdollMove()) return false;
    if (const auto ledges = partOf(&body.object(), &playerComponentsManager::mainClimbLedgeSystem); ledges && ledges->isBehaviorActive()) return false;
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
    if (!isBusy() && currentActionInfo->checkConditionsToStartActionOnUpdate) setState(phase::waiting);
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
        setState(phase::preparing);            // not one that follows by itself
    }
    begin();
}
void playerActionSystem::playCurrentAnimation() {
    if (currentState == phase::awaitingInput) return playStep(currentActionInfoIndex);
    if (currentState != phase::offered || (beginsByItself(*currentActionInfo) && !usingAINavmesh) || !canPlayAnimation()) return;
    begin();
}
void playerActionSystem::forcePlayCurrentAnimation(int newCurrentActionInfoIndex) { if (actionFound) playStep(newCurrentActionInfoIndex); }
void playerActionSystem::inputPlayCurrentAnimation() {
    const auto isChosen = [&](const ref<sceneObject>& place) {
        return place && mainUsingDevicesSystem && mainUsingDevicesSystem->existInDeviceList(place) && mainUsingDevicesSystem->isCurrentDeviceToUseFound(place);
    };
    if (!isBusy() && !isChosen(currentActionSystemSceneObject))        // of several places here, another one is nearer
        for (const auto& place : std::vector(placesHere)) if (place && isChosen(&place->object())) offer(place, false);
    if (!isChosen(currentActionSystemSceneObject)) return trace("object not found or is not the current one to use in the using devices system");
    trace("pressing button to play current animation");
    playCurrentAnimation();
}

// What comes after an act
void playerActionSystem::forgetCurrentAction() {
    setState(phase::none);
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
    if (over.step->removeActionOnEnd) std::erase(placesHere, over.system);
    const bool isGone = over.step->removeActionOnEnd || !over.system || (!over.system->ignorePlayerList && !contains(placesHere, over.system));
    if (isGone && !isBusy() && currentActionSystem == over.system) forgetCurrentAction();
    if (over.step->removeActionOnEnd && over.system) goOnAfter(*over.system, *over.step);
    offerPlace();
}
void playerActionSystem::goOnAfter(actionSystem& removed, const actionInfo& lastStep) {
    removed.removePlayerFromList(&mainPlayerController->object());
    trace("remove action finished " + lastStep.Name + " " + mainPlayerController->object().name);
    if (removed.activateCustomActionAfterActionComplete) return activateCustomAction(removed.customActionToActiveAfterActionComplete);
    if (actionFound || actionSystemListStoredToPlay.empty()) return;
    const auto next = actionSystemListStoredToPlay.front();
    if (next->playActionAutomaticallyIfStoredAtEnd) activateCustomAction(next->actionInfoList.front()->Name);
    else offer(next, false);
}
