#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/inside/physicsSystem.h"
#include "platform/physics/inside/placedJoint.h"
#include "platform/physics/inside/placedWheel.h"

// One step: what pushes the bodies, Bullet's turn, and what became of them.

static btVector3 limited(btVector3 v, float most) { return v.length2() > most * most ? v.normalized() * most : v; }

void physicsSystem::applyForces(physicsBody& s, float step) {
    rigidBody& b = *s.owner;
    btRigidBody& r = s.bullet;
    if (b.pushed_ || (!r.isActive() && std::ranges::any_of(s.wheels, &placedWheel::isDisturbed))) r.activate(true);
    if (std::exchange(s.wasAwake, r.isActive())) s.velocityBefore.setZero();
    if (!s.wasAwake) return;
    s.updateSleepingThresholds();
    const rigidBody::pendingForces pending = std::exchange(b.pending_, {});
    b.pushed_ = false;
    for (placedJoint* j : s.joints) if (!j->other && j->owner.object().parent()) j->attachToParent();
    if (s.carrier) s.kinematicVelocity = s.kinematicVelocityOn(*s.carrier);
    s.updateDynamicParent(b.freezeRotation && s.parentBody && s.parentBody->isDynamic() ? s.parentBody : nullptr);
    btVector3 velocity = toBullet(b.velocity_) * std::max(0.f, 1 - b.drag * step);
    velocity.setMin({worldLimit, worldLimit, worldLimit});             // it is out of reach soon enough
    velocity.setMax({-worldLimit, -worldLimit, -worldLimit});
    btVector3 spin = limited(toBullet(b.angularVelocity_) * std::max(0.f, 1 - b.angularDrag * step), b.maxAngularSpeed);
    if (b.freezeRotation) spin.setZero();
    s.velocityBefore = toBullet(b.velocity_) + s.kinematicVelocity.linear + s.parentVelocity;
    r.setLinearVelocity(velocity * r.getLinearFactor() + s.kinematicVelocity.linear + s.parentVelocity);
    r.setAngularVelocity(spin * r.getAngularFactor() + s.kinematicVelocity.angular);
    s.appliedAcceleration = toBullet(pending.acceleration + (b.useGravity ? b.ownGravity_.value_or(gravity_) : vector3()));
    r.applyCentralForce((toBullet(pending.change) / step + s.appliedAcceleration) * b.mass());
    r.applyTorque(toBullet(pending.torque + pending.angularImpulse / step));
    const vector3 spinChange = pending.angularChange + pending.angularAcceleration * step;
    if (lengthSquared(spinChange) > 0 && !b.freezeRotation) r.applyTorque(r.getInvInertiaTensorWorld().inverse() * toBullet(spinChange) / step);
}

/// Something that the game moves pushes others as fast as it goes.
void physicsSystem::applyKinematicVelocity(physicsBody& s) {
    btRigidBody& r = s.bullet;
    if (!s.owner) r.setCollisionFlags((r.getCollisionFlags() & ~btCollisionObject::CF_STATIC_OBJECT) | btCollisionObject::CF_KINEMATIC_OBJECT);
    r.setLinearVelocity(s.kinematicVelocity.linear);
    r.setAngularVelocity(s.kinematicVelocity.angular);
    r.setInterpolationWorldTransform(r.getWorldTransform());
    s.velocityBefore = s.kinematicVelocity.linear;
    r.activate(true);
    for (placedJoint* j : s.joints) if (physicsBody* other = j->own == &s ? j->other : j->own) other->bullet.activate();  // Bullet wakes only what touches it
    if (s.inWorld) bullet_->simulation.updateSingleAabb(&r);
}

/// It stays where it was last and sleeps.
void physicsSystem::strand(physicsBody& s) {
    if (!std::exchange(s.isStranded, true)) logWarning("a body has run away farther than anything can be; it rests there", s.owner);
    s.owner->velocity_ = s.owner->angularVelocity_ = {};
    s.currentPose = s.previousPose = s.lastPose();
    s.syncBullet();
    s.bullet.setInterpolationWorldTransform(s.bullet.getWorldTransform());
    s.bullet.setLinearVelocity({0, 0, 0});
    s.bullet.setAngularVelocity({0, 0, 0});
    s.bullet.setActivationState(ISLAND_SLEEPING);
}

/// Bullet puts to sleep what has been slow for two seconds. What is slower still sleeps as much sooner, for the same pull
/// is noticed in either time. So what lies about in a new scene costs little after half a second. What swings is slow at each turn.
static void advanceDeactivation(physicsBody& s, float step) {
    constexpr float sooner = 8;
    btRigidBody& r = s.bullet;
    const float slow = r.getLinearSleepingThreshold() / sooner, slowTurn = r.getAngularSleepingThreshold() / sooner;
    if (s.wheels.empty() && s.joints.empty() && r.getLinearVelocity().length2() < slow * slow && r.getAngularVelocity().length2() < slowTurn * slowTurn)
        r.setDeactivationTime(r.getDeactivationTime() + (sooner - 1) * step);
}

const std::vector<physicsBody*>& physicsSystem::dynamicBodies() {
    if (!std::exchange(unordered_, false)) return dynamicBodies_;
    bodies_.sortBy([](const rigidBody& b) { return b.physicsBody_->depth; });
    dynamicBodies_.clear();
    eachBody([this](physicsBody& s) { if (s.isDynamic()) dynamicBodies_.push_back(&s); });
    return dynamicBodies_;
}

void physicsSystem::simulate(float step) {
    flush(neededBy::step);
    ++steps_;
    if (std::exchange(newSurfaces_, false)) bullet_->refreshSurfaces();
    const std::optional<float> frameSeconds = std::exchange(secondsSinceStep_, {});
    for (physicsBody* s : movers_) s->measureKinematicVelocity(frameSeconds, step), applyKinematicVelocity(*s);
    attachWheels();
    for (physicsBody* s : dynamicBodies()) {
        if (!s->isAtRest()) s->measureKinematicVelocity(frameSeconds, step);
        applyForces(*s, step);
    }
    if (!wheels_.empty()) for (physicsBody* s : dynamicBodies()) if (!s->wheels.empty() && s->wasAwake && s->inWorld) solveWheels(*s, step);
    bullet_->simulation.advance(step);

    for (physicsBody* s : dynamicBodies()) {
        if (!s->isAwake() && !(s->parentBody && s->parentBody->movedThisStep())) continue;
        const btTransform there = s->bullet.getWorldTransform() * s->centerOfMassFrame.inverse();
        if (!isWithinWorldLimit(fromBullet(there.getOrigin()))) { strand(*s); continue; }
        s->beginStep();
        s->currentPose = there;
        s->updateDynamicParent(s->wasAwake ? s->dynamicParent : nullptr);
        s->owner->velocity_ = fromBullet(s->bullet.getLinearVelocity() - s->parentVelocity);
        s->owner->angularVelocity_ = fromBullet(s->bullet.getAngularVelocity());
        s->writeTransform(s->currentPose);
        advanceDeactivation(*s, step);
    }
    std::erase_if(movers_, [](physicsBody* s) {
        if (!s->isAtRest()) return false;
        s->moving = false;
        s->bullet.setActivationState(ISLAND_SLEEPING);
        return true;
    });
    findRiders();
    flush();
    notifyLateListeners();
    findTriggers();
    findCollisions();
    dispatchEvents();
}

// Frames rarely end with a step, so they see bodies on their way from the pose before the last step to the one after it.
// Steps see the true pose; so do frames when this one and the one before held whole steps only.

void physicsSystem::interpolate(float fraction) {
    flush(neededBy::ray);                    // what the game moved since then counts
    eachBody([&](physicsBody& s) { if (s.movedThisStep()) s.interpolate(fraction); });
    interpolationAlpha_ = fraction;
}
void physicsSystem::beforeSteps() {
    carry();
    flush(neededBy::ray);                    // as moved in frames
    if (interpolationAlpha_ < 1) interpolate(1);
}
void physicsSystem::afterSteps() {
    secondsSinceStep_ = secondsSinceStep_.value_or(0) + frameTime();  // which the callbacks that follow fill
    const float alpha = gameTime().interpolationAlpha;
    const bool whole = alpha < 1e-3f || alpha > 0.999f, always = whole && whole_;
    whole_ = whole;
    if (!always) interpolate(alpha);
}
