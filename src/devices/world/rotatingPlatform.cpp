#include "devices/world/rotatingPlatform.h"

void rotatingPlatform::stopRotationRoutine() {
    rotationRoutine.stop();
    isTurning = false;
}

void rotatingPlatform::setRotationActiveState(bool state) {
    rotationActive = state;
    if (state) rotatePlatform();
    else stopRotationRoutine();
}

/// Each step counts from when it was due, so it keeps time at any frame rate.
routine rotatingPlatform::rotatePlatformRoutine() {
    transform& ownTransform = object().transform;
    double due = gameTime().time;
    do {
        const rotation from = ownTransform.localRotation();
        targetRotation = normalized(from * rotation::about(rotationAxis, rotationAmount));
        isTurning = true;
        for (float fraction = 0; fraction < 1;) {
            co_await nextFrame();
            fraction = rotationSpeed > 0 ? clamp01(static_cast<float>(gameTime().time - due) / rotationSpeed) : 1;
            ownTransform.setLocalRotation(fraction < 1 ? from * rotation::about(rotationAxis, rotationAmount * fraction) : targetRotation);
        }
        isTurning = false;
        due += rotationSpeed + rotationDelay;
        while (gameTime().time < due) co_await nextFrame();
    } while (rotationActive);
}

/// A step that was under way is done.
void rotatingPlatform::switchedOff() {
    if (isTurning) object().transform.setLocalRotation(targetRotation);
    stopRotationRoutine();
}
