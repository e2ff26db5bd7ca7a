#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/inside/physicsJoint.h"
#include "platform/physics/inside/physicsSystem.h"

// Whoever stands on something that moves is taken along, as by a parent: it neither slides nor shakes, whether the game
// moves the thing in frames or in steps. Its velocity counts from there; it keeps the thing's own when they part.

void physicsSystem::addKinematicMover(physicsBody& body) {
    if (std::exchange(body.isKinematicMover, true)) return;
    wakeAround(body);
    kinematicMovers_.push_back(&body);
    hasNewKinematicMovers_ = true;
}

void physicsSystem::removeKinematicMover(physicsBody& body) {
    if (std::exchange(body.isKinematicMover, false)) std::erase(kinematicMovers_, &body);
    body.mustCarryRiders = false;
}

void physicsSystem::requestCarryingRiders(physicsBody& body) {
    addKinematicMover(body);
    if (!std::exchange(body.mustCarryRiders, true)) body.carryStartPose = body.lastKnownPose();
    hasPendingCarries_ = true;
}

/// Between callbacks: one may have read where its object is.
void physicsSystem::carryRiders() {
    handleMoves();
    if (!std::exchange(hasPendingCarries_, false)) return;
    if (hasNewKinematicMovers_) updateRiders(true);
    for (physicsBody* r : riders_)
        if (r->carrier->mustCarryRiders) carryRider(*r);
    for (physicsBody* m : kinematicMovers_) m->mustCarryRiders = false;
}

void physicsSystem::carryRider(physicsBody& rider) {
    const btTransform carrierPose = rider.carrier->lastKnownPose(), toCarrier = rider.carrier->carryStartPose.inverse();
    btQuaternion turn = carrierPose.getRotation() * toCarrier.getRotation();
    if (rider.owner->freezeRotation) {  // it stays upright
        const btVector3 up = toBullet(rider.objectTransform.up());
        const btVector3 twist = up * up.dot({turn.x(), turn.y(), turn.z()});
        turn = btQuaternion(twist.x(), twist.y(), twist.z(), turn.w()).normalized();
    }
    const btMatrix3x3 turnMatrix(turn);
    const auto carried = [&](const btTransform& t) {
        return btTransform(turnMatrix * t.getBasis(), carrierPose * (toCarrier * t.getOrigin()));
    };
    const btTransform shownPose = rider.lastKnownPose(), to = carried(shownPose);
    if (gameTime().inPhysicsStep) rider.beginStepMove();
    rider.currentPose = carried(rider.currentPose);
    if (!gameTime().inPhysicsStep || !rider.carrier->hasMovedThisStep()) rider.previousPose = carried(rider.previousPose);
    rider.writeTransform(to);
    rider.placeBulletBody();
    rider.bulletBody.activate(true);
}

/// Who stands on what moves.
void physicsSystem::updateRiders(bool keepRiders) {
    hasNewKinematicMovers_ = false;
    if (kinematicMovers_.empty() && riders_.empty()) return;
    for (physicsBody* body : dynamicBodies()) body->groundBody = nullptr;
    // A step has woken all that stands on what moves, also on top of others; before the first one it sleeps still.
    bullet_->simulation.eachManifold(keepRiders, [](const btPersistentManifold& m) {
        physicsBody* both[] = {&physicsBody::of(m.getBody0()), &physicsBody::of(m.getBody1())};
        for (const int k : {0, 1})
            if (both[k]->isDynamic()) both[k]->considerGround(*both[1 - k], m, k ? -1.f : 1.f);
    });
    if (!wheels_.empty())
        for (physicsBody* body : dynamicBodies())
            if (!body->wheels.empty()) body->setGroundFromWheels();
    for (physicsBody* body : dynamicBodies()) {
        constexpr int maxStackedBodies = 100;  // of a tower
        for (int i = 0; body->groundBody && body->groundBody->isDynamic(); ++i)
            body->groundBody = i < maxStackedBodies ? body->groundBody->groundBody : nullptr;
    }
    // Limbs in the air go with those that lie, or they would tear at each other.
    const auto inheritGround = [](physicsBody* body) {
        if (body->isLimb && !body->groundBody)
            for (const physicsJoint* j : body->joints)
                if (const physicsBody* other = j->ownBody == body ? j->otherBody : j->ownBody;
                        other && other->isDynamic() && other->groundBody)
                    body->groundBody = other->groundBody;
    };
    std::for_each(dynamicBodies().rbegin(), dynamicBodies().rend(), inheritGround);
    std::for_each(dynamicBodies().begin(), dynamicBodies().end(), inheritGround);
    for (physicsBody* body : dynamicBodies()) {
        if (keepRiders && body->carrier) continue;
        // a moving parent takes it along already
        const bool isRider = body->isKinematicMotionOver() && body->groundBody && body->groundBody->isKinematicMover;
        setCarrier(*body, isRider ? body->groundBody : nullptr);
    }
}

void physicsSystem::setCarrier(physicsBody& body, physicsBody* carrier) {
    if (body.carrier == carrier) return;
    expects(carrier != &body && (!carrier || carrier->isKinematicMover), "a body rides on another one that the game moves");
    rigidBody& owner = *body.owner;
    if (carrier) {
        const physicsBody::motion m = body.kinematicVelocityFrom(*carrier);
        owner.velocity_ -= fromBullet(m.linear);
        owner.angularVelocity_ -= fromBullet(m.angular);
        carrier->mayHaveRiders = true;
    } else std::erase(riders_, &body);
    if (!body.carrier) riders_.push_back(&body);
    else if (body.isKinematicMotionOver()) {  // not when a parent takes it over
        owner.velocity_ += fromBullet(body.kinematicVelocity.linear);
        owner.angularVelocity_ += fromBullet(body.kinematicVelocity.angular);
    }
    body.kinematicVelocity = {};
    body.carrier = carrier;
}

/// When it leaves the world or becomes another kind of body.
void physicsSystem::clearCarryLinks(physicsBody& body) {
    if (body.carrier) setCarrier(body, nullptr);
    if (std::exchange(body.mayHaveRiders, false))
        for (physicsBody* r : std::vector(riders_))
            if (r->carrier == &body) setCarrier(*r, nullptr);
}

physicsBody::motion physicsBody::kinematicVelocityFrom(const physicsBody& carrier) const {
    const btVector3 arm = bulletBody.getWorldTransform().getOrigin() - carrier.bulletBody.getWorldTransform().getOrigin();
    return {carrier.kinematicVelocity.linear + carrier.kinematicVelocity.angular.cross(arm),
            owner->freezeRotation ? btVector3(0, 0, 0) : carrier.kinematicVelocity.angular};
}

void physicsBody::updateReferenceBody(physicsBody* newReferenceBody) {
    const btVector3 before = referenceVelocity;
    referenceVelocity.setZero();
    if (newReferenceBody)
        referenceVelocity = toBullet(newReferenceBody->owner->velocity_)
                + toBullet(newReferenceBody->owner->angularVelocity_)
                          .cross(bulletBody.getWorldTransform().getOrigin() - newReferenceBody->bulletBody.getWorldTransform().getOrigin());
    if (std::exchange(referenceBody, newReferenceBody) != newReferenceBody) owner->velocity_ += fromBullet(before - referenceVelocity);
}

/// A character stands on what is below its feet, anything else on what its weight presses it against; of several things
/// on the one that is most below its middle.
void physicsBody::considerGround(physicsBody& ground, const btPersistentManifold& contacts, float normalSign) {
    const btVector3 up = owner->freezeRotation ? toBullet(objectTransform.up())
            : appliedAcceleration.isZero()     ? appliedAcceleration
                                               : -appliedAcceleration.normalized();
    constexpr float minUpDot = 0.5f, maxGap = 0.02f;
    btVector3 pointSum(0, 0, 0);
    int contactCount = 0;
    for (int i = 0; i < contacts.getNumContacts(); ++i) {
        const btManifoldPoint& p = contacts.getContactPoint(i);
        if (p.getDistance() > maxGap || p.m_normalWorldOnB.dot(up) * normalSign < minUpDot) continue;
        pointSum += p.getPositionWorldOnB();
        ++contactCount;
    }
    if (!contactCount) return;
    const btVector3 offset = pointSum / static_cast<float>(contactCount) - bulletBody.getWorldTransform().getOrigin();
    const float offsetSquared = (offset - up * offset.dot(up)).length2();
    if (!groundBody || offsetSquared < groundOffsetSquared) groundBody = &ground, groundOffsetSquared = offsetSquared;
}
