// Playing a step of an action: the character turns, slides to its place, and the animation has the body until its time is over.
#include "blocks/easedMove.h"
#include "blocks/ground.h"
#include "character/actions/playerActionSystem.h"
#include "character/locomotion/movementLimits.h"
#include "character/locomotion/playerControllerHeld.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "npc/movement/AINavMesh.h"
#include "platform/physics/capsuleCollider.h"

using held = playerController::held;

// The local copies of system and step matter because the event sent below, or the start of a walk,
// can change which action is current before the last lines run.
void playerActionSystem::playAnimation() {
    const auto system = currentActionSystem;
    const auto step = currentActionInfo;
    // An action that doesn't play in this view ends if it was already active, and otherwise
    // returns before anything of the character has been touched.
    if (!playsInThisView(*system)) return actionActive ? endAction() : void();
    // This has to come before the two lines that make the player stand up and pause the AI: it
    // reads the crouch and the navmesh state as they were.
    saveCrouchAndAI();
    if (step->getUpIfPlayerCrouching) mainPlayerController->setCrouchState(false);
    system->checkSendCurrentPlayerOnEvent(&mainPlayerController->object());
    if (step->pauseAIOnActionStart && mainAINavmesh) mainAINavmesh->pauseAI(true);  // the walk to the action's place moves it all the same
    // A walk that belongs before the action replaces the direct start here. One that belongs at
    // the end is left to endStep, which passes true instead of false.
    if (step->usePlayerWalkTarget && !step->useWalkAtTheEndOfAction) setPlayerWalkState(false);
    else activateAnimation();
    if (system) system->checkEventOnStartAction();
}

// The old routine is stopped first, so that two of them can't turn and slide the character at the
// same time. The state is set before pausePlayer so that the test afterwards can tell whether this
// start still counts.
void playerActionSystem::activateAnimation() {
    stopPlayAnimationRoutine();
    setState(phase::preparing);
    pausePlayer();  // its event may have ended this action, or begun the next one
    if (currentState == phase::preparing && !animationRoutine.running()) animationRoutine = playAnimationRoutine();
}

// A routine stopped in the middle of a turn doesn't reach the closing lines of
// turnToFacingDirection, so the turn override is cleared here, or the character would go on
// turning.
void playerActionSystem::stopPlayAnimationRoutine() {
    if (!animationRoutine.running()) return;
    animationRoutine.stop();
    mainPlayerController->setOverrideTurnAmount(0, false);
}

// The stages run strictly one after the other: turn, slide, delay, wait for the animator, start.
// Each co_await gives control back until its stage is done, and the copied step keeps them all on
// the same settings.
routine playerActionSystem::playAnimationRoutine() {
    const auto step = currentActionInfo;
    const std::string& name = mainPlayerController->object().name;
    logDebug(name + " check to face direction " + toText(now()));
    if (step->setPlayerFacingDirection) co_await turnToFacingDirection();
    logDebug("check to adjust position " + toText(now()));
    if (step->usePositionToAdjustPlayer)
        co_await moveToTarget(playerTransform, step->positionToAdjustPlayer, step->adjustPlayerPositionSpeed, false);
    logDebug(toText(now()) + " " + name + " activating delay " + toText(step->delayToPlayAnimation));
    // A delay of zero or less is skipped without waiting, so the routine goes on in the same
    // frame.
    if (step->delayToPlayAnimation > 0) co_await seconds(step->delayToPlayAnimation);
    // A blend still running on the actions layer is allowed to finish before the new animation is
    // requested. A disabled animator ends the wait at once, and after 5 seconds the step starts
    // regardless.
    if (!step->ignoreAnimationTransitionCheck && mainAnimator) {
        constexpr double timeout = 5;
        timestamp waitStart;
        waitStart.setToNow();
        while (mainAnimator->isEnabled() && mainAnimator->isInTransition(actionsLayerIndex) && !waitStart.hasElapsed(timeout))
            co_await nextFrame();
    }
    startStepAnimation();
}

void playerActionSystem::startStepAnimation() {
    const auto step = currentActionInfo;
    logDebug(mainPlayerController->object().name + " set last time animation played for " + step->actionName + " " + toText(now()));
    // This is the zero point for both the end of the step in endStepIfOver and the 0.1 second
    // check in updateActionRootMotion.
    lastTimeAnimationPlayed = gameTime().time;
    setState(phase::playing);
    if (step->useMovementInput) actionMovementInputActive = true;
    // The mark is put on the ground before the clip starts, because applyRootMotion later reads
    // its position as the goal for target matching.
    if (step->useRaycastToAdjustMatchTransform && step->matchTargetTransform)
        snapToGround(*step->matchTargetTransform, playerTransform->up(), step->layerForRaycast);
    if (step->disableAnyStateConfiguredWithExitTime) checkDisableHasExitTimeAnimator();
    if (mainAnimator) {
        // A step without an ID writes 0, which also clears a value left by the step before it.
        mainAnimator->setInteger(animatorParameters.id, step->useActionID ? step->actionID : 0);
        // An upper body action raises its own flag and leaves the regular one as it is, unless the
        // system asks for that one to be switched off.
        if (currentActionSystem->animationUsedOnUpperBody) {
            mainAnimator->setBool(animatorParameters.activeUpperBody, true);
            if (currentActionSystem->disableRegularActionActiveState) mainAnimator->setBool(animatorParameters.active, false);
        } else mainAnimator->setBool(animatorParameters.active, true);
        if (step->useActionName) mainAnimator->crossFade(step->actionName, 0.1f);
    }
    checkActionEventInfoList();
    checkSetObjectParent();
    checkSetActionState();
}

// Before the animation

/// By its own legs, a physics step at a time, so that it ends alike at any frame rate.
routine playerActionSystem::turnToFacingDirection() {
    constexpr double timeout = 10;  // one that cannot finish must not hold the character for ever
    const auto step = currentActionInfo;
    const auto& target = step->playerFacingDirectionTransform;
    if (!target) co_return;
    // The direct way sets the whole rotation and returns before strafing is held or the phase
    // changes, so there is nothing to undo.
    if (step->adjustRotationAtOnce) {
        playerTransform->setRotation(target->rotation());
        co_return;
    }
    // Read before the hold on the next line, after which strafing would count as held in any case.
    const bool strafingWasFree = !mainPlayerController->isHeld(held::strafing);
    mainPlayerController->hold(held::strafing, this);
    setState(phase::turning);
    timestamp turnStart;
    for (turnStart.setToNow(); target && mainPlayerController->usingAnimator && !mainPlayerController->firstPersonActive;
            co_await afterPhysicsStep()) {  // in first person the eyes lead the body
        if (turnStart.hasElapsed(timeout)) {
            logDebug("too much loops, ending rotation");
            break;
        }
        // each time, since others may turn by the same mark
        if (step->adjustFacingDirectionBasedOnPlayerPosition && step->facingDirectionPositionTransform) {
            // The mark is moved onto the player and then aimed at the other transform, so its
            // forward becomes the direction from the player to that point.
            target->setPosition(playerTransform->position());
            target->lookAt(step->facingDirectionPositionTransform->position(), playerTransform->up());
        }
        // The target's forward is flattened onto the plane the character stands on. Without that,
        // a mark tilted up or down would leave an angle that turning about the up axis can't
        // remove.
        const float angle =
                signedAngle(playerTransform->forward(), projectOnPlane(target->forward(), playerTransform->up()), playerTransform->up());
        if (std::fabs(angle) <= step->minRotationAngle) break;
        // The remaining angle in radians is capped above here and below on the next line. With
        // limits of 0.3 and 1, 90 degrees gives 1.57 and so 1, while -10 degrees gives 0.17 and so
        // -0.3. The lower limit keeps the turn from creeping near its end.
        const float turn = std::min(std::fabs(angle) * degreesToRadians, step->maxRotationAmount);
        mainPlayerController->setOverrideTurnAmount(signOf(angle) * std::max(turn, step->minRotationAmount), true);
    }
    // Every way out of the loop passes here, including the timeout and a target that vanished, so
    // no turn is left over for the slide that may follow.
    mainPlayerController->setOverrideTurnAmount(0, false);
    // A step with pauseStrafeState keeps its hold beyond the turn.
    if (strafingWasFree && !step->pauseStrafeState) mainPlayerController->letGo(held::strafing, this);
    setState(phase::preparing);
}

/// To a place that may move meanwhile.
routine playerActionSystem::moveToTarget(ref<transform> movedTransform, ref<transform> target, float speed, bool inLocalSpace) {
    const auto positionOf = [=](const ref<transform>& t) { return inLocalSpace ? t->localPosition() : t->position(); };
    const auto rotationOf = [=](const ref<transform>& t) { return inLocalSpace ? t->localRotation() : t->rotation(); };
    if (!movedTransform || !target) co_return;
    // The distance is measured once, at the start. Later movement of the target changes where the
    // body goes, not the ease that was set up.
    easedMove ease = easedMove::atSpeed(distance(positionOf(movedTransform), positionOf(target)), speed);
    for (float deltaTime = 0; movedTransform && target; deltaTime = frameTime()) {
        const float lerpFactor = ease.nextLerpFactor(deltaTime);
        // The blend starts from the present pose, not from the first one, so the factor is a share
        // of the way still left and a moving target is followed.
        const vector3 position = lerp(positionOf(movedTransform), positionOf(target), lerpFactor);
        const rotation orientation = slerp(rotationOf(movedTransform), rotationOf(target), lerpFactor);
        if (inLocalSpace) movedTransform->setLocalPose(position, orientation);
        else movedTransform->setPose(position, orientation);
        // The move ends by closeness, not by time, and both position and rotation must be near
        // enough. A body in place but still turned away goes on for another frame.
        if (distance(position, positionOf(target)) < 0.01f && angleBetween(orientation, rotationOf(target)) < 0.2f) co_return;
        co_await nextFrame();
    }
}

// While it plays

void playerActionSystem::updateActionRootMotion() {
    if (!actionActive || !mainAnimator) return;
    const auto& step = *currentActionInfo;
    // For a start at 12.0 this turns true after 12.1, which gives the animator a moment to see the
    // ID before it can be cleared.
    const bool hasBegun = gameTime().time > lastTimeAnimationPlayed + 0.1;
    if (step.useActionID && playingAnimation) {
        const bool clearsIDAtOnce = step.removeActionIDValueImmediately && hasBegun;
        // Once the named state has been reached the ID has done its work. Setting it back to 0
        // makes it a single request instead of a lasting one.
        if (clearsIDAtOnce || mainAnimator->isInState(step.actionName, actionsLayerIndex))
            mainAnimator->setInteger(animatorParameters.id, 0);
    }
    if (!step.actionUsesMovement) {
        if (playingAnimation) applyRootMotion();
    } else if (step.adjustRotationDuringMovement) alignWithTarget();
}

void playerActionSystem::applyRootMotion() {
    const auto& step = *currentActionInfo;
    if (step.adjustPlayerPositionRotationDuring) {
        if (const auto& target = step.matchTargetTransform)
            matchTarget(target->position(), target->rotation(), step.mainAvatarTarget, step.matchTargetPositionWeightMask,
                    step.matchTargetRotationWeightMask, step.matchStartValue, step.matchEndValue);
        // With a rotation weight of 0 the matching leaves the rotation alone, so it is set here:
        // eased towards the player target, or taken straight from the clip's root.
        if (step.matchTargetRotationWeightMask == 0) {
            if (step.matchPlayerRotation) alignWithTarget();
            else playerTransform->setRotation(mainAnimator->motion().rootRotation);
        }
    }
    // Characters are handled first and walls last, so a sideways shift around another character is
    // still checked against the wall beside it.
    const vector3 movement =
            collideAndSlide(slideAlongCharacters(*mainPlayerController, mainAnimator->motion().rootPosition - playerTransform->position()));
    const auto fighter = object().get<grabbedObjectMeleeAttackSystem>();
    playerTransform->move(fighter && fighter->isAttackInProcess() ? stopAtEdge(*mainPlayerController, movement) : movement);
}

/// Clips know no walls. A solid body goes along them, and over what a foot can step on.
vector3 playerActionSystem::collideAndSlide(vector3 movement) const {
    const auto& capsule = mainPlayerController->capsule;
    if (!capsule || !capsule->isEnabled() || capsule->isTrigger) return movement;
    constexpr float stepHeight = 0.3f, gap = 0.05f;  // what the body touches already would not be met
    const vector3 up = playerTransform->up(), feet = playerTransform->position();
    // For radius 0.3 and height 1.8 the sphere centres lie at 0.6 and 1.5 and the cast radius is
    // 0.25, so the sweep begins 0.35 above the feet and passes over low steps. The std::max keeps
    // the top centre from sinking below the lower one when the capsule is short.
    const float castRadius = capsule->radius - gap, top = std::max(capsule->height - capsule->radius, stepHeight + capsule->radius);
    rayHit wall;
    // The second round finds a wall that the first slide leads into, as in a corner. Zero movement
    // must end the loop, since the code below divides by its length.
    for (int slide = 0; slide < 2 && !(movement == vector3::zero); ++slide) {
        if (!findSolid(feet + up * (stepHeight + capsule->radius), feet + up * top, castRadius, movement, wall, length(movement) + gap,
                    mainPlayerController->layer)
                || isDynamic(wall.body))
            break;
        // The hit distance along the path is turned into a distance straight towards the wall,
        // less the gap. Moving 0.2 head-on with a hit at 0.15 gives a clearance of 0.1, so 0.1 is
        // taken back and the part along the wall stays whole.
        const float approach = -dot(movement, wall.normal), clearance = std::max(wall.distance * approach / length(movement) - gap, 0.f);
        movement += wall.normal * std::max(approach - clearance, 0.f);
    }
    return movement;
}

// The exponential makes the turn independent of frame rate: at speed 10, one frame of 0.02 covers
// about 18 percent of the way, and so do two frames of 0.01 together.
void playerActionSystem::alignWithTarget() {
    const auto& target = currentActionInfo->playerTargetTransform;
    if (target)
        playerTransform->setRotation(lerp(playerTransform->rotation(), target->rotation(),
                1 - std::exp(-currentActionInfo->matchPlayerRotationSpeed * frameTime())));
}

void playerActionSystem::matchTarget(vector3 matchPosition, rotation matchRotation, matchedPart avatarTarget, vector3 positionWeightMask,
        float rotationWeightMask, float normalizedStartTime, float normalizedEndTime) {
    if (mainAnimator->isMatchingTarget() || mainAnimator->isInTransition(actionsLayerIndex)) return;
    // Looped clips count past 1, so only the fraction is compared: 2.3 becomes 0.3 and still lies
    // before an end of 0.5. Once the window has passed, no new match is started in that round.
    if (normalizedEndTime < wrap(mainAnimator->normalizedTime(actionsLayerIndex), 1)) return;
    mainAnimator->matchTarget({matchPosition, matchRotation, avatarTarget, positionWeightMask, rotationWeightMask, normalizedStartTime,
            normalizedEndTime});
}

// When it is over

float playerActionSystem::stepDuration() const {
    const auto& step = *currentActionInfo;
    // A 2 second clip at speed 0.5 lasts 4 seconds. A speed of zero or less falls back to the
    // plain duration, which avoids the division.
    return step.animationSpeed > 0 ? step.animationDuration / step.animationSpeed : step.animationDuration;
}

// The start time is pushed forward by the share of the frame that the animator didn't play: all of
// it at speed 0, half at 0.5, none at 1 or above.
void playerActionSystem::endStepIfOver() {
    // a slower animation takes longer, a paused one does not end
    if (mainAnimator) lastTimeAnimationPlayed += frameTime() * (1 - clamp01(mainAnimator->speed));
    const double overtime = gameTime().time - lastTimeAnimationPlayed - stepDuration();
    if (overtime <= 0) return;
    logDebug("Animation duration " + toText(static_cast<float>(overtime)));
    endStep();
}

void playerActionSystem::endStep() {
    const auto step = currentActionInfo;
    const int next = currentActionInfoIndex + (step->increaseActionIndexAfterComplete ? 1 : 0);
    // Set before a following step starts, because saveCrouchAndAI recognises a later step by this
    // phase.
    setState(phase::stepEnded);
    if (step->resumePlayerAfterAction) {
        logDebug("resume player action action state reached, checking next state");
        return step->usePlayerWalkTarget && step->useWalkAtTheEndOfAction ? setPlayerWalkState(true) : endAction();
    }
    const bool stays = step->stayInState && !step->waitForNextPlayerInteractionButtonPress;
    // With three steps, index 2 leads to 3, which is past the end, so the action ends unless the
    // step is meant to stay.
    if (next >= static_cast<int>(currentActionSystem->actionInfoList.size())) return stays ? void() : endAction();  // nothing follows
    // The index moves on even when the step stays or waits for input, while currentActionInfo
    // still points at the step just played.
    currentActionInfoIndex = next;
    if (stays) return;
    if (step->waitForNextPlayerInteractionButtonPress) return setState(phase::awaitingInput);
    // Without increaseActionIndexAfterComplete this is the same step again, which then repeats.
    currentActionInfo = currentActionSystem->actionInfoList[next];
    currentActionName = currentActionInfo->Name;
    playAnimation();
}

void playerActionSystem::stopStepAnimation() {
    actionMovementInputActive = false;
    if (!mainAnimator) return;
    mainAnimator->setInteger(animatorParameters.id, 0);
    for (const int parameter : {animatorParameters.active, animatorParameters.activeUpperBody}) mainAnimator->setBool(parameter, false);
}

void playerActionSystem::endAction() {
    resumePlayer();
    // Checked after resumePlayer and before the system may be destroyed or removed, since
    // rewinding needs it.
    if (lastEndedAction.step && lastEndedAction.step->resetActionIndexAfterComplete) rewindEndedAction();
    checkDestroyAction();
    checkRemoveAction();
}

void playerActionSystem::rewindEndedAction() {
    if (!lastEndedAction.system) return;
    lastEndedAction.system->resetCurrentActionInfoIndex();
    // The step is loaded again only if the character is idle and still has this system, so that a
    // newer action keeps its own.
    if (!isBusy() && currentActionSystem == lastEndedAction.system) loadCurrentStep();  // an event may have begun something else
}
