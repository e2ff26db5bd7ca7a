#include "platform/physics/inside/physicsSystem.h"
#include "platform/physics/queries.h"

physicsSystem& physicsSystem::get() {
    static physicsSystem& s = *new physicsSystem;
    static bool installed = false;
    if (!std::exchange(installed, true)) world().install(s);
    return s;
}
vector3 worldGravity() { return physicsSystem::get().gravity; }
void setWorldGravity(vector3 g) { physicsSystem::get().gravity = g; }

// For now bodies move without noticing each other.
void physicsSystem::simulate(float step) {
    for (const auto& b : world().all<rigidBody>()) {
        if (b->isKinematic) continue;
        b->velocity_ = b->velocity_ * std::max(0.f, 1 - b->drag * step) + b->pending_.change + b->pending_.acceleration * step;
        if (b->useGravity) b->velocity_ += gravity * step;
        b->pending_ = {};
        b->object().transform.move(b->velocity_ * step);
    }
}
