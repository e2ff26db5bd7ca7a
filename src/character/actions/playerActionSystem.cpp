#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerController.h"

void playerActionSystem::setState(phase next) {
    if (isBusy() && next < phase::walkingThere) lastEndedAction = {currentActionSystem, currentActionInfo};
    currentState = next;
    actionFound = next != phase::none;
    checkConditionsActive = next == phase::awaitingCondition;
    walkingToDirectionActive = next == phase::walkingThere || next == phase::walkingAway;
    actionActive = next >= phase::walkingAway;
    rotatingTowardFacingDirection = next == phase::turning;
    playingAnimation = next >= phase::playing;
    startAction = next == phase::playing;
    currentAnimationChecked = next > phase::playing;
    waitingForNextPlayerInput = next == phase::awaitingInput;
    customActionActive = isBusy() && !currentCustomActionName.empty();
}

void playerActionSystem::setActionFoundState(bool newState) {
    if (!isBusy()) setState(newState && currentActionSystem ? phase::offered : phase::none);
}

/// Before any start: others may want something of it in theirs.
void playerActionSystem::created() {
    animatorParameters = {.active = animatorId(actionActiveAnimatorName),
            .id = animatorId(actionIDAnimatorName),
            .activeUpperBody = animatorId(actionActiveUpperBodyAnimatorName),
            .horizontal = animatorId(horizontalAnimatorName),
            .vertical = animatorId(verticalAnimatorName),
            .rawHorizontal = animatorId(rawHorizontalAnimatorName),
            .rawVertical = animatorId(rawVerticalAnimatorName),
            .lastHorizontal = animatorId(lastHorizontalDirectionAnimatorName),
            .lastVertical = animatorId(lastVerticalDirectionAnimatorName),
            .disableExitTime = animatorId(disableHasExitTimeAnimatorName)};
    usingAINavmesh = bool(mainAINavmesh);
    if (customActionStateInfoDictionaryList.empty()) updateActionList(true);
}

void playerActionSystem::start() {
    if (setCurrentActionSystemManually && currentActionSystemToSetManually) initialOfferRoutine = offerInitialAction();
}

/// Most need the ground, and whoever has just come stands on none yet.
routine playerActionSystem::offerInitialAction() {
    const auto firstStep = currentActionSystemToSetManually->getCurrentactionInfo();
    if (firstStep && firstStep->checkIfPlayerOnGround) co_await until([this] { return mainPlayerController->isPlayerOnGround(); });
    if (currentActionSystemToSetManually) currentActionSystemToSetManually->activateCustomAction(&mainPlayerController->object());
}

void playerActionSystem::step() {
    if (currentState == phase::awaitingCondition && checkConditionsToPlayAnimation() && canPlayAnimation()) {
        setState(phase::offered);
        playAnimation();
    }
    if ((actionFound && actionMovementInputActive) || readInputValuesForActionSystemActiveState) getInputValuesForActionSystem();
    if (actionActive) stopIfInAir();
    else if (!isBusy()) restoreWeaponsAndPowers();
    refreshNearbyActions();
}

/// Timed here: the animator rests in first person.
void playerActionSystem::lateFrame() {
    if (currentState == phase::playing) endStepIfOver();
}

void playerActionSystem::switchedOff() {
    if (world().isClearing()) return;
    nearbyActionsStale = !object().isActiveInScene();
    removeActionFoundWaitingToPlayerResume();
    stopAllActions();
}
