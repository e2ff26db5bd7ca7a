#include "platform/physics/inside/physicsSystem.h"
#include "platform/scene/inside/turns.h"
#include "platform/navigation/navigationObstacle.h"
#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/queries.h"
#include "platform/scene/inside/arrangement.h"
#include "platform/scene/installed.h"

physicsSystem& physicsSystem::get() { return installed<physicsSystem>(); }
physicsSystem::physicsSystem() : bullet_(std::make_unique<bulletWorld>()), tree_(std::make_unique<colliderTree>(touches_)) {
    sites_.reserve(1 << 18);                // as many as there are slots for things
    switchedOnAlone = [](component& c) { if (c.type().overridesCallback(callback::triggerEntered)) get().late_.push_back(&c); };
}
physicsSystem::~physicsSystem() = default;

physicsSystem::site& physicsSystem::at(const transform& t) {
    const std::uint32_t slot = t.id().slot;
    if (slot >= sites_.size()) sites_.resize(slot + 1024);
    return sites_[slot];
}
/// Where neither a collider nor a body is left, moves matter no longer.
void physicsSystem::forgetIfBare(transform& t) { if (const site& s = at(t); !s.colliders && !s.body) waitingColliders::forget(t); }
solid* physicsSystem::bodyAbove(const transform* t) {
    for (; t; t = t->parent().get()) if (solid* s = at(*t).body) return s;
    return nullptr;
}
solid* physicsSystem::bodyOf(placedCollider& c) {
    if (std::exchange(c.arrangedIn, arrangement) != arrangement) c.body = bodyAbove(&c.object.transform);
    return c.body;
}

// Who comes and goes

void physicsSystem::enter(collider& c) {
    auto* p = new placedCollider(c);
    c.placed_ = p;
    p->order = ++order_;
    if (freeNumbers_.empty()) freeNumbers_.push_back(static_cast<int>(colliders_.size())), colliders_.push_back(nullptr);
    p->number = freeNumbers_.back();
    freeNumbers_.pop_back();
    colliders_[p->number] = p;
    transform& t = c.object().transform;
    site& s = at(t);
    p->nextOnObject = std::exchange(s.colliders, p);
    waitingColliders::watch(t);
    note(*p);
}
void physicsSystem::leave(collider& c) {
    placedCollider* p = std::exchange(c.placed_, nullptr);
    if (!p) return;
    if (world().isClosing()) emptyWorld();
    placedCollider** link = &at(c.object().transform).colliders;
    while (*link != p) link = &(*link)->nextOnObject;
    *link = p->nextOnObject;
    forgetIfBare(c.object().transform);
    waiting_.take(*p);
    detach(*p);
    tree_->take(*p);
    touches_.take(*p);
    if (p->isGround) groundChanges_.push_back(p->ground);
    colliders_[p->number] = nullptr;
    freeNumbers_.push_back(p->number);
    delete p;
}
void physicsSystem::enter(rigidBody& b) {
    transform& t = b.object().transform;
    site& s = at(t);
    if (s.body) return logWarning("an object has one body at most", &b);
    b.solid_ = s.body = new solid(&b, t);
    bodies_.enter(b);
    unordered_ = true;
    waitingColliders::watch(t);
    note(*s.body);
    noteBelow(t);
}
void physicsSystem::leave(rigidBody& b) {
    if (!b.solid_) return;
    if (world().isClosing()) emptyWorld();
    bodies_.leave(b);
    unordered_ = true;
    solid* s = std::exchange(b.solid_, nullptr);
    at(s->place).body = nullptr;
    forgetIfBare(s->place);
    letGo(*s);
    takeOut(*s);
    while (!s->wheels.empty()) hang(*s->wheels.back(), nullptr);
    for (placedCollider* c : s->parts) c->part = nullptr, note(*c);
    noteBelow(s->place);
    delete s;
    for (const auto& other : b.object().all<rigidBody>())  // added while this one was still there
        if (other != &b && other->isEnabled() && b.object().isActiveInScene()) return enter(*other);
}
/// Colliders and bodies whose nearest body above is another one now.
void physicsSystem::noteBelow(const transform& t) {
    wheelsHungIn_ = 0;
    for (placedCollider* c = at(t).colliders; c; c = c->nextOnObject) c->arrangedIn = 0, note(*c);
    for (const transform* child : t.children()) {
        if (solid* s = at(*child).body) s->above = bodyAbove(&t);
        else noteBelow(*child);
    }
}
void physicsSystem::detach(placedCollider& c) {
    solid* s = std::exchange(c.part, nullptr);
    if (!s) return;
    std::erase(s->parts, &c);
    if (c.isTrigger) return;
    takeOut(*s);                              // Bullet must not meet a shape that is gone
    if (s->owner) return note(*s);
    letGo(*s);
    delete s;
}
void physicsSystem::takeOut(solid& s) {
    if (s.inWorld) {
        wakeAround(s);
        loosen(s);
        bullet_->simulation.removeRigidBody(&s.bullet);
        s.inWorld = false;
    }
    if (std::exchange(s.listed, false)) std::erase(notedSolids_, &s);
    stopMoving(s);
}

/// Bullet looks through all pairs for each thing that is taken out. So when a scene ends everything goes at once; whoever
/// stays comes back when the scene is clear.
void physicsSystem::emptyWorld() {
    if (std::exchange(empty_, true)) return;
    for (solid* r : std::exchange(riders_, {})) ride(*r, nullptr);
    for (solid* s : std::exchange(movers_, {})) s->moving = s->swayed = false;
    waiting_.clear();
    for (solid* s : std::exchange(notedSolids_, {})) s->listed = false;
    const auto leave = [this](solid& s) {
        if (!std::exchange(s.inWorld, false)) return;
        loosen(s);
        s.bullet.setWorldArrayIndex(-1);
    };
    eachBody(leave);
    for (placedCollider* c : colliders_) if (c && c->part) leave(*c->part);
    bullet_ = std::make_unique<bulletWorld>();
    for (placedCollider* c : colliders_) if (c) tree_->take(*c), c->hasChanged = false;
    changed_.clear();
    tree_ = std::make_unique<colliderTree>(touches_);
}
void physicsSystem::sceneCleared() {
    empty_ = false;                           // somebody may have looked for something meanwhile
    emptyWorld();                             // worlds that were built alike go on alike: nothing lingers in caches
    empty_ = false;
    for (placedCollider* c : colliders_) if (c) note(*c);
    for (placedCollider* c : colliders_) if (c && c->part) note(*c->part);
    eachBody([this](solid& s) { note(s); });
    gravity_ = usualGravity;
    seen_ = 1;
    whole_ = true;
    seconds_ = 0;
}

// Changes, noted now and carried out before anybody can tell the difference

void physicsSystem::note(solid& s) { if (!std::exchange(s.listed, true)) notedSolids_.push_back(&s); }
void physicsSystem::reshape(placedCollider& c) { c.shapeStale = true; note(c); }
void physicsSystem::changeKind(solid& s) {
    unordered_ = true;
    letGo(s);
    notice();
    s.now = s.before = s.seen();              // where it is seen, even when that was between two steps
    s.movedIn = 0;
    s.follow();
    stopMoving(s);
    for (placedCollider* c : s.parts) note(*c);  // hollow meshes become convex, or hollow again
    note(s);
}

void physicsSystem::notice(int watched) { for (const auto& t : world().takeMoved(watched)) if (t) moved(*t); }
void physicsSystem::notice() {
    notice(waitingColliders::moves);
    notice(waitingColliders::quietMoves);
}
void physicsSystem::settle(neededBy who) {
    notice();
    settleNoted(who);
}
void physicsSystem::settleFor(layerMask layers) {
    if (layers.has(unseenByRays)) return settle();
    notice(waitingColliders::moves);
    settleNoted(neededBy::ray);
}
void physicsSystem::settleNoted(neededBy who) {
    int come = 0;
    waiting_.passOn(who, [&](placedCollider& c) {
        come += !c.settled;
        settleCollider(c);
    });
    for (std::size_t i = 0; i < notedSolids_.size(); ++i) {
        notedSolids_[i]->listed = false;
        settleBody(*notedSolids_[i]);
    }
    notedSolids_.clear();
    if (come > 200) tree_->balance();
    settleJoints();
}
/// Its next move goes unnoticed unless its pose is read: here, or when its colliders' changes are carried out.
void physicsSystem::moved(transform& t) {
    const site s = at(t);
    if (waitingColliders::isQuiet(t) && t.object().layer() != unseenByRays) waitingColliders::endQuiet(t);
    if (s.body) moved(*s.body);
    for (placedCollider* c = s.colliders; c; c = c->nextOnObject) {
        note(*c);
        if (c->part && !c->part->owner && c->part->hasMoved()) sway(*c->part), c->part->look();
    }
}

/// What has something below it that rays see can't be quiet.
static void hearWith(transform& above, const transform& below) {
    if (waitingColliders::isQuiet(above) && !waitingColliders::isQuiet(below)) waitingColliders::endQuiet(above);
}

/// Somebody moved a body's transform, or one above it. What the physics itself wrote is where it last looked.
void physicsSystem::moved(solid& s) {
    solid* above = bodyAbove(s.place.parent().get());
    if (above) hearWith(above->place, s.place);
    int depth = 0;
    for (const transform* t = s.place.parent().get(); t; t = t->parent().get()) ++depth;
    if (above != s.above || depth != s.depth) unordered_ = true;
    s.depth = depth;
    if (std::exchange(s.above, above) != above) forgetContacts(s);     // they may go together now
    if (!s.hasMoved()) return;
    if (gameTime().inStep) s.beginStep();
    const btTransform from = s.bullet.getWorldTransform();
    const bool itself = s.hasMovedItself();
    if (s.isDynamic() && itself) s.placed();
    else s.taken(itself);
    if (!s.isDynamic()) sway(s);
    s.look();
    s.follow();
    if (!s.isDynamic() || !itself) s.takenFrom(from);
    if (s.isLost == isWithinReach(s.seenPosition)) note(s);
    // From behind a wall, its old contacts would draw it back. A fast lift keeps those who stand on it.
    const float far = s.isDynamic() ? 0.5f : std::max(0.5f, solid::fastest * frameTime());
    if (s.bullet.getWorldTransform().getOrigin().distance2(from.getOrigin()) > far * far) forgetContacts(s);
    s.bullet.activate(true);
}
void physicsSystem::forgetContacts(solid& s) {
    if (!s.inWorld) return;
    wakeAround(s);
    bullet_->simulation.getPairCache()->cleanProxyFromPairs(s.bullet.getBroadphaseHandle(), bullet_->simulation.getDispatcher());
}

void physicsSystem::settleCollider(placedCollider& c) {
    solid* body = bodyOf(c);
    if (body) hearWith(body->place, c.object.transform);
    if (body && body->hasMoved()) moved(*body);  // a quiet one, which nobody has noticed yet
    const bool newShape = giveShape(c, body), newRole = giveRole(c, body);
    putInPlace(c, body, newShape || newRole);
}
bool physicsSystem::giveShape(placedCollider& c, const solid* body) {
    const transform& t = c.object.transform;
    const bool dynamic = body && body->isDynamic(), isLost = !isWithinReach(t.position());
    const vector3 scale = t.worldScale(), difference = scale - c.form.scale;
    if (isLost != std::exchange(c.isLost, isLost)) {
        c.shapeStale = true;
        if (isLost && !body) logWarning("a collider that is too far away touches nothing", &c.owner);
    }
    const bool isScaled = lengthSquared(difference) > 1e-8f * lengthSquared(scale);
    if (!c.shapeStale && !isScaled && (c.form.kind != colliderShape::kinds::mesh || c.inDynamic == dynamic)) return false;
    if (c.part && !c.isTrigger) takeOut(*c.part), note(*c.part);  // nothing may use the old shape
    c.shapeStale = false;
    c.inDynamic = dynamic;
    c.form = colliderShape(c.owner, scale);
    c.form.convex = c.form.convex || dynamic; // hollow shapes cannot be simulated
    if (!c.form.isSound()) logWarning("a collider whose size is boundless or not a number touches nothing", &c.owner);
    c.shape = isLost ? nullptr : c.form.build();
    if (c.shape) c.shape->setUserPointer(&c);
    return true;
}
/// Whether it is a trigger, and whose part.
bool physicsSystem::giveRole(placedCollider& c, solid* body) {
    const bool trigger = c.owner.isTrigger, isNew = !std::exchange(c.settled, true);
    const bool isAdrift = !c.part && !trigger;  // its body has gone
    solid* owned = c.part && c.part->owner ? c.part : nullptr;
    if (!isNew && !isAdrift && trigger == c.isTrigger && owned == body) return false;
    c.obstacleStale = true;
    detach(c);
    tree_->take(c);                           // its pairs are others now
    c.isTrigger = trigger;
    c.part = body;
    if (!body && !trigger) c.part = new solid(nullptr, c.object.transform), c.inBody.setIdentity();
    if (c.part) c.part->parts.push_back(&c);
    return true;
}
void physicsSystem::putInPlace(placedCollider& c, solid* body, bool isOther) {
    const transform::worldPose& w = c.object.transform.world();
    c.pose = btTransform(toBullet(w.turn), toBullet(w.position)) * btTransform(toBullet(c.form.turn), toBullet(c.form.center));
    c.movedIn = steps_;
    changed(c);
    if (c.shape && c.isConvex()) c.core = c.form.at(c.pose);
    if (c.shape) tree_->put(c);
    else tree_->take(c);
    if (watchesGround_) settleGround(c);
    if (!c.part || c.isTrigger) return;
    if (!body) {
        solid& s = *c.part;
        const btTransform before = std::exchange(s.now, c.pose);
        if (isOther) note(s);
        else if (!(before == s.now)) {
            startMoving(s);
            s.follow();
            s.takenFrom(before);
        }
        return;
    }
    if (!isOther && &c.object.transform == &body->place) return;
    const btTransform inBody = body->seen().inverse() * c.pose;
    const bool hasMoved = (inBody.getOrigin() - c.inBody.getOrigin()).length2() > 1e-6f || std::fabs(inBody.getRotation().dot(c.inBody.getRotation())) < 0.99999f;
    if (isOther || hasMoved) c.inBody = inBody, note(*body);
}

void physicsSystem::settleGround(placedCollider& c) {
    if (std::exchange(c.obstacleStale, false)) {
        const auto mark = c.object.getAbove<navigationObstacle>();
        c.isObstacle = mark && mark->isEnabled();
    }
    const bool ground = c.shape && !c.isTrigger && (!c.part->owner || c.isObstacle);
    const bounds now = ground ? c.box() : bounds();
    constexpr float noticeable = 0.1f;
    if (ground && c.isGround && distance(now.low(), c.ground.low()) < noticeable && distance(now.high(), c.ground.high()) < noticeable) return;
    if (c.isGround) groundChanges_.push_back(c.ground);
    if (ground) groundChanges_.push_back(now);
    c.isGround = ground;
    c.ground = now;
}
void physicsSystem::watchGround() {
    settle();
    if (!std::exchange(watchesGround_, true)) for (placedCollider* c : colliders_) if (c) settleGround(*c);
}
std::vector<bounds> physicsSystem::takeGroundChanges() {
    settle();
    return std::exchange(groundChanges_, {});
}
void physicsSystem::obstacleChanged(sceneObject& o) {
    for (const auto& c : o.allBelow<collider>()) if (c->placed_) c->placed_->obstacleStale = true, note(*c->placed_);
}

void physicsSystem::settleBody(solid& s) {
    if (s.inWorld) wakeAround(s), loosen(s), bullet_->simulation.removeRigidBody(&s.bullet);
    s.rebuild();
    const bool touchable = s.bullet.getCollisionShape()->getShapeType() != EMPTY_SHAPE_PROXYTYPE, isLost = !isWithinReach(fromBullet(s.now.getOrigin()));
    constexpr int moving = 1, fixed = 2;
    if (isLost && !std::exchange(s.isLost, true) && s.owner) logWarning("a body that is too far away neither moves nor touches anything", s.owner);
    if (isLost || (!s.owner && !touchable)) { s.inWorld = false; return; }
    s.isLost = false;
    bullet_->simulation.addRigidBody(&s.bullet, s.isDynamic() ? moving : fixed, !touchable ? 0 : s.isDynamic() ? moving | fixed : moving);
    s.inWorld = true;
    jointsToMake_ = !loose_.empty();
    s.bullet.activate(true);
    if (!s.owner) s.bullet.setActivationState(ISLAND_SLEEPING);
    wakeAround(s);
}

/// Around where Bullet met it last: it may be elsewhere already.
void physicsSystem::wakeAround(solid& s) {
    if (!s.inWorld) return;
    const btBroadphaseProxy& there = *s.bullet.getBroadphaseHandle();
    const btVector3 near(0.05f, 0.05f, 0.05f);
    tree_->inBox(layerMask::all, there.m_aabbMin - near, there.m_aabbMax + near, [](placedCollider& c) { if (c.part && c.part->isDynamic()) c.part->bullet.activate(true); });
}
void physicsSystem::setGravity(vector3 g) {
    if (!isFinite(g)) return;
    gravity_ = g;
    eachBody([](solid& s) { s.bullet.activate(true); });
}
