#include "platform/physics/characterJoint.h"
#include "platform/physics/hingeJoint.h"
#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/inside/physicsJoint.h"
#include "platform/physics/inside/physicsSystem.h"
#include "platform/physics/springJoint.h"

static physicsSystem& physics() { return physicsSystem::get(); }

void joint::dataLoaded() { captureRestPose(); }

void joint::created() {
    if (!restPose.known || (!connectedBody && !object().parent())) captureRestPose();
}

void joint::switchedOn() { physics().add(*this); }

void joint::switchedOff() { physics().remove(*this); }

void joint::rebuildConstraint() {
    if (physicsJoint_) physics().requeueConstraint(*physicsJoint_);
}

void joint::connect(ref<rigidBody> to) {
    connectedBody = to;
    captureRestPose();
    rebuildConstraint();
}

/// The place that it hangs on; null for the world.
static const transform* attachedTransform(const joint& j) {
    if (j.connectedBody) return &j.connectedBody->object().transform;
    const auto p = j.object().parent();
    return p ? &p->transform : nullptr;
}

static handle idOf(const transform* t) { return t ? t->id() : handle(); }

/// What hung on its parent's place hangs on another one now, or on none.
void joint::copiedFrom(const component&) {
    if (!connectedBody && !object().parent()) restPose.known = false;
    attachedTo_ = idOf(attachedTransform(*this));
}

void joint::captureRestPose() {
    const transform &ownTransform = object().transform, *other = attachedTransform(*this);
    attachedTo_ = idOf(other);
    const rotation toLocal = inverse(ownTransform.rotation());
    restPose = {true, toLocal * ((other ? other->position() : vector3()) - ownTransform.position()),
            toLocal * (other ? other->rotation() : rotation())};
}

void characterJoint::setLimits(float lowTwist, float highTwist, float swing1, float swing2) {
    lowTwistLimit = lowTwist, highTwistLimit = highTwist, swing1Limit = swing1, swing2Limit = swing2;
    rebuildConstraint();
}

void characterJoint::fillLimits(jointLimits& limits) const {
    limits.setAxes(axis, swingAxis);
    limits.angular[0] = jointLimits::between(-highTwistLimit, -lowTwistLimit);
    limits.angular[1] = jointLimits::between(-swing1Limit, swing1Limit);
    limits.angular[2] = jointLimits::between(-swing2Limit, swing2Limit);
}

void hingeJoint::fillLimits(jointLimits& limits) const {
    limits.setAxes(axis, vector3::forward);
    constexpr float widest = 179.9f;  // beyond half a turn it would be open to all sides
    limits.angular[0] = useLimits
            ? jointLimits::between(clamp(lowLimit, -widest, widest), clamp(highLimit, -widest, widest), spring, damper)
            : jointLimits::range{1, -1, spring, damper};
}

void springJoint::fillLimits(jointLimits& limits) const {
    limits.setAxes(axis, vector3::forward);
    limits.linear[0] = jointLimits::between(lowLimit, highLimit, spring, damper);
}

void jointLimits::setAxes(vector3 x, vector3 nearY) {
    x = x == vector3::zero ? vector3::right : normalized(x);
    vector3 z = cross(x, nearY);
    if (lengthSquared(z) < 1e-6f) z = cross(x, std::fabs(x.y) < 0.9f ? vector3::up : vector3::right);
    z = normalized(z);
    const vector3 y = cross(z, x);
    frame_.setBasis({x.x, y.x, z.x, x.y, y.y, z.y, x.z, y.z, z.z});
}

/// The share of a gap that each step closes. Less gives way under blows, more shakes.
constexpr float erp = 0.8f;
/// For a limit that the joint is beyond when it begins, by so many degrees
/// at least: closed as fast as others, it would make a crouching body leap.
constexpr float gentleErp = 0.02f, farBeyond = 5;
/// More than contacts have: a falling body stays together, at little cost.
constexpr int solverIterations = 15;

/// What a spring between the two has to move along an axis, or to turn about it.
static float effectiveMass(const physicsBody& own, const physicsBody* other, const btVector3& axis, bool isAngular) {
    float inverseEffectiveMass = 0;
    for (const physicsBody* body : {&own, other})
        if (body)
            inverseEffectiveMass +=
                    isAngular ? axis.dot(body->bulletBody.getInvInertiaTensorWorld() * axis) : body->bulletBody.getInvMass();
    return 1 / std::max(inverseEffectiveMass, 1e-9f);
}

void physicsJoint::createConstraint(physicsBody& own, physicsBody* other) {
    ownBody = &own;
    otherBody = other;
    const vector3 scale = owner.object().transform.worldScale();
    jointLimits limits({owner.anchor.x * scale.x, owner.anchor.y * scale.y, owner.anchor.z * scale.z});
    owner.fillLimits(limits);
    const btTransform otherInOwn(toBullet(owner.restPose.orientation), toBullet(owner.restPose.position)),
            jointInOwn = ownBody->centerOfMassFrame.inverse() * limits.frame();
    auto c = otherBody ? std::make_unique<btGeneric6DofSpring2Constraint>(otherBody->bulletBody, ownBody->bulletBody,
                     otherBody->centerOfMassFrame.inverse() * otherInOwn.inverse() * limits.frame(), jointInOwn)
                       : std::make_unique<btGeneric6DofSpring2Constraint>(ownBody->bulletBody, jointInOwn);
    c->calculateTransforms();
    for (int i = 0; i < 6; ++i) {
        const bool isAngular = i >= 3;
        const jointLimits::range& r = isAngular ? limits.angular[i - 3] : limits.linear[i];
        const float currentAngle = isAngular ? -c->getAngle(i - 3) / degreesToRadians : 0;
        const bool isFarBeyond = isAngular && r.low <= r.high && std::max(r.low - currentAngle, currentAngle - r.high) > farBeyond;
        if (isAngular) c->setLimit(i, -r.high * degreesToRadians, -r.low * degreesToRadians);  // Bullet counts them from the other body
        else c->setLimit(i, r.low, r.high);
        c->setParam(BT_CONSTRAINT_STOP_ERP, isFarBeyond ? gentleErp : erp, i);
        if (r.spring <= 0 && r.damper <= 0) continue;
        c->enableSpring(i, true);
        const btVector3 axis = ownBody->bulletBody.getWorldTransform().getBasis() * jointInOwn.getBasis().getColumn(i % 3);
        // slow motion may end
        const float mass = effectiveMass(*ownBody, otherBody, axis, isAngular),
                    longestStep = std::max(gameTime().fixedStep, gameClock::regularStep);
        c->setStiffness(i, clamp(r.spring, 0.f, mass / (longestStep * longestStep)),
                false);  // a stiffer one would overshoot, further in each step
        c->setDamping(i, clamp(r.damper, 0.f, mass / longestStep));
        c->setEquilibriumPoint(i, 0);
    }
    c->setOverrideNumSolverIterations(solverIterations);
    constraint = std::move(c);
    if (!otherBody) followParent();
}

void physicsJoint::followParent() {
    const transform* t = attachedTransform(owner);
    if (!(owner.attachedTo_ == idOf(t))) owner.captureRestPose();  // it has another parent: it stays where it is
    const btTransform pose = t ? btTransform(toBullet(t->rotation()), toBullet(t->position())) : btTransform::getIdentity();
    const btTransform otherInOwn(toBullet(owner.restPose.orientation), toBullet(owner.restPose.position)),
            jointInOwn = constraint->getFrameOffsetB();
    constraint->setFrames(pose * otherInOwn.inverse() * ownBody->centerOfMassFrame * jointInOwn, jointInOwn);
}

// In the world: a joint waits until both its bodies are there, and waits again when one of them goes, if only for another shape.

void physicsSystem::add(joint& j) {
    j.physicsJoint_ = new physicsJoint(j);
    pendingJoints_.push_back(j.physicsJoint_);
    mayCreateConstraints_ = true;
}

void physicsSystem::remove(joint& j) {
    physicsJoint* p = std::exchange(j.physicsJoint_, nullptr);
    if (!p) return;
    requeueConstraint(*p);
    std::erase(pendingJoints_, p);
    delete p;
}

void physicsSystem::requeueConstraint(physicsJoint& p) {
    mayCreateConstraints_ = true;
    if (!p.constraint) return;
    for (physicsBody* body : {p.ownBody, p.otherBody})
        if (body) {
            body->bulletBody.activate(true);
            std::erase(body->joints, &p);
        }
    bullet_->simulation.removeConstraint(p.constraint.get());
    p.constraint.reset();
    pendingJoints_.push_back(&p);
}

void physicsSystem::requeueConstraints(physicsBody& body) {
    while (!body.joints.empty()) requeueConstraint(*body.joints.back());
}

void physicsSystem::createPendingConstraints() {
    if (!std::exchange(mayCreateConstraints_, false)) return;
    std::erase_if(pendingJoints_, [&](physicsJoint* p) {
        const auto body = p->owner.object().get<rigidBody>();
        const ref<rigidBody>& other = p->owner.connectedBody;
        physicsBody *const own = body ? body->physicsBody_ : nullptr, *const connected = other ? other->physicsBody_ : nullptr;
        const bool isSingleBody = !other && other.id == handle();
        if (!own || !own->isInBullet || own == connected) return false;
        if (!isSingleBody && (!connected || !connected->isInBullet)) return false;
        p->createConstraint(*own, connected);
        for (physicsBody* s : {own, connected})
            if (s) s->joints.push_back(p), s->bulletBody.activate(true);
        bullet_->simulation.addConstraint(p->constraint.get(), true);
        return true;
    });
}
