#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/inside/physicsSystem.h"
#include "platform/reflection/allClasses.h"
#include "platform/scene/inside/versions.h"

// Who touches whom, and who is told. All of it is found out before anybody hears of it, since listeners change the scene.

static bool hasBody(const placedCollider& c) { return c.attachedBody && c.attachedBody->owner; }
bool physicsSystem::canNotice(const placedCollider& a, const placedCollider& b) {
    if (!a.isTrigger && !b.isTrigger) return false;
    return (hasBody(a) || hasBody(b)) && (a.attachedBody != b.attachedBody || !a.attachedBody);
}
bool physicsSystem::ignores(const collider& a, const collider& b) { return !a.ignored_.empty() && !b.ignored_.empty() && contains(a.ignored_, &b); }

/// Both remember it, and their memory ends with them.
void physicsSystem::ignore(collider& one, collider& other, bool ignored) {
    for (collider* c : {&one, &other}) {
        const ref<collider> whom = c == &one ? &other : &one;
        std::erase_if(c->ignored_, [&](const ref<collider>& known) { return !known || known == whom; });
        if (ignored) c->ignored_.push_back(whom);
        if (!c->placed_) continue;
        queueOverlapCheck(*c->placed_);
        if (c->placed_->attachedBody) markDirty(*c->placed_->attachedBody);  // contacts made before do not last
    }
}

static bool hasListener(const placedCollider& a, const placedCollider& b, std::uint64_t callbacks) {
    return std::ranges::any_of(std::array{&a, &b}, [=](auto* c) { return c->object.overridesAny(callbacks) || (hasBody(*c) && c->attachedBody->owner->object().overridesAny(callbacks)); });
}

template <class F> void physicsSystem::eachOf(const sceneObject& o, F&& visit) {
    const site s = at(o.transform);
    for (placedCollider* c = s.colliders; c; c = c->nextOnObject) visit(*c);
    if (s.body) for (placedCollider* c : s.body->colliders) visit(*c);
}

/// Only those that have changed can have come or gone.
void physicsSystem::findTriggers() {
    static std::vector<colliderPair*> gone;
    tree_->tidy();
    for (const int number : overlapsToCheck_) {
        placedCollider* c = colliders_[number];
        if (!c) continue;
        c->isOverlapCheckQueued = false;
        for (colliderPair* t : c->pairs) {
            if (t->kind != colliderPair::overlap || std::exchange(t->lastSeenStep, steps_) == steps_) continue;
            const bool lasts = tree_->areNear(t->a, t->b) && canNotice(t->a, t->b), isOn = lasts && !ignores(t->a.owner, t->b.owner) && t->a.touches(t->b);
            if (!lasts || (t->isOverlapping && !isOn)) gone.push_back(t);
            else if (isOn && !t->isOverlapping) t->isOverlapping = true, t->lastToldStep = steps_, queueTriggerEvent(callback::triggerEntered, *t);
        }
    }
    overlapsToCheck_.clear();
    for (; !gone.empty(); gone.pop_back()) {
        colliderPair& t = *gone.back();
        if (t.isOverlapping && (t.a.isTrigger || t.b.isTrigger) && !ignores(t.a.owner, t.b.owner)) queueTriggerEvent(callback::triggerLeft, t);
        t.isOverlapping = false;
        if (!tree_->areNear(t.a, t.b) || !canNotice(t.a, t.b)) pairs_.drop(t);
    }
    // Few want to hear in each step of what stays: they are looked for, not who is in which trigger.
    static const auto hearing = classesOverriding(reflection::bit(callback::triggerStayed));
    for (const classInfo* type : hearing)
        for (const component& who : type->instances)
            eachOf(who.object(), [this](const placedCollider& c) {
                for (colliderPair* t : c.pairs) if (t->isOverlapping && std::exchange(t->lastToldStep, steps_) != steps_) queueEvent(callback::triggerStayed, t->a, t->b);
            });
}

/// Those that sleep stay in touch. They are looked through only when somebody else begins to hear of it, or ceases to.
void physicsSystem::findCollisions() {
    using enum callback;
    constexpr std::uint64_t any = reflection::bit(collisionEntered) | reflection::bit(collisionStayed) | reflection::bit(collisionLeft);
    if (std::exchange(callbacksVersion_, callbacksVersion) != callbacksVersion) callbacksChangedIn_ = steps_;
    const bool all = steps_ - callbacksChangedIn_ < 2;            // in the second step who is not heard of any more is forgotten
    bullet_->simulation.eachContact(all, [&](const btManifoldPoint& p, placedCollider& a, placedCollider& b) {
        if (!hasListener(a, b, any) || (p.getDistance() > 0 && p.m_appliedImpulse <= 0 && !pairs_.find(colliderPair::contact, a, b))) return;
        colliderPair& t = pairs_.findOrCreate(colliderPair::contact, a, b);
        if (std::exchange(t.lastSeenStep, steps_) != steps_) t.points.clear();
        const vector3 normal = fromBullet(p.m_normalWorldOnB);
        t.points.push_back({fromBullet(p.getPositionWorldOnB()), &t.a == &a ? normal : -normal});
    });
    const auto sleeps = [](const physicsBody* s) { return s && s->inWorld && !s->isAwake(); };
    pairs_.dropContactsIf([&](colliderPair& t) {
        const physicsBody *a = t.a.attachedBody, *b = t.b.attachedBody;
        const bool lie = sleeps(a) && sleeps(b) && (a->isDynamic() || b->isDynamic());
        if (lie && !all && t.lastSeenStep + 1 == steps_) t.lastSeenStep = steps_;
        if (t.lastSeenStep == steps_) {
            const callback what = std::exchange(t.lastToldStep, steps_) ? collisionStayed : collisionEntered;
            if (hasListener(t.a, t.b, reflection::bit(what))) queueEvent(what, t.a, t.b, t.points);
            return false;
        }
        if (t.lastSeenStep + 1 == steps_ && t.a.touches(t.b)) return false;        // what rolls fast has no contact in one step or another
        if (!t.a.isTrigger && !t.b.isTrigger && !ignores(t.a.owner, t.b.owner)) queueEvent(collisionLeft, t.a, t.b);
        return true;
    });
}

void physicsSystem::queueEvent(callback what, const placedCollider& a, const placedCollider& b, std::span<const contactPoint> contacts) {
    const auto velocityOf = [](const placedCollider& c) { return c.attachedBody ? fromBullet(c.attachedBody->velocityBefore) : vector3(); };
    events_.push_back({what, &a.owner, &b.owner, std::min(a.order, b.order), std::max(a.order, b.order), velocityOf(a), velocityOf(b), contacts_.size(), contacts.size()});
    events_.back().number = events_.size();
    contacts_.insert(contacts_.end(), contacts.begin(), contacts.end());
    for (const contactPoint& p : contacts) contacts_.push_back({p.point, -p.normal});
}

/// An object of several colliders notices another collider with the first of them that it meets, and loses it with the last.
void physicsSystem::queueTriggerEvent(callback what, const colliderPair& overlap) {
    const auto isNewsFor = [&](const placedCollider& own, const placedCollider& other) {
        for (const placedCollider* c = at(own.object.transform).colliders; c; c = c->nextOnObject)
            if (const colliderPair* t = c == &own ? nullptr : pairs_.find(colliderPair::overlap, *c, other); t && t->isOverlapping) return false;
        return true;
    };
    queueEvent(what, overlap.a, overlap.b);
    events_.back().isNewsForA = isNewsFor(overlap.a, overlap.b);
    events_.back().isNewsForB = isNewsFor(overlap.b, overlap.a);
}

/// Whoever is switched on hears of what is there, as if it came now.
void physicsSystem::notifyLateListeners() {
    struct news { ref<component> who; ref<collider> own, other; };
    std::vector<news> all;
    std::erase_if(lateListeners_, [&](const ref<component>& who) {
        if (!who || who->awaitsStart()) return !who;
        eachOf(who->object(), [&](placedCollider& c) {
            for (const colliderPair* t : c.pairs) {
                const ref<collider> other = &(&t->a == &c ? t->b : t->a).owner;
                const auto isKnown = [&](const news& n) { return n.who == who && n.other == other && &n.own->object() == &c.object; };
                if (t->isOverlapping && std::none_of(all.begin(), all.end(), isKnown)) all.push_back({who, &c.owner, other});
            }
        });
        return true;
    });
    for (const news& n : all) {
        const bool areThere = n.own && n.other && n.own->placed_ && n.other->placed_;
        if (areThere && n.who && n.who->isEnabled()) callBack(*n.who, callback::triggerEntered, &n.other);
    }
}

void physicsSystem::dispatchEvents() {
    // In an order that depends on the scene alone.
    std::sort(events_.begin(), events_.end(), [](auto& a, auto& b) { return std::tie(a.first, a.second, a.number) < std::tie(b.first, b.second, b.number); });
    std::vector<contactEvent> all;
    std::vector<contactPoint> points;
    all.swap(events_), points.swap(contacts_);         // more may happen while they are told
    collision c = std::move(reusedCollision_);
    for (const contactEvent& h : all)
        for (const bool swapped : {false, true}) {
            const ref<collider>&own = swapped ? h.b : h.a, &other = swapped ? h.a : h.b;
            if (!(swapped ? h.isNewsForB : h.isNewsForA)) continue;
            if (!own || !other || !own->placed_ || !other->placed_) continue;  // gone or switched off meanwhile
            const void* data = &other;
            if (h.what >= callback::collisionEntered) {
                const contactPoint* first = points.data() + h.firstContact + (swapped ? h.contactCount : 0);
                c.own = own, c.other = other, c.object = &other->object(), c.body = other->body();
                c.contacts.assign(first, first + h.contactCount);
                c.velocity = swapped ? h.otherVelocity : h.velocity;
                c.relativeVelocity = (swapped ? h.velocity : h.otherVelocity) - c.velocity;
                data = &c;
            }
            const ref<rigidBody> body = own->body();
            const ref<sceneObject> holder = body && &body->object() != &own->object() ? &body->object() : nullptr;
            callBack(own->object(), h.what, data);
            const bool areThere = own && other && own->placed_ && other->placed_;
            if (holder && areThere) callBack(*holder, h.what, data);
        }
    reusedCollision_ = std::move(c);
    all.clear(), points.clear();
    if (events_.empty()) all.swap(events_), points.swap(contacts_);        // their room serves the next step
}
