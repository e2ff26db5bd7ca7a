#include "devices/world/flight.h"
#include "blocks/throwVelocity.h"
#include "character/locomotion/playerControllerHeld.h"

using held = playerController::held;

void flight::begin(vector3 to, vector3 up, float force) {
    letGo();
    body = object().get<playerController>();
    if (!body || !body->getRigidbody()) return;
    takeBodyFor(*this);
    target = to;
    away = up;
    strength = force;
    passed = 0;
    current = phase::takingOff;
    body->useJumpPlatform(throwVelocity(object().transform.position(), to, up) * force, forceMode::velocityChange);
}
/// From the first step off the ground on, its own jump and where that has taken it by then don't count.
void flight::takeOff() {
    from = object().transform.position();
    speed = throwVelocity(from, target, away) * strength;
    duration = distance(from, target) / 20;
    passed = 0;
    current = phase::flying;
    body->hold({held::gravity, held::groundCheck, held::movement}, this);
}
/// Ballistic: p(t) = p0 + v·t − g·t² / 2.
vector3 flight::place(float time) const { return from + speed * time - away * (length(worldGravity()) * time * time / 2); }

void flight::step() {
    if (current == phase::over) return;
    const float step = frameTime();
    if (!body || body->isPlayerDead()) return letGo();
    if (current == phase::takingOff) {
        constexpr float longest = 0.3f;                // something holds it down
        passed += step;
        if (body->isPlayerOnGround()) return passed > longest ? letGo() : void();
        takeOff();
    }
    constexpr float farOff = 0.5f;                     // a wall stops it, or a roof is nearer
    const vector3 here = object().transform.position();
    const bool isStopped = distance(here, place(passed)) > farOff;
    if (isStopped || passed >= duration) {
        letGo();
        if (isStopped || distance(here, target) < farOff) body->setPlayerVelocityToZero();     // or it would go on, as far again
        return;
    }
    passed += step;
    const vector3 velocity = (place(passed) - here) / step;
    body->setExternalForceOnAir(velocity, 1 / step);   // if the controller's turn comes later, it keeps to that
    body->getRigidbody()->setVelocity(velocity);
}
void flight::letGo() {
    if (std::exchange(current, phase::over) == phase::over || !body) return;
    body->letGoAll(this);
}
