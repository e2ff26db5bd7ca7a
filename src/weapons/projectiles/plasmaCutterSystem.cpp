#include "weapons/projectiles/plasmaCutterSystem.h"

void plasmaCutterSystem::created() {
    if (mainRotor) mainRotor->setLocalEulerAngles({0, 0, initialRotorRotation});
}

void plasmaCutterSystem::turnBy(float degrees) {
    if (mainRotor) mainRotor->turn({0, 0, degrees});
}

void plasmaCutterSystem::changeRotorRotation() {
    if (rotating || !mainRotor) return;
    float angle = angleRotationAmount > 360 ? 360 - angleRotationAmount : angleRotationAmount;
    if (useFixedVerticalHorizontalRotations) angle = (rotationToggleState = !rotationToggleState) ? 90.f : 0.f;
    rotating = true;
    rotationRoutine = turnTo(angle);
    eventOnRotateWeapon();
}

void plasmaCutterSystem::stopChangeRotorRotation() {
    rotationRoutine.stop();
    rotating = false;
}

routine plasmaCutterSystem::turnTo(float angle) {
    const rotation goal = rotation::fromEuler({0, 0, angle}), from = mainRotor->localRotation();
    const float speed = std::max(rotationSpeed, 0.5f);  // it takes two seconds at most
    for (float t = 0; mainRotor && t < 1;) {
        t += frameTime() * speed;
        mainRotor->setLocalRotation(slerp(from, goal, clamp01(t)));
        co_await nextFrame();
    }
    rotating = false;
}
