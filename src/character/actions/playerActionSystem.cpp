#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerController.h"

void playerActionSystem::setState(state next) {
    if (isBusy() && next < state::walkingThere) ended = {currentActionSystem, currentActionInfo};
    currentState = next;
    actionFound = next != state::none;
    checkConditionsActive = next == state::waiting;
    walkingToDirectionActive = next == state::walkingThere || next == state::walkingAway;
    actionActive = next >= state::walkingAway;
    rotatingTowardFacingDirection = next == state::turning;
    playingAnimation = next >= state::playing;
    startAction = next == state::playing;
    currentAnimationChecked = next > state::playing;
    waitingForNextPlayerInput = next == state::awaitingInput;
    customActionActive = isBusy() && !currentCustomActionName.empty();
}
void playerActionSystem::setActionFoundState(bool newState) { if (!isBusy()) setState(newState && currentActionSystem ? state::offered : state::none); }

/// Before any start: others may want something of it in theirs.
void playerActionSystem::created() {
    parameters = {
        .active = animatorId(actionActiveAnimatorName), .id = animatorId(actionIDAnimatorName), .activeUpperBody = animatorId(actionActiveUpperBodyAnimatorName),
        .horizontal = animatorId(horizontalAnimatorName), .vertical = animatorId(verticalAnimatorName),
        .rawHorizontal = animatorId(rawHorizontalAnimatorName), .rawVertical = animatorId(rawVerticalAnimatorName),
        .lastHorizontal = animatorId(lastHorizontalDirectionAnimatorName), .lastVertical = animatorId(lastVerticalDirectionAnimatorName),
        .disableExitTime = animatorId(disableHasExitTimeAnimatorName)};
    usingAINavmesh = bool(mainAINavmesh);
    if (customActionStateInfoDictionaryList.empty()) updateActionList(true);
}
void playerActionSystem::start() {
    if (setCurrentActionSystemManually && currentActionSystemToSetManually) currentActionSystemToSetManually->activateCustomAction(&mainPlayerController->object());
}
void playerActionSystem::step() {
    if (currentState == state::waiting && checkConditionsToPlayAnimation() && canPlayAnimation()) {
        setState(state::offered);
        playAnimation();
    }
    if ((actionFound && actionMovementInputActive) || readInputValuesForActionSystemActiveState) getInputValuesForActionSystem();
    if (actionActive) checkIfResumePlayerInAir();
    else if (!isBusy()) giveWeaponsAndPowersBack();
    leavePlacesUnseen();
}
/// Here, since the animation pass rests in first person.
void playerActionSystem::lateFrame() { if (currentState == state::playing) checkEndOfStep(); }
void playerActionSystem::switchedOff() {
    if (world().isClosing()) return;
    wasUnseen = !object().isActiveInScene();
    removeActionFoundWaitingToPlayerResume();
    stopAllActions();
}
