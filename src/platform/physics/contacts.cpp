#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/inside/physicsSystem.h"
#include "platform/reflection/allClasses.h"
#include "platform/scene/inside/arrangement.h"

// Who touches whom, and who is told. All of it is found out before anybody hears of it, since listeners change the scene.

static bool hasBody(const placedCollider& c) { return c.part && c.part->owner; }
bool physicsSystem::canNotice(const placedCollider& a, const placedCollider& b) {
    if (!a.isTrigger && !b.isTrigger) return false;
    return (hasBody(a) || hasBody(b)) && (a.part != b.part || !a.part);
}
bool physicsSystem::ignores(const collider& a, const collider& b) { return !a.ignored_.empty() && !b.ignored_.empty() && contains(a.ignored_, &b); }

/// Both remember it, and their memory ends with them.
void physicsSystem::ignore(collider& one, collider& other, bool ignored) {
    for (collider* c : {&one, &other}) {
        const ref<collider> whom = c == &one ? &other : &one;
        std::erase_if(c->ignored_, [&](const ref<collider>& known) { return !known || known == whom; });
        if (ignored) c->ignored_.push_back(whom);
        if (!c->placed_) continue;
        changed(*c->placed_);
        if (c->placed_->part) note(*c->placed_->part);  // contacts made before do not last
    }
}

static bool isHeard(const placedCollider& a, const placedCollider& b, std::uint64_t callbacks) {
    return std::ranges::any_of(std::array{&a, &b}, [=](auto* c) { return c->object.hears(callbacks) || (hasBody(*c) && c->part->owner->object().hears(callbacks)); });
}

template <class F> void physicsSystem::eachOf(const sceneObject& o, F&& visit) {
    const site s = at(o.transform);
    for (placedCollider* c = s.colliders; c; c = c->nextOnObject) visit(*c);
    if (s.body) for (placedCollider* c : s.body->parts) visit(*c);
}

/// Only those that have changed can have come or gone.
void physicsSystem::findTriggers() {
    static std::vector<touch*> gone;
    tree_->tidy();
    for (const int number : changed_) {
        placedCollider* c = colliders_[number];
        if (!c) continue;
        c->hasChanged = false;
        for (touch* t : c->touched) {
            if (t->kind != touch::overlap || std::exchange(t->seen, steps_) == steps_) continue;
            const bool lasts = tree_->areNear(t->a, t->b) && canNotice(t->a, t->b), isOn = lasts && !ignores(t->a.owner, t->b.owner) && t->a.touches(t->b);
            if (!lasts || (t->isOn && !isOn)) gone.push_back(t);
            else if (isOn && !t->isOn) t->isOn = true, t->told = steps_, changes(callback::triggerEntered, *t);
        }
    }
    changed_.clear();
    for (; !gone.empty(); gone.pop_back()) {
        touch& t = *gone.back();
        if (t.isOn && (t.a.isTrigger || t.b.isTrigger) && !ignores(t.a.owner, t.b.owner)) changes(callback::triggerLeft, t);
        t.isOn = false;
        if (!tree_->areNear(t.a, t.b) || !canNotice(t.a, t.b)) touches_.drop(t);
    }
    // Few want to hear in each step of what stays: they are looked for, not who is in which trigger.
    static const auto hearing = classesHearing(reflection::on(callback::triggerStayed));
    for (const classInfo* type : hearing)
        for (const component& who : type->living)
            eachOf(who.object(), [this](const placedCollider& c) {
                for (touch* t : c.touched) if (t->isOn && std::exchange(t->told, steps_) != steps_) happens(callback::triggerStayed, t->a, t->b);
            });
}

/// Those that sleep stay in touch. They are looked through only when somebody else begins to hear of it, or ceases to.
void physicsSystem::findCollisions() {
    using enum callback;
    constexpr std::uint64_t any = reflection::on(collisionEntered) | reflection::on(collisionStayed) | reflection::on(collisionLeft);
    if (std::exchange(hearing_, hearing) != hearing) heardAnewIn_ = steps_;
    const bool all = steps_ - heardAnewIn_ < 2;            // in the second step who is not heard of any more is forgotten
    bullet_->simulation.eachContact(all, [&](const btManifoldPoint& p, placedCollider& a, placedCollider& b) {
        if (!isHeard(a, b, any) || (p.getDistance() > 0 && p.m_appliedImpulse <= 0 && !touches_.find(touch::contact, a, b))) return;
        touch& t = touches_.between(touch::contact, a, b);
        if (std::exchange(t.seen, steps_) != steps_) t.points.clear();
        const vector3 normal = fromBullet(p.m_normalWorldOnB);
        t.points.push_back({fromBullet(p.getPositionWorldOnB()), &t.a == &a ? normal : -normal});
    });
    const auto sleeps = [](const solid* s) { return s && s->inWorld && !s->isAwake(); };
    touches_.dropContactsIf([&](touch& t) {
        const solid *a = t.a.part, *b = t.b.part;
        const bool lie = sleeps(a) && sleeps(b) && (a->isDynamic() || b->isDynamic());
        if (lie && !all && t.seen + 1 == steps_) t.seen = steps_;
        if (t.seen == steps_) {
            const callback what = std::exchange(t.told, steps_) ? collisionStayed : collisionEntered;
            if (isHeard(t.a, t.b, reflection::on(what))) happens(what, t.a, t.b, t.points);
            return false;
        }
        if (t.seen + 1 == steps_ && t.a.touches(t.b)) return false;        // what rolls fast has no contact in one step or another
        if (!t.a.isTrigger && !t.b.isTrigger && !ignores(t.a.owner, t.b.owner)) happens(collisionLeft, t.a, t.b);
        return true;
    });
}

void physicsSystem::happens(callback what, const placedCollider& a, const placedCollider& b, std::span<const contactPoint> contacts) {
    const auto speed = [](const placedCollider& c) { return c.part ? fromBullet(c.part->velocityBefore) : vector3(); };
    happenings_.push_back({what, &a.owner, &b.owner, std::min(a.order, b.order), std::max(a.order, b.order), speed(a), speed(b), contacts_.size(), contacts.size()});
    happenings_.back().number = happenings_.size();
    contacts_.insert(contacts_.end(), contacts.begin(), contacts.end());
    for (const contactPoint& p : contacts) contacts_.push_back({p.point, -p.normal});
}

/// An object of several colliders notices another collider with the first of them that it meets, and loses it with the last.
void physicsSystem::changes(callback what, const touch& overlap) {
    const auto isNewsFor = [&](const placedCollider& own, const placedCollider& other) {
        for (const placedCollider* c = at(own.object.transform).colliders; c; c = c->nextOnObject)
            if (const touch* t = c == &own ? nullptr : touches_.find(touch::overlap, *c, other); t && t->isOn) return false;
        return true;
    };
    happens(what, overlap.a, overlap.b);
    happenings_.back().isNewsForA = isNewsFor(overlap.a, overlap.b);
    happenings_.back().isNewsForB = isNewsFor(overlap.b, overlap.a);
}

/// Whoever is switched on hears of what is there, as if it came now.
void physicsSystem::tellLate() {
    struct news { ref<component> who; ref<collider> own, other; };
    std::vector<news> all;
    std::erase_if(late_, [&](const ref<component>& who) {
        if (!who || who->awaitsStart()) return !who;
        eachOf(who->object(), [&](placedCollider& c) {
            for (const touch* t : c.touched) {
                const ref<collider> other = &(&t->a == &c ? t->b : t->a).owner;
                const auto isKnown = [&](const news& n) { return n.who == who && n.other == other && &n.own->object() == &c.object; };
                if (t->isOn && std::none_of(all.begin(), all.end(), isKnown)) all.push_back({who, &c.owner, other});
            }
        });
        return true;
    });
    for (const news& n : all) {
        const bool areThere = n.own && n.other && n.own->placed_ && n.other->placed_;
        if (areThere && n.who && n.who->isEnabled()) callBack(*n.who, callback::triggerEntered, &n.other);
    }
}

void physicsSystem::tell() {
    // In an order that depends on the scene alone.
    std::sort(happenings_.begin(), happenings_.end(), [](auto& a, auto& b) { return std::tie(a.first, a.second, a.number) < std::tie(b.first, b.second, b.number); });
    std::vector<happening> all;
    std::vector<contactPoint> points;
    all.swap(happenings_), points.swap(contacts_);         // more may happen while they are told
    collision c = std::move(told_);
    for (const happening& h : all)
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
    told_ = std::move(c);
    all.clear(), points.clear();
    if (happenings_.empty()) all.swap(happenings_), points.swap(contacts_);        // their room serves the next step
}
