// While an action has the character, whatever would fight the animation rests; and however the action ends, it gives all of it back.
#include "camera/headBob.h"
#include "character/actions/playerActionSystem.h"
#include "character/ik/handsOnSurfaceIKSystem.h"
#include "character/ik/headTrack.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/MVX_Utils.h"
#include "npc/movement/AINavMesh.h"

using held = playerController::held;

void playerActionSystem::pausePlayer() {
    const auto step = currentActionInfo;
    logDebug("Pause player " + mainPlayerController->object().name);
    holdForStep();
    dropOrKeepGrabbedObject();
    if (!savedState.isLaterStep) prepareCharacter();
    currentStepBlocksOthers = step->pauseActivationOfOtherCustomActions;
    eventOnStartAction();
}

void playerActionSystem::holdForStep() {
    const actionInfo& step = *currentActionInfo;
    playerController& controller = *mainPlayerController;
    // What earlier steps of this action hold stays held; what only an action needed that this one cuts short is let go.
    const bool isNewAction = std::exchange(savedState.heldForSystem, currentActionSystem) != currentActionSystem;
    const std::pair<held, bool> needed[] = {{held::inAction, true}, {held::headTracking, true},
            {held::inMovingAction, step.actionUsesMovement}, {held::rootMotion, step.forceRootMotionDuringAction},
            {held::friction, step.setNoFrictionOnCollider}, {held::actionKeys, step.pausePlayerActionsInput},
            {held::useKey, step.pauseInteractionButton}, {held::look, step.pausePlayerCameraRotationInput},
            {held::cameraKeys, step.pausePlayerCameraActionsInput}, {held::viewChange, step.pausePlayerCameraViewChange},
            {held::cameraZoom, step.pausePlayerCameraMouseWheel}, {held::headBob, step.disableHeadBob},
            {held::gravity, step.disablePlayerGravity}, {held::groundCheck, step.disablePlayerGravity},
            {held::solidBody, step.disablePlayerCollider}, {held::capsule, step.disablePlayerColliderComponent},
            {held::footIK, step.disableIKOnFeet}, {held::handIK, step.disableIKOnHands}};
    for (const auto& [what, isNeeded] : needed) {
        if (isNeeded) controller.hold(what, this);
        else if (isNewAction) controller.letGo(what, this);
    }
    if (step.pausePlayerMovementInput) holdMovement();
    else if (isNewAction) controller.letGo(held::movement, this);
    const auto set = [&](void (playerController::*setter)(bool), bool isNeeded) {
        if (isNeeded || isNewAction) (controller.*setter)(isNeeded);
    };
    set(&playerController::setActionCanHappenOnAirState, step.actionCanHappenOnAir);
    set(&playerController::setIgnoreCameraDirectionOnMovementState, step.ignoreCameraDirectionOnMovement);
    set(&playerController::setIgnoreCameraDirectionOnStrafeMovementState, step.ignoreCameraDirectionOnStrafeMovement);

    if (step.disablePlayerColliderComponent) savedState.colliderStaysOff = !step.enablePlayerColliderComponentOnActionEnd;
    if (mainHeadTrack) mainHeadTrack->setSmoothHeadTrackDisableState(true);
    if (mainHandsOnSurfaceIKSystem && step.disableIKOnHands) mainHandsOnSurfaceIKSystem->setSmoothBusyDisableActiveState(true);
    if (mainHeadbob && step.pauseHeadBob) mainHeadbob->stopAllHeadbobMovements();
    if (!step.disablePlayerGravity) return;
    controller.overrideOnGroundAnimatorValue(stepDuration() + 0.5f);
    controller.setPlayerOnGroundAnimatorStateOnOverrideOnGround(!step.disablePlayerOnGroundState);
    controller.setPlayerVelocityToZero();
}

/// No movement input counts. He stops, slows down or walks on as before, as the step wants.
void playerActionSystem::holdMovement() {
    const actionInfo& step = *currentActionInfo;
    playerController& controller = *mainPlayerController;
    const bool stops = step.resetPlayerMovementInput || (step.removePlayerMovementInputValues && !step.resetPlayerMovementInputSmoothly);
    controller.holdWithValue(held::movement, this, !stops);
    if (!stops && step.resetPlayerMovementInputSmoothly) controller.smoothResetPlayerControllerInput();
}

void playerActionSystem::releaseController() {
    playerController& controller = *mainPlayerController;
    controller.setActionCanHappenOnAirState(false);
    controller.setAllowDownVelocityDuringActionState(false);
    controller.setIgnoreCameraDirectionOnMovementState(false);
    controller.setIgnoreCameraDirectionOnStrafeMovementState(false);
    controller.setExtraCharacterVelocity({});
    controller.setLastTimeFalling();
    if (mainHeadTrack) mainHeadTrack->setSmoothHeadTrackDisableState(false);
    controller.letGoAll(this);
    if (!controller.canPlayerMove()) controller.resetPlayerControllerInput();  // a menu has opened meanwhile: he stops here
}

void playerActionSystem::resumePlayer() {
    if (!isBusy()) return;
    const auto system = currentActionSystem;
    const auto step = currentActionInfo;
    const bool alive = !mainPlayerController->isPlayerDead();
    releaseCharacter(*step, alive);

    eventOnEndAction();
    if (system) system->checkEventOnEndAction();
    if (currentActionInfo == step) checkSetActionState();
    if (system && system->useEventAfterResumePlayer) run(callEventAfterResume(system));
    offerWaitingAction();
}

void playerActionSystem::releaseCharacter(const actionInfo& lastStep, bool alive) {
    logDebug("RESUMING");
    logDebug("resume player " + mainPlayerController->object().name);
    stopPlayAnimationRoutine();
    stopSetPlayerWalkState();
    restoreNavigation();
    setState(phase::offered);
    currentActionCategoryActive = "";
    currentStepBlocksOthers = false;
    stopStepAnimation();
    const bool shouldResumeAI = savedState.resumesAI || lastStep.resumeAIOnActionEnd;
    restoreCharacterState(lastStep, alive);
    releaseController();
    if (mainHeadbob && (lastStep.pauseHeadBob || lastStep.disableHeadBob)) mainHeadbob->pauseHeadBodWithDelay(0.5f);
    if (!alive) return;
    if (mainAINavmesh && shouldResumeAI) resumeAI(lastStep);
}

void playerActionSystem::resumeAI(const actionInfo& lastStep) {
    mainAINavmesh->pauseAI(false);
    if (!lastStep.assignPartnerOnActionEnd || !mainAINavmesh->partnerLocated) return;
    mainAINavmesh->setTarget(mainAINavmesh->partner);
    mainAINavmesh->setTargetType(true, false);
}

routine playerActionSystem::callEventAfterResume(ref<actionSystem> system) {
    co_await seconds(0.1);
    if (system) system->checkEventAfterResumePlayer();
}

// Cut short

/// No later action gives back the collider or wakes the AI then, so the end of this one does.
void playerActionSystem::cleanUpInterruptedStep() {
    stopCheckActionEventInfoList();
    stopCheckSetObjectParent();
    mainPlayerController->disableOverrideOnGroundAnimatorValue();
    savedState.colliderStaysOff = false;
    savedState.resumesAI |= savedState.hasPausedAI;
}

void playerActionSystem::stopAllActions() {
    if (currentState == phase::awaitingCondition) withdrawOffer();
    if (!isBusy()) return;
    actionSystemListStoredToPlay.clear();
    interruptAction();
}

void playerActionSystem::interruptAction() {
    cleanUpInterruptedStep();
    resumePlayer();
    checkIfEventOnStopAction();
    checkDestroyAction();
    checkRemoveAction();
    if (currentActionSystem && !isBusy()) loadCurrentStep();  // or it would go on there next time
}

void playerActionSystem::checkIfEventOnStopAction() {
    if (const auto step = lastEndedAction.step ? lastEndedAction.step : currentActionInfo) callStopEvents(step);
}

void playerActionSystem::callStopEvents(shared<actionInfo> step) {
    if (step->useEventIfActionStopped) step->eventIfActionStopped();
    for (const auto& e : std::vector(step->eventInfoList))
        if (e->callThisEventIfActionStopped) callEvents(*e);
}

void playerActionSystem::stopIfInAir() {
    if (mainPlayerController->isPlayerOnGround()) lastTimePlayerOnGround.setToNow();
    else if (currentActionInfo->stopActionIfPlayerIsOnAir
            && lastTimePlayerOnGround.hasElapsed(currentActionInfo->delayToStopActionIfPlayerIsOnAir))
        stopAllActions();
}

void playerActionSystem::inputCheckIfResumePlayerOnJump() {
    if (!actionActive || !currentActionInfo->jumpCanResumePlayer || mainPlayerController->playerIsBusy()) return;
    stopAllActions();
    mainPlayerController->setJumpActive(!mainPlayerController->isPlayerOnGround());
}

void playerActionSystem::resetAllActionStates() {
    const auto step = currentActionInfo;
    cleanUpInterruptedStep();
    if (isBusy()) releaseCharacter(*step, !mainPlayerController->isPlayerDead());
    removeActionFoundWaitingToPlayerResume();
    forgetCurrentAction();
    lastEndedAction = {};
}
