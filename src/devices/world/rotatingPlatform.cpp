#include "devices/world/rotatingPlatform.h"

void rotatingPlatform::setRotationActiveState(bool state) {
    rotationActive = state;
    state ? rotatePlatform() : stopRotationRoutine();
}

/// Each step counts from when it was due, so it keeps time at any frame rate. One that was stopped goes on where it was.
routine rotatingPlatform::rotatePlatformRoutine() {
    transform& ownTransform = object().transform;
    double due = gameTime().time - stepFraction * rotationSpeed;
    do {
        if (stepFraction <= 0) stepStart = ownTransform.localRotation();
        do {
            co_await nextFrame();
            stepFraction = rotationSpeed > 0 ? clamp01(static_cast<float>(gameTime().time - due) / rotationSpeed) : 1;
            ownTransform.setLocalRotation(normalized(stepStart * rotation::about(rotationAxis, rotationAmount * stepFraction)));
        } while (stepFraction < 1);
        stepFraction = 0;
        due += rotationSpeed + rotationDelay;
        while (gameTime().time < due) co_await nextFrame();
    } while (rotationActive);
}
