// Running, walk speed, footsteps and head bob.
#include "abilities/powers/otherPowers.h"
#include "camera/headBob.h"
#include "camera/playerCamera.h"
#include "character/feet/footStepManager.h"
#include "character/locomotion/inside/playerController.h"
#include "weapons/manager/playerWeaponsManager.h"

// Running: the powers component decides

void playerController::inputStartToRun() {
    // Only the start of a run passes these gates. The request still ends in the powers component,
    // which has the last word.
    if (!playerIsBusy() && canMove && isSprintEnabled()) checkIfCanRun();
}

// Left ungated on purpose of the flow: a run begun earlier can be ended even after the player has
// become busy or lost the right to move.
void playerController::inputStopToRun() { checkIfStopRun(); }

void playerController::checkIfCanRun() {
    if (powersManager) powersManager->checkIfCanRun();
}

void playerController::checkIfStopRun() {
    if (powersManager) powersManager->checkIfStopRun();
}

void playerController::stopRun() {
    if (powersManager) powersManager->stopRun();
}

bool playerController::playerCanRunNow() const {
    // In first person the forward input must be above zero, so pure sideways movement (0) does not
    // allow a run unless running backwards is allowed. Third person ignores the direction.
    return firstPersonActive ? noAnimatorCanRun && (verticalInput > 0 || noAnimatorCanRunBackwards) : canRunThirdPersonActive;
}

void playerController::changeSprintFovThirdPerson(bool widens) {
    if (playerCameraManager) playerCameraManager->changeCameraFov(widens);
}

void playerController::stopShakeCamera() {
    if (playerCameraManager) playerCameraManager->stopShakeCamera();
}

void playerController::setOriginalSprintEnabledValue() {
    if (!original.sprintEnabled) stopRun();
    setSprintEnabledState(original.sprintEnabled);
}

/// Called again during a run, it restores the wide, shaking view that a crouch, a landing or another view has ended.
void playerController::setRunnningState(bool state) {
    // The new state is stored first, so code called from here on already sees it in `running`, and
    // only `wasRunning` keeps the old one. A repeated true makes `isContinuing` true, which skips
    // the events and the speed values but still refreshes the camera below.
    const bool wasRunning = std::exchange(running, state), isContinuing = wasRunning && state;
    if (useEventOnSprint && wasRunning != state) running ? eventOnStartSprint() : eventOnStopSprint();
    // A call with false resets the values even if no run was under way.
    if (useSecondarySprintValues && !isContinuing) {
        if (running) setPlayerControllerMovementValues(sprintVelocity, sprintVelocity, sprintJumpPower, sprintAirSpeed, sprintAirControl);
        else resetPlayerControllerMovementValues();
    }
    // Ending a run gets through even when sprinting has been disabled meanwhile; otherwise the
    // wide view and the shake would outlast the run.
    if (isSprintEnabled() || !running) {
        if (lockedCameraActive) inner->setHeadbodStatesPaused = false;
        // Clears a shake that began in third person before the view changed.
        if (firstPersonActive) inner->endSprintShake();
        else {
            if (changeCameraFovOnSprint) changeSprintFovThirdPerson(running);
            if (updateHeadbobState && shakeCameraOnSprintThirdPerson) {
                // While this flag is set, setCurrentHeadBobState returns early, so walking or
                // running states cannot replace the sprint shake. Ending the run clears it and
                // lets them through again.
                inner->setHeadbodStatesPaused = running;
                if (playerCameraManager) playerCameraManager->setShakeCameraState(running, sprintThirdPersonCameraShakeName);
                resetHeadBodState();
            }
        }
    }
    stopCrouchSliding();
    setCurrentFootStepsState();
}

// Walk speed

void playerController::inputSetIncreaseMovementSpeedState(bool state) {
    if (!increaseWalkSpeedEnabled) return;
    // Only a press is gated. When the button has to be held, its release must always reach the
    // line that restores the speed.
    if (state && !inner->acceptsActionInput()) return;
    // In toggle mode releases are ignored and each press flips the flag: the first press applies
    // `increaseWalkSpeedValue`, the second returns to `original.walkSpeed`.
    if (!holdButtonToKeepIncreasedWalkSpeed) {
        if (!state) return;
        state = inner->increaseWalkSpeedActive = !inner->increaseWalkSpeedActive;
    }
    setIncreaseMovementSpeedState(state);
}

void playerController::setIncreaseMovementSpeedState(bool state) { setWalkSpeedValue(state ? increaseWalkSpeedValue : original.walkSpeed); }

void playerController::inputToggleWalkAndRun() {
    if (playerIsBusy() || !canMove) return;
    inner->toggleWalkRunState = !inner->toggleWalkRunState;
    // The stored original is replaced, not just the current speed, so whatever restores the
    // original later gets the walk too. Starting from 1, the first toggle saves 1 and stores 0.5;
    // the second puts 1 back.
    if (inner->toggleWalkRunState) inner->previousWalkSpeedValue = std::exchange(original.walkSpeed, 0.5f);
    else original.walkSpeed = inner->previousWalkSpeedValue;
    setOriginalWalkSpeed();
    // With the original now at 0.5, the increase input goes up to 1 and falls back to 0.5.
    increaseWalkSpeedValue = 1;
    // Leaving the walk gives sprinting back only if the original settings had it enabled.
    setSprintEnabledState(!inner->toggleWalkRunState && original.sprintEnabled);
}

void playerController::setIncreaseWalkSpeedValue(float newValue) {
    increaseWalkSpeedValue = newValue;
    // A value below the original speed counts as already switched on: with 0.5 against 1 the flag
    // becomes true, so in toggle mode the next press restores 1.
    inner->increaseWalkSpeedActive = newValue < original.walkSpeed;
}

void playerController::setIncreaseWalkSpeedEnabled(bool state) {
    increaseWalkSpeedEnabled = state;
    // Cleared whichever way the switch goes, so the next press in toggle mode turns the speed on.
    // The current walk speed is not touched here.
    inner->increaseWalkSpeedActive = false;
}

void playerController::setOriginalIncreaseWalkSpeedEnabledValue() { setIncreaseWalkSpeedEnabled(original.increaseWalkSpeedEnabled); }

void playerController::setWalkBydefaultFromEditor() {
    setWalkSpeedValue(0.5f);
    setSprintEnabledState(false);
}

void playerController::setRunAndWalkToggleBydefaultFromEditor() {
    setSprintEnabledState(false);
    increaseWalkSpeedValue = 0.5f;
}

void playerController::setNoAnimatorWalkMovementSpeed(float multiplier, bool setOriginalValue) {
    // Scales the original, never the current value, so repeated calls do not compound: from 4, a
    // multiplier of 0.5 gives 2 however often it is applied. `setOriginalValue` ignores the
    // multiplier. The setters below follow the same rule.
    noAnimatorWalkMovementSpeed = original.noAnimatorWalkMovementSpeed * (setOriginalValue ? 1 : multiplier);
}

void playerController::setNoAnimatorRunMovementSpeed(float multiplier, bool setOriginalValue) {
    noAnimatorRunMovementSpeed = original.noAnimatorRunMovementSpeed * (setOriginalValue ? 1 : multiplier);
}

void playerController::setNoAnimatorCrouchMovementSpeed(float multiplier, bool setOriginalValue) {
    noAnimatorCrouchMovementSpeed = original.noAnimatorCrouchMovementSpeed * (setOriginalValue ? 1 : multiplier);
}

void playerController::setNoAnimatorStrafeMovementSpeed(float multiplier, bool setOriginalValue) {
    noAnimatorStrafeMovementSpeed = original.noAnimatorStrafeMovementSpeed * (setOriginalValue ? 1 : multiplier);
}

void playerController::setNoAnimatorWalkBackwardMovementSpeed(float multiplier, bool setOriginalValue) {
    noAnimatorWalkBackwardMovementSpeed = original.noAnimatorWalkBackwardMovementSpeed * (setOriginalValue ? 1 : multiplier);
}

void playerController::setNoAnimatorRunBackwardMovementSpeed(float multiplier, bool setOriginalValue) {
    noAnimatorRunBackwardMovementSpeed = original.noAnimatorRunBackwardMovementSpeed * (setOriginalValue ? 1 : multiplier);
}

void playerController::setNoAnimatorCrouchBackwardMovementSpeed(float multiplier, bool setOriginalValue) {
    noAnimatorCrouchBackwardMovementSpeed = original.noAnimatorCrouchBackwardMovementSpeed * (setOriginalValue ? 1 : multiplier);
}

void playerController::setNoAnimatorStrafeBackwardMovementSpeed(float multiplier, bool setOriginalValue) {
    noAnimatorStrafeBackwardMovementSpeed = original.noAnimatorStrafeBackwardMovementSpeed * (setOriginalValue ? 1 : multiplier);
}

void playerController::setNoAnimatorGeneralMovementSpeed(float multiplier, bool setOriginalValue) {
    using settings = playerControllerSettings;
    // Each member pointer is applied to both the live settings and `original`, so one formula
    // serves all listed speeds. This overwrites multipliers set one by one before.
    for (auto speed : {&settings::noAnimatorWalkMovementSpeed, &settings::noAnimatorRunMovementSpeed,
                 &settings::noAnimatorCrouchMovementSpeed, &settings::noAnimatorStrafeMovementSpeed,
                 &settings::noAnimatorWalkBackwardMovementSpeed, &settings::noAnimatorRunBackwardMovementSpeed,
                 &settings::noAnimatorCrouchBackwardMovementSpeed, &settings::noAnimatorStrafeBackwardMovementSpeed})
        this->*speed = original.*speed * (setOriginalValue ? 1 : multiplier);
}

// Footsteps and head bob hear of a state once

static const char* nameOfState(playerControllerState::footStepState s) {
    // Indexed by the enumerator's value, so the order must match the enum, and a new state needs
    // its string at the same position.
    static constexpr const char* names[] = {"", "Air Landing", "Running", "Run Crouching", "Crouching", "Walking", "Jumping"};
    return names[static_cast<int>(s)];
}

static const char* nameOfState(playerControllerState::headbobState s) {
    static constexpr const char* names[] = {
            "", "Jump Start", "Jump End", "Air", "Run Crouching", "Running", "Crouching", "Walking", "Dynamic Idle", "Static Idle"};
    return names[static_cast<int>(s)];
}

void playerController::internals::sendFootStepState(footStepState state) {
    // The manager is tested first, so without one the state is not recorded as sent. Sending
    // Running twice in a row reaches the manager once.
    if (owner.stepManager && std::exchange(currentFootStepState, state) != state) owner.stepManager->setFootStepState(nameOfState(state));
}

void playerController::internals::sendHeadBobState(headbobState state) {
    if (owner.headBobManager && std::exchange(owner.currentHeadbobState, state) != state)
        owner.headBobManager->setState(nameOfState(state));
}

void playerController::setCurrentFootStepsState() {
    // Nothing is recorded during the delay, so a later call still sends the state that holds by
    // then.
    if (!stepManager || stepManager->delayToNewStateActive) return;
    inner->sendFootStepState(running ? (crouching ? footStepState::Run_Crouching : footStepState::Running)
                    : crouching      ? footStepState::Crouching
                                     : footStepState::Walking);
}

void playerController::setFootStepManagerState(bool pauses) {
    // The wish is stored before any return, so it is kept even when there is no manager or
    // footsteps are being held off.
    inner->unheld.footsteps = !pauses;
    if (!stepManager) return;
    if (pauses || isHeld(held::footsteps)) stepManager->enableOrDisableFootStepsComponents(false);
    else stepManager->enableOrDisableFootStepsWithDelay(true, 0);
}

void playerController::internals::noteMovementForDynamicIdle() {
    if (owner.headBobManager && owner.headBobManager->useDynamicIdle) owner.lastTimeMoved = now();
}

// The caller must have checked `headBobManager`, which is dereferenced here without a test.
static bool isDynamicIdleDue(const playerController& character) {
    if (!character.headBobManager->useDynamicIdle || character.headBobManager->externalShakingActive || character.headBobPaused)
        return false;
    if (!character.canMove || character.usingDevice || !character.firstPersonActive) return false;
    // The wait counts from the latest activity. Moving at 10, turning the camera at 14 and firing
    // at 12, with a wait of 5, makes the idle due just after 19.
    float lastActivity = character.lastTimeMoved;
    if (character.playerCameraManager) lastActivity = std::max(lastActivity, character.playerCameraManager->lastTimeMoved);
    if (character.weaponsManager) lastActivity = std::max(lastActivity, character.weaponsManager->lastTimeFired);
    if (character.powersManager) lastActivity = std::max(lastActivity, character.powersManager->lastTimeFired);
    return now() > lastActivity + character.headBobManager->timeToActiveDynamicIdle;
}

void playerController::setCurrentHeadBobState() {
    if (!headBobManager || !headBobManager->headBobEnabled || inner->setHeadbodStatesPaused) return;
    // Pushing against a detected obstacle counts as standing still, so it leads to an idle state.
    if (isMoving && !obstacleToAvoidMovementFound) {
        inner->sendHeadBobState(running ? (crouching ? headbobState::Run_Crouching : headbobState::Running)
                        : crouching     ? headbobState::Crouching
                                        : headbobState::Walking);
        // Runs on every moving call, even when the state is unchanged and not sent, so the idle
        // wait starts from the last movement and not from the first.
        inner->noteMovementForDynamicIdle();
    } else inner->sendHeadBobState(isDynamicIdleDue(*this) ? headbobState::Dynamic_Idle : headbobState::Static_Idle);
}

void playerController::internals::endSprintShake() {
    // Reads and clears the pause in one step. If none was set there is nothing to end, and a
    // camera shake started by something else is left alone.
    if (!std::exchange(setHeadbodStatesPaused, false)) return;
    owner.resetHeadBodState();
    if (owner.playerCameraManager) owner.playerCameraManager->setShakeCameraState(false, "");
}
