#include "platform/physics/rigidBody.h"
#include "platform/physics/inside/physicsSystem.h"

void rigidBody::setMass(float m) { mass.change(std::max(m, 1e-3f)); }
void rigidBody::setUseGravity(bool state) { useGravity.change(state); }
void rigidBody::setKinematic(bool state) {
    isKinematic.change(state);
    if (state) velocity_ = angularVelocity_ = {}, pending_ = {};
}
void rigidBody::setFreezeRotation(bool state) { freezeRotation.change(state); }
void rigidBody::setVelocity(vector3 v) { if (!isKinematic) velocity_ = v; }
void rigidBody::setAngularVelocity(vector3 v) { if (!isKinematic) angularVelocity_ = v; }
vector3 rigidBody::centerOfMass() const { return {}; }
void rigidBody::setCenterOfMass(vector3) {}
vector3 rigidBody::velocityAt(vector3 p) const { return velocity_ + cross(angularVelocity_, p - object().transform.pointToWorld(centerOfMass())); }

void rigidBody::push(vector3 f, forceMode mode) {
    if (isKinematic) return;
    if (mode == forceMode::force) pending_.acceleration += f / mass;
    if (mode == forceMode::acceleration) pending_.acceleration += f;
    if (mode == forceMode::impulse) pending_.change += f / mass;
    if (mode == forceMode::velocityChange) pending_.change += f;
}
void rigidBody::twist(vector3 t, forceMode mode) {
    if (isKinematic) return;
    if (mode == forceMode::force) pending_.torque += t;
    if (mode == forceMode::acceleration) pending_.angularAcceleration += t;
    if (mode == forceMode::impulse) pending_.angularImpulse += t;
    if (mode == forceMode::velocityChange) pending_.angularChange += t;
}
void rigidBody::addForce(vector3 f, forceMode mode) { push(f, mode); }
void rigidBody::addForceAt(vector3 f, vector3 p, forceMode mode) {
    push(f, mode);
    twist(cross(p - object().transform.pointToWorld(centerOfMass()), f), mode);
}
void rigidBody::addRelativeForce(vector3 f, forceMode mode) { push(object().transform.directionToWorld(f), mode); }
void rigidBody::addTorque(vector3 t, forceMode mode) { twist(t, mode); }
void rigidBody::addRelativeTorque(vector3 t, forceMode mode) { twist(object().transform.directionToWorld(t), mode); }
void rigidBody::addExplosionForce(float force, vector3 center, float radius, float lift, forceMode mode) {
    const vector3 middle = object().transform.pointToWorld(centerOfMass());
    const float d = distance(middle, center);
    if (d >= radius) return;
    const vector3 away = normalized(middle - (center - vector3::up * lift));
    push((away == vector3::zero ? vector3::up : away) * force * (1 - d / radius), mode);
}
bool rigidBody::isAsleep() const { return false; }
void rigidBody::wakeUp() {}
void rigidBody::switchedOn() { physicsSystem::get(); }
void rigidBody::switchedOff() {}
