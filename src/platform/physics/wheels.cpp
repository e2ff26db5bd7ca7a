#include "platform/physics/inside/physicsSystem.h"
#include "platform/physics/inside/placedWheel.h"
#include "platform/physics/wheelPicture.h"
#include "platform/scene/inside/versions.h"

// Wheels are solved when all pushes of a step are known, just before Bullet: springs and tyres of one body together, on the
// speed that it is about to have. So a car stands on a slope as a crate does.

static physicsSystem& physics() { return physicsSystem::get(); }

void wheelCollider::switchedOn() { physics().enter(*this); }
void wheelCollider::switchedOff() {
    physics().leave(*this);
    ground_ = {};
}
float wheelCollider::rpm() const { return placed_ ? placed_->spin * 60 / (2 * pi) : 0; }
void wheelCollider::pose(vector3& place, rotation& turn) const {
    const transform& t = object().transform;
    const float alpha = placed_ ? physics().interpolationAlpha(placed_->lastAwakeStep) : 1;
    const float suspensionLength = placed_ ? lerp(placed_->suspensionLengthBefore, placed_->suspensionLength, alpha) : 0, angle = placed_ ? lerp(placed_->angleBefore, placed_->angle, alpha) : 0;
    place = t.pointToWorld(center) - t.up() * suspensionLength;
    turn = t.rotation() * rotation::about(vector3::up, steering) * rotation::about(vector3::right, angle * radiansToDegrees);
}

void wheelPicture::beforeDrawing() {
    vector3 place;
    rotation turn;
    if (wheel) wheel->pose(place, turn);
    if (!wheel || (place == place_ && turn == turn_)) return;
    object().transform.setPose(place_ = place, turn_ = turn);
}

// What becomes of one wheel in a step

/// Data may hold anything; one number that is none would spread to all that the car touches.
static float atLeast(float least, float f) { return std::isfinite(f) ? std::max(least, f) : least; }

placedWheel::placedWheel(wheelCollider& w) : owner(w) { suspensionLength = suspensionLengthBefore = atLeast(0, w.travel) * length(w.object().transform.pose().y); }

const placedCollider* placedWheel::ground() const {
    const placedCollider* c = groundNumber_ < 0 ? nullptr : physics().colliderByNumber(groundNumber_);
    return c && c->order == groundOrder_ && !c->isTrigger ? c : nullptr;
}
bool placedWheel::isDisturbed() const {
    if (owner.motor != motor_ || owner.brake != brake_) return true;
    if (groundNumber_ < 0) return false;
    const placedCollider* c = ground();
    return !c || c->movedInStep >= lastAwakeStep + c->attachedBody->isDynamic();  // what fell asleep together did not move afterwards
}

/// Not on its own body, on what hangs on that, or on what passes through it.
bool placedWheel::canStandOn(const placedCollider& c) const {
    for (const physicsBody* s = c.attachedBody; s; s = s->parentBody) if (s == body) return false;
    return std::ranges::none_of(body->colliders, [&c](const placedCollider* own) { return physicsSystem::ignores(own->owner, c.owner); });
}

void placedWheel::axis::set(const btVector3& w, const btVector3& arm, const btRigidBody& r, const btVector3& ground) {
    direction = w;
    torqueAxis = arm.cross(w);
    angularComponent = r.getInvInertiaTensorWorld() * torqueAxis * r.getAngularFactor();
    inverseEffectiveMass = std::max(r.getInvMass() + torqueAxis.dot(angularComponent), 1e-9f);
    groundSpeed = ground.dot(w);
}
void placedWheel::axis::setImpulse(float to, const btRigidBody& r, motion& m) {
    const float change = to - std::exchange(impulse, to);
    m.linear += direction * r.getLinearFactor() * (r.getInvMass() * change);
    m.angular += angularComponent * change;
}

void placedWheel::prepare(const colliderTree& tree, const motion& before, motion& m, float step) {
    const transform& t = owner.object().transform;
    const transform::worldPose& w = t.pose();
    const btRigidBody& r = body->bullet;
    const float scale = length(w.y), travel = atLeast(0, owner.travel) * scale;
    radius_ = atLeast(0.01f, owner.radius * scale);
    inertia_ = 0.5f * atLeast(0.01f, owner.mass) * radius_ * radius_;
    motor_ = owner.motor, brake_ = owner.brake;
    driven_ = spin + finiteOrZero(motor_) * step / inertia_;
    mostBrake_ = std::fabs(finiteOrZero(brake_)) * step;
    suspensionLengthBefore = suspensionLength, angleBefore = angle;

    const btVector3 up = toBullet(w.turn * vector3::up), from = toBullet(t.pointToWorld(owner.center));
    btVector3 normal(0, 0, 0);
    const placedCollider* met = nullptr;
    float hitDistance = radius_ + travel;
    tree.alongRay(layerMask::all, from, -up, hitDistance, [&](const placedCollider& c, float longest) {
        btVector3 n;
        if (c.isTrigger || c.attachedBody == body) return longest;
        const float at = c.castRay(from, -up, longest, n);
        if (at < 0 || !canStandOn(c)) return longest;
        met = &c;
        normal = n;
        return hitDistance = at;
    });
    constexpr float steepest = 0.3f;          // it cannot stand on a wall beside it
    if (met && normal.dot(up) < steepest) met = nullptr;
    suspensionLength = clamp(hitDistance - radius_, 0.f, travel);
    if (!met) {
        groundNumber_ = -1;
        up_.impulse = along_.impulse = aside_.impulse = 0;
        return;
    }
    groundNumber_ = met->number;
    groundOrder_ = met->order;
    point_ = from - up * hitDistance;

    const btVector3 ahead = toBullet(w.turn * (rotation::about(vector3::up, finiteOrZero(owner.steering)) * vector3::forward));
    const btVector3 along = (ahead - normal * ahead.dot(normal)).normalized(), arm = point_ - r.getWorldTransform().getOrigin();
    const btRigidBody& g = met->attachedBody->bullet;
    const float follows = r.getInvMass() / (r.getInvMass() + g.getInvMass());  // a heavy ground takes the car along, a light one gives way
    const btVector3 groundVelocity = g.getVelocityInLocalPoint(point_ - g.getWorldTransform().getOrigin()) * follows;
    up_.set(normal, arm, r, groundVelocity);
    along_.set(along, arm, r, groundVelocity);
    aside_.set(normal.cross(along), arm, r, groundVelocity);
    speedOverGround_ = std::hypot(along_.speed(before), aside_.speed(before));

    const float spring = atLeast(1, owner.spring), damper = atLeast(0, owner.damper), pressed = travel + radius_ - hitDistance;
    // A soft constraint (Catto): softness = 1 / (h (d + h k)), bias = C k / (d + h k), for the spring k, the damper d, the step h and the compression C.
    softness_ = 1 / (step * (damper + step * spring));
    bias_ = pressed * spring / (damper + step * spring);
    constexpr float erp = 0.2f;          // the share of a gap that each step closes
    constexpr float light = 20;               // what weighs so many times less is run over: it lifts nobody as a kerb does
    const bool isLoose = met->attachedBody->isDynamic() && g.getInvMass() > r.getInvMass() * light;
    stopBias_ = pressed > travel && !isLoose ? (pressed - travel) * erp / step : -1;
    // Warm starting, but tyres that pull against each other give way.
    constexpr float kept = 0.8f;
    up_.setImpulse(std::exchange(up_.impulse, 0), r, m);
    for (axis* a : {&along_, &aside_}) a->setImpulse(std::exchange(a->impulse, 0) * kept, r, m);
}

/// The tyre holds the wheel to its line like a damper that is the firmer the slower it goes; along it the wheel turns with
/// the ground, as motor and brake let it. Together they have no more than its grip.
void placedWheel::solve(motion& m) {
    if (groundNumber_ < 0) return;
    const btRigidBody& r = body->bullet;
    const auto free = [&m](const axis& a) { return a.speed(m) - a.impulse * a.inverseEffectiveMass; };

    const float falling = free(up_);
    float load = (bias_ - falling) / (up_.inverseEffectiveMass + softness_);
    if (stopBias_ >= 0) load = std::max(load, (stopBias_ - falling) / up_.inverseEffectiveMass);
    up_.setImpulse(std::max(0.f, load), r, m);
    const float most = up_.impulse * atLeast(0, owner.grip);

    const float rolling = free(along_), sliding = free(aside_);
    float along = -rolling / along_.inverseEffectiveMass, aside = -sliding / aside_.inverseEffectiveMass;
    if (const float all = std::hypot(along, aside); all > most) along *= most / all, aside *= most / all;
    if (std::fabs(along * radius_ - driven_ * inertia_) > mostBrake_) {  // the brake cannot hold it
        // Side force = cornering coefficient × load × slip angle, solved implicitly. The force along the wheel has what that leaves of the friction circle.
        constexpr float corneringCoefficient = 12;
        aside = clamp(-sliding / (aside_.inverseEffectiveMass + speedOverGround_ / std::max(corneringCoefficient * up_.impulse, 1e-6f)), -most, most);
        const float brake = clamp(-rolling / along_.inverseEffectiveMass * radius_ - driven_ * inertia_, -mostBrake_, mostBrake_);
        const float rest = std::sqrt(std::max(0.f, most * most - aside * aside));
        along = clamp((radius_ * (driven_ + brake / inertia_) - rolling) / (along_.inverseEffectiveMass + radius_ * radius_ / inertia_), -rest, rest);
    }
    aside_.setImpulse(aside, r, m);
    along_.setImpulse(along, r, m);
}

void placedWheel::finish(const motion& m, float step) {
    const float toStop = along_.impulse * radius_ - driven_ * inertia_;
    spin = (clamp(toStop, -mostBrake_, mostBrake_) - toStop) / inertia_;
    angle += spin * step;
    if (const float whole = 2 * pi * std::floor(angle / (2 * pi)); whole != 0) angle -= whole, angleBefore -= whole;
    const placedCollider* c = ground();
    if (!c || up_.impulse <= 0) { owner.ground_ = {}; return; }
    const float along = along_.speed(m), aside = aside_.speed(m), speedOverGround = std::max(2.f, std::hypot(along, aside));
    owner.ground_ = {fromBullet(point_), fromBullet(up_.direction), &c->owner, up_.impulse / step, (spin * radius_ - along) / speedOverGround, aside / speedOverGround};
    if (c->attachedBody->isDynamic()) pushGround(*c, m);
}
/// What lies loose under a wheel is pressed down, but not shot away.
void placedWheel::pushGround(const placedCollider& c, const motion& m) const {
    btRigidBody& g = c.attachedBody->bullet;
    constexpr float slow = 0.1f, most = 3;
    if (m.linear.length2() > slow * slow) g.activate(true);
    if (!g.isActive()) return;
    btVector3 push = -(up_.direction * up_.impulse + along_.direction * along_.impulse + aside_.direction * aside_.impulse);
    const float change = push.length() * g.getInvMass();
    if (change > most) push *= most / change;
    g.applyImpulse(push, point_ - g.getWorldTransform().getOrigin());
}

// All of them

void physicsSystem::enter(wheelCollider& w) {
    w.placed_ = new placedWheel(w);
    wheels_.enter(w);
    wheelsAttachedVersion_ = 0;
}
void physicsSystem::leave(wheelCollider& w) {
    placedWheel* p = std::exchange(w.placed_, nullptr);
    if (!p) return;
    attachWheel(*p, nullptr);
    wheels_.leave(w);
    delete p;
}
void physicsSystem::attachWheel(placedWheel& w, physicsBody* body) {
    if (w.body == body) return;
    if (w.body) std::erase(w.body->wheels, &w), w.body->bullet.activate(true);
    if (body) body->wheels.push_back(&w), body->bullet.activate(true);
    w.body = body;
    w.owner.ground_ = {};
}
void physicsSystem::attachWheels() {
    if (std::exchange(wheelsAttachedVersion_, hierarchyVersion) == hierarchyVersion) return;
    for (wheelCollider& w : wheels_) attachWheel(*w.placed_, bodyAbove(&w.object().transform));
}

void physicsSystem::solveWheels(physicsBody& s, float step) {
    btRigidBody& r = s.bullet;
    const placedWheel::motion before{r.getLinearVelocity(), r.getAngularVelocity()};
    const placedWheel::motion pushed{before.linear + r.getTotalForce() * (r.getInvMass() * step), before.angular + r.getInvInertiaTensorWorld() * r.getTotalTorque() * step};
    placedWheel::motion m = pushed;
    for (placedWheel* w : s.wheels) w->lastAwakeStep = steps_, w->prepare(*tree_, before, m, step);
    constexpr int rounds = 6;
    for (int i = 0; i < rounds; ++i) for (placedWheel* w : s.wheels) w->solve(m);
    r.setLinearVelocity(before.linear + m.linear - pushed.linear);
    r.setAngularVelocity(before.angular + m.angular - pushed.angular);
    for (placedWheel* w : s.wheels) w->finish(m, step);
}

/// It rides what all its wheels stand on.
void physicsBody::findGroundByWheels() {
    physicsBody* ground = nullptr;
    for (const placedWheel* w : wheels) {
        const placedCollider* c = w->ground();
        if (!c) continue;
        if (ground && c->attachedBody != ground) { under = nullptr; return; }
        ground = c->attachedBody;
    }
    if (ground) under = ground;
}
