#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/inside/physicsSystem.h"

// One step: what pushes the bodies, Bullet's turn, and what became of them.

static btVector3 limited(btVector3 v, float most) { return v.length2() > most * most ? v.normalized() * most : v; }

void physicsSystem::push(solid& s, float step) {
    rigidBody& b = *s.owner;
    btRigidBody& r = s.bullet;
    if (b.pushed_) r.activate(true);
    s.woke = r.isActive();
    s.velocityBefore.setZero();
    if (!s.woke) return;
    const rigidBody::pushes pending = std::exchange(b.pending_, {});
    b.pushed_ = false;
    constexpr float teleport = 1;             // metres a step: nobody feels such a move
    if (s.carried.length2() > teleport * teleport) s.carried.setZero(), s.carriedSpin.setZero();
    s.carried /= step;
    s.carriedSpin /= step;
    const btVector3 speed = toBullet(b.velocity_) * std::max(0.f, 1 - b.drag * step);
    btVector3 spin = limited(toBullet(b.angularVelocity_) * std::max(0.f, 1 - b.angularDrag * step), b.maxAngularSpeed);
    if (b.freezeRotation) spin.setZero();
    s.velocityBefore = toBullet(b.velocity_);
    r.setLinearVelocity(speed * r.getLinearFactor() + s.carried);
    r.setAngularVelocity(spin * r.getAngularFactor() + s.carriedSpin);
    const vector3 change = pending.change + (pending.acceleration + (b.useGravity ? gravity_ : vector3())) * step;
    r.applyCentralForce(toBullet(change) * b.mass() / step);
    r.applyTorque(toBullet(pending.torque + pending.angularImpulse / step));
    const vector3 spinChange = pending.angularChange + pending.angularAcceleration * step;
    if (lengthSquared(spinChange) > 0 && !b.freezeRotation) r.applyTorque(r.getInvInertiaTensorWorld().inverse() * toBullet(spinChange) / step);
}

/// Something that the game moves pushes others as fast as it went since the last step.
void physicsSystem::move(solid& s, float step) {
    constexpr float teleport = 1;
    btRigidBody& r = s.bullet;
    const bool jumped = (r.getWorldTransform().getOrigin() - r.getInterpolationWorldTransform().getOrigin()).length2() > teleport * teleport;
    if (jumped) r.setInterpolationWorldTransform(r.getWorldTransform());
    if (!s.owner) r.setCollisionFlags((r.getCollisionFlags() & ~btCollisionObject::CF_STATIC_OBJECT) | btCollisionObject::CF_KINEMATIC_OBJECT);
    r.saveKinematicState(step);
    s.velocityBefore = r.getLinearVelocity();
    r.activate(true);
    if (s.inWorld) bullet_->simulation.updateSingleAabb(&r);
    ++s.still;
}

void physicsSystem::simulate(float step) {
    settle();
    ++steps_;
    if (std::exchange(unordered_, false)) std::stable_sort(bodies_.begin(), bodies_.end(), [](solid* a, solid* b) { return a->depth < b->depth; });
    if (std::exchange(newSurfaces_, false)) bullet_->refreshSurfaces();
    for (solid* s : bodies_) if (s->isDynamic()) push(*s, step);
    for (solid* s : movers_) move(*s, step);
    bullet_->simulation.stepSimulation(step, 0);

    for (solid* s : bodies_) {
        s->carried.setZero();
        s->carriedSpin.setZero();
        s->written = s->isDynamic() && (s->woke || s->bullet.isActive() || (s->above && s->above->written));
        if (!s->written) continue;
        s->before = s->now;
        s->now = s->bullet.getWorldTransform() * s->frame.inverse();
        s->owner->velocity_ = fromBullet(s->bullet.getLinearVelocity());
        s->owner->angularVelocity_ = fromBullet(s->bullet.getAngularVelocity());
        s->write(s->now);
    }
    std::erase_if(movers_, [](solid* s) {
        if (s->still < 3) return false;
        s->moving = false;
        s->bullet.setActivationState(ISLAND_SLEEPING);
        return true;
    });
    settle();
    findTriggers();
    findCollisions();
    tell();
}

// Frames rarely end with a step, so the picture sees bodies on their way from the pose before the last step to the one
// after it. Steps see the true pose; so do frames when this one and the one before held whole steps only.

void physicsSystem::show(float fraction) {
    settle();                                 // what the game moved since then counts
    for (solid* s : bodies_) {
        if (!s->written) continue;
        btTransform between = s->now;
        if (fraction < 1) {
            between.setOrigin(s->before.getOrigin().lerp(s->now.getOrigin(), fraction));
            between.setRotation(s->before.getRotation().slerp(s->now.getRotation(), fraction));
        }
        s->write(between);
    }
    between_ = fraction < 1;
}
void physicsSystem::beforeSteps() { if (between_) show(1); }
void physicsSystem::afterSteps() {
    const float past = gameTime().sinceStep;
    const bool whole = past < 1e-3f || past > 0.999f, always = whole && whole_;
    whole_ = whole;
    if (!always) show(past);
}
