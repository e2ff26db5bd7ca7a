/*
 * Works out trigger overlaps and solid contacts for a step, queues events and later calls the
 * listeners. updateTriggerOverlaps rechecks the colliders that were queued for it,
 * updateCollisions reads Bullet's contacts; both compare with what pairs_ remembers and report
 * entering, staying and leaving through queueEvent. dispatchEvents then sorts the queue and tells
 * both sides, asking again before each call whether the colliders are still there. The step
 * numbers in a pair, lastSeenStep and lastNotifiedStep, keep it from being handled twice in a
 * step.
 */
#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/inside/physicsSystem.h"
#include "platform/reflection/allClasses.h"
#include "platform/scene/versions.h"

// Who touches whom, and who is told. All of it is found out before anybody hears of it, since listeners change the scene.

static bool hasRigidBody(const physicsCollider& c) { return c.attachedBody && c.attachedBody->owner; }

// At least one must act as a trigger and at least one must belong to an owned rigid body, and the
// two may not share a body. A trigger and a wall without a rigid body thus never make a pair.
bool physicsSystem::canTrigger(const physicsCollider& a, const physicsCollider& b) {
    if (!a.actsAsTrigger && !b.actsAsTrigger) return false;
    return (hasRigidBody(a) || hasRigidBody(b)) && (a.attachedBody != b.attachedBody || !a.attachedBody);
}

bool physicsSystem::ignores(const collider& a, const collider& b) {
    // ignore writes to both lists, so searching one is enough, and an empty one settles it sooner.
    return !a.ignoredColliders_.empty() && !b.ignoredColliders_.empty() && contains(a.ignoredColliders_, &b);
}

/// Both remember it, and their memory ends with them.
void physicsSystem::ignore(collider& one, collider& other, bool ignored) {
    for (collider* c : {&one, &other}) {
        const ref<collider> counterpart = c == &one ? &other : &one;
        // Removing first keeps a repeated call from adding it twice, and is all the list needs to
        // end the ignoring. Entries whose collider is gone go along.
        std::erase_if(c->ignoredColliders_, [&](const ref<collider>& known) { return !known || known == counterpart; });
        if (ignored) c->ignoredColliders_.push_back(counterpart);
        if (!c->physicsCollider_) continue;
        queueOverlapCheck(*c->physicsCollider_);
        if (c->physicsCollider_->attachedBody) markDirty(*c->physicsCollider_->attachedBody);  // contacts made before do not last
    }
}

static bool hasListener(const physicsCollider& a, const physicsCollider& b, std::uint64_t callbacks) {
    return std::ranges::any_of(std::array{&a, &b}, [=](auto* c) {
        return c->object.overridesAny(callbacks) || (hasRigidBody(*c) && c->attachedBody->owner->object().overridesAny(callbacks));
    });
}

template <class F>
void physicsSystem::eachColliderOfObjectAndBody(const sceneObject& o, F&& visit) {
    // A collider in both the object's list and its body's is visited twice, so visitors have to
    // bear repeats.
    const objectPhysics ownPhysics = physicsOf(o.transform);
    for (physicsCollider* c = ownPhysics.colliders; c; c = c->nextOnObject) visit(*c);
    if (ownPhysics.body)
        for (physicsCollider* c : ownPhysics.body->colliders) visit(*c);
}

/// Only those that have changed can have come or gone.
void physicsSystem::updateTriggerOverlaps() {
    // Ended pairs are gathered and erased after the walk, since erasing would change the c->pairs
    // being walked.
    static std::vector<colliderPair*> endedPairs;
    tree_->optimize();
    for (const int colliderIndex : collidersToCheck_) {
        physicsCollider* c = colliders_[colliderIndex];
        if (!c) continue;
        c->isOverlapCheckQueued = false;
        for (colliderPair* pair : c->pairs) {
            // A pair hangs on both its colliders; the step number lets the second visit pass it
            // over.
            if (pair->kind != colliderPair::trigger || std::exchange(pair->lastSeenStep, currentStep_) == currentStep_) continue;
            const bool canOverlap = tree_->boxesOverlap(pair->a, pair->b) && canTrigger(pair->a, pair->b),
                       overlaps = canOverlap && !ignores(pair->a.owner, pair->b.owner) && pair->a.touches(pair->b);
            // Pairs whose boxes overlap but whose shapes don't touch are kept, so that they can be
            // tested again later.
            if (!canOverlap || (pair->isOverlapping && !overlaps)) endedPairs.push_back(pair);
            else if (overlaps && !pair->isOverlapping)
                pair->isOverlapping = true, pair->lastNotifiedStep = currentStep_, queueTriggerEvent(callbackKind::triggerEntered, *pair);
        }
    }
    collidersToCheck_.clear();
    for (; !endedPairs.empty(); endedPairs.pop_back()) {
        colliderPair& pair = *endedPairs.back();
        // No leaving is told when the trigger has become solid or the pair is now ignored; it ends
        // in silence.
        if (pair.isOverlapping && (pair.a.actsAsTrigger || pair.b.actsAsTrigger) && !ignores(pair.a.owner, pair.b.owner))
            queueTriggerEvent(callbackKind::triggerLeft, pair);
        // Cleared one pair at a time, after its event: when two colliders of an object leave in
        // one step, the first still finds the other overlapping and stays silent, and the second
        // brings the news.
        pair.isOverlapping = false;
        if (!tree_->boxesOverlap(pair.a, pair.b) || !canTrigger(pair.a, pair.b)) pairs_.erase(pair);
    }
    // Few want to hear in each step of what stays: so it walks the listeners, not all pairs.
    static const auto listeningClasses = classesOverriding(reflection::bit(callbackKind::triggerStayed));
    for (const classInfo* type : listeningClasses)
        for (const component& who : type->instances)
            eachColliderOfObjectAndBody(who.object(), [this](const physicsCollider& c) {
                // A pair that has just entered already bears this step in lastNotifiedStep, so its
                // staying is first told in the next one.
                for (colliderPair* pair : c.pairs)
                    if (pair->isOverlapping && std::exchange(pair->lastNotifiedStep, currentStep_) != currentStep_)
                        queueEvent(callbackKind::triggerStayed, pair->a, pair->b);
            });
}

/// Those that sleep stay in touch. They are looked through only when somebody else begins to hear of it, or ceases to.
void physicsSystem::updateCollisions() {
    using enum callbackKind;
    constexpr std::uint64_t collisionCallbacks =
            reflection::bit(collisionEntered) | reflection::bit(collisionStayed) | reflection::bit(collisionLeft);
    if (std::exchange(seenCallbacksVersion_, callbacksVersion) != callbacksVersion) callbackChangeStep_ = currentStep_;
    const bool includeAsleep = currentStep_ - callbackChangeStep_ < 2;  // the second step drops pairs without a listener
    bullet_->simulation.eachContact(includeAsleep, [&](const btManifoldPoint& p, physicsCollider& a, physicsCollider& b) {
        // Contacts that are apart and without impulse start no pair, but they keep an existing one
        // alive.
        if (!hasListener(a, b, collisionCallbacks)
                || (p.getDistance() > 0 && p.m_appliedImpulse <= 0 && !pairs_.find(colliderPair::contact, a, b)))
            return;
        colliderPair& pair = pairs_.findOrCreate(colliderPair::contact, a, b);
        if (std::exchange(pair.lastSeenStep, currentStep_) != currentStep_) pair.points.clear();
        const vector3 normal = fromBullet(p.m_normalWorldOnB);
        // Bullet's normal points from b to a, whereas the pair may hold the two the other way
        // round; it is turned to lead to pair.a.
        pair.points.push_back({fromBullet(p.getPositionWorldOnB()), &pair.a == &a ? normal : -normal});
    });
    const auto isAsleep = [](const physicsBody* body) { return body && body->isInBullet && !body->isAwake(); };
    pairs_.eraseContactsIf([&](colliderPair& pair) {
        const physicsBody *a = pair.a.attachedBody, *b = pair.b.attachedBody;
        const bool areAsleep = isAsleep(a) && isAsleep(b) && (a->isDynamic() || b->isDynamic());
        // Sleepers were left out of eachContact, so their pair is marked as seen by hand, or it
        // would count as parted.
        if (areAsleep && !includeAsleep && pair.lastSeenStep + 1 == currentStep_) pair.lastSeenStep = currentStep_;
        if (pair.lastSeenStep == currentStep_) {
            // Zero means never told: a pair found in step 7 gets collisionEntered, and in step 8
            // the stored 7 makes it collisionStayed.
            const callbackKind what = std::exchange(pair.lastNotifiedStep, currentStep_) ? collisionStayed : collisionEntered;
            if (hasListener(pair.a, pair.b, reflection::bit(what))) queueEvent(what, pair.a, pair.b, pair.points);
            return false;
        }
        // what rolls fast has no contact in one step or another
        if (pair.lastSeenStep + 1 == currentStep_ && pair.a.touches(pair.b)) return false;
        // Reached in the first step without contact if the shapes have parted, else in the second:
        // last seen in step 7, a pair that still touches outlasts 8 and ends in 9.
        if (!pair.a.actsAsTrigger && !pair.b.actsAsTrigger && !ignores(pair.a.owner, pair.b.owner))
            queueEvent(collisionLeft, pair.a, pair.b);
        return true;
    });
}

void physicsSystem::queueEvent(callbackKind what, const physicsCollider& a, const physicsCollider& b,
        std::span<const contactPoint> contacts) {
    const auto velocityOf = [](const physicsCollider& c) {
        return c.attachedBody ? fromBullet(c.attachedBody->velocityBeforeStep) : vector3();
    };
    // Serials are stored smaller first, so the sorting key doesn't depend on which collider is
    // named first.
    events_.push_back({what, &a.owner, &b.owner, std::min(a.serial, b.serial), std::max(a.serial, b.serial), velocityOf(a), velocityOf(b),
            eventContacts_.size(), contacts.size()});
    events_.back().sequenceNumber = events_.size();
    // Contacts go in twice, first as a sees them, then with turned normals for b: with
    // firstContact 10 and 3 contacts, a reads 10 to 12 and b reads 13 to 15.
    eventContacts_.insert(eventContacts_.end(), contacts.begin(), contacts.end());
    for (const contactPoint& p : contacts) eventContacts_.push_back({p.point, -p.normal});
}

/// An object of several colliders notices another collider with the first of them that it meets, and loses it with the last.
void physicsSystem::queueTriggerEvent(callbackKind what, const colliderPair& overlap) {
    // The object's other colliders are asked whether they overlap the same one; the flag of the
    // pair itself plays no part, so this works for entering and leaving alike.
    const auto isNewsFor = [&](const physicsCollider& own, const physicsCollider& other) {
        for (const physicsCollider* c = physicsOf(own.object.transform).colliders; c; c = c->nextOnObject)
            if (const colliderPair* pair = c == &own ? nullptr : pairs_.find(colliderPair::trigger, *c, other); pair && pair->isOverlapping)
                return false;
        return true;
    };
    queueEvent(what, overlap.a, overlap.b);
    events_.back().notifiesA = isNewsFor(overlap.a, overlap.b);
    events_.back().notifiesB = isNewsFor(overlap.b, overlap.a);
}

/// Whoever is switched on hears of what is there, as if it came now.
void physicsSystem::notifyNewTriggerListeners() {
    struct notification {
        ref<component> who;
        ref<collider> own, other;
    };

    std::vector<notification> all;
    std::erase_if(newTriggerListeners_, [&](const ref<component>& who) {
        // The dead are dropped; those that await their start stay in the list for a later call.
        if (!who || who->awaitsStart()) return !who;
        eachColliderOfObjectAndBody(who->object(), [&](physicsCollider& c) {
            for (const colliderPair* pair : c.pairs) {
                const ref<collider> other = &(&pair->a == &c ? pair->b : pair->a).owner;
                const auto isQueued = [&](const notification& n) {
                    return n.who == who && n.other == other && &n.own->object() == &c.object;
                };
                if (pair->isOverlapping && std::none_of(all.begin(), all.end(), isQueued)) all.push_back({who, &c.owner, other});
            }
        });
        return true;
    });
    // The callbacks run after the search, and each is checked anew, since an earlier one may have
    // switched things off.
    for (const notification& n : all) {
        const bool areBothActive = n.own && n.other && n.own->physicsCollider_ && n.other->physicsCollider_;
        if (areBothActive && n.who && n.who->isEnabled()) callBack(*n.who, callbackKind::triggerEntered, &n.other);
    }
}

void physicsSystem::dispatchEvents() {
    // In an order that depends on the scene alone.
    std::sort(events_.begin(), events_.end(), [](auto& a, auto& b) {
        return std::tie(a.lowSerial, a.highSerial, a.sequenceNumber) < std::tie(b.lowSerial, b.highSerial, b.sequenceNumber);
    });
    std::vector<pairEvent> all;
    std::vector<contactPoint> points;
    all.swap(events_), points.swap(eventContacts_);  // more may happen while they are told
    collision collisionData = std::move(reusedCollision_);
    for (const pairEvent& event : all)
        for (const bool swapped : {false, true}) {
            const ref<collider>&own = swapped ? event.b : event.a, &other = swapped ? event.a : event.b;
            if (!(swapped ? event.notifiesB : event.notifiesA)) continue;
            if (!own || !other || !own->physicsCollider_ || !other->physicsCollider_) continue;  // gone or switched off meanwhile
            const void* data = &other;
            // Relies on the collision kinds standing after the trigger kinds in the enum; triggers
            // hand over just the other collider.
            if (event.kind >= callbackKind::collisionEntered) {
                const contactPoint* first = points.data() + event.firstContact + (swapped ? event.contactCount : 0);
                collisionData.own = own, collisionData.other = other, collisionData.otherObject = &other->object(),
                collisionData.otherBody = other->body();
                collisionData.contacts.assign(first, first + event.contactCount);
                collisionData.ownVelocity = swapped ? event.velocityB : event.velocityA;
                // At 3 for this one and -2 for the other along an axis, this gives -5.
                collisionData.relativeVelocity = (swapped ? event.velocityA : event.velocityB) - collisionData.ownVelocity;
                data = &collisionData;
            }
            // The body is looked up before the first call, which may change the hierarchy; its
            // object is told second, and not again if it is the same object.
            const ref<rigidBody> body = own->body();
            const ref<sceneObject> bodyObject = body && &body->object() != &own->object() ? &body->object() : nullptr;
            callBack(own->object(), event.kind, data);
            const bool areBothActive = own && other && own->physicsCollider_ && other->physicsCollider_;
            if (bodyObject && areBothActive) callBack(*bodyObject, event.kind, data);
        }
    reusedCollision_ = std::move(collisionData);
    all.clear(), points.clear();
    // Anything that listeners have queued meanwhile stays for the next dispatch; the old buffers
    // are then let go.
    if (events_.empty()) all.swap(events_), points.swap(eventContacts_);  // their room serves the next step
}
