/*
 * Rocks the camera's local rotation in the waves of one named state. startShake chooses the state,
 * lateFrame plays it, and stopShake has a routine turn the camera back to rest. A hit writes its
 * own waves into a reserved state and plays that for a set time, while pendingShake keeps the name
 * of what follows.
 */
#include "vehicles/seats/vehicleCameraShake.h"
#include "blocks/named.h"

void vehicleCameraShake::lateFrame() {
    const bool shakes = headBobEnabled && shakingActive && playerBobState && playerBobState->stateEnabled;
    if (shakes && mainCamera) movementBob(*playerBobState);
}

void vehicleCameraShake::movementBob(const bobStates& wave) {
    const float t = now();
    const vector3 eulTarget{std::sin(t * wave.eulSpeed.x) * wave.eulAmount.x, std::cos(t * wave.eulSpeed.y) * wave.eulAmount.y,
            std::sin(t * wave.eulSpeed.z) * wave.eulAmount.z};
    mainCamera->setLocalRotation(lerp(mainCamera->localRotation(), rotation::fromEuler(eulTarget), frameTime() * wave.eulSmooth));
}

/// While a hit shakes it, any other shake waits for its end.
void vehicleCameraShake::startShake(const std::string& shakeName) {
    if (externalShake && shakeName != externalForceStateName) return void(pendingShake = shakeName);
    const auto chosen = lastNamed(bobStatesList, shakeName);
    if (!chosen) return;
    for (const auto& state : bobStatesList) state->isCurrentState = state->Name == shakeName;
    playerBobState = chosen;
    currentBobStateName = shakeName;
    shakingActive = true;
    routineToStop.stop();
}

void vehicleCameraShake::stopShake() {
    pendingShake.clear();
    // During a hit shakingActive stays true; the hit's routine, finding nothing pending, calls
    // this again at its end.
    if (externalShake || !std::exchange(shakingActive, false)) return;
    if (mainCamera && vehicleActive) routineToStop = resetCameraTransform();
}

routine vehicleCameraShake::resetCameraTransform() {
    const ref<transform> eye = mainCamera;
    const rotation from = eye->localRotation();
    // With ResetSpeed 2 and frames of 0.1 s, progress runs 0.2, 0.4 and so on to 1. A speed of
    // zero would never get there, so the loop is skipped.
    for (float progress = frameTime() * ResetSpeed; ResetSpeed > 0; progress += frameTime() * ResetSpeed) {
        if (!eye || !vehicleActive) co_return;
        eye->setLocalRotation(lerp(from, {}, progress));
        if (progress >= 1) co_return;
        co_await nextFrame();
    }
}

void vehicleCameraShake::setExternalShakeState(shared<externalShakeInfo> shakeInfo) {
    const auto wave = lastNamed(bobStatesList, externalForceStateName);
    if (!wave) return;
    // A second hit during the first leaves pendingShake alone, or the hit's own state would be the
    // one to return to.
    if (!externalShake) pendingShake = shakingActive ? currentBobStateName : "";
    wave->eulAmount = shakeInfo->shakeRotation;
    wave->eulSpeed = shakeInfo->shakeRotationSpeed;
    wave->eulSmooth = shakeInfo->shakeRotationSmooth;
    externalForceRoutine = setExternalShakeDurationRoutine(shakeInfo->shakeDuration);
    startShake(externalForceStateName);
}

routine vehicleCameraShake::setExternalShakeDurationRoutine(float duration) {
    const scopedFlag shaking(externalShake, externalForceRoutine);
    co_await seconds(duration);
    // Cleared before startShake, which would otherwise only park the name again.
    externalShake = false;
    const std::string nextShake = std::exchange(pendingShake, "");
    if (nextShake.empty()) stopShake();
    else startShake(nextShake);
}
