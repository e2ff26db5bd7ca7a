#include "platform/physics/inside/physicsSystem.h"
#include "platform/physics/inside/physicsWheel.h"
#include "platform/physics/wheelPicture.h"
#include "platform/scene/versions.h"

// Wheels are solved when all pushes of a step are known, just before Bullet: springs and tyres of one body together, on the
// speed that it is about to have. So a car stands on a slope as a crate does.

static physicsSystem& physics() { return physicsSystem::get(); }

void wheelCollider::switchedOn() { physics().add(*this); }

void wheelCollider::switchedOff() {
    physics().remove(*this);
    groundContact_ = {};
}

float wheelCollider::rpm() const { return physicsWheel_ ? physicsWheel_->spin * 60 / (2 * pi) : 0; }

void wheelCollider::getVisualPose(vector3& position, rotation& orientation) const {
    const transform& t = object().transform;
    const float alpha = physicsWheel_ ? physics().interpolationAlpha(physicsWheel_->lastAwakeStep) : 1;
    const float suspensionLength = physicsWheel_ ? lerp(physicsWheel_->suspensionLengthBefore, physicsWheel_->suspensionLength, alpha) : 0,
                spinAngle = physicsWheel_ ? lerp(physicsWheel_->spinAngleBefore, physicsWheel_->spinAngle, alpha) : 0;
    position = t.pointToWorld(center) - t.up() * suspensionLength;
    orientation = t.rotation() * rotation::about(vector3::up, steering) * rotation::about(vector3::right, spinAngle * radiansToDegrees);
}

void wheelPicture::beforeDrawing() {
    vector3 position;
    rotation orientation;
    if (wheel) wheel->getVisualPose(position, orientation);
    if (!wheel || (position == lastPosition_ && orientation == lastOrientation_)) return;
    object().transform.setPose(lastPosition_ = position, lastOrientation_ = orientation);
}

// What becomes of one wheel in a step

/// Data may hold anything; one number that is none would spread to all that the car touches.
static float atLeast(float least, float f) { return std::isfinite(f) ? std::max(least, f) : least; }

physicsWheel::physicsWheel(wheelCollider& w) : owner(w) {
    suspensionLength = suspensionLengthBefore = atLeast(0, w.travel) * length(w.object().transform.pose().yAxis);
}

const physicsCollider* physicsWheel::groundCollider() const {
    const physicsCollider* c = groundIndex_ < 0 ? nullptr : physics().colliderByIndex(groundIndex_);
    return c && c->serial == groundSerial_ && !c->actsAsTrigger ? c : nullptr;
}

bool physicsWheel::mustWakeBody() const {
    if (owner.motor != lastMotor_ || owner.brake != lastBrake_) return true;
    if (groundIndex_ < 0) return false;
    const physicsCollider* c = groundCollider();
    return !c || c->lastMovedStep >= lastAwakeStep + c->attachedBody->isDynamic();  // what fell asleep together did not move afterwards
}

/// Not on its own body, on what hangs on that, or on what passes through it.
bool physicsWheel::canStandOn(const physicsCollider& c) const {
    for (const physicsBody* ancestor = c.attachedBody; ancestor; ancestor = ancestor->parentBody)
        if (ancestor == body) return false;
    return std::ranges::none_of(body->colliders, [&c](const physicsCollider* own) { return physicsSystem::ignores(own->owner, c.owner); });
}

void physicsWheel::axis::set(const btVector3& newDirection, const btVector3& arm, const btRigidBody& r, const btVector3& groundVelocity) {
    direction = newDirection;
    torqueAxis = arm.cross(newDirection);
    angularComponent = r.getInvInertiaTensorWorld() * torqueAxis * r.getAngularFactor();
    inverseEffectiveMass = std::max(r.getInvMass() + torqueAxis.dot(angularComponent), 1e-9f);
    surfaceSpeed = groundVelocity.dot(newDirection);
}

void physicsWheel::axis::applyTotalImpulse(float to, const btRigidBody& r, bodyVelocity& velocity) {
    const float change = to - std::exchange(impulse, to);
    velocity.linear += direction * r.getLinearFactor() * (r.getInvMass() * change);
    velocity.angular += angularComponent * change;
}

void physicsWheel::prepare(const colliderTree& tree, const bodyVelocity& before, bodyVelocity& velocity, float step) {
    const transform& t = owner.object().transform;
    const transform::worldPose& worldPose = t.pose();
    const btRigidBody& r = body->bulletBody;
    const float scale = length(worldPose.yAxis), travel = atLeast(0, owner.travel) * scale;
    radius_ = atLeast(0.01f, owner.radius * scale);
    inertia_ = 0.5f * atLeast(0.01f, owner.mass) * radius_ * radius_;
    lastMotor_ = owner.motor, lastBrake_ = owner.brake;
    drivenSpin_ = spin + finiteOrZero(lastMotor_) * step / inertia_;
    maxBrakeImpulse_ = std::fabs(finiteOrZero(lastBrake_)) * step;
    suspensionLengthBefore = suspensionLength, spinAngleBefore = spinAngle;

    const btVector3 up = toBullet(worldPose.orientation * vector3::up), from = toBullet(t.pointToWorld(owner.center));
    btVector3 normal(0, 0, 0);
    const physicsCollider* ground = nullptr;
    float hitDistance = radius_ + travel;
    tree.eachAlongRay(layerMask::all, from, -up, hitDistance, [&](const physicsCollider& c, float maxDistance) {
        btVector3 n;
        if (c.actsAsTrigger || c.attachedBody == body) return maxDistance;
        const float colliderDistance = c.castRay(from, -up, maxDistance, n);
        if (colliderDistance < 0 || !canStandOn(c)) return maxDistance;
        ground = &c;
        normal = n;
        return hitDistance = colliderDistance;
    });
    constexpr float minUpDot = 0.3f;  // it cannot stand on a wall beside it
    if (ground && normal.dot(up) < minUpDot) ground = nullptr;
    suspensionLength = clamp(hitDistance - radius_, 0.f, travel);
    if (!ground) {
        groundIndex_ = -1;
        normalAxis_.impulse = forwardAxis_.impulse = sideAxis_.impulse = 0;
        return;
    }
    groundIndex_ = ground->colliderIndex;
    groundSerial_ = ground->serial;
    contactPoint_ = from - up * hitDistance;

    const btVector3 ahead =
            toBullet(worldPose.orientation * (rotation::about(vector3::up, finiteOrZero(owner.steering)) * vector3::forward));
    const btVector3 along = (ahead - normal * ahead.dot(normal)).normalized(), arm = contactPoint_ - r.getWorldTransform().getOrigin();
    const btRigidBody& groundBody = ground->attachedBody->bulletBody;
    // a heavy ground takes the car along, a light one gives way
    const float groundShare = r.getInvMass() / (r.getInvMass() + groundBody.getInvMass());
    const btVector3 groundVelocity =
            groundBody.getVelocityInLocalPoint(contactPoint_ - groundBody.getWorldTransform().getOrigin()) * groundShare;
    normalAxis_.set(normal, arm, r, groundVelocity);
    forwardAxis_.set(along, arm, r, groundVelocity);
    sideAxis_.set(normal.cross(along), arm, r, groundVelocity);
    speedOverGround_ = std::hypot(forwardAxis_.speed(before), sideAxis_.speed(before));

    const float spring = atLeast(1, owner.spring), damper = atLeast(0, owner.damper), compression = travel + radius_ - hitDistance;
    // A soft constraint (Catto): softness = 1 / (h (d + h k)), bias = C k / (d + h k),
    // for the spring k, the damper d, the step h and the compression C.
    softness_ = 1 / (step * (damper + step * spring));
    bias_ = compression * spring / (damper + step * spring);
    constexpr float erp = 0.2f;      // the share of a gap that each step closes
    constexpr float massRatio = 20;  // what weighs so many times less is run over: it lifts nobody as a kerb does
    const bool canBeRunOver = ground->attachedBody->isDynamic() && groundBody.getInvMass() > r.getInvMass() * massRatio;
    bumpStopBias_ = compression > travel && !canBeRunOver ? (compression - travel) * erp / step : -1;
    // Warm starting, but tyres that pull against each other give way.
    constexpr float warmStartFactor = 0.8f;
    normalAxis_.applyTotalImpulse(std::exchange(normalAxis_.impulse, 0), r, velocity);
    for (axis* a : {&forwardAxis_, &sideAxis_}) a->applyTotalImpulse(std::exchange(a->impulse, 0) * warmStartFactor, r, velocity);
}

/// The tyre holds the wheel to its line like a damper that is the firmer the slower it goes; along it the wheel turns with
/// the ground, as motor and brake let it. Together they have no more than its grip.
void physicsWheel::solve(bodyVelocity& velocity) {
    if (groundIndex_ < 0) return;
    const btRigidBody& r = body->bulletBody;
    const auto speedWithoutImpulse = [&velocity](const axis& a) { return a.speed(velocity) - a.impulse * a.inverseEffectiveMass; };

    const float normalSpeed = speedWithoutImpulse(normalAxis_);
    float normalImpulse = (bias_ - normalSpeed) / (normalAxis_.inverseEffectiveMass + softness_);
    if (bumpStopBias_ >= 0) normalImpulse = std::max(normalImpulse, (bumpStopBias_ - normalSpeed) / normalAxis_.inverseEffectiveMass);
    normalAxis_.applyTotalImpulse(std::max(0.f, normalImpulse), r, velocity);
    const float maxFriction = normalAxis_.impulse * atLeast(0, owner.grip);

    const float forwardSpeed = speedWithoutImpulse(forwardAxis_), sideSpeed = speedWithoutImpulse(sideAxis_);
    float forwardImpulse = -forwardSpeed / forwardAxis_.inverseEffectiveMass, sideImpulse = -sideSpeed / sideAxis_.inverseEffectiveMass;
    if (const float total = std::hypot(forwardImpulse, sideImpulse); total > maxFriction)
        forwardImpulse *= maxFriction / total, sideImpulse *= maxFriction / total;
    if (std::fabs(forwardImpulse * radius_ - drivenSpin_ * inertia_) > maxBrakeImpulse_) {  // the brake cannot hold it
        // Side force = cornering coefficient × load × slip angle, solved implicitly.
        // The force along the wheel has what that leaves of the friction circle.
        constexpr float corneringCoefficient = 12;
        sideImpulse = clamp(-sideSpeed
                        / (sideAxis_.inverseEffectiveMass + speedOverGround_ / std::max(corneringCoefficient * normalAxis_.impulse, 1e-6f)),
                -maxFriction, maxFriction);
        const float brakeImpulse = clamp(-forwardSpeed / forwardAxis_.inverseEffectiveMass * radius_ - drivenSpin_ * inertia_,
                -maxBrakeImpulse_, maxBrakeImpulse_);
        const float remainingFriction = std::sqrt(std::max(0.f, maxFriction * maxFriction - sideImpulse * sideImpulse));
        forwardImpulse = clamp((radius_ * (drivenSpin_ + brakeImpulse / inertia_) - forwardSpeed)
                        / (forwardAxis_.inverseEffectiveMass + radius_ * radius_ / inertia_),
                -remainingFriction, remainingFriction);
    }
    sideAxis_.applyTotalImpulse(sideImpulse, r, velocity);
    forwardAxis_.applyTotalImpulse(forwardImpulse, r, velocity);
}

void physicsWheel::finish(const bodyVelocity& velocity, float step) {
    const float stoppingImpulse = forwardAxis_.impulse * radius_ - drivenSpin_ * inertia_;
    spin = (clamp(stoppingImpulse, -maxBrakeImpulse_, maxBrakeImpulse_) - stoppingImpulse) / inertia_;
    spinAngle += spin * step;
    if (const float whole = 2 * pi * std::floor(spinAngle / (2 * pi)); whole != 0) spinAngle -= whole, spinAngleBefore -= whole;
    const physicsCollider* c = groundCollider();
    if (!c || normalAxis_.impulse <= 0) {
        owner.groundContact_ = {};
        return;
    }
    const float forwardSpeed = forwardAxis_.speed(velocity), sideSpeed = sideAxis_.speed(velocity),
                slipReferenceSpeed = std::max(2.f, std::hypot(forwardSpeed, sideSpeed));
    owner.groundContact_ = {fromBullet(contactPoint_), fromBullet(normalAxis_.direction), &c->owner, normalAxis_.impulse / step,
            (spin * radius_ - forwardSpeed) / slipReferenceSpeed, sideSpeed / slipReferenceSpeed};
    if (c->attachedBody->isDynamic()) pushGround(*c, velocity);
}

/// What lies loose under a wheel is pressed down, but not shot away.
void physicsWheel::pushGround(const physicsCollider& c, const bodyVelocity& velocity) const {
    btRigidBody& groundBody = c.attachedBody->bulletBody;
    constexpr float wakeSpeed = 0.1f, maxSpeedChange = 3;
    if (velocity.linear.length2() > wakeSpeed * wakeSpeed) groundBody.activate(true);
    if (!groundBody.isActive()) return;
    btVector3 push = -(normalAxis_.direction * normalAxis_.impulse + forwardAxis_.direction * forwardAxis_.impulse
            + sideAxis_.direction * sideAxis_.impulse);
    const float change = push.length() * groundBody.getInvMass();
    if (change > maxSpeedChange) push *= maxSpeedChange / change;
    groundBody.applyImpulse(push, contactPoint_ - groundBody.getWorldTransform().getOrigin());
}

// All of them

void physicsSystem::add(wheelCollider& w) {
    w.physicsWheel_ = new physicsWheel(w);
    wheels_.add(w);
    wheelHierarchyVersion_ = 0;
}

void physicsSystem::remove(wheelCollider& w) {
    physicsWheel* p = std::exchange(w.physicsWheel_, nullptr);
    if (!p) return;
    setWheelBody(*p, nullptr);
    wheels_.remove(w);
    delete p;
}

void physicsSystem::setWheelBody(physicsWheel& w, physicsBody* body) {
    if (w.body == body) return;
    if (w.body) std::erase(w.body->wheels, &w), w.body->bulletBody.activate(true);
    if (body) body->wheels.push_back(&w), body->bulletBody.activate(true);
    w.body = body;
    w.owner.groundContact_ = {};
}

void physicsSystem::updateWheelBodies() {
    if (std::exchange(wheelHierarchyVersion_, hierarchyVersion) == hierarchyVersion) return;
    for (wheelCollider& w : wheels_) setWheelBody(*w.physicsWheel_, bodyAtOrAbove(&w.object().transform));
}

void physicsSystem::solveWheels(physicsBody& body, float step) {
    btRigidBody& r = body.bulletBody;
    const physicsWheel::bodyVelocity before{r.getLinearVelocity(), r.getAngularVelocity()};
    const physicsWheel::bodyVelocity pushed{before.linear + r.getTotalForce() * (r.getInvMass() * step),
            before.angular + r.getInvInertiaTensorWorld() * r.getTotalTorque() * step};
    physicsWheel::bodyVelocity velocity = pushed;
    for (physicsWheel* w : body.wheels) w->lastAwakeStep = currentStep_, w->prepare(*tree_, before, velocity, step);
    constexpr int solverIterations = 6;
    for (int i = 0; i < solverIterations; ++i)
        for (physicsWheel* w : body.wheels) w->solve(velocity);
    r.setLinearVelocity(before.linear + velocity.linear - pushed.linear);
    r.setAngularVelocity(before.angular + velocity.angular - pushed.angular);
    for (physicsWheel* w : body.wheels) w->finish(velocity, step);
}

/// It rides what all its wheels stand on.
void physicsBody::setGroundFromWheels() {
    physicsBody* ground = nullptr;
    for (const physicsWheel* w : wheels) {
        const physicsCollider* c = w->groundCollider();
        if (!c) continue;
        if (ground && c->attachedBody != ground) {
            groundBody = nullptr;
            return;
        }
        ground = c->attachedBody;
    }
    if (ground) groundBody = ground;
}
