#include "platform/physics/inside/physicsSystem.h"
#include "platform/physics/queries.h"
#include "platform/scene/rules.h"

static physicsSystem& physics() { return physicsSystem::get(); }
static constexpr float lightest = 1e-3f;

static const faults masses[] = {{[](const rigidBody& body) { return body.mass < 0; }, "mass: nothing weighs less than nothing"}};

void rigidBody::switchedOn() {
    if (mass < lightest) mass.change(lightest);
    physics().enter(*this);
}
void rigidBody::switchedOff() {
    physics().leave(*this);
    velocity_ = angularVelocity_ = {};        // it begins anew
    pending_ = {};
}

void rigidBody::setMass(float m) {
    if (!std::isfinite(m) || mass == m) return;
    mass.change(std::max(m, lightest));
    if (solid_) physics().note(*solid_);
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
    pending_ = {};
    if (solid_) physics().changeKind(*solid_);
}
void rigidBody::setFreezeRotation(bool state) {
    if (freezeRotation == state) return;
    freezeRotation.change(state);
    if (state) angularVelocity_ = {};
    if (solid_) physics().note(*solid_);
}

void rigidBody::setLocks(axisLocks l) {
    if (locks() == l) return;
    locks.change(l);
    if (solid_) physics().note(*solid_);
}

/// What is not a number must not reach the simulation: it would spread to all that it touches.
static bool usable(vector3 v, const rigidBody& who) {
    if (isFinite(v)) return true;
    static bool told = false;
    if (!std::exchange(told, true)) logWarning("a velocity or force that is not a number was refused", &who);
    return false;
}
void rigidBody::setVelocity(vector3 v) {
    if (isKinematic || !usable(v, *this)) return;
    velocity_ = v;
    wakeUp();
}
vector3 rigidBody::carriersVelocity() const { return solid_ ? fromBullet(solid_->drift.way + solid_->cartSpeed) : vector3(); }
void rigidBody::setAngularVelocity(vector3 v) {
    if (isKinematic || freezeRotation || !usable(v, *this)) return;
    angularVelocity_ = v;
    wakeUp();
}
vector3 rigidBody::velocityAt(vector3 p) const {
    return velocity_ + cross(angularVelocity_, p - worldCenterOfMass());
}
vector3 rigidBody::centerOfMass() const {
    if (!solid_) return ownCenterOfMass_.value_or(vector3());
    physics().settle();
    return fromBullet(solid_->frame.getOrigin());
}
void rigidBody::setCenterOfMass(vector3 local) {
    if (!usable(local, *this) || (ownCenterOfMass_ && *ownCenterOfMass_ == local)) return;
    ownCenterOfMass_ = local;
    if (solid_) physics().note(*solid_);
}
vector3 rigidBody::worldCenterOfMass() const { return object().transform.position() + object().transform.directionToWorld(centerOfMass()); }
float rigidBody::inertia(vector3 axis) const {
    if (!solid_ || isKinematic) return endless;
    physics().settle();
    const btVector3 local = toBullet(normalized(object().transform.directionToLocal(axis))) * btMatrix3x3(solid_->frame.getRotation());
    const btVector3& ease = solid_->bullet.getInvInertiaDiagLocal();
    return ease.isZero() ? endless : (local * local).dot({1 / ease.x(), 1 / ease.y(), 1 / ease.z()});
}

void rigidBody::setWeight(vector3 a) {
    if (!usable(a, *this) || (ownWeight_ && *ownWeight_ == a)) return;
    ownWeight_ = a;
    wakeUp();
}
void rigidBody::resetWeight() { if (std::exchange(ownWeight_, {})) wakeUp(); }

void rigidBody::push(vector3 f, forceMode mode) {
    if (!solid_ || isKinematic || !usable(f, *this)) return;
    pushed_ = true;
    switch (mode) {
    case forceMode::force: pending_.acceleration += f / mass; break;
    case forceMode::acceleration: pending_.acceleration += f; break;
    case forceMode::impulse: pending_.change += f / mass; break;
    case forceMode::velocityChange: pending_.change += f; break;
    }
}
void rigidBody::twist(vector3 t, forceMode mode) {
    if (!solid_ || isKinematic || !usable(t, *this)) return;
    pushed_ = true;
    switch (mode) {
    case forceMode::force: pending_.torque += t; break;
    case forceMode::acceleration: pending_.angularAcceleration += t; break;
    case forceMode::impulse: pending_.angularImpulse += t; break;
    case forceMode::velocityChange: pending_.angularChange += t; break;
    }
}
void rigidBody::addForce(vector3 f, forceMode mode) { push(f, mode); }
void rigidBody::addForceAt(vector3 f, vector3 p, forceMode mode) {
    push(f, mode);
    // A lever has no meaning without a mass: accelerations turn as the force would that causes them.
    const bool perMass = mode == forceMode::acceleration || mode == forceMode::velocityChange;
    const vector3 lever = cross(p - worldCenterOfMass(), perMass ? f * mass : f);
    twist(lever, mode == forceMode::acceleration ? forceMode::force : mode == forceMode::velocityChange ? forceMode::impulse : mode);
}
void rigidBody::addRelativeForce(vector3 f, forceMode mode) { push(object().transform.directionToWorld(f), mode); }
void rigidBody::addTorque(vector3 t, forceMode mode) { twist(t, mode); }
void rigidBody::addRelativeTorque(vector3 t, forceMode mode) { twist(object().transform.directionToWorld(t), mode); }

void rigidBody::addExplosionForce(float force, vector3 center, float radius, float lift, forceMode mode) {
    if (isKinematic || !(radius > 0)) return;
    physics().settle();
    const vector3 middle = worldCenterOfMass();
    float gap = solid_ && !solid_->parts.empty() ? radius : distance(middle, center);
    vector3 nearest = middle;                 // pushed there, it tumbles
    if (solid_) for (const placedCollider* c : solid_->parts) if (c->shape) {
        const vector3 point = fromBullet(c->closestPoint(toBullet(center)));
        if (distance(point, center) < gap) gap = distance(nearest = point, center);
    }
    if (gap >= radius) return;
    const vector3 away = middle - (center - vector3::up * lift);
    addForceAt((away == vector3::zero ? vector3::up : normalized(away)) * (force * (1 - gap / radius)), nearest, mode);
}

bool rigidBody::isAsleep() const { return solid_ && !isKinematic && !pushed_ && !solid_->bullet.isActive(); }
void rigidBody::wakeUp() { if (solid_) solid_->bullet.activate(true); }
