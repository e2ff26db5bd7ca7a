// While an act has the character, whatever would fight the animation rests; and however the act ends, it gives all of it back.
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
    trace("Pause player " + mainPlayerController->object().name);
    holdForStep();
    takeGrabbedObject();
    if (!record.isLaterStep) takeForAct();
    allowsNoOtherAct = step->pauseActivationOfOtherCustomActions;
    eventOnStartAction();
}

void playerActionSystem::holdForStep() {
    const actionInfo& step = *currentActionInfo;
    playerController& body = *mainPlayerController;
    // What an earlier step has taken rests until the end of its act; what only an act needs that this one cuts short does not.
    const bool isNewAct = std::exchange(record.system, currentActionSystem) != currentActionSystem;
    const std::pair<held, bool> needed[] = {
        {held::acting, true}, {held::headTracking, true}, {held::movingAct, step.actionUsesMovement}, {held::rootMotion, step.forceRootMotionDuringAction},
        {held::friction, step.setNoFrictionOnCollider}, {held::actionKeys, step.pausePlayerActionsInput}, {held::useKey, step.pauseInteractionButton},
        {held::look, step.pausePlayerCameraRotationInput}, {held::cameraKeys, step.pausePlayerCameraActionsInput},
        {held::viewChange, step.pausePlayerCameraViewChange}, {held::wheel, step.pausePlayerCameraMouseWheel}, {held::headBob, step.disableHeadBob},
        {held::gravity, step.disablePlayerGravity}, {held::groundCheck, step.disablePlayerGravity}, {held::solidBody, step.disablePlayerCollider},
        {held::capsule, step.disablePlayerColliderComponent}, {held::feet, step.disableIKOnFeet}, {held::hands, step.disableIKOnHands}};
    for (const auto& [what, isNeeded] : needed) {
        if (isNeeded) body.hold(what, this);
        else if (isNewAct) body.letGo(what, this);
    }
    if (step.pausePlayerMovementInput) holdMovement();
    else if (isNewAct) body.letGo(held::movement, this);
    const auto set = [&](void (playerController::*flag)(bool), bool isNeeded) { if (isNeeded || isNewAct) (body.*flag)(isNeeded); };
    set(&playerController::setActionCanHappenOnAirState, step.actionCanHappenOnAir);
    set(&playerController::setIgnoreCameraDirectionOnMovementState, step.ignoreCameraDirectionOnMovement);
    set(&playerController::setIgnoreCameraDirectionOnStrafeMovementState, step.ignoreCameraDirectionOnStrafeMovement);

    if (step.disablePlayerColliderComponent) record.colliderStaysOff = !step.enablePlayerColliderComponentOnActionEnd;
    if (mainHeadTrack) mainHeadTrack->setSmoothHeadTrackDisableState(true);
    if (mainHandsOnSurfaceIKSystem && step.disableIKOnHands) mainHandsOnSurfaceIKSystem->setSmoothBusyDisableActiveState(true);
    if (mainHeadbob && step.pauseHeadBob) mainHeadbob->stopAllHeadbobMovements();
    if (!step.disablePlayerGravity) return;
    body.overrideOnGroundAnimatorValue(stepDuration() + 0.5f);
    body.setPlayerOnGroundAnimatorStateOnOverrideOnGround(!step.disablePlayerOnGroundState);
    body.setPlayerVelocityToZero();
}
/// The legs heed nobody; they stop, come to rest or go on as they did, as the step wants.
void playerActionSystem::holdMovement() {
    const actionInfo& step = *currentActionInfo;
    playerController& body = *mainPlayerController;
    const bool stops = step.resetPlayerMovementInput || (step.removePlayerMovementInputValues && !step.resetPlayerMovementInputSmoothly);
    body.holdAt(held::movement, this, !stops);
    if (!stops && step.resetPlayerMovementInputSmoothly) body.smoothResetPlayerControllerInput();
}
void playerActionSystem::letGoOfBody() {
    playerController& body = *mainPlayerController;
    body.setActionCanHappenOnAirState(false);
    body.setAllowDownVelocityDuringActionState(false);
    body.setIgnoreCameraDirectionOnMovementState(false);
    body.setIgnoreCameraDirectionOnStrafeMovementState(false);
    body.setExtraCharacterVelocity({});
    body.setLastTimeFalling();
    if (mainHeadTrack) mainHeadTrack->setSmoothHeadTrackDisableState(false);
    body.letGoAll(this);
    if (!body.canPlayerMove()) body.resetPlayerControllerInput();  // a menu opened meanwhile: its steps end here
}

void playerActionSystem::resumePlayer() {
    if (!isBusy()) return;
    const auto system = currentActionSystem;
    const auto step = currentActionInfo;
    const bool alive = !mainPlayerController->isPlayerDead();
    freeCharacter(*step, alive);

    eventOnEndAction();
    if (system) system->checkEventOnEndAction();
    if (currentActionInfo == step) checkSetActionState();
    if (system && system->useEventAfterResumePlayer) run(raiseAfterResume(system));
    offerWaiting();
}
void playerActionSystem::freeCharacter(const actionInfo& step, bool alive) {
    trace("RESUMING");
    trace("resume player " + mainPlayerController->object().name);
    stopPlayAnimationRoutine();
    stopSetPlayerWalkState();
    giveMoverBack();
    setState(phase::offered);
    currentActionCategoryActive = "";
    allowsNoOtherAct = false;
    endAnimation();
    const bool wakesUp = record.AIWakesUp || step.resumeAIOnActionEnd;
    giveRecordBack(step, alive);
    letGoOfBody();
    if (mainHeadbob && (step.pauseHeadBob || step.disableHeadBob)) mainHeadbob->pauseHeadBodWithDelay(0.5f);
    if (!alive) return;
    if (mainAINavmesh && wakesUp) wakeAI(step);
}
void playerActionSystem::wakeAI(const actionInfo& lastStep) {
    mainAINavmesh->pauseAI(false);
    if (!lastStep.assignPartnerOnActionEnd || !mainAINavmesh->partnerLocated) return;
    mainAINavmesh->setTarget(mainAINavmesh->partner);
    mainAINavmesh->setTargetType(true, false);
}
routine playerActionSystem::raiseAfterResume(ref<actionSystem> system) {
    co_await seconds(0.1);
    if (system) system->checkEventAfterResumePlayer();
}

// Cut short

/// Nobody takes over from such an act: not the body that it leaves without collider, nor the mind that it leaves asleep.
void playerActionSystem::noteCut() {
    stopCheckActionEventInfoList();
    stopCheckSetObjectParent();
    mainPlayerController->disableOverrideOnGroundAnimatorValue();
    record.colliderStaysOff = false;
    record.AIWakesUp |= record.AIPaused;
}
void playerActionSystem::stopAllActions() {
    if (currentState == phase::waiting) withdrawOffer();
    if (!isBusy()) return;
    actionSystemListStoredToPlay.clear();
    cutAct();
}
void playerActionSystem::cutAct() {
    noteCut();
    resumePlayer();
    checkIfEventOnStopAction();
    checkDestroyAction();
    checkRemoveAction();
    if (currentActionSystem && !isBusy()) takeStepOfSystem();      // or it would go on there next time
}
void playerActionSystem::checkIfEventOnStopAction() { if (const auto step = ended.step ? ended.step : currentActionInfo) raiseStopped(step); }
void playerActionSystem::raiseStopped(shared<actionInfo> step) {
    if (step->useEventIfActionStopped) step->eventIfActionStopped();
    for (const auto& e : std::vector(step->eventInfoList)) if (e->callThisEventIfActionStopped) raise(*e);
}
void playerActionSystem::checkIfResumePlayerInAir() {
    if (mainPlayerController->isPlayerOnGround()) lastTimePlayerOnGround.set();
    else if (currentActionInfo->stopActionIfPlayerIsOnAir && lastTimePlayerOnGround.isOver(currentActionInfo->delayToStopActionIfPlayerIsOnAir)) stopAllActions();
}
void playerActionSystem::inputCheckIfResumePlayerOnJump() {
    if (!actionActive || !currentActionInfo->jumpCanResumePlayer || mainPlayerController->playerIsBusy()) return;
    stopAllActions();
    mainPlayerController->setJumpActive(!mainPlayerController->isPlayerOnGround());
}
void playerActionSystem::resetAllActionStates() {
    const auto step = currentActionInfo;
    noteCut();
    if (isBusy()) freeCharacter(*step, !mainPlayerController->isPlayerDead());
    removeActionFoundWaitingToPlayerResume();
    forgetCurrentAction();
    ended = {};
}
