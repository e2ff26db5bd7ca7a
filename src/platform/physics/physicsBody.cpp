#include "platform/physics/inside/physicsBody.h"
#include "platform/physics/characterJoint.h"
#include "platform/physics/inside/physicsJoint.h"

physicsBody::physicsBody(rigidBody* b, transform& t) : owner(b), objectTransform(t), bulletBody(0, nullptr, nullptr) {
    bulletBody.setUserPointer(this);
    bulletBody.setCollisionFlags(bulletBody.getCollisionFlags() | btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);
    updateLastKnownPose();
    currentPose = previousPose = btTransform(toBullet(t.rotation()), toBullet(t.position()));
    centerOfMassFrame.setIdentity();
}

/// Jointed bodies keep trembling, limbs in a heap most, so they fall asleep at higher speeds. At those of limbs a slowly
/// closing door or a weightless body would stop on its way.
void physicsBody::updateSleepingThresholds() {
    isLimb = !joints.empty() && owner->angularDrag >= 1 && !appliedAcceleration.isZero()
            && dynamic_cast<const characterJoint*>(&joints.front()->owner);
    if (isLimb) setLimbSleepingThresholds();
    else if (joints.empty()) bulletBody.setSleepingThresholds(0.1f, 0.15f);
    else bulletBody.setSleepingThresholds(0.3f, 0.45f);
}

void physicsBody::updateLastKnownPose() {
    const transform::worldPose& w = objectTransform.pose();
    lastKnownPosition = w.position;
    lastKnownRotation = w.orientation;
    lastKnownLocalPosition = objectTransform.localPosition();
    lastKnownLocalRotation = objectTransform.localRotation();
}

void physicsBody::writeTransform(const btTransform& pose) {
    objectTransform.setPose(fromBullet(pose.getOrigin()), fromBullet(pose.getRotation()));
    updateLastKnownPose();
}

void physicsBody::beginStepMove() {
    if (std::exchange(lastMovedStep, gameTime().stepCount) == gameTime().stepCount) return;
    previousPose = currentPose;
    gameCorrection_.setZero();
}

bool physicsBody::hasMovedThisStep() const { return lastMovedStep == gameTime().stepCount; }

void physicsBody::interpolate(float alpha) {
    if (alpha < 1) {
        if (!isDynamic()) gameLocalPosition_ = objectTransform.localPosition(), gameLocalRotation_ = objectTransform.localRotation();
        writeTransform(btTransform(previousPose.getRotation().slerp(currentPose.getRotation(), alpha),
                previousPose.getOrigin().lerp(currentPose.getOrigin(), alpha)));
    } else if (isDynamic()) writeTransform(currentPose);
    else {  // what the game moves arrives where it was left, to the last digit
        objectTransform.setLocalPose(gameLocalPosition_, gameLocalRotation_);
        updateLastKnownPose();
        currentPose = lastKnownPose();
    }
}

bool physicsBody::hasTransformChanged() const {
    const transform::worldPose& w = objectTransform.pose();
    return std::memcmp(&w.position, &lastKnownPosition, sizeof w.position)
            || std::memcmp(&w.orientation, &lastKnownRotation, sizeof w.orientation);
}

bool physicsBody::hasLocalTransformChanged() const {
    const vector3 position = objectTransform.localPosition();
    const rotation orientation = objectTransform.localRotation();
    return std::memcmp(&position, &lastKnownLocalPosition, sizeof position)
            || std::memcmp(&orientation, &lastKnownLocalRotation, sizeof orientation);
}

static bool isTeleport(const btVector3& offset) { return !(offset.length() <= physicsBody::teleportSpeed * gameTime().frameTime); }

/// The game has moved a simulated body. In a step, frames interpolate the correction. Between two steps a moving body goes on
/// from the new place; one that stands still stays there, but for what is left of an earlier correction.
void physicsBody::acceptDynamicMove() {
    const btTransform oldPose = lastKnownPose(), newPose(toBullet(objectTransform.rotation()), toBullet(objectTransform.position()));
    const btVector3 shift = newPose.getOrigin() - oldPose.getOrigin();
    if (gameTime().inPhysicsStep) {
        currentPose = newPose;
        if (isTeleport(shift)) previousPose = currentPose;
        else gameCorrection_ += shift;
        return;
    }
    if (isTeleport(shift)) gameCorrection_.setZero();
    const bool isMoving = !(owner->velocity() == vector3::zero), turned = !(newPose.getBasis() == oldPose.getBasis());
    const bool isTurning = owner->freezeRotation || !(owner->angularVelocity() == vector3::zero);  // by the game, or by itself
    const btMatrix3x3 turn = newPose.getBasis() * oldPose.getBasis().transpose();
    for (btTransform* t : {&previousPose, &currentPose}) {
        const btVector3 remainingCorrection = gameCorrection_ * ((t == &currentPose ? 1 : 0) - gameTime().interpolationAlpha);
        if (!shift.isZero()) t->setOrigin(isMoving ? t->getOrigin() + shift : newPose.getOrigin() + remainingCorrection);
        if (turned) t->setBasis(isTurning ? turn * t->getBasis() : newPose.getBasis());
    }
}

/// Frames interpolate the move if it, or the body above it, moved in a step.
void physicsBody::acceptKinematicMove(bool movedLocally) {
    const btTransform newPose(toBullet(objectTransform.rotation()), toBullet(objectTransform.position())),
            change = newPose * lastKnownPose().inverse();
    const bool inStep = gameTime().inPhysicsStep;
    const btVector3 start = currentPose.getOrigin();
    if (isDynamic()) currentPose = change * currentPose;
    else if (inStep || movedLocally || !hasMovedThisStep()) currentPose = newPose;
    else currentPose = change * currentPose;
    const bool shouldInterpolate = movedLocally || (parentBody && parentBody->hasMovedThisStep());
    if (!inStep && movedLocally) previousPose = currentPose, lastMovedStep = 0;
    else if (!inStep || !shouldInterpolate || isTeleport(currentPose.getOrigin() - start)) previousPose = change * previousPose;
}

// Things are moved in frames or in steps, and frames are rarely as long as steps. Contacts need an even speed.

static btVector3 turnBetween(const btTransform& from, const btTransform& to) {
    const btQuaternion q = to.getRotation() * from.getRotation().inverse();
    const btVector3 sines = btVector3(q.x(), q.y(), q.z()) * (q.w() < 0 ? -1.f : 1.f);
    const float sine = sines.length();
    return sines * (sine < 1e-3f ? 2 : 2 * std::atan2(sine, std::fabs(q.w())) / sine);
}

void physicsBody::addKinematicMotion(const btTransform& from) {
    const btTransform& to = bulletBody.getWorldTransform();
    const btVector3 offset = to.getOrigin() - from.getOrigin();
    framesSinceKinematicMotion = 0;
    if (isTeleport(offset)) return;
    motion& m = gameTime().inPhysicsStep ? stepMotion_ : frameMotion_;
    m.linear += offset;
    m.angular += turnBetween(from, to);
}

void physicsBody::measureKinematicVelocity(std::optional<float> secondsSinceStep, float stepSeconds) {
    if (secondsSinceStep) {
        frameVelocity_ = *secondsSinceStep > 0 ? motion{frameMotion_.linear / *secondsSinceStep, frameMotion_.angular / *secondsSinceStep}
                                               : motion();
        frameMotion_ = {};
        ++framesSinceKinematicMotion;
    }
    kinematicVelocity = {
            frameVelocity_.linear + stepMotion_.linear / stepSeconds, frameVelocity_.angular + stepMotion_.angular / stepSeconds};
    stepMotion_ = {};
}

btCollisionShape* physicsBody::buildShape(const std::vector<physicsCollider*>& solidColliders, float mass, btVector3& inertia) {
    if (solidColliders.empty()) {
        centerOfMassFrame.setIdentity();
        inertia.setValue(mass * 0.1f, mass * 0.1f, mass * 0.1f);
    } else if (solidColliders.size() == 1) {
        centerOfMassFrame = solidColliders[0]->poseInBody;
        if (mass > 0) solidColliders[0]->bulletShape->calculateLocalInertia(mass, inertia);
        if (!owner || !owner->customCenterOfMass_) return solidColliders[0]->bulletShape.get();
    } else {
        btCompoundShape all;
        std::vector<btScalar> masses;
        float volume = 0;
        for (const physicsCollider* c : solidColliders) volume += c->geometry.volume();
        for (const physicsCollider* c : solidColliders) {
            all.addChildShape(c->poseInBody, c->bulletShape.get());
            masses.push_back(std::max(mass, 1.f) * c->geometry.volume() / volume);
        }
        if (mass > 0) all.calculatePrincipalAxisTransform(masses.data(), centerOfMassFrame, inertia);
        else {  // its parts may be hollow meshes, which have no inertia
            btVector3 center(0, 0, 0);
            for (std::size_t i = 0; i < solidColliders.size(); ++i) center += solidColliders[i]->poseInBody.getOrigin() * masses[i];
            centerOfMassFrame = btTransform(btQuaternion::getIdentity(), center);
        }
    }
    if (owner && owner->customCenterOfMass_) centerOfMassFrame.setOrigin(toBullet(*owner->customCenterOfMass_));
    if (solidColliders.empty()) return &emptyShape_;
    compound_ = std::make_unique<btCompoundShape>(solidColliders.size() > 4, static_cast<int>(solidColliders.size()));
    const btTransform toFrame = centerOfMassFrame.inverse();
    for (const physicsCollider* c : solidColliders) compound_->addChildShape(toFrame * c->poseInBody, c->bulletShape.get());
    compound_->setMargin(shapeMargin);
    return compound_.get();
}

void physicsBody::rebuild() {
    std::vector<physicsCollider*> solidColliders;
    for (physicsCollider* c : colliders)
        if (!c->actsAsTrigger && c->bulletShape && (!isDynamic() || c->isConvex())) solidColliders.push_back(c);
    const float mass = isDynamic() ? owner->mass() : 0;
    btVector3 inertia(0, 0, 0);
    const auto oldShape = std::move(compound_);
    bulletBody.setCollisionShape(buildShape(solidColliders, mass, inertia));
    if (owner && owner->freezeRotation) inertia.setZero();
    bulletBody.setMassProps(mass, inertia);
    const axisLocks locks = owner ? owner->locks() : axisLocks();
    const auto freeAxes = [](bool x, bool y, bool z) { return btVector3(!x, !y, !z); };
    bulletBody.setLinearFactor(freeAxes(locks.moveX, locks.moveY, locks.moveZ));
    bulletBody.setAngularFactor(freeAxes(locks.turnX, locks.turnY, locks.turnZ));
    const int kinds = btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_KINEMATIC_OBJECT;
    bulletBody.setCollisionFlags((bulletBody.getCollisionFlags() & ~kinds)
            | (isDynamic()          ? 0
                            : owner ? btCollisionObject::CF_KINEMATIC_OBJECT
                                    : btCollisionObject::CF_STATIC_OBJECT));
    bulletBody.setIslandTag(-1);  // only what is dynamic gets one
    // What is fast and small would pass through walls between two steps.
    const bool isSingleConvex = solidColliders.size() == 1 && isDynamic() && solidColliders[0]->isConvex();
    btVector3 low, high;
    bulletBody.getCollisionShape()->getAabb(btTransform::getIdentity(), low, high);
    const btVector3 halfExtents = (high - low) * 0.5f;
    const float smallestHalfExtent = isSingleConvex ? halfExtents[halfExtents.minAxis()] : 0;
    bulletBody.setCcdMotionThreshold(smallestHalfExtent);
    bulletBody.setCcdSweptSphereRadius(smallestHalfExtent * 0.5f);
    placeBulletBody();
    bulletBody.setInterpolationWorldTransform(bulletBody.getWorldTransform());
    bulletBody.updateInertiaTensor();
}
