#include "devices/world/ballisticFlight.h"
#include "blocks/throwVelocity.h"
#include "character/locomotion/playerControllerHeld.h"

using held = playerController::held;

void ballisticFlight::begin(vector3 landingPoint, vector3 up, float speedFactor) {
    letGo();
    controller = object().get<playerController>();
    if (!controller || !controller->getRigidbody()) return;
    cancelMovingPowers(*this);
    target = landingPoint;
    launchUp = up;
    launchSpeedFactor = speedFactor;
    elapsed = 0;
    currentPhase = phase::takingOff;
    controller->useJumpPlatform(throwVelocity(object().transform.position(), landingPoint, up) * speedFactor, forceMode::velocityChange);
}

/// In the first step off the ground: the flight begins where the body is now, whatever speed the jump gave it.
void ballisticFlight::startFlying() {
    launchPosition = object().transform.position();
    launchVelocity = throwVelocity(launchPosition, target, launchUp) * launchSpeedFactor;
    duration = distance(launchPosition, target) / 20;
    elapsed = 0;
    currentPhase = phase::flying;
    controller->hold({held::gravity, held::groundCheck, held::movement}, this);
}

/// Ballistic: p(t) = p0 + v·t − g·t² / 2.
vector3 ballisticFlight::positionAt(float time) const {
    return launchPosition + launchVelocity * time - launchUp * (length(worldGravity()) * time * time / 2);
}

void ballisticFlight::step() {
    if (currentPhase == phase::over) return;
    const float deltaTime = frameTime();
    if (!controller || controller->isPlayerDead()) return letGo();
    if (currentPhase == phase::takingOff) {
        constexpr float timeout = 0.3f;  // something holds it down
        elapsed += deltaTime;
        if (controller->isPlayerOnGround()) return elapsed > timeout ? letGo() : void();
        startFlying();
    }
    constexpr float tolerance = 0.5f;  // a wall stops it, or a roof is nearer
    const vector3 position = object().transform.position();
    const bool isOffCourse = distance(position, positionAt(elapsed)) > tolerance;
    if (isOffCourse || elapsed >= duration) {
        letGo();
        if (isOffCourse || distance(position, target) < tolerance)
            controller->setPlayerVelocityToZero();  // or it would go on, as far again
        return;
    }
    elapsed += deltaTime;
    const vector3 velocity = (positionAt(elapsed) - position) / deltaTime;
    controller->setExternalForceOnAir(velocity, 1 / deltaTime);  // if the controller's turn comes later, it keeps to that
    controller->getRigidbody()->setVelocity(velocity);
}

void ballisticFlight::letGo() {
    if (std::exchange(currentPhase, phase::over) == phase::over || !controller) return;
    controller->letGoAll(this);
}
