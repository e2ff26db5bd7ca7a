// What the rope does in each physics step: it draws the character, or a thing.
#include "abilities/hook/grapplingHookSystem.h"
#include "abilities/hook/objectToAttractWithGrapplingHook.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/animation/animator.h"

routine grapplingHookSystem::runHook() {
    while (true) {
        co_await afterPhysicsStep();
        updateGrapplingHookState();
    }
}

void grapplingHookSystem::updateGrapplingHookState() {
    const bool isAttached = caughtObject && caughtObject->isActiveInScene(),
               isAttractableGone = attractingObjectActive && !currentobjectToAttractWithGrapplingHook;
    if (grapplingHookActive && (!isAttached || isAttractableGone)) removeHook();
    if (grapplingHookActive && attractingObjectActive) return applyAttractionForces();
    if (grapplingHookActive) {
        applyHookForces();
        notifyIfViewChanged();
    }
    if (!grapplingHookActive && checkinGrapplingHookCameraStateAfterDeactivate && mainPlayerController->isPlayerOnGround())
        restoreCameraState();
    if (!grapplingHookActive && !checkinGrapplingHookCameraStateAfterDeactivate) stopGrapplingHookRoutine();
}

// The character

void grapplingHookSystem::applyHookForces() {
    currentForceToApply = {};
    playerController& controller = *mainPlayerController;
    const vector3 up = playerControllerTransform->up(), offset = grapplingHookTipTransform->position() - chestPosition();
    currentDistance = length(offset);
    if (currentDistance > minDistanceToAttract) pullForceToApply = normalized(offset);
    else removeHook();  // and pulls on as before for this step
    currentMovementSpeed = increaseSpeedActive ? increasedMovementSpeed : regularMovementSpeed;
    const float forwardInput = controller.getVerticalInput();
    const vector3 forward = useVerticalMovementOnHook
            ? up * forwardInput
            : pullForceToApply * (ignoreBackWardsMovementOnHook ? clamp01(forwardInput) : forwardInput);
    movementDirection = (cross(up, pullForceToApply) * controller.getHorizontalInput() + forward) * inputMovementMultiplier;
    currentForceToApply = pullForceToApply * currentMovementSpeed + movementDirection;
    if (addVerticalFallingSpeed) currentForceToApply -= up * verticalFallingSpeed;
    controller.setExternalForceOnAir(currentForceToApply, airControlAmount);
    if (!grapplingHookActive) return;
    if (rotatePlayerTowardTargetDirection) turnBodyToward(projectOnPlane(pullForceToApply, up));
    if (!closeToReachTargetChecked && currentDistance < initialDistanceToTarget * minDistancePercentageToUseHookEndAction) {
        closeToReachTargetChecked = true;
        playHookAnimation(hookEndActionID, hookEndActionName);
    }
    checkIfObjectIsMoving();
}

void grapplingHookSystem::turnBodyToward(vector3 direction) {
    transform& body = *playerControllerTransform;
    angleToTargetDirection = direction == vector3::zero ? 0 : signedAngle(body.forward(), direction, body.up());
    if (std::fabs(angleToTargetDirection) > minAngleDifferenceToRotatePlayer)
        body.setRotation(rotation::about(body.up(), angleToTargetDirection * std::min(0.5f * rotatePlayerSpeed * frameTime(), 1.f))
                * body.rotation());
}

void grapplingHookSystem::notifyIfViewChanged() {
    if (!useEventsOnChangeCameraView || !mainPlayerCamera) return;
    const bool isFirstPerson = mainPlayerCamera->isFirstPersonActive();
    if (std::exchange(previoslyFirstPersonActive, isFirstPerson) != isFirstPerson)
        (isFirstPerson ? eventOnSetFirstPersonView : eventOnSetThirdPersonView)();
}

void grapplingHookSystem::checkIfObjectIsMoving() {
    if (!checkIfObjectStuck || !grapplingHookActive) return;
    const float distanceLeft = distance(playerControllerTransform->position(), grapplingHookTipTransform->position());
    if (!lastTimeObjectMoving.isSet()) {
        lastTimeObjectMoving.setToNow();
        lastDistanceToObject = distanceLeft;
    }
    if (!lastTimeObjectMoving.hasElapsed(timeToStopHookIfStuck)) return;
    lastTimeObjectMoving.setToNow();
    if (std::exchange(lastDistanceToObject, distanceLeft) > distanceLeft + minDistanceToCheckStuck) return;
    logInformation("position hasn't changed in " + toText(timeToStopHookIfStuck) + " time, stop hook", this);
    removeHook();
}

// A thing

void grapplingHookSystem::applyAttractionForces() {
    const objectToAttractWithGrapplingHook& attractable = *currentobjectToAttractWithGrapplingHook;
    const bool custom = attractable.useCustomForceAttractionValues;
    const vector3 offset = chestPosition() - grapplingHookTipTransform->position();
    currentDistance = length(offset);
    if (currentDistance <= (custom ? attractable.customMinDistanceToStopAttractObject : minDistanceToStopAttractObject)) {
        attractionHookRemovedByDistance = true;
        return removeHook();
    }
    currentMovementSpeed = increaseSpeedActive ? increasedAttractionForce : regularAttractionForce;
    currentForceToApply = normalized(offset) * currentMovementSpeed;
    const bool addsLift = custom ? attractable.customAddUpForceForAttraction : addUpForceForAttraction;
    if (addsLift
            && lastTimeHookActive.elapsed()
                    < (custom ? attractable.customAddUpForceForAttractionDuration : addUpForceForAttractionDuration))
        currentForceToApply += playerControllerTransform->up() * (custom ? attractable.customUpForceForAttraction : upForceForAttraction);
    if (const auto body = attractable.getRigidbodyToAttract()) body->setVelocity(currentForceToApply);
    checkIfObjectIsMoving();
}

// What the pull suspends and restores

void grapplingHookSystem::pauseOrResumePlayerState(bool state) {
    playerController& controller = *mainPlayerController;
    using held = playerController::held;
    controller.hold({held::gravity, held::groundCheck, held::fallDamage}, this, state);
    if (state) controller.setPlayerOnGroundState(false);
    if (mainGravitySystem) mainGravitySystem->setCameraShakeCanBeUsedState(!state);
    controller.setJumpLegExternallyActiveState(state);
    controller.setIgnoreExternalActionsActiveState(state);
    callStateEvents(state);
    setCameraState(state);
    if (mainPlayerCamera && changeFovOnHookActive) {
        if (state) mainPlayerCamera->setMainCameraFov(regulaFov, changeFovSpeed);
        else mainPlayerCamera->setOriginalCameraFov();
    }
    if (!state && applySpeedOnHookStop) controller.addExternalForce(currentForceToApply * extraSpeedOnHookStopMultiplier);
    if (mainPlayerCamera && useCameraShake) {
        if (state) mainPlayerCamera->setShakeCameraState(true, regularCameraShakeName);
        else mainPlayerCamera->stopShakeCamera();
    }
    if (state) playHookAnimation(hookStartActionID, hookStartActionName);
    if (setAnimatorState && mainAnimator) mainAnimator->setBool(actionActiveAnimatorName, state);
    if (rotatePlayerTowardTargetDirection) controller.setAddExtraRotationPausedState(state);
    if (state) previoslyFirstPersonActive = !controller.isPlayerOnFirstPerson();  // the first step says which it is
    else if (!checkinGrapplingHookCameraStateAfterDeactivate) stopGrapplingHookRoutine();
}

void grapplingHookSystem::playHookAnimation(int id, const std::string& stateName) {
    if (!setAnimatorState || !mainAnimator) return;
    mainAnimator->setInteger(actionIDAnimatorName, id);
    mainAnimator->crossFade(stateName, 0.1f);
}

void grapplingHookSystem::setCameraState(bool state) {
    if (!state) {
        checkinGrapplingHookCameraStateAfterDeactivate = keepCameraStateActiveWhileOnAir;
        if (!checkinGrapplingHookCameraStateAfterDeactivate) restoreCameraState();
        return;
    }
    if (!changeCameraStateOnThirdPerson || !mainPlayerCamera || mainPlayerCamera->isFirstPersonActive()
            || !mainPlayerCamera->isCameraTypeFree())
        return;
    mainPlayerCamera->hold(cameraStateNameOnGrapplingHookActivate, this);
}

void grapplingHookSystem::restoreCameraState() {
    checkinGrapplingHookCameraStateAfterDeactivate = false;
    if (mainPlayerCamera) mainPlayerCamera->letGo(this, cameraStateNameOnGrapplingHookDeactivate);
}

void grapplingHookSystem::inputIncreaseOrDecreaseMovementSpeed(bool state) {
    if (!grapplingHookEnabled || !grapplingHookActive) return;
    increaseSpeedActive = state;
    if (!mainPlayerCamera || attractingObjectActive) return;
    if (changeFovOnHookActive) mainPlayerCamera->setMainCameraFov(state ? increaseSpeedFov : regulaFov, changeFovSpeed);
    if (useCameraShake) mainPlayerCamera->setShakeCameraState(true, state ? increaseCamaraShakeName : regularCameraShakeName);
}
