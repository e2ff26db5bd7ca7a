#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/inside/physicsJoint.h"
#include "platform/physics/inside/physicsSystem.h"
#include "platform/physics/inside/physicsWheel.h"

// One step: what pushes the bodies, Bullet's turn, and what became of them.

static btVector3 clampLength(btVector3 v, float maxLength) { return v.length2() > maxLength * maxLength ? v.normalized() * maxLength : v; }

void physicsSystem::applyForces(physicsBody& body, float step) {
    rigidBody& owner = *body.owner;
    btRigidBody& r = body.bulletBody;
    if (owner.hasPendingForces_ || (!r.isActive() && std::ranges::any_of(body.wheels, &physicsWheel::mustWakeBody))) r.activate(true);
    if (std::exchange(body.beganStepAwake, r.isActive())) body.velocityBeforeStep.setZero();
    if (!body.beganStepAwake) return;
    body.updateSleepingThresholds();
    const rigidBody::pendingForces pending = std::exchange(owner.pendingForces_, {});
    owner.hasPendingForces_ = false;
    for (physicsJoint* j : body.joints)
        if (!j->otherBody && j->owner.object().parent()) j->followParent();
    if (body.carrier) body.kinematicVelocity = body.kinematicVelocityFrom(*body.carrier);
    body.updateReferenceBody(owner.freezeRotation && body.parentBody && body.parentBody->isDynamic() ? body.parentBody : nullptr);
    btVector3 velocity = toBullet(owner.velocity_) * std::max(0.f, 1 - owner.drag * step);
    velocity.setMin({worldLimit, worldLimit, worldLimit});  // it is out of reach soon enough
    velocity.setMax({-worldLimit, -worldLimit, -worldLimit});
    btVector3 spin = clampLength(toBullet(owner.angularVelocity_) * std::max(0.f, 1 - owner.angularDrag * step), owner.maxAngularSpeed);
    if (owner.freezeRotation) spin.setZero();
    body.velocityBeforeStep = toBullet(owner.velocity_) + body.kinematicVelocity.linear + body.referenceVelocity;
    r.setLinearVelocity(velocity * r.getLinearFactor() + body.kinematicVelocity.linear + body.referenceVelocity);
    r.setAngularVelocity(spin * r.getAngularFactor() + body.kinematicVelocity.angular);
    body.appliedAcceleration = toBullet(pending.acceleration + (owner.useGravity ? owner.customGravity_.value_or(gravity_) : vector3()));
    r.applyCentralForce((toBullet(pending.velocityChange) / step + body.appliedAcceleration) * owner.mass());
    r.applyTorque(toBullet(pending.torque + pending.angularImpulse / step));
    expects(isFinite(fromBullet(r.getLinearVelocity() + r.getTotalForce())),
            "what moves a body is finite: else all that it touches is lost");
    const vector3 spinChange = pending.angularVelocityChange + pending.angularAcceleration * step;
    if (lengthSquared(spinChange) > 0 && !owner.freezeRotation)
        r.applyTorque(r.getInvInertiaTensorWorld().inverse() * toBullet(spinChange) / step);
}

/// Something that the game moves pushes others as fast as it goes.
void physicsSystem::applyKinematicVelocity(physicsBody& body) {
    btRigidBody& r = body.bulletBody;
    if (!body.owner)
        r.setCollisionFlags((r.getCollisionFlags() & ~btCollisionObject::CF_STATIC_OBJECT) | btCollisionObject::CF_KINEMATIC_OBJECT);
    r.setLinearVelocity(body.kinematicVelocity.linear);
    r.setAngularVelocity(body.kinematicVelocity.angular);
    r.setInterpolationWorldTransform(r.getWorldTransform());
    body.velocityBeforeStep = body.kinematicVelocity.linear;
    r.activate(true);
    for (physicsJoint* j : body.joints)
        if (physicsBody* other = j->ownBody == &body ? j->otherBody : j->ownBody)
            other->bulletBody.activate();  // Bullet wakes only what touches it
    if (body.isInBullet) bullet_->simulation.updateSingleAabb(&r);
}

/// It stays where it was last and sleeps.
void physicsSystem::stopOutsideWorld(physicsBody& body) {
    if (!std::exchange(body.hasReportedRunaway, true))
        logWarning("a body has run away farther than anything can be; it rests there", body.owner);
    body.owner->velocity_ = body.owner->angularVelocity_ = {};
    body.currentPose = body.previousPose = body.lastKnownPose();
    body.placeBulletBody();
    body.bulletBody.setInterpolationWorldTransform(body.bulletBody.getWorldTransform());
    body.bulletBody.setLinearVelocity({0, 0, 0});
    body.bulletBody.setAngularVelocity({0, 0, 0});
    body.bulletBody.setActivationState(ISLAND_SLEEPING);
}

/// Bullet puts to sleep what has been slow for two seconds. What is eight times slower gets there eight times as fast: a steady
/// pull would take it over that lower limit as much sooner. So what lies about in a new scene soon costs little. What hangs on
/// joints is left out, since it is slow whenever its swing turns.
static void hastenDeactivation(physicsBody& body, float step) {
    constexpr float speedup = 8;
    btRigidBody& r = body.bulletBody;
    const float slow = r.getLinearSleepingThreshold() / speedup, slowTurn = r.getAngularSleepingThreshold() / speedup;
    if (body.wheels.empty() && body.joints.empty() && r.getLinearVelocity().length2() < slow * slow
            && r.getAngularVelocity().length2() < slowTurn * slowTurn)
        r.setDeactivationTime(r.getDeactivationTime() + (speedup - 1) * step);
}

const std::vector<physicsBody*>& physicsSystem::dynamicBodies() {
    if (!std::exchange(dynamicBodiesOutdated_, false)) return dynamicBodies_;
    bodies_.sortBy([](const rigidBody& b) { return b.physicsBody_->hierarchyDepth; });
    dynamicBodies_.clear();
    eachRigidBody([this](physicsBody& body) {
        if (body.isDynamic()) dynamicBodies_.push_back(&body);
    });
    return dynamicBodies_;
}

void physicsSystem::simulate(float step) {
    flush(neededBy::step);
    for (const rigidBody& b : bodies_) {
        expects(b.isEnabled() && b.object().isActiveInScene(), "the physics has only bodies that are switched on");
        expects(b.physicsBody_->isInBullet != b.physicsBody_->isBeyondWorldLimit, "a body that is switched on is in the world");
    }
    ++currentStep_;
    if (std::exchange(materialsDirty_, false)) bullet_->refreshContactMaterials();
    const std::optional<float> secondsSinceStep = std::exchange(secondsSinceStep_, {});
    for (physicsBody* body : kinematicMovers_) body->measureKinematicVelocity(secondsSinceStep, step), applyKinematicVelocity(*body);
    updateWheelBodies();
    for (physicsBody* body : dynamicBodies()) {
        if (!body->isKinematicMotionOver()) body->measureKinematicVelocity(secondsSinceStep, step);
        applyForces(*body, step);
    }
    if (!wheels_.empty())
        for (physicsBody* body : dynamicBodies())
            if (!body->wheels.empty() && body->beganStepAwake && body->isInBullet) solveWheels(*body, step);
    bullet_->simulation.advance(step);

    for (physicsBody* body : dynamicBodies()) {
        if (!body->isAwake() && !(body->parentBody && body->parentBody->hasMovedThisStep())) continue;
        const btTransform newPose = body->bulletBody.getWorldTransform() * body->centerOfMassFrame.inverse();
        if (!isWithinWorldLimit(fromBullet(newPose.getOrigin()))) {
            stopOutsideWorld(*body);
            continue;
        }
        body->beginStepMove();
        body->currentPose = newPose;
        body->updateReferenceBody(body->beganStepAwake ? body->referenceBody : nullptr);
        body->owner->velocity_ = fromBullet(body->bulletBody.getLinearVelocity() - body->referenceVelocity);
        body->owner->angularVelocity_ = fromBullet(body->bulletBody.getAngularVelocity());
        body->writeTransform(body->currentPose);
        hastenDeactivation(*body, step);
    }
    std::erase_if(kinematicMovers_, [](physicsBody* body) {
        if (!body->isKinematicMotionOver()) return false;
        body->isKinematicMover = false;
        body->bulletBody.setActivationState(ISLAND_SLEEPING);
        return true;
    });
    updateRiders();
    flush();
    notifyNewTriggerListeners();
    updateTriggerOverlaps();
    updateCollisions();
    dispatchEvents();
}

// Frames rarely end with a step, so they see bodies on their way from the pose before the last step to the one after it.
// Steps see the true pose; so do frames when this one and the one before held whole steps only.

void physicsSystem::interpolate(float alpha) {
    flush(neededBy::query);  // what the game moved since then counts
    eachRigidBody([&](physicsBody& body) {
        if (body.hasMovedThisStep()) body.interpolate(alpha);
    });
    interpolationAlpha_ = alpha;
}

void physicsSystem::beforeSteps() {
    carryRiders();
    flush(neededBy::query);  // as moved in frames
    if (interpolationAlpha_ < 1) interpolate(1);
}

void physicsSystem::afterSteps() {
    secondsSinceStep_ = secondsSinceStep_.value_or(0) + frameTime();  // in which the callbacks that follow move things
    const float alpha = gameTime().interpolationAlpha;
    const bool isOnStep = alpha < 1e-3f || alpha > 0.999f, bothOnStep = isOnStep && previousFrameEndedOnStep_;
    previousFrameEndedOnStep_ = isOnStep;
    if (!bothOnStep) interpolate(alpha);
}
