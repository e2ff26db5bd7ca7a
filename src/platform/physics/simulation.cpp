#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/inside/physicsSystem.h"
#include "platform/physics/inside/placedJoint.h"
#include "platform/physics/inside/placedWheel.h"

// One step: what pushes the bodies, Bullet's turn, and what became of them.

static btVector3 limited(btVector3 v, float most) { return v.length2() > most * most ? v.normalized() * most : v; }

void physicsSystem::push(solid& s, float step) {
    rigidBody& b = *s.owner;
    btRigidBody& r = s.bullet;
    if (b.pushed_ || (!r.isActive() && std::ranges::any_of(s.wheels, &placedWheel::isDisturbed))) r.activate(true);
    if (std::exchange(s.woke, r.isActive())) s.velocityBefore.setZero();
    if (!s.woke) return;
    s.rest();
    const rigidBody::pushes pending = std::exchange(b.pending_, {});
    b.pushed_ = false;
    for (placedJoint* j : s.joints) if (!j->other && j->owner.object().parent()) j->hang();
    if (s.carrier) s.drift = s.driftOn(*s.carrier);
    s.feelCart(b.freezeRotation && s.above && s.above->isDynamic() ? s.above : nullptr);
    btVector3 speed = toBullet(b.velocity_) * std::max(0.f, 1 - b.drag * step);
    speed.setMin({farthest, farthest, farthest});             // it is out of reach soon enough
    speed.setMax({-farthest, -farthest, -farthest});
    btVector3 spin = limited(toBullet(b.angularVelocity_) * std::max(0.f, 1 - b.angularDrag * step), b.maxAngularSpeed);
    if (b.freezeRotation) spin.setZero();
    s.velocityBefore = toBullet(b.velocity_) + s.drift.way + s.cartSpeed;
    r.setLinearVelocity(speed * r.getLinearFactor() + s.drift.way + s.cartSpeed);
    r.setAngularVelocity(spin * r.getAngularFactor() + s.drift.turn);
    s.weight = toBullet(pending.acceleration + (b.useGravity ? b.ownWeight_.value_or(gravity_) : vector3()));
    r.applyCentralForce((toBullet(pending.change) / step + s.weight) * b.mass());
    r.applyTorque(toBullet(pending.torque + pending.angularImpulse / step));
    const vector3 spinChange = pending.angularChange + pending.angularAcceleration * step;
    if (lengthSquared(spinChange) > 0 && !b.freezeRotation) r.applyTorque(r.getInvInertiaTensorWorld().inverse() * toBullet(spinChange) / step);
}

/// Something that the game moves pushes others as fast as it goes.
void physicsSystem::move(solid& s) {
    btRigidBody& r = s.bullet;
    if (!s.owner) r.setCollisionFlags((r.getCollisionFlags() & ~btCollisionObject::CF_STATIC_OBJECT) | btCollisionObject::CF_KINEMATIC_OBJECT);
    r.setLinearVelocity(s.drift.way);
    r.setAngularVelocity(s.drift.turn);
    r.setInterpolationWorldTransform(r.getWorldTransform());
    s.velocityBefore = s.drift.way;
    r.activate(true);
    for (placedJoint* j : s.joints) if (solid* other = j->own == &s ? j->other : j->own) other->bullet.activate();  // Bullet wakes only what touches it
    if (s.inWorld) bullet_->simulation.updateSingleAabb(&r);
}

/// It stays where it was last and sleeps.
void physicsSystem::strand(solid& s) {
    if (!std::exchange(s.isStranded, true)) logWarning("a body has run away farther than anything can be; it rests there", s.owner);
    s.owner->velocity_ = s.owner->angularVelocity_ = {};
    s.now = s.before = s.seen();
    s.follow();
    s.bullet.setInterpolationWorldTransform(s.bullet.getWorldTransform());
    s.bullet.setLinearVelocity({0, 0, 0});
    s.bullet.setAngularVelocity({0, 0, 0});
    s.bullet.setActivationState(ISLAND_SLEEPING);
}

/// Bullet puts to sleep what has been slow for two seconds. What is slower still sleeps as much sooner, for the same pull
/// is noticed in either time. So what lies about in a new scene costs little after half a second. What swings is slow at each turn.
static void tire(solid& s, float step) {
    constexpr float sooner = 8;
    btRigidBody& r = s.bullet;
    const float slow = r.getLinearSleepingThreshold() / sooner, slowTurn = r.getAngularSleepingThreshold() / sooner;
    if (s.wheels.empty() && s.joints.empty() && r.getLinearVelocity().length2() < slow * slow && r.getAngularVelocity().length2() < slowTurn * slowTurn)
        r.setDeactivationTime(r.getDeactivationTime() + (sooner - 1) * step);
}

const std::vector<solid*>& physicsSystem::freeBodies() {
    if (!std::exchange(unordered_, false)) return free_;
    bodies_.sortBy([](const rigidBody& b) { return b.solid_->depth; });
    free_.clear();
    eachBody([this](solid& s) { if (s.isDynamic()) free_.push_back(&s); });
    return free_;
}

void physicsSystem::simulate(float step) {
    settle(neededBy::step);
    ++steps_;
    if (std::exchange(newSurfaces_, false)) bullet_->refreshSurfaces();
    const std::optional<float> frames = std::exchange(seconds_, {});
    for (solid* s : movers_) s->measure(frames, step), move(*s);
    hangWheels();
    for (solid* s : freeBodies()) {
        if (!s->isAtRest()) s->measure(frames, step);
        push(*s, step);
    }
    if (!wheels_.empty()) for (solid* s : freeBodies()) if (!s->wheels.empty() && s->woke && s->inWorld) roll(*s, step);
    bullet_->simulation.take(step);

    for (solid* s : freeBodies()) {
        if (!s->isAwake() && !(s->above && s->above->isOnItsWay())) continue;
        const btTransform there = s->bullet.getWorldTransform() * s->frame.inverse();
        if (!isWithinReach(fromBullet(there.getOrigin()))) { strand(*s); continue; }
        s->beginStep();
        s->now = there;
        s->feelCart(s->woke ? s->cart : nullptr);
        s->owner->velocity_ = fromBullet(s->bullet.getLinearVelocity() - s->cartSpeed);
        s->owner->angularVelocity_ = fromBullet(s->bullet.getAngularVelocity());
        s->write(s->now);
        tire(*s, step);
    }
    std::erase_if(movers_, [](solid* s) {
        if (!s->isAtRest()) return false;
        s->moving = false;
        s->bullet.setActivationState(ISLAND_SLEEPING);
        return true;
    });
    findRiders();
    settle();
    tellLate();
    findTriggers();
    findCollisions();
    tell();
}

// Frames rarely end with a step, so they see bodies on their way from the pose before the last step to the one after it.
// Steps see the true pose; so do frames when this one and the one before held whole steps only.

void physicsSystem::show(float fraction) {
    settle(neededBy::ray);                    // what the game moved since then counts
    eachBody([&](solid& s) { if (s.isOnItsWay()) s.show(fraction); });
    seen_ = fraction;
}
void physicsSystem::beforeSteps() {
    carry();
    settle(neededBy::ray);                    // as moved in frames
    if (seen_ < 1) show(1);
}
void physicsSystem::afterSteps() {
    seconds_ = seconds_.value_or(0) + frameTime();  // which the callbacks that follow fill
    const float past = gameTime().sinceStep;
    const bool whole = past < 1e-3f || past > 0.999f, always = whole && whole_;
    whole_ = whole;
    if (!always) show(past);
}
