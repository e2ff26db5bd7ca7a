#include "platform/physics/inside/physicsSystem.h"
#include "platform/scene/inside/frameHooks.h"
#include "platform/navigation/navigationObstacle.h"
#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/queries.h"
#include "platform/scene/inside/versions.h"
#include "platform/scene/installedSystem.h"

physicsSystem& physicsSystem::get() { return installedSystem<physicsSystem>(); }
physicsSystem::physicsSystem() : bullet_(std::make_unique<bulletWorld>()), tree_(std::make_unique<colliderTree>(pairs_)) {
    sites_.reserve(1 << 18);                // as many as there are slots for things
    onComponentEnabled = [](component& c) { if (c.type().overridesCallback(callback::triggerEntered)) get().lateListeners_.push_back(&c); };
}
physicsSystem::~physicsSystem() = default;

physicsSystem::site& physicsSystem::at(const transform& t) {
    const std::uint32_t slot = t.id().slot;
    if (slot >= sites_.size()) sites_.resize(slot + 1024);
    return sites_[slot];
}
/// Where neither a collider nor a body is left, moves matter no longer.
void physicsSystem::forgetIfBare(transform& t) { if (const site& s = at(t); !s.colliders && !s.body) waitingColliders::forget(t); }
physicsBody* physicsSystem::bodyAbove(const transform* t) {
    for (; t; t = t->parent().get()) if (physicsBody* s = at(*t).body) return s;
    return nullptr;
}
physicsBody* physicsSystem::bodyOf(placedCollider& c) {
    if (std::exchange(c.nearestBodyVersion, hierarchyVersion) != hierarchyVersion) c.nearestBody = bodyAbove(&c.object.transform);
    return c.nearestBody;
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
    markDirty(*p);
}
void physicsSystem::leave(collider& c) {
    placedCollider* p = std::exchange(c.placed_, nullptr);
    if (!p) return;
    if (world().isClosing()) emptyWorld();
    placedCollider** link = &at(c.object().transform).colliders;
    while (*link != p) link = &(*link)->nextOnObject;
    *link = p->nextOnObject;
    forgetIfBare(c.object().transform);
    waiting_.remove(*p);
    detach(*p);
    tree_->remove(*p);
    pairs_.remove(*p);
    if (p->isGround) groundChanges_.push_back(p->ground);
    colliders_[p->number] = nullptr;
    freeNumbers_.push_back(p->number);
    delete p;
}
void physicsSystem::enter(rigidBody& b) {
    transform& t = b.object().transform;
    site& s = at(t);
    if (s.body) return logWarning("an object has one body at most", &b);
    b.physicsBody_ = s.body = new physicsBody(&b, t);
    bodies_.enter(b);
    unordered_ = true;
    waitingColliders::watch(t);
    markDirty(*s.body);
    markDirtyBelow(t);
}
void physicsSystem::leave(rigidBody& b) {
    if (!b.physicsBody_) return;
    if (world().isClosing()) emptyWorld();
    bodies_.leave(b);
    unordered_ = true;
    physicsBody* s = std::exchange(b.physicsBody_, nullptr);
    at(s->objectTransform).body = nullptr;
    forgetIfBare(s->objectTransform);
    letGo(*s);
    takeOut(*s);
    while (!s->wheels.empty()) attachWheel(*s->wheels.back(), nullptr);
    for (placedCollider* c : s->colliders) c->attachedBody = nullptr, markDirty(*c);
    markDirtyBelow(s->objectTransform);
    delete s;
    for (const auto& other : b.object().all<rigidBody>())  // added while this one was still there
        if (other != &b && other->isEnabled() && b.object().isActiveInScene()) return enter(*other);
}
/// Colliders and bodies whose nearest body above is another one now.
void physicsSystem::markDirtyBelow(const transform& t) {
    wheelsAttachedVersion_ = 0;
    for (placedCollider* c = at(t).colliders; c; c = c->nextOnObject) c->nearestBodyVersion = 0, markDirty(*c);
    for (const transform* child : t.children()) {
        if (physicsBody* s = at(*child).body) s->parentBody = bodyAbove(&t);
        else markDirtyBelow(*child);
    }
}
void physicsSystem::detach(placedCollider& c) {
    physicsBody* s = std::exchange(c.attachedBody, nullptr);
    if (!s) return;
    std::erase(s->colliders, &c);
    if (c.isTrigger) return;
    takeOut(*s);                              // Bullet must not meet a shape that is gone
    if (s->owner) return markDirty(*s);
    letGo(*s);
    delete s;
}
void physicsSystem::takeOut(physicsBody& s) {
    if (s.inWorld) {
        wakeAround(s);
        removeConstraints(s);
        bullet_->simulation.removeRigidBody(&s.bullet);
        s.inWorld = false;
    }
    if (std::exchange(s.isDirty, false)) std::erase(dirtyBodies_, &s);
    stopMoving(s);
}

/// Bullet looks through all pairs for each thing that is taken out. So when a scene ends everything goes at once; whoever
/// stays comes back when the scene is clear.
void physicsSystem::emptyWorld() {
    if (std::exchange(empty_, true)) return;
    for (physicsBody* r : std::exchange(riders_, {})) setCarrier(*r, nullptr);
    for (physicsBody* s : std::exchange(movers_, {})) s->moving = s->carryPending = false;
    waiting_.clear();
    for (physicsBody* s : std::exchange(dirtyBodies_, {})) s->isDirty = false;
    const auto leave = [this](physicsBody& s) {
        if (!std::exchange(s.inWorld, false)) return;
        removeConstraints(s);
        s.bullet.setWorldArrayIndex(-1);
    };
    eachBody(leave);
    for (placedCollider* c : colliders_) if (c && c->attachedBody) leave(*c->attachedBody);
    bullet_ = std::make_unique<bulletWorld>();
    for (placedCollider* c : colliders_) if (c) tree_->remove(*c), c->isOverlapCheckQueued = false;
    overlapsToCheck_.clear();
    tree_ = std::make_unique<colliderTree>(pairs_);
}
void physicsSystem::sceneCleared() {
    empty_ = false;                           // somebody may have looked for something meanwhile
    emptyWorld();                             // worlds that were built alike go on alike: nothing lingers in caches
    empty_ = false;
    for (placedCollider* c : colliders_) if (c) markDirty(*c);
    for (placedCollider* c : colliders_) if (c && c->attachedBody) markDirty(*c->attachedBody);
    eachBody([this](physicsBody& s) { markDirty(s); });
    gravity_ = usualGravity;
    interpolationAlpha_ = 1;
    whole_ = true;
    secondsSinceStep_ = 0;
}

// Changes, noted now and carried out before anybody can tell the difference

void physicsSystem::markDirty(physicsBody& s) { if (!std::exchange(s.isDirty, true)) dirtyBodies_.push_back(&s); }
void physicsSystem::reshape(placedCollider& c) { c.shapeStale = true; markDirty(c); }
void physicsSystem::changeKind(physicsBody& s) {
    unordered_ = true;
    letGo(s);
    collectMoves();
    s.currentPose = s.previousPose = s.lastPose();              // where it is seen, even when that was between two steps
    s.movedInStep = 0;
    s.syncBullet();
    stopMoving(s);
    for (placedCollider* c : s.colliders) markDirty(*c);  // hollow meshes become convex, or hollow again
    markDirty(s);
}

void physicsSystem::collectMoves(int watched) { for (const auto& t : world().takeMoved(watched)) if (t) handleMove(*t); }
void physicsSystem::collectMoves() {
    collectMoves(waitingColliders::moves);
    collectMoves(waitingColliders::quietMoves);
}
void physicsSystem::flush(neededBy who) {
    collectMoves();
    flushDirty(who);
}
void physicsSystem::flushFor(layerMask layers) {
    if (layers.has(unseenByRays)) return flush();
    collectMoves(waitingColliders::moves);
    flushDirty(neededBy::ray);
}
void physicsSystem::flushDirty(neededBy who) {
    int come = 0;
    waiting_.passOn(who, [&](placedCollider& c) {
        come += !c.flushed;
        flushCollider(c);
    });
    for (std::size_t i = 0; i < dirtyBodies_.size(); ++i) {
        dirtyBodies_[i]->isDirty = false;
        flushBody(*dirtyBodies_[i]);
    }
    dirtyBodies_.clear();
    if (come > 200) tree_->balance();
    flushJoints();
}
/// Its next move goes unnoticed unless its pose is read: here, or when its colliders' changes are carried out.
void physicsSystem::handleMove(transform& t) {
    const site s = at(t);
    if (waitingColliders::isQuiet(t) && t.object().layer() != unseenByRays) waitingColliders::endQuiet(t);
    if (s.body) handleMove(*s.body);
    for (placedCollider* c = s.colliders; c; c = c->nextOnObject) {
        markDirty(*c);
        if (c->attachedBody && !c->attachedBody->owner && c->attachedBody->hasMoved()) requestCarry(*c->attachedBody), c->attachedBody->rememberPose();
    }
}

/// What has something below it that rays see can't be quiet.
static void endQuietAbove(transform& above, const transform& below) {
    if (waitingColliders::isQuiet(above) && !waitingColliders::isQuiet(below)) waitingColliders::endQuiet(above);
}

/// Somebody moved a body's transform, or one above it. What the physics itself wrote is where it last looked.
void physicsSystem::handleMove(physicsBody& s) {
    physicsBody* above = bodyAbove(s.objectTransform.parent().get());
    if (above) endQuietAbove(above->objectTransform, s.objectTransform);
    int depth = 0;
    for (const transform* t = s.objectTransform.parent().get(); t; t = t->parent().get()) ++depth;
    if (above != s.parentBody || depth != s.depth) unordered_ = true;
    s.depth = depth;
    if (std::exchange(s.parentBody, above) != above) forgetContacts(s);     // they may go together now
    if (!s.hasMoved()) return;
    if (gameTime().inStep) s.beginStep();
    const btTransform from = s.bullet.getWorldTransform();
    const bool itself = s.hasMovedItself();
    if (s.isDynamic() && itself) s.acceptCorrection();
    else s.acceptKinematicMove(itself);
    if (!s.isDynamic()) requestCarry(s);
    s.rememberPose();
    s.syncBullet();
    if (!s.isDynamic() || !itself) s.addKinematicMotion(from);
    if (s.isLost == isWithinWorldLimit(s.lastPosition)) markDirty(s);
    // From behind a wall, its old contacts would draw it back. A fast lift keeps those who stand on it.
    const float far = s.isDynamic() ? 0.5f : std::max(0.5f, physicsBody::teleportSpeed * frameTime());
    if (s.bullet.getWorldTransform().getOrigin().distance2(from.getOrigin()) > far * far) forgetContacts(s);
    s.bullet.activate(true);
}
void physicsSystem::forgetContacts(physicsBody& s) {
    if (!s.inWorld) return;
    wakeAround(s);
    bullet_->simulation.getPairCache()->cleanProxyFromPairs(s.bullet.getBroadphaseHandle(), bullet_->simulation.getDispatcher());
}

void physicsSystem::flushCollider(placedCollider& c) {
    physicsBody* body = bodyOf(c);
    if (body) endQuietAbove(body->objectTransform, c.object.transform);
    if (body && body->hasMoved()) handleMove(*body);  // a quiet one, which nobody has noticed yet
    const bool newShape = giveShape(c, body), newRole = giveRole(c, body);
    putInPlace(c, body, newShape || newRole);
}
bool physicsSystem::giveShape(placedCollider& c, const physicsBody* body) {
    const transform& t = c.object.transform;
    const bool dynamic = body && body->isDynamic(), isLost = !isWithinWorldLimit(t.position());
    const vector3 scale = t.worldScale(), difference = scale - c.form.scale;
    if (isLost != std::exchange(c.isLost, isLost)) {
        c.shapeStale = true;
        if (isLost && !body) logWarning("a collider that is too far away touches nothing", &c.owner);
    }
    const bool isScaled = lengthSquared(difference) > 1e-8f * lengthSquared(scale);
    if (!c.shapeStale && !isScaled && (c.form.kind != colliderShape::kinds::mesh || c.inDynamic == dynamic)) return false;
    if (c.attachedBody && !c.isTrigger) takeOut(*c.attachedBody), markDirty(*c.attachedBody);  // nothing may use the old shape
    c.shapeStale = false;
    c.inDynamic = dynamic;
    c.form = colliderShape(c.owner, scale);
    c.form.convex = c.form.convex || dynamic; // hollow shapes cannot be simulated
    if (!c.form.isValid()) logWarning("a collider whose size is boundless or not a number touches nothing", &c.owner);
    c.shape = isLost ? nullptr : c.form.build();
    if (c.shape) c.shape->setUserPointer(&c);
    return true;
}
/// Whether it is a trigger, and whose part.
bool physicsSystem::giveRole(placedCollider& c, physicsBody* body) {
    const bool trigger = c.owner.isTrigger, isNew = !std::exchange(c.flushed, true);
    const bool isAdrift = !c.attachedBody && !trigger;
    physicsBody* owned = c.attachedBody && c.attachedBody->owner ? c.attachedBody : nullptr;
    if (!isNew && !isAdrift && trigger == c.isTrigger && owned == body) return false;
    c.obstacleStale = true;
    detach(c);
    tree_->remove(c);                           // its pairs are others now
    c.isTrigger = trigger;
    c.attachedBody = body;
    if (!body && !trigger) c.attachedBody = new physicsBody(nullptr, c.object.transform), c.poseInBody.setIdentity();
    if (c.attachedBody) c.attachedBody->colliders.push_back(&c);
    return true;
}
void physicsSystem::putInPlace(placedCollider& c, physicsBody* body, bool isOther) {
    const transform::worldPose& w = c.object.transform.pose();
    c.pose = btTransform(toBullet(w.turn), toBullet(w.position)) * btTransform(toBullet(c.form.turn), toBullet(c.form.center));
    c.movedInStep = steps_;
    queueOverlapCheck(c);
    if (c.shape && c.isConvex()) c.convexShape = c.form.convexAt(c.pose);
    if (c.shape) tree_->put(c);
    else tree_->remove(c);
    if (watchesGround_) updateGround(c);
    if (!c.attachedBody || c.isTrigger) return;
    if (!body) {
        physicsBody& s = *c.attachedBody;
        const btTransform before = std::exchange(s.currentPose, c.pose);
        if (isOther) markDirty(s);
        else if (!(before == s.currentPose)) {
            startMoving(s);
            s.syncBullet();
            s.addKinematicMotion(before);
        }
        return;
    }
    if (!isOther && &c.object.transform == &body->objectTransform) return;
    const btTransform inBody = body->lastPose().inverse() * c.pose;
    const bool hasMoved = (inBody.getOrigin() - c.poseInBody.getOrigin()).length2() > 1e-6f || std::fabs(inBody.getRotation().dot(c.poseInBody.getRotation())) < 0.99999f;
    if (isOther || hasMoved) c.poseInBody = inBody, markDirty(*body);
}

void physicsSystem::updateGround(placedCollider& c) {
    if (std::exchange(c.obstacleStale, false)) {
        const auto mark = c.object.getAbove<navigationObstacle>();
        c.isObstacle = mark && mark->isEnabled();
    }
    const bool ground = c.shape && !c.isTrigger && (!c.attachedBody->owner || c.isObstacle);
    const bounds now = ground ? c.box() : bounds();
    constexpr float noticeable = 0.1f;
    if (ground && c.isGround && distance(now.low(), c.ground.low()) < noticeable && distance(now.high(), c.ground.high()) < noticeable) return;
    if (c.isGround) groundChanges_.push_back(c.ground);
    if (ground) groundChanges_.push_back(now);
    c.isGround = ground;
    c.ground = now;
}
void physicsSystem::watchGround() {
    flush();
    if (!std::exchange(watchesGround_, true)) for (placedCollider* c : colliders_) if (c) updateGround(*c);
}
std::vector<bounds> physicsSystem::takeGroundChanges() {
    flush();
    return std::exchange(groundChanges_, {});
}
void physicsSystem::obstacleChanged(sceneObject& o) {
    for (const auto& c : o.allBelow<collider>()) if (c->placed_) c->placed_->obstacleStale = true, markDirty(*c->placed_);
}

void physicsSystem::flushBody(physicsBody& s) {
    if (s.inWorld) wakeAround(s), removeConstraints(s), bullet_->simulation.removeRigidBody(&s.bullet);
    s.rebuild();
    const bool touchable = s.bullet.getCollisionShape()->getShapeType() != EMPTY_SHAPE_PROXYTYPE, isLost = !isWithinWorldLimit(fromBullet(s.currentPose.getOrigin()));
    constexpr int moving = 1, fixed = 2;
    if (isLost && !std::exchange(s.isLost, true) && s.owner) logWarning("a body that is too far away neither moves nor touches anything", s.owner);
    if (isLost || (!s.owner && !touchable)) { s.inWorld = false; return; }
    s.isLost = false;
    bullet_->simulation.addRigidBody(&s.bullet, s.isDynamic() ? moving : fixed, !touchable ? 0 : s.isDynamic() ? moving | fixed : moving);
    s.inWorld = true;
    jointsToMake_ = !pendingJoints_.empty();
    s.bullet.activate(true);
    if (!s.owner) s.bullet.setActivationState(ISLAND_SLEEPING);
    wakeAround(s);
}

/// Around where Bullet met it last: it may be elsewhere already.
void physicsSystem::wakeAround(physicsBody& s) {
    if (!s.inWorld) return;
    const btBroadphaseProxy& there = *s.bullet.getBroadphaseHandle();
    const btVector3 near(0.05f, 0.05f, 0.05f);
    tree_->inBox(layerMask::all, there.m_aabbMin - near, there.m_aabbMax + near, [](placedCollider& c) { if (c.attachedBody && c.attachedBody->isDynamic()) c.attachedBody->bullet.activate(true); });
}
void physicsSystem::setGravity(vector3 g) {
    if (!isFinite(g)) return;
    gravity_ = g;
    eachBody([](physicsBody& s) { s.bullet.activate(true); });
}
