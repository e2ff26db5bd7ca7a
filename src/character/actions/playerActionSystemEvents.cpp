// What happens around an animation: events at their time, things that go into a hand, and the stick as the animation sees it.
#include "blocks/runTimedEvents.h"
#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerController.h"
#include "core/remoteEventSystem.h"
#include "input/playerInputManager.h"

void playerActionSystem::checkActionEventInfoList() {
    stopCheckActionEventInfoList();
    if (currentActionInfo->useEventInfoList) eventInfoListRoutine = checkActionEventInfoListRoutine();
}

void playerActionSystem::stopCheckActionEventInfoList() { eventInfoListRoutine.stop(); }

routine playerActionSystem::checkActionEventInfoListRoutine() {
    const auto step = currentActionInfo;
    co_await runTimedEvents(*this, step->eventInfoList, step->useAccumulativeDelay, [this](const actionInfo::eventInfo& entry) {
        callEvents(entry);
        return bool(currentActionInfo);
    });
}

void playerActionSystem::callEvents(const actionInfo::eventInfo& entry) {
    entry.eventToUse();
    if (entry.useRemoteEvent) remoteEventSystem::callEvents(mainRemoteEventSystem, {entry.remoteEventName});
    if (entry.sendCurrentPlayerOnEvent) entry.eventToSendCurrentPlayer(&mainPlayerController->object());
}

void playerActionSystem::checkSetActionState() {
    const auto step = currentActionInfo;
    if (!step || !step->setActionState) return;
    for (const auto& info : std::vector(actionStateInfoList))
        if (info->Name == step->actionStateName)
            (step->actionStateToConfigure ? info->eventToActivateState : info->eventToDeactivateState)();
}

void playerActionSystem::checkSetObjectParent() {
    if (currentActionInfo->setObjectParent) objectParentRoutine = checkSetObjectParentRoutine();
}

void playerActionSystem::stopCheckSetObjectParent() { objectParentRoutine.stop(); }

routine playerActionSystem::checkSetObjectParentRoutine() {
    const auto step = currentActionInfo;
    co_await seconds(step->waitTimeToParentObject);
    const auto& thing = step->objectToSetParent;
    const auto bone = mainAnimator ? mainAnimator->bone(step->boneParent) : nullptr;
    if (!thing || !bone) co_return;
    thing->setParent(bone);
    co_await moveToTarget(thing, step->bonePositionReference, step->setObjectParentSpeed, true);
}

void playerActionSystem::checkDisableHasExitTimeAnimator() {
    if (mainAnimator) disableHasExitTimeRoutine = pulseDisableExitTime();
}

routine playerActionSystem::pulseDisableExitTime() {
    struct pulse {  // off even when stopped
        ref<animator> target;
        int parameter;

        pulse(ref<animator> a, int p) : target(a), parameter(p) { target->setBool(parameter, true); }

        pulse(const pulse&) = delete;

        ~pulse() {
            if (target) target->setBool(parameter, false);
        }
    } guard(mainAnimator, animatorParameters.disableExitTime);

    co_await seconds(0.1);
}

// The stick

void playerActionSystem::getInputValuesForActionSystem() {
    if (!mainPlayerInputManager) return;
    axisValues = mainPlayerInputManager->getPlayerMovementAxis();
    rawAxisValues = mainPlayerInputManager->getPlayerRawMovementAxis();
    horizontalInput = axisValues.x;
    verticalInput = axisValues.y;
    rawHorizontalInput = static_cast<int>(rawAxisValues.x);
    rawVerticalInput = static_cast<int>(rawAxisValues.y);
    if (rawHorizontalInput != 0) lastHorizontalDirection = horizontalInput < -0.01f ? -1 : 1;
    if (rawVerticalInput != 0) lastVerticalDirection = verticalInput < -0.01f ? -1 : 1;
    updateAnimatorParemeters();
}

void playerActionSystem::updateAnimatorParemeters() {
    if (!mainAnimator) return;
    mainAnimator->setFloat(animatorParameters.horizontal, horizontalInput, inputLerpSpeed, gameTime().fixedStep);
    mainAnimator->setFloat(animatorParameters.vertical, verticalInput, inputLerpSpeed, gameTime().fixedStep);
    mainAnimator->setInteger(animatorParameters.rawHorizontal, rawHorizontalInput);
    mainAnimator->setInteger(animatorParameters.rawVertical, rawVerticalInput);
    updateLastDirectionValues();
}

void playerActionSystem::updateLastDirectionValues() {
    if (!mainAnimator) return;
    mainAnimator->setInteger(animatorParameters.lastHorizontal, lastHorizontalDirection);
    mainAnimator->setInteger(animatorParameters.lastVertical, lastVerticalDirection);
}

void playerActionSystem::setNewActionIDExternally(int newValue) {
    if (mainAnimator) mainAnimator->setInteger(animatorParameters.id, newValue);
}
