#include "platform/physics/characterJoint.h"
#include "platform/physics/hingeJoint.h"
#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/inside/physicsSystem.h"
#include "platform/physics/inside/placedJoint.h"
#include "platform/physics/springJoint.h"

static physicsSystem& physics() { return physicsSystem::get(); }

void joint::prepared() { measure(); }
void joint::created() { if (!rest.known || (!connectedBody && !object().parent())) measure(); }
void joint::switchedOn() { physics().enter(*this); }
void joint::switchedOff() { physics().leave(*this); }
void joint::changed() { if (placed_) physics().loosen(*placed_); }
void joint::connect(ref<rigidBody> to) {
    connectedBody = to;
    measure();
    changed();
}
/// The place that it hangs on; null for the world.
static const transform* above(const joint& j) {
    if (j.connectedBody) return &j.connectedBody->object().transform;
    const auto p = j.object().parent();
    return p ? &p->transform : nullptr;
}
static identity idOf(const transform* t) { return t ? t->id() : identity(); }
/// What hung on its parent's place hangs on another one now, or on none.
void joint::copied(const component&) {
    if (!connectedBody && !object().parent()) rest.known = false;
    hangsOn_ = idOf(above(*this));
}
void joint::measure() {
    const transform &own = object().transform, *other = above(*this);
    hangsOn_ = idOf(other);
    const rotation back = inverse(own.rotation());
    rest = {true, back * ((other ? other->position() : vector3()) - own.position()), back * (other ? other->rotation() : rotation())};
}

void characterJoint::setLimits(float lowTwist, float highTwist, float swing1, float swing2) {
    lowTwistLimit = lowTwist, highTwistLimit = highTwist, swing1Limit = swing1, swing2Limit = swing2;
    changed();
}
void characterJoint::describe(jointShape& s) const {
    s.setAxes(axis, swingAxis);
    s.turn[0] = jointShape::between(-highTwistLimit, -lowTwistLimit);
    s.turn[1] = jointShape::between(-swing1Limit, swing1Limit);
    s.turn[2] = jointShape::between(-swing2Limit, swing2Limit);
}
void hingeJoint::describe(jointShape& s) const {
    s.setAxes(axis, vector3::forward);
    constexpr float widest = 179.9f;          // beyond half a turn it would be open to all sides
    s.turn[0] = useLimits ? jointShape::between(clamp(lowLimit, -widest, widest), clamp(highLimit, -widest, widest), spring, damper) : jointShape::range{1, -1, spring, damper};
}
void springJoint::describe(jointShape& s) const {
    s.setAxes(axis, vector3::forward);
    s.move[0] = jointShape::between(lowLimit, highLimit, spring, damper);
}

void jointShape::setAxes(vector3 x, vector3 nearY) {
    x = x == vector3::zero ? vector3::right : normalized(x);
    vector3 z = cross(x, nearY);
    if (lengthSquared(z) < 1e-6f) z = cross(x, std::fabs(x.y) < 0.9f ? vector3::up : vector3::right);
    z = normalized(z);
    const vector3 y = cross(z, x);
    frame_.setBasis({x.x, y.x, z.x, x.y, y.y, z.y, x.z, y.z, z.z});
}

/// The share of a gap that each step closes. Less gives way under blows, more shakes.
constexpr float firmness = 0.8f;
/// For a limit that the joint is beyond when it begins, by so many degrees at least: closed as fast as others, it would make a crouching body leap.
constexpr float patience = 0.02f, farBeyond = 5;
/// More rounds than contacts have: a falling body stays together, for little.
constexpr int rounds = 15;

/// What a spring between the two has to move along an axis, or to turn about it.
static float weightOf(const solid& own, const solid* other, const btVector3& axis, bool turns) {
    float ease = 0;
    for (const solid* s : {&own, other}) if (s) ease += turns ? axis.dot(s->bullet.getInvInertiaTensorWorld() * axis) : s->bullet.getInvMass();
    return 1 / std::max(ease, 1e-9f);
}

void placedJoint::make(solid& one, solid* two) {
    own = &one;
    other = two;
    const vector3 scale = owner.object().transform.worldScale();
    jointShape shape({owner.anchor.x * scale.x, owner.anchor.y * scale.y, owner.anchor.z * scale.z});
    owner.describe(shape);
    const btTransform there(toBullet(owner.rest.turn), toBullet(owner.rest.position)), inOwn = own->frame.inverse() * shape.frame();
    auto c = other ? std::make_unique<btGeneric6DofSpring2Constraint>(other->bullet, own->bullet, other->frame.inverse() * there.inverse() * shape.frame(), inOwn)
                   : std::make_unique<btGeneric6DofSpring2Constraint>(own->bullet, inOwn);
    c->calculateTransforms();
    for (int i = 0; i < 6; ++i) {
        const bool turns = i >= 3;
        const jointShape::range& r = turns ? shape.turn[i - 3] : shape.move[i];
        const float turned = turns ? -c->getAngle(i - 3) / degreesToRadians : 0;
        const bool isFarBeyond = turns && r.low <= r.high && std::max(r.low - turned, turned - r.high) > farBeyond;
        if (turns) c->setLimit(i, -r.high * degreesToRadians, -r.low * degreesToRadians);  // Bullet counts them from the other body
        else c->setLimit(i, r.low, r.high);
        c->setParam(BT_CONSTRAINT_STOP_ERP, isFarBeyond ? patience : firmness, i);
        if (r.spring <= 0 && r.damper <= 0) continue;
        c->enableSpring(i, true);
        const btVector3 axis = own->bullet.getWorldTransform().getBasis() * inOwn.getBasis().getColumn(i % 3);
        const float weight = weightOf(*own, other, axis, turns), step = std::max(gameTime().fixedStep, gameClock().fixedStep);   // slow motion may end
        c->setStiffness(i, clamp(r.spring, 0.f, weight / (step * step)), false);  // a stiffer one would overshoot, further in each step
        c->setDamping(i, clamp(r.damper, 0.f, weight / step));
        c->setEquilibriumPoint(i, 0);
    }
    c->setOverrideNumSolverIterations(rounds);
    constraint = std::move(c);
    if (!other) hang();
}
void placedJoint::hang() {
    const transform* t = above(owner);
    if (!(owner.hangsOn_ == idOf(t))) owner.measure();     // it has another parent: it stays where it is
    const btTransform place = t ? btTransform(toBullet(t->rotation()), toBullet(t->position())) : btTransform::getIdentity();
    const btTransform there(toBullet(owner.rest.turn), toBullet(owner.rest.position)), inOwn = constraint->getFrameOffsetB();
    constraint->setFrames(place * there.inverse() * own->frame * inOwn, inOwn);
}

// In the world: a joint waits until both its bodies are there, and waits again when one of them goes, if only for another shape.

void physicsSystem::enter(joint& j) {
    j.placed_ = new placedJoint(j);
    loose_.push_back(j.placed_);
    jointsToMake_ = true;
}
void physicsSystem::leave(joint& j) {
    placedJoint* p = std::exchange(j.placed_, nullptr);
    if (!p) return;
    loosen(*p);
    std::erase(loose_, p);
    delete p;
}
void physicsSystem::loosen(placedJoint& p) {
    jointsToMake_ = true;
    if (!p.constraint) return;
    for (solid* s : {p.own, p.other}) if (s) {
        s->bullet.activate(true);
        std::erase(s->joints, &p);
    }
    bullet_->simulation.removeConstraint(p.constraint.get());
    p.constraint.reset();
    loose_.push_back(&p);
}
void physicsSystem::loosen(solid& s) { while (!s.joints.empty()) loosen(*s.joints.back()); }
void physicsSystem::settleJoints() {
    if (!std::exchange(jointsToMake_, false)) return;
    std::erase_if(loose_, [&](placedJoint* p) {
        const auto body = p->owner.object().get<rigidBody>();
        const ref<rigidBody>& other = p->owner.connectedBody;
        solid *const own = body ? body->solid_ : nullptr, *const to = other ? other->solid_ : nullptr;
        const bool hangsOnNobody = !other && other.id == identity();
        if (!own || !own->inWorld || own == to) return false;
        if (!hangsOnNobody && (!to || !to->inWorld)) return false;
        p->make(*own, to);
        for (solid* s : {own, to}) if (s) s->joints.push_back(p), s->bullet.activate(true);
        bullet_->simulation.addConstraint(p->constraint.get(), true);
        return true;
    });
}
