#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/inside/physicsSystem.h"
#include "platform/physics/inside/placedJoint.h"

// Whoever stands on something that moves is taken along, as by a parent: it neither slides nor shakes, whether the game
// moves the thing in frames or in steps. Its velocity counts from there; it keeps the thing's own when they part.

void physicsSystem::startMoving(physicsBody& s) {
    if (std::exchange(s.moving, true)) return;
    wakeAround(s);
    movers_.push_back(&s);
    newMovers_ = true;
}
void physicsSystem::stopMoving(physicsBody& s) {
    if (std::exchange(s.moving, false)) std::erase(movers_, &s);
    s.carryPending = false;
}
void physicsSystem::requestCarry(physicsBody& s) {
    startMoving(s);
    if (!std::exchange(s.carryPending, true)) s.carryFrom = s.lastPose();
    carryPending_ = true;
}

/// Not in the middle of a callback, which may have read where it is.
void physicsSystem::carry() {
    collectMoves();
    if (!std::exchange(carryPending_, false)) return;
    if (newMovers_) findRiders(true);
    for (physicsBody* r : riders_) if (r->carrier->carryPending) carryRider(*r);
    for (physicsBody* m : movers_) m->carryPending = false;
}
void physicsSystem::carryRider(physicsBody& r) {
    const btTransform there = r.carrier->lastPose(), back = r.carrier->carryFrom.inverse();
    btQuaternion turn = there.getRotation() * back.getRotation();
    if (r.owner->freezeRotation) {            // it stays upright
        const btVector3 up = toBullet(r.objectTransform.up());
        const btVector3 about = up * up.dot({turn.x(), turn.y(), turn.z()});
        turn = btQuaternion(about.x(), about.y(), about.z(), turn.w()).normalized();
    }
    const btMatrix3x3 turned(turn);
    const auto along = [&](const btTransform& t) { return btTransform(turned * t.getBasis(), there * (back * t.getOrigin())); };
    const btTransform seen = r.lastPose(), to = along(seen);
    if (gameTime().inStep) r.beginStep();
    r.currentPose = along(r.currentPose);
    if (!gameTime().inStep || !r.carrier->movedThisStep()) r.previousPose = along(r.previousPose);
    r.writeTransform(to);
    r.syncBullet();
    r.bullet.activate(true);
}

/// Who stands on what moves.
void physicsSystem::findRiders(bool keepRiders) {
    newMovers_ = false;
    if (movers_.empty() && riders_.empty()) return;
    for (physicsBody* s : dynamicBodies()) s->under = nullptr;
    // A step has woken all that stands on what moves, also on top of others; before the first one it sleeps still.
    bullet_->simulation.eachManifold(keepRiders, [](const btPersistentManifold& m) {
        physicsBody* both[] = {&physicsBody::of(m.getBody0()), &physicsBody::of(m.getBody1())};
        for (const int k : {0, 1}) if (both[k]->isDynamic()) both[k]->considerGround(*both[1 - k], m, k ? -1.f : 1.f);
    });
    if (!wheels_.empty()) for (physicsBody* s : dynamicBodies()) if (!s->wheels.empty()) s->findGroundByWheels();
    for (physicsBody* s : dynamicBodies()) {
        constexpr int highest = 100;          // of a tower
        for (int i = 0; s->under && s->under->isDynamic(); ++i) s->under = i < highest ? s->under->under : nullptr;
    }
    // Limbs in the air go with those that lie, or they would tear at each other.
    const auto goAlong = [](physicsBody* s) {
        if (s->isLimb && !s->under) for (const placedJoint* j : s->joints)
            if (const physicsBody* other = j->own == s ? j->other : j->own; other && other->isDynamic() && other->under) s->under = other->under;
    };
    std::for_each(dynamicBodies().rbegin(), dynamicBodies().rend(), goAlong);
    std::for_each(dynamicBodies().begin(), dynamicBodies().end(), goAlong);
    for (physicsBody* s : dynamicBodies()) {
        if (keepRiders && s->carrier) continue;
        const bool rides = s->isAtRest() && s->under && s->under->moving;      // a moving parent takes it along already
        setCarrier(*s, rides ? s->under : nullptr);
    }
}
void physicsSystem::setCarrier(physicsBody& s, physicsBody* carrier) {
    if (s.carrier == carrier) return;
    rigidBody& b = *s.owner;
    if (carrier) {
        const physicsBody::motion m = s.kinematicVelocityOn(*carrier);
        b.velocity_ -= fromBullet(m.linear);
        b.angularVelocity_ -= fromBullet(m.angular);
        carrier->carries = true;
    } else std::erase(riders_, &s);
    if (!s.carrier) riders_.push_back(&s);
    else if (s.isAtRest()) {                  // not when a parent takes it over
        b.velocity_ += fromBullet(s.kinematicVelocity.linear);
        b.angularVelocity_ += fromBullet(s.kinematicVelocity.angular);
    }
    s.kinematicVelocity = {};
    s.carrier = carrier;
}
/// It goes, or is another kind of thing now.
void physicsSystem::letGo(physicsBody& s) {
    if (s.carrier) setCarrier(s, nullptr);
    if (std::exchange(s.carries, false)) for (physicsBody* r : std::vector(riders_)) if (r->carrier == &s) setCarrier(*r, nullptr);
}

physicsBody::motion physicsBody::kinematicVelocityOn(const physicsBody& carrier) const {
    const btVector3 aside = bullet.getWorldTransform().getOrigin() - carrier.bullet.getWorldTransform().getOrigin();
    return {carrier.kinematicVelocity.linear + carrier.kinematicVelocity.angular.cross(aside), owner->freezeRotation ? btVector3(0, 0, 0) : carrier.kinematicVelocity.angular};
}
void physicsBody::updateDynamicParent(physicsBody* now) {
    const btVector3 before = parentVelocity;
    parentVelocity.setZero();
    if (now) parentVelocity = toBullet(now->owner->velocity_) + toBullet(now->owner->angularVelocity_).cross(bullet.getWorldTransform().getOrigin() - now->bullet.getWorldTransform().getOrigin());
    if (std::exchange(dynamicParent, now) != now) owner->velocity_ += fromBullet(before - parentVelocity);
}
/// A character stands on what is below its feet, anything else on what its weight presses it against; of several things
/// on the one that is most below its middle.
void physicsBody::considerGround(physicsBody& ground, const btPersistentManifold& contacts, float sign) {
    const btVector3 up = owner->freezeRotation ? toBullet(objectTransform.up()) : appliedAcceleration.isZero() ? appliedAcceleration : -appliedAcceleration.normalized();
    constexpr float steepest = 0.5f, nearest = 0.02f;
    btVector3 middle(0, 0, 0);
    int touching = 0;
    for (int i = 0; i < contacts.getNumContacts(); ++i) {
        const btManifoldPoint& p = contacts.getContactPoint(i);
        if (p.getDistance() > nearest || p.m_normalWorldOnB.dot(up) * sign < steepest) continue;
        middle += p.getPositionWorldOnB();
        ++touching;
    }
    if (!touching) return;
    const btVector3 way = middle / static_cast<float>(touching) - bullet.getWorldTransform().getOrigin();
    const float off = (way - up * way.dot(up)).length2();
    if (!under || off < aside) under = &ground, aside = off;
}
