#include "platform/physics/inside/solid.h"
#include "platform/physics/characterJoint.h"
#include "platform/physics/inside/placedJoint.h"

solid::solid(rigidBody* b, transform& t) : owner(b), place(t), bullet(0, nullptr, nullptr) {
    bullet.setUserPointer(this);
    bullet.setCollisionFlags(bullet.getCollisionFlags() | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
    look();
    now = before = btTransform(toBullet(t.rotation()), toBullet(t.position()));
    frame.setIdentity();
}

/// Joints never come to rest quite, and limbs still less in a heap. A door that closes slowly, or who drifts weightless,
/// would stop on the way as a limb does.
void solid::rest() {
    isLimb = !joints.empty() && owner->angularDrag >= 1 && !weight.isZero() && dynamic_cast<const characterJoint*>(&joints.front()->owner);
    if (isLimb) restAsLimb();
    else if (joints.empty()) bullet.setSleepingThresholds(0.1f, 0.15f);
    else bullet.setSleepingThresholds(0.3f, 0.45f);
}
void solid::look() {
    const transform::worldPose& w = place.world();
    seenPosition = w.position;
    seenTurn = w.turn;
    seenLocalPosition = place.localPosition();
    seenLocalTurn = place.localRotation();
}
void solid::write(const btTransform& pose) {
    place.setPose(fromBullet(pose.getOrigin()), fromBullet(pose.getRotation()));
    look();
}

void solid::beginStep() {
    if (std::exchange(movedIn, gameTime().stepCount) == gameTime().stepCount) return;
    before = now;
    corrected_.setZero();
}
bool solid::isOnItsWay() const { return movedIn == gameTime().stepCount; }
void solid::show(float fraction) {
    if (fraction < 1) {
        if (!isDynamic()) leftAt_ = place.localPosition(), leftTurned_ = place.localRotation();
        write(btTransform(before.getRotation().slerp(now.getRotation(), fraction), before.getOrigin().lerp(now.getOrigin(), fraction)));
    } else if (isDynamic()) write(now);
    else {                                    // what the game moves arrives where it was left, to the last digit
        place.setLocalPose(leftAt_, leftTurned_);
        look();
        now = seen();
    }
}

bool solid::hasMoved() const {
    const transform::worldPose& w = place.world();
    return std::memcmp(&w.position, &seenPosition, sizeof w.position) || std::memcmp(&w.turn, &seenTurn, sizeof w.turn);
}
bool solid::hasMovedItself() const {
    const vector3 position = place.localPosition();
    const rotation turn = place.localRotation();
    return std::memcmp(&position, &seenLocalPosition, sizeof position) || std::memcmp(&turn, &seenLocalTurn, sizeof turn);
}
static bool isJump(const btVector3& way) { return !(way.length() <= solid::fastest * gameTime().frameTime); }

/// In a step frames glide over the correction. Between two steps it goes on from there as it would have; who stands still
/// stays exactly there, but for what is left of a correction.
void solid::placed() {
    const btTransform was = seen(), there(toBullet(place.rotation()), toBullet(place.position()));
    const btVector3 shift = there.getOrigin() - was.getOrigin();
    if (gameTime().inStep) {
        now = there;
        if (isJump(shift)) before = now;
        else corrected_ += shift;
        return;
    }
    if (isJump(shift)) corrected_.setZero();
    const bool goes = !(owner->velocity() == vector3::zero), turned = !(there.getBasis() == was.getBasis());
    const bool spins = owner->freezeRotation || !(owner->angularVelocity() == vector3::zero);  // by the game, or by itself
    const btMatrix3x3 turn = there.getBasis() * was.getBasis().transpose();
    for (btTransform* t : {&before, &now}) {
        const btVector3 left = corrected_ * ((t == &now ? 1 : 0) - gameTime().sinceStep);
        if (!shift.isZero()) t->setOrigin(goes ? t->getOrigin() + shift : there.getOrigin() + left);
        if (turned) t->setBasis(spins ? turn * t->getBasis() : there.getBasis());
    }
}
/// Frames glide along when it moved in a step, or the body above it did.
void solid::taken(bool itself) {
    const btTransform there(toBullet(place.rotation()), toBullet(place.position())), way = there * seen().inverse();
    const bool inStep = gameTime().inStep;
    const btVector3 start = now.getOrigin();
    if (isDynamic()) now = way * now;
    else if (inStep || itself || !isOnItsWay()) now = there;
    else now = way * now;
    const bool isTaken = itself || (above && above->isOnItsWay());
    if (!inStep && itself) before = now, movedIn = 0;
    else if (!inStep || !isTaken || isJump(now.getOrigin() - start)) before = way * before;
}

// Things are moved in frames or in steps, and frames are rarely as long as steps. Contacts need an even speed.

static btVector3 turnBetween(const btTransform& from, const btTransform& to) {
    const btQuaternion q = to.getRotation() * from.getRotation().inverse();
    const btVector3 sines = btVector3(q.x(), q.y(), q.z()) * (q.w() < 0 ? -1.f : 1.f);
    const float sine = sines.length();
    return sines * (sine < 1e-3f ? 2 : 2 * std::atan2(sine, std::fabs(q.w())) / sine);
}
void solid::takenFrom(const btTransform& from) {
    const btTransform& to = bullet.getWorldTransform();
    const btVector3 way = to.getOrigin() - from.getOrigin();
    still = 0;
    if (isJump(way)) return;
    motion& m = gameTime().inStep ? inStep_ : inFrames_;
    m.way += way;
    m.turn += turnBetween(from, to);
}
void solid::measure(std::optional<float> frames, float step) {
    if (frames) {
        pace_ = *frames > 0 ? motion{inFrames_.way / *frames, inFrames_.turn / *frames} : motion();
        inFrames_ = {};
        ++still;
    }
    drift = {pace_.way + inStep_.way / step, pace_.turn + inStep_.turn / step};
    inStep_ = {};
}

btCollisionShape* solid::shapeOf(const std::vector<placedCollider*>& hard, float mass, btVector3& inertia) {
    if (hard.empty()) {
        frame.setIdentity();
        inertia.setValue(mass * 0.1f, mass * 0.1f, mass * 0.1f);
    } else if (hard.size() == 1) {
        frame = hard[0]->inBody;
        if (mass > 0) hard[0]->shape->calculateLocalInertia(mass, inertia);
        if (!owner || !owner->ownCenterOfMass_) return hard[0]->shape.get();
    } else {
        btCompoundShape all;
        std::vector<btScalar> masses;
        float volume = 0;
        for (const placedCollider* c : hard) volume += c->form.volume();
        for (const placedCollider* c : hard) {
            all.addChildShape(c->inBody, c->shape.get());
            masses.push_back(std::max(mass, 1.f) * c->form.volume() / volume);
        }
        if (mass > 0) all.calculatePrincipalAxisTransform(masses.data(), frame, inertia);
        else {                                // its parts may be hollow meshes, which have no inertia
            btVector3 middle(0, 0, 0);
            for (std::size_t i = 0; i < hard.size(); ++i) middle += hard[i]->inBody.getOrigin() * masses[i];
            frame = btTransform(btQuaternion::getIdentity(), middle);
        }
    }
    if (owner && owner->ownCenterOfMass_) frame.setOrigin(toBullet(*owner->ownCenterOfMass_));
    if (hard.empty()) return &none_;
    compound_ = std::make_unique<btCompoundShape>(hard.size() > 4, static_cast<int>(hard.size()));
    const btTransform toFrame = frame.inverse();
    for (const placedCollider* c : hard) compound_->addChildShape(toFrame * c->inBody, c->shape.get());
    compound_->setMargin(shapeMargin);
    return compound_.get();
}

void solid::rebuild() {
    std::vector<placedCollider*> hard;
    for (placedCollider* c : parts) if (!c->isTrigger && c->shape && (!isDynamic() || c->isConvex())) hard.push_back(c);
    const float mass = isDynamic() ? owner->mass() : 0;
    btVector3 inertia(0, 0, 0);
    const auto before = std::move(compound_);
    bullet.setCollisionShape(shapeOf(hard, mass, inertia));
    if (owner && owner->freezeRotation) inertia.setZero();
    bullet.setMassProps(mass, inertia);
    const axisLocks held = owner ? owner->locks() : axisLocks();
    const auto free = [](bool x, bool y, bool z) { return btVector3(!x, !y, !z); };
    bullet.setLinearFactor(free(held.moveX, held.moveY, held.moveZ));
    bullet.setAngularFactor(free(held.turnX, held.turnY, held.turnZ));
    const int kinds = btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_KINEMATIC_OBJECT;
    bullet.setCollisionFlags((bullet.getCollisionFlags() & ~kinds) | (isDynamic() ? 0 : owner ? btCollisionObject::CF_KINEMATIC_OBJECT : btCollisionObject::CF_STATIC_OBJECT));
    bullet.setIslandTag(-1);                  // only what is dynamic gets one
    // What is fast and small would pass through walls between two steps.
    const bool single = hard.size() == 1 && isDynamic() && hard[0]->isConvex();
    btVector3 low, high;
    bullet.getCollisionShape()->getAabb(btTransform::getIdentity(), low, high);
    const btVector3 half = (high - low) * 0.5f;
    const float thin = single ? half[half.minAxis()] : 0;
    bullet.setCcdMotionThreshold(thin);
    bullet.setCcdSweptSphereRadius(thin * 0.5f);
    follow();
    bullet.setInterpolationWorldTransform(bullet.getWorldTransform());
    bullet.updateInertiaTensor();
}
