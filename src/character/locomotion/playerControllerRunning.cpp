// Running, walk speed, footsteps and head bob.
#include "abilities/powers/otherPowers.h"
#include "camera/headBob.h"
#include "camera/playerCamera.h"
#include "character/feet/footStepManager.h"
#include "character/locomotion/playerControllerHeld.h"
#include "weapons/manager/playerWeaponsManager.h"

// Running: the powers component decides

void playerController::inputStartToRun() { if (!playerIsBusy() && canMove && isSprintEnabled()) checkIfCanRun(); }
void playerController::inputStopToRun() { checkIfStopRun(); }
void playerController::checkIfCanRun() { if (powersManager) powersManager->checkIfCanRun(); }
void playerController::checkIfStopRun() { if (powersManager) powersManager->checkIfStopRun(); }
void playerController::stopRun() { if (powersManager) powersManager->stopRun(); }
bool playerController::playerCanRunNow() const { return firstPersonActive ? noAnimatorCanRun && (verticalInput > 0 || noAnimatorCanRunBackwards) : canRunThirdPersonActive; }
void playerController::changeSprintFovThirdPerson(bool value) { if (playerCameraManager) playerCameraManager->changeCameraFov(value); }
void playerController::stopShakeCamera() { if (playerCameraManager) playerCameraManager->stopShakeCamera(); }
void playerController::setOriginalSprintEnabledValue() {
    if (!original.sprintEnabled) stopRun();
    setSprintEnabledState(original.sprintEnabled);
}

/// Said again of a run that goes on, it shows anew what a crouch, a landing or another view has ended: its wide, shaking view.
void playerController::setRunnningState(bool state) {
    const bool wasRunning = std::exchange(running, state), goesOn = wasRunning && state;
    if (useEventOnSprint && wasRunning != state) running ? eventOnStartSprint() : eventOnStopSprint();
    if (useSecondarySprintValues && !goesOn) {
        if (running) setPlayerControllerMovementValues(sprintVelocity, sprintVelocity, sprintJumpPower, sprintAirSpeed, sprintAirControl);
        else resetPlayerControllerMovementValues();
    }
    if (isSprintEnabled() || !running) {
        if (lockedCameraActive) setHeadbodStatesPaused = false;
        if (firstPersonActive) resumeHeadBobStates();
        else {
            if (changeCameraFovOnSprint) changeSprintFovThirdPerson(running);
            if (updateHeadbobState && shakeCameraOnSprintThirdPerson) {
                setHeadbodStatesPaused = running;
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
    const bool heedsKey = playerActionsInputEnabled && !isHeld(held::actionKeys) && canUseInput() && isEnabled();
    if (state && !heedsKey) return;
    if (!holdButtonToKeepIncreasedWalkSpeed) {
        if (!state) return;
        state = increaseWalkSpeedActive = !increaseWalkSpeedActive;
    }
    setIncreaseMovementSpeedState(state);
}
void playerController::setIncreaseMovementSpeedState(bool state) { setWalkSpeedValue(state ? increaseWalkSpeedValue : original.walkSpeed); }
void playerController::inputToggleWalkAndRun() {
    if (playerIsBusy() || !canMove) return;
    toggleWalkRunState = !toggleWalkRunState;
    if (toggleWalkRunState) previousWalkSpeedValue = std::exchange(original.walkSpeed, 0.5f);
    else original.walkSpeed = previousWalkSpeedValue;
    setOriginalWalkSpeed();
    increaseWalkSpeedValue = 1;
    setSprintEnabledState(!toggleWalkRunState && original.sprintEnabled);
}
void playerController::setIncreaseWalkSpeedValue(float newValue) {
    increaseWalkSpeedValue = newValue;
    increaseWalkSpeedActive = newValue < original.walkSpeed;
}
void playerController::setIncreaseWalkSpeedEnabled(bool state) {
    increaseWalkSpeedEnabled = state;
    increaseWalkSpeedActive = false;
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

void playerController::scaleSpeed(float playerControllerSettings::*speed, float newValue, bool setOriginalValue) {
    this->*speed = original.*speed * (setOriginalValue ? 1 : newValue);
}
void playerController::setNoAnimatorWalkMovementSpeed(float v, bool setOriginalValue) { scaleSpeed(&playerControllerSettings::noAnimatorWalkMovementSpeed, v, setOriginalValue); }
void playerController::setNoAnimatorRunMovementSpeed(float v, bool setOriginalValue) { scaleSpeed(&playerControllerSettings::noAnimatorRunMovementSpeed, v, setOriginalValue); }
void playerController::setNoAnimatorCrouchMovementSpeed(float v, bool setOriginalValue) { scaleSpeed(&playerControllerSettings::noAnimatorCrouchMovementSpeed, v, setOriginalValue); }
void playerController::setNoAnimatorStrafeMovementSpeed(float v, bool setOriginalValue) { scaleSpeed(&playerControllerSettings::noAnimatorStrafeMovementSpeed, v, setOriginalValue); }
void playerController::setNoAnimatorWalkBackwardMovementSpeed(float v, bool setOriginalValue) { scaleSpeed(&playerControllerSettings::noAnimatorWalkBackwardMovementSpeed, v, setOriginalValue); }
void playerController::setNoAnimatorRunBackwardMovementSpeed(float v, bool setOriginalValue) { scaleSpeed(&playerControllerSettings::noAnimatorRunBackwardMovementSpeed, v, setOriginalValue); }
void playerController::setNoAnimatorCrouchBackwardMovementSpeed(float v, bool setOriginalValue) { scaleSpeed(&playerControllerSettings::noAnimatorCrouchBackwardMovementSpeed, v, setOriginalValue); }
void playerController::setNoAnimatorStrafeBackwardMovementSpeed(float v, bool setOriginalValue) { scaleSpeed(&playerControllerSettings::noAnimatorStrafeBackwardMovementSpeed, v, setOriginalValue); }
void playerController::setNoAnimatorGeneralMovementSpeed(float newValue, bool setOriginalValue) {
    using settings = playerControllerSettings;
    for (auto speed : {&settings::noAnimatorWalkMovementSpeed, &settings::noAnimatorRunMovementSpeed, &settings::noAnimatorCrouchMovementSpeed,
                       &settings::noAnimatorStrafeMovementSpeed, &settings::noAnimatorWalkBackwardMovementSpeed, &settings::noAnimatorRunBackwardMovementSpeed,
                       &settings::noAnimatorCrouchBackwardMovementSpeed, &settings::noAnimatorStrafeBackwardMovementSpeed})
        scaleSpeed(speed, newValue, setOriginalValue);
}

// Footsteps and head bob hear of a state once

static const char* nameOfState(playerControllerState::footStepState s) {
    static constexpr const char* names[] = {"", "Air Landing", "Running", "Run Crouching", "Crouching", "Walking", "Jumping"};
    return names[static_cast<int>(s)];
}
static const char* nameOfState(playerControllerState::headbobState s) {
    static constexpr const char* names[] = {"", "Jump Start", "Jump End", "Air", "Run Crouching", "Running", "Crouching", "Walking", "Dynamic Idle", "Static Idle"};
    return names[static_cast<int>(s)];
}
void playerController::sendFootStepState(footStepState state) {
    if (stepManager && std::exchange(currentFootStepState, state) != state) stepManager->setFootStepState(nameOfState(state));
}
void playerController::sendHeadBobState(headbobState state) {
    if (headBobManager && std::exchange(currentHeadbobState, state) != state) headBobManager->setState(nameOfState(state));
}
void playerController::setCurrentFootStepsState() {
    if (!stepManager || stepManager->delayToNewStateActive) return;
    sendFootStepState(running ? (crouching ? footStepState::Run_Crouching : footStepState::Running) : crouching ? footStepState::Crouching : footStepState::Walking);
}
void playerController::setFootStepManagerState(bool state) {
    askedFor.footsteps = !state;
    if (!stepManager) return;
    if (state || isHeld(held::footsteps)) stepManager->enableOrDisableFootStepsComponents(false);
    else stepManager->enableOrDisableFootStepsWithDelay(true, 0);
}
void playerController::noteMovementForDynamicIdle() { if (headBobManager && headBobManager->useDynamicIdle) lastTimeMoved = now(); }
void playerController::setCurrentHeadBobState() {
    if (!headBobManager || !headBobManager->headBobEnabled || setHeadbodStatesPaused) return;
    if (isMoving && !obstacleToAvoidMovementFound) {
        sendHeadBobState(running ? (crouching ? headbobState::Run_Crouching : headbobState::Running) : crouching ? headbobState::Crouching : headbobState::Walking);
        noteMovementForDynamicIdle();
    } else sendHeadBobState(isIdleForLong() ? headbobState::Dynamic_Idle : headbobState::Static_Idle);
}
bool playerController::isIdleForLong() const {
    if (!headBobManager->useDynamicIdle || headBobManager->externalShakingActive || headBobPaused) return false;
    if (!canMove || usingDevice || !firstPersonActive) return false;
    float last = lastTimeMoved;
    if (playerCameraManager) last = std::max(last, playerCameraManager->lastTimeMoved);
    if (weaponsManager) last = std::max(last, weaponsManager->lastTimeFired);
    if (powersManager) last = std::max(last, powersManager->lastTimeFired);
    return now() > last + headBobManager->timeToActiveDynamicIdle;
}
void playerController::resumeHeadBobStates() {
    if (!std::exchange(setHeadbodStatesPaused, false)) return;
    resetHeadBodState();
    if (playerCameraManager) playerCameraManager->setShakeCameraState(false, "");
}
