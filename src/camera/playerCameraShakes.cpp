// What makes the view unsteady: continuous shakes, the kick of a shot, a slow drift, the steps of the character.
#include "blocks/named.h"
#include "camera/headBob.h"
#include "camera/inside/playerCamera.h"

// A shot's kick and a slow drift are added to the look input and so turn the view as a hand would,
// while shake states are merely recorded and head bob calls are passed on if there is a manager.
// readLookInput clears the input, so addLookNoise has to come after it and before clampLookAngle
// uses the result.
void playerCamera::setShakeCameraState(bool state, const std::string& stateName) {
    settings.shakingCameraActive = state;
    currentCameraShakeStateName = stateName;
}

void playerCamera::stopShakeCamera() {
    settings.shakingCameraActive = settings.accelerateShaking = false;
    setDefaultHeadbobState();
}

void playerCamera::setShotCameraNoise(vector2 noiseAmount) { inner->shotCameraNoise = noiseAmount; }

void playerCamera::setCameraNoiseState(const std::string& cameraNoiseName) {
    const auto chosen = lastNamed(cameraNoiseStateList, cameraNoiseName);
    if (!chosen) return;
    // A random starting point keeps the drift from beginning with the same movement each time it
    // is chosen.
    inner->tick = static_cast<float>(randomIntBelow(-100, 100));
    currentCameraNoiseState = chosen;
}

/// Shot and drift act like a mouse.
void playerCamera::internals::addLookNoise(float deltaTime) {
    // Taking the kick also clears it, so one shot acts once; a second kick set before this call
    // replaces the first.
    vector2 delta = std::exchange(shotCameraNoise, {});
    if (const auto noiseState = rig.currentCameraNoiseState) {
        // Taking off a half lets the drift go both ways, and reading the noise along two different
        // axes keeps sideways and up from moving in step.
        const vector2 drift{::noise(tick, 0) - 0.5f, ::noise(0, tick) - 0.5f};
        tick += deltaTime * noiseState->roughness;
        noiseState->currentNoise = vector2{noiseState->noiseAmount.x * drift.x * noiseState->noiseSpeed.x,
                                           noiseState->noiseAmount.y * drift.y * noiseState->noiseSpeed.y}
                * deltaTime;
        delta += noiseState->currentNoise;
    }
    mouseMotion += delta;
    rig.horizontalInput += delta.x;
    rig.verticalInput += delta.y;
}

void playerCamera::setFirstOrThirdHeadBobView(bool isFirstPerson) {
    if (headBobManager) headBobManager->setFirstOrThirdHeadBobView(isFirstPerson);
}

void playerCamera::playOrPauseHeadBob(bool state) {
    if (headBobManager) headBobManager->playOrPauseHeadBob(state);
}

void playerCamera::stopAllHeadbobMovements() {
    if (headBobManager) headBobManager->stopAllHeadbobMovements();
}

void playerCamera::pauseHeadBodWithDelay(float delayAmount) {
    if (headBobManager) headBobManager->pauseHeadBodWithDelay(delayAmount);
}

void playerCamera::setHeadbobState(const std::string& headBobStateName) {
    if (headBobManager) headBobManager->setState(headBobStateName);
}

void playerCamera::setDefaultHeadbobState() {
    if (headBobManager) headBobManager->setDefaultState();
}
