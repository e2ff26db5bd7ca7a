/*
 * Starts, steers and ends a dash, and chooses the event that stands for it in third person. A key
 * press, a double tap seen by frame() or a custom direction has to pass canUseDash before
 * enableDashState stamps the start and fixes the direction. From then on frame() only runs
 * updateDash, until the time is up and disableDashState gives back what was taken. In first person
 * the dash overrides move input and speed; in third person it uses stamina and raises the events
 * of the current profile.
 */
#include "abilities/abilities/dashSystem.h"
#include "abilities/stats/staminaSystem.h"
#include "blocks/assignMissing.h"
#include "blocks/named.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "input/playerInputManager.h"

using held = playerController::held;
using direction = dashSystem::thirdPersonStrafeDashDirection;

void dashSystem::start() {
    assignMissing(object(), mainPlayerController, playerInput, mainStaminaSystem);
    setCurrentDashID(currentDashID);
}

void dashSystem::switchedOff() {
    if (!world().isClearing()) letGo();
}

void dashSystem::setDashEnabledState(bool state) {
    dashEnabled = state;
    if (!state) letGo();
}

// Profiles

void dashSystem::setCurrentDashID(int newValue) {
    currentDashID = newValue;
    if (showDebugPrint) logInformation("Setting new dash id " + toText(newValue));
    // A number that no profile has unmarks them all but leaves currentDashInfo as it was. If two
    // share it, both are marked and the later one is used.
    for (const auto& dash : dashInfoList) {
        dash->isCurrentState = dash->dashID == newValue;
        if (!dash->isCurrentState) continue;
        currentDashInfo = dash;
        if (showDebugPrint) logInformation("Setting new dash " + dash->Name);
    }
}

void dashSystem::setDashInfoOnThirdPersonPausedState(bool state, const std::string& dashInfoName) {
    if (const auto dash = firstNamed(dashInfoList, dashInfoName)) dash->dashOnThirdPersonPaused = state;
}

void dashSystem::setDashInfoOnThirdPersonPausedByStaminaState(bool state, const std::string& dashInfoName) {
    if (const auto dash = firstNamed(onlyWhere(dashInfoList, &dashInfo::useStamina), dashInfoName)) dash->dashOnThirdPersonPaused = state;
}

void dashSystem::setDashOnThirdPersonInTransitionState(bool state) {
    dashOnThirdPersonInTransition = state;
    if (!state) disableDashState();
}

// Whether it may, and whether it is wanted

bool dashSystem::checkIfActionToUseOnDashIsOnCategoryList() const {
    return contains(actionCategoryToUseDash, mainPlayerController->getCurrentActionCategoryActive());
}

bool dashSystem::canUseDash() const {
    if (!mainPlayerController || dashActive) return false;
    const playerController& controller = *mainPlayerController;
    if (!controller.canPlayerMove()
            && !(canUseDashWhileActionActive && controller.isActionActive() && checkIfActionToUseOnDashIsOnCategoryList()))
        return false;
    const bool firstPerson = controller.isPlayerOnFirstPerson();
    if (firstPerson ? !useDashOnFirstPerson : !useDashOnThirdPerson || dashOnThirdPersonPaused) return false;
    if (useDashCoolDown && !lastTimeDashActive.hasElapsed(dashCoolDownTime)) return false;
    // In the air a third person dash needs checkGroundPaused, while in first person it is enough
    // that onlyDashOnGround is off.
    return controller.isPlayerOnGround() || checkGroundPaused || (firstPerson && !onlyDashOnGround);
}

void dashSystem::inputActivateDashState() {
    if (!isEnabled() || !dashEnabled || !mainPlayerController) return;
    if (canUseDash()) enableDashState();
    else if (forgivesHands && (mainPlayerController->isPlayerOnGround() || !mainPlayerController->isPlayerOnFirstPerson()))
        bufferedDirection = inputDirection(), lastTimePressBuffered.setToNow();  // pressed just before the last roll or fall has ended
}

void dashSystem::activateDashStateWithoutGroundCheck() {
    // The pause lasts for this one call: if the press is merely buffered, the later try from
    // frame() checks the ground again.
    checkGroundPaused = true;
    inputActivateDashState();
    checkGroundPaused = false;
}

void dashSystem::activateDashStateWithCustomDirection(vector3 dashDirection) {
    if (!isEnabled() || !dashEnabled || !canUseDash()) return;
    // Set only around enableDashState, where callDashEvent prefers it to the input for the
    // strafing event. Left in place, it would also steer the dashes that follow.
    customDashDirection = vector2(dashDirection.x, dashDirection.y);
    enableDashState();
    customDashDirection.reset();  // for this one only
}

static bool isMovedByAI(const playerController& controller) {
    return controller.isCharacterUsedByAI() || controller.isPlayerNavMeshEnabled();
}

/// The raw input: the controller has it a step later, and not during an action.
vector2 dashSystem::inputDirection() const {
    if (!playerInput || isMovedByAI(*mainPlayerController)) return mainPlayerController->getRawAxisValues();
    const vector2 input = playerInput->getMoveInput();  // the call reads the devices, too
    if (!dashActive || !playerInput->overrideInputValuesActive)
        return input == vector2() && lastTimePressBuffered.elapsed() < 0.25f ? bufferedDirection : input;
    // During a dash the override holds what updateDash wrote, so his own input has to come from
    // the auxiliary axes.
    return playerInput->usingTouchControls ? playerInput->getAuxMovementAxis() : playerInput->getAuxRawMovementAxis();
}

vector3 dashSystem::toWorldDirection(vector2 input) const {
    return mainPlayerController->getCurrentForwardDirection() * input.y + mainPlayerController->getCurrentRightDirection() * input.x;
}

void dashSystem::frame() {
    if (!dashEnabled || !mainPlayerController) return;
    if (dashActive) return updateDash();
    // in air it waits one step
    if (!mainPlayerController->isPlayerOnGround() && lastTimePressBuffered.elapsed() > gameTime().fixedStep) lastTimePressBuffered.clear();
    // A longer input replaces the buffered one: after (1, 0) a second key may make it (1, 1), of
    // length 1.41, and letting one go does not shrink it back.
    if (lastTimePressBuffered.elapsed() < 0.25f) {
        // a second key may follow
        if (const vector2 input = inputDirection(); length(input) >= length(bufferedDirection)) bufferedDirection = input;
        // The buffer is cleared only after the try, as the dash may take its direction from it
        // through inputDirection.
        if (canUseDash()) inputActivateDashState(), lastTimePressBuffered.clear();
        if (dashActive) return;
    }
    if (mainPlayerController->isCharacterUsedByAI()) return;  // AIs start it themselves
    dashCanBeUsedCurrently = canUseDash();
    if (!dashCanBeUsedCurrently) return;
    const vector2 input = inputDirection();
    // Taps are followed only while a dash is possible. A side is at rest only when its axis is
    // zero, so swinging from right to left is no release of the right.
    updateTap(right, input.x > 0, input.x == 0);
    updateTap(left, input.x < 0, input.x == 0);
    updateTap(up, input.y > 0, input.y == 0);
    updateTap(down, input.y < 0, input.y == 0);
}

void dashSystem::updateTap(tap& side, bool isPressed, bool isAtRest) {
    if (isPressed) {
        // With 0.3 allowed, a side released at 2.0 and pressed at 2.2 counts as a double tap.
        // Clearing releasedAt below keeps the held key from counting again in the next frame.
        const bool isSecond = side.releasedAt.elapsed() < maxTimeBetweenInputPress;
        side.isPressed = true;
        side.releasedAt.clear();
        if (isSecond) checkDoubleTapDash();
    } else if (isAtRest && std::exchange(side.isPressed, false)) side.releasedAt.setToNow();
}

void dashSystem::checkDoubleTapDash() {
    const bool firstPerson = mainPlayerController->isPlayerOnFirstPerson();
    // Asked again, since another side may have begun the dash in this same frame, as on a
    // diagonal.
    if (canUseDash()
            && (firstPerson ? useDoubleTapToDashOnFirstPersonEnabled
                            : currentDashInfo && currentDashInfo->useDoubleTapToDashOnThirdPersonEnabled))
        enableDashState();
}

// From its beginning to its end

void dashSystem::enableDashState() {
    if (dashActive || !mainPlayerController) return;
    cancelMovingPowers(*this);
    dashActive = true;
    dashActivatedOnFirstPerson = mainPlayerController->isPlayerOnFirstPerson();
    // Cooldown, third person duration and camera time run from lastTimeDashActive, which a
    // redirect leaves alone; directionSetAt starts anew with each direction.
    lastTimeDashActive.setToNow(), directionSetAt.setToNow();
    dashDirectionGrace.start(inputDirection());
    // The vector's length is the time to dash in seconds: with a duration of 0.4, input (1, 1)
    // becomes about (0.28, 0.28), and no input becomes (0, 0.4), straight ahead.
    dashMovementDirection = (inputDirection() == vector2() ? vector2{0, 1} : normalized(inputDirection())) * dashDuration, coveredDash = {};
    if (!dashActivatedOnFirstPerson) return startThirdPersonDash();
    // The old speed, both holds and the camera state taken from here on are given back in
    // disableDashState.
    originalNoAnimatorSpeedValue = std::exchange(mainPlayerController->noAnimatorSpeed, dashSpeed);
    mainPlayerController->hold(held::cameraZoom, this);
    mainPlayerController->hold(held::viewChange, this);
    dashCameraActive = bool(mainPlayerCamera);
    if (dashCameraActive) {
        originalCameraStateName = mainPlayerCamera->getCurrentStateName();
        mainPlayerCamera->hold(dashCameraState, this);
    }
    dropSidewaysSpeed();
    updateDash();  // in this frame already, whatever the update order
}

void dashSystem::updateDashDirection() {
    // callDashEvent reads currentDashInfo without a check, so a missing profile has to stop the
    // redirect here.
    const bool canRedirect = currentDashInfo && !currentDashInfo->dashOnThirdPersonPaused && !isMovedByAI(*mainPlayerController);
    if (!canRedirect || !dashDirectionGrace.pollNewDirection(inputDirection())) return;
    // Turning from forward to right after 0.1 of 0.4 seconds gives (0.4, 0) - (0, 0.1) = (0.4,
    // -0.1), about 0.41 seconds more. Both parts add up to (0.4, 0), as if he had dashed right
    // from the start.
    coveredDash += normalized(dashMovementDirection) * static_cast<float>(directionSetAt.elapsed());
    dashMovementDirection = normalized(inputDirection()) * dashDuration - coveredDash;  // minus what he has dashed already
    directionSetAt.setToNow();
    // In third person only the direction's event is raised again: stamina and the general event
    // belong to startThirdPersonDash and come once a dash.
    dashActivatedOnFirstPerson ? dropSidewaysSpeed() : callDashEvent();
}

/// Keeps only the speed along the dash, or a runner would drift.
void dashSystem::dropSidewaysSpeed() {
    const playerController& controller = *mainPlayerController;
    const vector3 upward = controller.object().transform.up(),
                  worldDirection = normalized(projectOnPlane(toWorldDirection(dashMovementDirection), upward)),
                  oldVelocity = controller.mainRigidbody->velocity();
    // With y up and a dash along z, a velocity of (3, -2, 4) becomes (0, -2, 4): the fall stays,
    // the drift goes. Speed against the dash is cut to zero by max, not turned round.
    controller.mainRigidbody->setVelocity(project(oldVelocity, upward) + worldDirection * std::max(dot(oldVelocity, worldDirection), 0.f));
}

void dashSystem::updateDash() {
    updateDashDirection();
    if (!dashActivatedOnFirstPerson) {
        if (useDashOnThirdPerson && (!currentDashInfo || lastTimeDashActive.hasElapsed(currentDashInfo->dashDurationOnThirdPerson)))
            disableDashState();
        return;
    }
    if (lastTimeDashActive.hasElapsed(timeToDisableDashCamera)) endDashCamera();
    // After a redirect the length is the time left for the new direction, hence directionSetAt and
    // not the start of the dash.
    if (directionSetAt.hasElapsed(length(dashMovementDirection))) return disableDashState();
    if (playerInput) playerInput->overrideInputValues(normalized(dashMovementDirection), true);
    mainPlayerController->checkIfCanRun();
}

void dashSystem::disableDashState() {
    // The exchange lets a second call do nothing, so the old speed is not restored twice. A third
    // person dash took no holds and needs only its flag cleared.
    if (!std::exchange(dashActive, false) || !dashActivatedOnFirstPerson) return;
    if (playerInput) playerInput->overrideInputValues({}, false);
    if (!mainPlayerController) return;
    mainPlayerController->stopRun();
    // If something else has set another speed during the dash, that one stays.
    if (mainPlayerController->noAnimatorSpeed == dashSpeed) mainPlayerController->setNoAnimatorSpeedValue(originalNoAnimatorSpeedValue);
    mainPlayerController->letGoAll(this);
    endDashCamera();
}

void dashSystem::endDashCamera() {
    if (std::exchange(dashCameraActive, false) && mainPlayerCamera) mainPlayerCamera->letGo(this);
}

void dashSystem::startThirdPersonDash() {
    // A copy of the shared pointer: a handler that switches profiles in callDashEvent cannot pull
    // this one away before its general event.
    const auto dash = currentDashInfo;
    if (!useDashOnThirdPerson || !dash || dash->dashOnThirdPersonPaused) return;
    if (mainPlayerController->isActionActive() && !canUseDashWhileActionActive) return;
    if (dash->useStamina && mainStaminaSystem) {
        mainStaminaSystem->setCustomRefillStaminaDelayAfterUseValue(dash->refillStaminaWaitTime);
        mainStaminaSystem->useStaminaAmountExternally(dash->amountOfStaminaToUse);
    }
    callDashEvent();
    if (dash->useGeneralEventOnDashOnThirdPerson) dash->generalEventOnDashOnThirdPerson();
}

void dashSystem::callDashEvent() {
    const auto dash = currentDashInfo;
    if (dash->checkDashInStrafeState && mainPlayerController->isStrafeModeActive()) {
        thirdPersonStrafeDashDirectionResult = dashDirectionOf(customDashDirection.value_or(inputDirection()));
        // The order must match thirdPersonStrafeDashDirection, as its value is the index;
        // backwardRight, for one, is 6.
        const event<>* const events[] = {&dash->eventOnDashOnThirdPersonForward, &dash->eventOnDashOnThirdPersonBackward,
                &dash->eventOnDashOnThirdPersonRight, &dash->eventOnDashOnThirdPersonLeft, &dash->eventOnDashOnThirdPersonForwardRight,
                &dash->eventOnDashOnThirdPersonForwardLeft, &dash->eventOnDashOnThirdPersonBackwardRight,
                &dash->eventOnDashOnThirdPersonBackwardLeft};
        (*events[static_cast<int>(thirdPersonStrafeDashDirectionResult)])();
    } else {
        turnToInput();
        dash->eventOnDashOnThirdPerson();
    }
}

/// A roll goes where the body faces: it turns there first, unless it faces elsewhere on purpose.
void dashSystem::turnToInput() {
    const playerController& controller = *mainPlayerController;
    const bool facesElsewhere = controller.isStrafeModeActive() || controller.isPlayerAiming() || controller.isTankModeActive();
    if (isMovedByAI(controller) || facesElsewhere) return;
    transform& body = controller.object().transform;
    const vector3 worldDirection = projectOnPlane(toWorldDirection(inputDirection()), body.up());
    if (!(worldDirection == vector3::zero)) body.setRotation(rotation::looking(worldDirection, body.up()));
}

/// To which side of him `input` leads. On the very edge of two sectors it is backward.
direction dashSystem::dashDirectionOf(vector2 input) const {
    if (input == vector2()) return direction::forward;
    // Positive is to the right: (1, 0) gives 90 and (1, -1) gives 135.
    float angle = signedAngle(input, vector2(0, 1));
    if (mainPlayerController->isLockedCameraStateActive() && mainPlayerCamera && mainPlayerCamera->getCurrentLockedCameraTransform()) {
        const transform& view = *mainPlayerCamera->getCurrentLockedCameraTransform();
        const vector3 upward = mainPlayerController->object().transform.up();
        // With a locked camera the input is taken from its view, so the angle lies between that
        // world direction and the body's forward. The minus gives it the same sign as above.
        angle = -signedAngle(projectOnPlane(view.forward() * input.y + view.right() * input.x, upward),
                mainPlayerController->object().transform.forward(), upward);
    }
    const float absAngle = std::fabs(angle);
    const bool isRight = angle > 0;
    const auto isBetween = [absAngle](float low, float high) { return absAngle > low && absAngle < high; };
    // Without diagonals (1, 1) at 45 degrees is forward, and (1, -1) at 135 is right.
    if (!currentDashInfo->checkDiagonalInputInStrafeState)
        return absAngle < 80         ? direction::forward
                : isBetween(80, 170) ? (isRight ? direction::right : direction::left)
                                     : direction::backward;
    // With diagonals the same two inputs give forwardRight and backwardRight, and (0, -1) at 180
    // falls through to the last line.
    if (absAngle < 35) return direction::forward;
    if (isBetween(35, 80)) return isRight ? direction::forwardRight : direction::forwardLeft;
    if (isBetween(80, 125)) return isRight ? direction::right : direction::left;
    if (isBetween(125, 170)) return isRight ? direction::backwardRight : direction::backwardLeft;
    return direction::backward;
}
