#include "platform/physics/inside/physicsSystem.h"
#include "platform/physics/queries.h"
#include "platform/scene/rules.h"

static physicsSystem& physics() { return physicsSystem::get(); }

static constexpr float leastMass = 1e-3f;

static const faults masses[] = {{[](const rigidBody& body) { return body.mass < 0; }, "mass: nothing weighs less than nothing"}};

void rigidBody::switchedOn() {
    if (mass < leastMass) mass.change(leastMass);
    physics().add(*this);
}

void rigidBody::switchedOff() {
    physics().remove(*this);
    velocity_ = angularVelocity_ = {};  // it begins anew
    pendingForces_ = {};
}

void rigidBody::setMass(float m) {
    if (!std::isfinite(m) || mass == m) return;
    mass.change(std::max(m, leastMass));
    if (physicsBody_) physics().markDirty(*physicsBody_);
}

void rigidBody::setUseGravity(bool state) {
    if (useGravity == state) return;
    useGravity.change(state);
    wakeUp();
}

void rigidBody::setKinematic(bool state) {
    if (isKinematic == state) return;
    isKinematic.change(state);
    velocity_ = angularVelocity_ = {};
    pendingForces_ = {};
    if (physicsBody_) physics().handleKinematicChange(*physicsBody_);
}

void rigidBody::setFreezeRotation(bool state) {
    if (freezeRotation == state) return;
    freezeRotation.change(state);
    if (state) angularVelocity_ = {};
    if (physicsBody_) physics().markDirty(*physicsBody_);
}

void rigidBody::setLocks(axisLocks l) {
    if (locks() == l) return;
    locks.change(l);
    if (physicsBody_) physics().markDirty(*physicsBody_);
}

/// What is not a number must not reach the simulation: it would spread to all that it touches.
static bool checkFinite(vector3 v, const rigidBody& body) {
    if (isFinite(v)) return true;
    static bool hasWarned = false;
    if (!std::exchange(hasWarned, true)) logWarning("a velocity or force that is not a number was refused", &body);
    return false;
}

void rigidBody::setVelocity(vector3 v) {
    if (isKinematic || !checkFinite(v, *this)) return;
    velocity_ = v;
    wakeUp();
}

vector3 rigidBody::platformVelocity() const {
    return physicsBody_ ? fromBullet(physicsBody_->kinematicVelocity.linear + physicsBody_->referenceVelocity) : vector3();
}

void rigidBody::setAngularVelocity(vector3 v) {
    if (isKinematic || freezeRotation || !checkFinite(v, *this)) return;
    angularVelocity_ = v;
    wakeUp();
}

vector3 rigidBody::velocityAt(vector3 point) const { return velocity_ + cross(angularVelocity_, point - worldCenterOfMass()); }

vector3 rigidBody::centerOfMass() const {
    if (!physicsBody_) return customCenterOfMass_.value_or(vector3());
    physics().flush();
    return fromBullet(physicsBody_->centerOfMassFrame.getOrigin());
}

void rigidBody::setCenterOfMass(vector3 local) {
    if (!checkFinite(local, *this) || (customCenterOfMass_ && *customCenterOfMass_ == local)) return;
    customCenterOfMass_ = local;
    if (physicsBody_) physics().markDirty(*physicsBody_);
}

vector3 rigidBody::worldCenterOfMass() const { return object().transform.position() + object().transform.directionToWorld(centerOfMass()); }

float rigidBody::inertia(vector3 axis) const {
    if (!physicsBody_ || isKinematic) return endless;
    physics().flush();
    const btVector3 localAxis =
            toBullet(normalized(object().transform.directionToLocal(axis))) * btMatrix3x3(physicsBody_->centerOfMassFrame.getRotation());
    const btVector3& inverseInertia = physicsBody_->bulletBody.getInvInertiaDiagLocal();
    return inverseInertia.isZero() ? endless
                                   : (localAxis * localAxis).dot({1 / inverseInertia.x(), 1 / inverseInertia.y(), 1 / inverseInertia.z()});
}

void rigidBody::setGravity(vector3 acceleration) {
    if (!checkFinite(acceleration, *this) || (customGravity_ && *customGravity_ == acceleration)) return;
    customGravity_ = acceleration;
    wakeUp();
}

void rigidBody::resetGravity() {
    if (std::exchange(customGravity_, {})) wakeUp();
}

void rigidBody::queueForce(vector3 force, forceMode mode) {
    if (!physicsBody_ || isKinematic || !checkFinite(force, *this)) return;
    hasPendingForces_ = true;
    switch (mode) {
    case forceMode::force: pendingForces_.acceleration += force / mass; break;
    case forceMode::acceleration: pendingForces_.acceleration += force; break;
    case forceMode::impulse: pendingForces_.velocityChange += force / mass; break;
    case forceMode::velocityChange: pendingForces_.velocityChange += force; break;
    }
}

void rigidBody::queueTorque(vector3 torque, forceMode mode) {
    if (!physicsBody_ || isKinematic || !checkFinite(torque, *this)) return;
    hasPendingForces_ = true;
    switch (mode) {
    case forceMode::force: pendingForces_.torque += torque; break;
    case forceMode::acceleration: pendingForces_.angularAcceleration += torque; break;
    case forceMode::impulse: pendingForces_.angularImpulse += torque; break;
    case forceMode::velocityChange: pendingForces_.angularVelocityChange += torque; break;
    }
}

void rigidBody::addForce(vector3 f, forceMode mode) { queueForce(f, mode); }

void rigidBody::addForceAt(vector3 force, vector3 point, forceMode mode) {
    queueForce(force, mode);
    // A lever has no meaning without a mass: accelerations turn as the force would that causes them.
    const bool perMass = mode == forceMode::acceleration || mode == forceMode::velocityChange;
    const vector3 torque = cross(point - worldCenterOfMass(), perMass ? force * mass : force);
    queueTorque(torque, mode == forceMode::acceleration ? forceMode::force : mode == forceMode::velocityChange ? forceMode::impulse : mode);
}

void rigidBody::addRelativeForce(vector3 inOwnAxes, forceMode mode) { queueForce(object().transform.directionToWorld(inOwnAxes), mode); }

void rigidBody::addTorque(vector3 t, forceMode mode) { queueTorque(t, mode); }

void rigidBody::addRelativeTorque(vector3 inOwnAxes, forceMode mode) { queueTorque(object().transform.directionToWorld(inOwnAxes), mode); }

void rigidBody::addExplosionForce(float force, vector3 center, float radius, float lift, forceMode mode) {
    if (isKinematic || !(radius > 0)) return;
    physics().flush();
    const vector3 massCenter = worldCenterOfMass();
    float gap = physicsBody_ && !physicsBody_->colliders.empty() ? radius : distance(massCenter, center);
    vector3 nearest = massCenter;  // pushed there, it tumbles
    if (physicsBody_)
        for (const physicsCollider* c : physicsBody_->colliders)
            if (c->bulletShape) {
                const vector3 point = fromBullet(c->closestPoint(toBullet(center)));
                if (distance(point, center) < gap) gap = distance(nearest = point, center);
            }
    if (gap >= radius) return;
    const vector3 away = massCenter - (center - vector3::up * lift);
    addForceAt((away == vector3::zero ? vector3::up : normalized(away)) * (force * (1 - gap / radius)), nearest, mode);
}

bool rigidBody::isAsleep() const { return physicsBody_ && !isKinematic && !hasPendingForces_ && !physicsBody_->bulletBody.isActive(); }

void rigidBody::wakeUp() {
    if (physicsBody_) physicsBody_->bulletBody.activate(true);
}
