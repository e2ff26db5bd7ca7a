#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/inside/physicsSystem.h"
#include "platform/physics/inside/placedJoint.h"

// Whoever stands on something that moves is taken along, as by a parent: it neither slides nor shakes, whether the game
// moves the thing in frames or in steps. Its velocity counts from there; it keeps the thing's own when they part.

void physicsSystem::startMoving(solid& s) {
    if (std::exchange(s.moving, true)) return;
    wakeAround(s);
    movers_.push_back(&s);
    newMovers_ = true;
}
void physicsSystem::stopMoving(solid& s) {
    if (std::exchange(s.moving, false)) std::erase(movers_, &s);
    s.swayed = false;
}
void physicsSystem::sway(solid& s) {
    startMoving(s);
    if (!std::exchange(s.swayed, true)) s.swayedFrom = s.seen();
    swayed_ = true;
}

/// Not in the middle of a callback, which may have read where it is.
void physicsSystem::carry() {
    notice();
    if (!std::exchange(swayed_, false)) return;
    if (newMovers_) findRiders(true);
    for (solid* r : riders_) if (r->carrier->swayed) follow(*r);
    for (solid* m : movers_) m->swayed = false;
}
void physicsSystem::follow(solid& r) {
    const btTransform there = r.carrier->seen(), back = r.carrier->swayedFrom.inverse();
    btQuaternion turn = there.getRotation() * back.getRotation();
    if (r.owner->freezeRotation) {            // it stays upright
        const btVector3 up = toBullet(r.place.up());
        const btVector3 about = up * up.dot({turn.x(), turn.y(), turn.z()});
        turn = btQuaternion(about.x(), about.y(), about.z(), turn.w()).normalized();
    }
    const btMatrix3x3 turned(turn);
    const auto along = [&](const btTransform& t) { return btTransform(turned * t.getBasis(), there * (back * t.getOrigin())); };
    const btTransform seen = r.seen(), to = along(seen);
    if (gameTime().inStep) r.beginStep();
    r.now = along(r.now);
    if (!gameTime().inStep || !r.carrier->isOnItsWay()) r.before = along(r.before);
    r.write(to);
    r.follow();
    r.bullet.activate(true);
}

/// Who stands on what moves.
void physicsSystem::findRiders(bool also) {
    newMovers_ = false;
    if (movers_.empty() && riders_.empty()) return;
    for (solid* s : freeBodies()) s->under = nullptr;
    // A step has woken all that stands on what moves, also on top of others; before the first one it sleeps still.
    bullet_->simulation.eachTouch(also, [](const btPersistentManifold& m) {
        solid* both[] = {&solid::of(m.getBody0()), &solid::of(m.getBody1())};
        for (const int k : {0, 1}) if (both[k]->isDynamic()) both[k]->standOn(*both[1 - k], m, k ? -1.f : 1.f);
    });
    if (!wheels_.empty()) for (solid* s : freeBodies()) if (!s->wheels.empty()) s->standOnWheels();
    for (solid* s : freeBodies()) {
        constexpr int highest = 100;          // of a tower
        for (int i = 0; s->under && s->under->isDynamic(); ++i) s->under = i < highest ? s->under->under : nullptr;
    }
    // Limbs in the air go with those that lie, or they would tear at each other.
    const auto goAlong = [](solid* s) {
        if (s->isLimb && !s->under) for (const placedJoint* j : s->joints)
            if (const solid* other = j->own == s ? j->other : j->own; other && other->isDynamic() && other->under) s->under = other->under;
    };
    std::for_each(freeBodies().rbegin(), freeBodies().rend(), goAlong);
    std::for_each(freeBodies().begin(), freeBodies().end(), goAlong);
    for (solid* s : freeBodies()) {
        if (also && s->carrier) continue;
        const bool rides = s->isAtRest() && s->under && s->under->moving;      // a moving parent takes it along already
        ride(*s, rides ? s->under : nullptr);
    }
}
void physicsSystem::ride(solid& s, solid* carrier) {
    if (s.carrier == carrier) return;
    rigidBody& b = *s.owner;
    if (carrier) {
        const solid::motion m = s.driftOn(*carrier);
        b.velocity_ -= fromBullet(m.way);
        b.angularVelocity_ -= fromBullet(m.turn);
        carrier->carries = true;
    } else std::erase(riders_, &s);
    if (!s.carrier) riders_.push_back(&s);
    else if (s.isAtRest()) {                  // not when a parent takes it over
        b.velocity_ += fromBullet(s.drift.way);
        b.angularVelocity_ += fromBullet(s.drift.turn);
    }
    s.drift = {};
    s.carrier = carrier;
}
/// It goes, or is another kind of thing now.
void physicsSystem::letGo(solid& s) {
    if (s.carrier) ride(s, nullptr);
    if (std::exchange(s.carries, false)) for (solid* r : std::vector(riders_)) if (r->carrier == &s) ride(*r, nullptr);
}

solid::motion solid::driftOn(const solid& carrier) const {
    const btVector3 aside = bullet.getWorldTransform().getOrigin() - carrier.bullet.getWorldTransform().getOrigin();
    return {carrier.drift.way + carrier.drift.turn.cross(aside), owner->freezeRotation ? btVector3(0, 0, 0) : carrier.drift.turn};
}
void solid::feelCart(solid* now) {
    const btVector3 before = cartSpeed;
    cartSpeed.setZero();
    if (now) cartSpeed = toBullet(now->owner->velocity_) + toBullet(now->owner->angularVelocity_).cross(bullet.getWorldTransform().getOrigin() - now->bullet.getWorldTransform().getOrigin());
    if (std::exchange(cart, now) != now) owner->velocity_ += fromBullet(before - cartSpeed);
}
/// A character stands on what is below its feet, anything else on what its weight presses it against; of several things
/// on the one that is most below its middle.
void solid::standOn(solid& ground, const btPersistentManifold& contacts, float sign) {
    const btVector3 up = owner->freezeRotation ? toBullet(place.up()) : weight.isZero() ? weight : -weight.normalized();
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
