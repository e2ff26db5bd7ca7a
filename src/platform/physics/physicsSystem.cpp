/*
 * Keeps Bullet's bodies and a collider tree in step with the transforms, colliders and rigid
 * bodies of the scene. Additions, removals and moves mostly just mark things dirty, and a flush
 * carries them out: first the moved transforms, then colliders, then bodies, then waiting
 * constraints. That order matters, since a collider's flush may mark its body. A solid collider
 * with no rigid body above it gets a physicsBody without an owner, which lives and dies with that
 * attachment. When a scene ends, Bullet's world and the tree are replaced as a whole, and
 * sceneCleared marks whoever is left dirty again.
 */
#include "platform/physics/inside/physicsSystem.h"
#include "platform/navigation/navigationObstacle.h"
#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/queries.h"
#include "platform/scene/ensureInstalled.h"
#include "platform/scene/frameHooks.h"
#include "platform/scene/versions.h"

physicsSystem& physicsSystem::get() { return ensureInstalled<physicsSystem>(); }

physicsSystem::physicsSystem() : bullet_(std::make_unique<bulletWorld>()), tree_(std::make_unique<colliderTree>(pairs_)) {
    physicsBySlot_.reserve(1 << 18);  // as many as there are slots for things
    onEnabledWhileActive = [](component& c) {
        if (c.type().overridesCallback(callbackKind::triggerEntered)) get().newTriggerListeners_.push_back(&c);
    };
}

// Defined here, where bulletWorld is a complete type, as unique_ptr needs to destroy it.
physicsSystem::~physicsSystem() = default;

physicsSystem::objectPhysics& physicsSystem::physicsOf(const transform& t) {
    const std::uint32_t slot = t.id().slot;
    // Grows ahead of need: slot 5000 in a list of 3000 makes it 6024 long. Growth beyond the
    // reserved room moves the entries, so a reference from here must not be kept across look-ups
    // of other objects.
    if (slot >= physicsBySlot_.size()) physicsBySlot_.resize(slot + 1024);
    return physicsBySlot_[slot];
}

/// Where neither a collider nor a body is left, moves matter no longer.
void physicsSystem::unwatchIfUnused(transform& t) {
    if (const objectPhysics& s = physicsOf(t); !s.colliders && !s.body) dirtyColliders::unwatch(t);
}

// Starts with t itself, so whoever wants the body above another passes the parent. Null gives
// null.
physicsBody* physicsSystem::bodyAtOrAbove(const transform* t) {
    for (; t; t = t->parent().get())
        if (physicsBody* body = physicsOf(*t).body) return body;
    return nullptr;
}

physicsBody* physicsSystem::bodyOf(physicsCollider& c) {
    // The search up the parents is repeated only when the hierarchy has changed since the last
    // one. markSubtreeDirty resets the cached version to 0, because a body can come or go while
    // the hierarchy stays the same.
    if (std::exchange(c.cachedHierarchyVersion, hierarchyVersion) != hierarchyVersion) c.nearestBody = bodyAtOrAbove(&c.object.transform);
    return c.nearestBody;
}

// Who comes and goes

void physicsSystem::add(collider& c) {
    auto* p = new physicsCollider(c);
    c.physicsCollider_ = p;
    // Serials only rise, while colliderIndex is handed on to later colliders. Query results are
    // put in order by serial for that reason.
    p->serial = ++lastSerial_;
    // With three colliders and no free number, this adds an empty fourth place and offers its
    // index, 3, which is taken straight away.
    if (freeIndices_.empty()) freeIndices_.push_back(static_cast<int>(colliders_.size())), colliders_.push_back(nullptr);
    p->colliderIndex = freeIndices_.back();
    freeIndices_.pop_back();
    colliders_[p->colliderIndex] = p;
    transform& t = c.object().transform;
    objectPhysics& ownPhysics = physicsOf(t);
    p->nextOnObject = std::exchange(ownPhysics.colliders, p);
    dirtyColliders::watch(t);
    // Shape, body and place in the tree are all left to the next flush.
    markDirty(*p);
}

void physicsSystem::remove(collider& c) {
    physicsCollider* p = std::exchange(c.physicsCollider_, nullptr);
    if (!p) return;
    if (world().isClearing()) clearBulletWorld();
    // Walks the links rather than the colliders, so the first of the list is unhooked like any
    // other. The collider must be in its object's list, as the loop has no other end.
    physicsCollider** link = &physicsOf(c.object().transform).colliders;
    while (*link != p) link = &(*link)->nextOnObject;
    *link = p->nextOnObject;
    // Only after the unhooking, since this looks at whether the list is empty.
    unwatchIfUnused(c.object().transform);
    dirtyColliders_.remove(*p);
    // From here on everything that points to the collider lets go of it, before it is deleted.
    detach(*p);
    tree_->remove(*p);
    pairs_.erasePairsOf(*p);
    // The ground is gone where it stood, so that box has to be looked at again.
    if (p->isNavigationGround) navigationChanges_.push_back(p->navigationBounds);
    expects(colliders_[p->colliderIndex] == p, "a collider has its number for itself");
    // The place stays null until the number is used again, so loops over colliders_ must check for
    // null.
    colliders_[p->colliderIndex] = nullptr;
    freeIndices_.push_back(p->colliderIndex);
    delete p;
}

void physicsSystem::add(rigidBody& b) {
    transform& t = b.object().transform;
    objectPhysics& ownPhysics = physicsOf(t);
    // A refused body keeps a null physicsBody_, which makes its removal do nothing. It gets
    // another chance when the accepted one is removed.
    if (ownPhysics.body) return logWarning("an object has one body at most", &b);
    b.physicsBody_ = ownPhysics.body = new physicsBody(&b, t);
    bodies_.add(b);
    dynamicBodiesOutdated_ = true;
    dirtyColliders::watch(t);
    markDirty(*ownPhysics.body);
    // Colliders below may have belonged to a body higher up, or to none, and now belong to this
    // one.
    markSubtreeDirty(t);
}

void physicsSystem::remove(rigidBody& b) {
    if (!b.physicsBody_) return;
    if (world().isClearing()) clearBulletWorld();
    bodies_.remove(b);
    dynamicBodiesOutdated_ = true;
    physicsBody* body = std::exchange(b.physicsBody_, nullptr);
    // Cleared before the subtree is marked, so that bodyAtOrAbove passes this body by and finds
    // the next one up.
    physicsOf(body->objectTransform).body = nullptr;
    unwatchIfUnused(body->objectTransform);
    clearCarryLinks(*body);
    // This also takes the body off the lists of dirty bodies and kinematic movers, which would
    // otherwise point to deleted memory.
    removeFromBullet(*body);
    while (!body->wheels.empty()) setWheelBody(*body->wheels.back(), nullptr);
    // With the pointer cleared, a later detach does not touch the deleted body, and
    // updateAttachment sees that a solid collider lacks one.
    for (physicsCollider* c : body->colliders) c->attachedBody = nullptr, markDirty(*c);
    markSubtreeDirty(body->objectTransform);
    delete body;
    // The first other body that qualifies takes over. This must wait until the object's body is
    // cleared, or add would refuse it.
    for (const auto& other : b.object().all<rigidBody>())  // added while this one was still there
        if (other != &b && other->isEnabled() && b.object().isActiveInScene()) return add(*other);
}

/// Colliders and bodies whose nearest body above is another one now.
void physicsSystem::markSubtreeDirty(const transform& t) {
    wheelHierarchyVersion_ = 0;
    for (physicsCollider* c = physicsOf(t).colliders; c; c = c->nextOnObject) c->cachedHierarchyVersion = 0, markDirty(*c);
    for (const transform* child : t.children()) {
        // The descent stops at a child with a body of its own: what lies below it keeps that body
        // as its nearest, and only the link to the body above changes.
        if (physicsBody* body = physicsOf(*child).body) body->parentBody = bodyAtOrAbove(&t);
        else markSubtreeDirty(*child);
    }
}

void physicsSystem::detach(physicsCollider& c) {
    physicsBody* body = std::exchange(c.attachedBody, nullptr);
    if (!body) return;
    std::erase(body->colliders, &c);
    // Ownerless bodies are made for solid colliders only, so a trigger leaves nothing to delete.
    // actsAsTrigger must still tell the old role here.
    if (c.actsAsTrigger) return;
    removeFromBullet(*body);  // Bullet must not meet a shape that is gone
    // A body with an owner lives on and is rebuilt without this collider. One without an owner
    // existed for this collider alone and goes with it.
    if (body->owner) return markDirty(*body);
    clearCarryLinks(*body);
    delete body;
}

void physicsSystem::removeFromBullet(physicsBody& body) {
    if (body.isInBullet) {
        // Has to come before the removal, because it reads the box Bullet holds for the body.
        wakeAround(body);
        requeueConstraints(body);
        bullet_->simulation.removeRigidBody(&body.bulletBody);
        body.isInBullet = false;
    }
    if (std::exchange(body.isDirty, false)) std::erase(dirtyBodies_, &body);
    removeKinematicMover(body);
}

/// Bullet looks through all pairs for each thing that is taken out. So when a scene ends everything goes at once; whoever
/// stays comes back when the scene is clear.
void physicsSystem::clearBulletWorld() {
    // However many things are removed while a scene clears, only the first does this work. The
    // flag stays up until sceneCleared.
    if (std::exchange(isBulletCleared_, true)) return;
    // The list is emptied first and the loop runs over its old content, whatever setCarrier does
    // to riders_.
    for (physicsBody* r : std::exchange(riders_, {})) setCarrier(*r, nullptr);
    for (physicsBody* body : std::exchange(kinematicMovers_, {})) body->isKinematicMover = body->mustCarryRiders = false;
    dirtyColliders_.clear();
    for (physicsBody* body : std::exchange(dirtyBodies_, {})) body->isDirty = false;
    const auto markOutOfBullet = [this](physicsBody& body) {
        // A body can be reached both directly and through several colliders, and the flag lets
        // only the first visit through.
        if (!std::exchange(body.isInBullet, false)) return;
        requeueConstraints(body);
        // Bullet's mark for an object in no world. Nobody else resets it, since removeRigidBody is
        // skipped here.
        body.bulletBody.setWorldArrayIndex(-1);
    };
    eachRigidBody(markOutOfBullet);
    // Bodies without an owner are not in bodies_ and are found through their colliders.
    for (physicsCollider* c : colliders_)
        if (c && c->attachedBody) markOutOfBullet(*c->attachedBody);
    bullet_ = std::make_unique<bulletWorld>();
    // Colliders leave the old tree before it is replaced. Their queue flags fall together with the
    // queue, or they would not be queued again.
    for (physicsCollider* c : colliders_)
        if (c) tree_->remove(*c), c->isOverlapCheckQueued = false;
    collidersToCheck_.clear();
    tree_ = std::make_unique<colliderTree>(pairs_);
}

void physicsSystem::sceneCleared() {
    isBulletCleared_ = false;  // somebody may have looked for something meanwhile
    clearBulletWorld();        // worlds that were built alike go on alike: nothing lingers in caches
    isBulletCleared_ = false;
    for (physicsCollider* c : colliders_)
        if (c) markDirty(*c);
    // A standalone collider that has neither moved nor changed would not mark its body when
    // flushed, and that body would stay out of Bullet.
    for (physicsCollider* c : colliders_)
        if (c && c->attachedBody) markDirty(*c->attachedBody);
    eachRigidBody([this](physicsBody& body) { markDirty(body); });
    gravity_ = defaultGravity;
    interpolationAlpha_ = 1;
    previousFrameEndedOnStep_ = true;
    secondsSinceStep_ = 0;
}

// Changes, noted now and carried out before anybody can tell the difference

void physicsSystem::markDirty(physicsBody& body) {
    // The flag keeps a body from being listed twice.
    if (!std::exchange(body.isDirty, true)) dirtyBodies_.push_back(&body);
}

void physicsSystem::markShapeDirty(physicsCollider& c) {
    // Without this flag updateShape would see the same scale and keep the old shape.
    c.shapeDirty = true;
    markDirty(c);
}

void physicsSystem::handleKinematicChange(physicsBody& body) {
    dynamicBodiesOutdated_ = true;
    clearCarryLinks(body);
    // Moves that still wait are taken in first, so that the pose read next is the current one.
    handleMoves();
    body.currentPose = body.previousPose = body.lastKnownPose();  // where it is seen, even when that was between two steps
    body.lastMovedStep = 0;
    body.placeBulletBody();
    removeKinematicMover(body);
    for (physicsCollider* c : body.colliders) markDirty(*c);  // hollow meshes become convex, or hollow again
    markDirty(body);
}

void physicsSystem::handleMoves(int watcher) {
    for (const auto& t : world().takeMovedTransforms(watcher))
        if (t) handleMove(*t);
}

void physicsSystem::handleMoves() {
    handleMoves(dirtyColliders::watcherIndex);
    handleMoves(dirtyColliders::quietWatcherIndex);
}

void physicsSystem::flush(neededBy need) {
    handleMoves();
    flushDirty(need);
}

void physicsSystem::flushFor(layerMask layers) {
    // Transforms under quiet watch matter only to those who ask for ignoreRaycastLayer. Other
    // queries leave their moves waiting.
    if (layers.has(ignoreRaycastLayer)) return flush();
    handleMoves(dirtyColliders::watcherIndex);
    flushDirty(neededBy::query);
}

void physicsSystem::flushDirty(neededBy need) {
    int addedCount = 0;
    dirtyColliders_.flush(need, [&](physicsCollider& c) {
        // Counted before flushCollider, which sets wasEverFlushed.
        addedCount += !c.wasEverFlushed;
        flushCollider(c);
    });
    // Goes by index and reads the size each time, so a body marked during the loop is still
    // flushed in this round. Clearing its flag first lets it be marked again.
    for (std::size_t i = 0; i < dirtyBodies_.size(); ++i) {
        dirtyBodies_[i]->isDirty = false;
        flushBody(*dirtyBodies_[i]);
    }
    dirtyBodies_.clear();
    // After 201 or more new colliders in one flush the tree is built afresh; up to 200 are left
    // where they were put in.
    if (addedCount > 200) tree_->rebuildAll();
    // Comes last, when flushBody has put the bodies into Bullet.
    createPendingConstraints();
}

/// The scene reports its next move only if this pose was read: here, or when its colliders are flushed.
void physicsSystem::handleMove(transform& t) {
    // A copy, because the calls below look up other objects and may make the list grow.
    const objectPhysics ownPhysics = physicsOf(t);
    if (dirtyColliders::isWatchedQuietly(t) && t.object().layer() != ignoreRaycastLayer) dirtyColliders::endQuietWatch(t);
    if (ownPhysics.body) handleMove(*ownPhysics.body);
    for (physicsCollider* c = ownPhysics.colliders; c; c = c->nextOnObject) {
        markDirty(*c);
        // A body without an owner is not entered for its object, so its move is noticed here,
        // through its collider. Updating the last known pose keeps a second collider or call from
        // reporting the same move again.
        if (c->attachedBody && !c->attachedBody->owner && c->attachedBody->hasTransformChanged())
            requestCarryingRiders(*c->attachedBody), c->attachedBody->updateLastKnownPose();
    }
}

/// What has something below it that rays see can't be quiet.
static void watchParentForRays(transform& above, const transform& below) {
    if (dirtyColliders::isWatchedQuietly(above) && !dirtyColliders::isWatchedQuietly(below)) dirtyColliders::endQuietWatch(above);
}

/// Somebody moved a body's transform, or one above it. What the physics itself wrote is where it last looked.
void physicsSystem::handleMove(physicsBody& body) {
    physicsBody* above = bodyAtOrAbove(body.objectTransform.parent().get());
    if (above) watchParentForRays(above->objectTransform, body.objectTransform);
    // A root has depth 0, a grandchild 2. The depth can change while the body above stays the
    // same, as when an empty parent is put between them.
    int depth = 0;
    for (const transform* t = body.objectTransform.parent().get(); t; t = t->parent().get()) ++depth;
    if (above != body.parentBody || depth != body.hierarchyDepth) dynamicBodiesOutdated_ = true;
    body.hierarchyDepth = depth;
    if (std::exchange(body.parentBody, above) != above) forgetContacts(body);  // they may go together now
    // Poses that the physics wrote itself end here. The parent had to be checked before, as it can
    // change without any move.
    if (!body.hasTransformChanged()) return;
    if (gameTime().inPhysicsStep) body.beginStepMove();
    // Read before placeBulletBody overwrites it; both the motion and the teleport test measure
    // from here.
    const btTransform from = body.bulletBody.getWorldTransform();
    const bool movedLocally = body.hasLocalTransformChanged();
    // A dynamic body whose local transform is unchanged was taken along by something above it. It
    // is handled like a kinematic move and is given motion below.
    if (body.isDynamic() && movedLocally) body.acceptDynamicMove();
    else body.acceptKinematicMove(movedLocally);
    if (!body.isDynamic()) requestCarryingRiders(body);
    body.updateLastKnownPose();
    body.placeBulletBody();
    if (!body.isDynamic() || !movedLocally) body.addKinematicMotion(from);
    // Equal values mean that the flag is out of date: set although the body is inside, or unset
    // although it is outside. flushBody then puts it in or leaves it out.
    if (body.isBeyondWorldLimit == isWithinWorldLimit(body.lastKnownPosition)) markDirty(body);
    // From behind a wall, its old contacts would draw it back. A fast lift keeps those who stand on it.
    const float teleportDistance = body.isDynamic() ? 0.5f : std::max(0.5f, physicsBody::teleportSpeed * frameTime());
    // Squares are compared: a dynamic body set 0.6 away gives 0.36 against 0.25 and loses its
    // contacts.
    if (body.bulletBody.getWorldTransform().getOrigin().distance2(from.getOrigin()) > teleportDistance * teleportDistance)
        forgetContacts(body);
    body.bulletBody.activate(true);
}

void physicsSystem::forgetContacts(physicsBody& body) {
    if (!body.isInBullet) return;
    wakeAround(body);
    // Bullet drops the cached contacts but keeps the pairs, so contacts are worked out anew.
    bullet_->simulation.getPairCache()->cleanProxyFromPairs(body.bulletBody.getBroadphaseHandle(), bullet_->simulation.getDispatcher());
}

void physicsSystem::flushCollider(physicsCollider& c) {
    physicsBody* body = bodyOf(c);
    if (body) watchParentForRays(body->objectTransform, c.object.transform);
    if (body && body->hasTransformChanged()) handleMove(*body);  // a quiet one, which nobody has noticed yet
    // Both must run, so they are not joined by an || that could skip the second. The shape goes
    // first, while the collider is still attached to the body that uses the old one.
    const bool shapeChanged = updateShape(c, body), attachmentChanged = updateAttachment(c, body);
    updatePose(c, body, shapeChanged || attachmentChanged);
}

bool physicsSystem::updateShape(physicsCollider& c, const physicsBody* body) {
    const transform& t = c.object.transform;
    const bool isInDynamicBody = body && body->isDynamic(), isBeyondWorldLimit = !isWithinWorldLimit(t.position());
    const vector3 scale = t.worldScale(), difference = scale - c.geometry.scale;
    // Crossing the limit either way asks for a new shape. Only a collider without a body warns
    // here, since flushBody warns for bodies.
    if (isBeyondWorldLimit != std::exchange(c.isBeyondWorldLimit, isBeyondWorldLimit)) {
        c.shapeDirty = true;
        if (isBeyondWorldLimit && !body) logWarning("a collider that is too far away touches nothing", &c.owner);
    }
    // The tolerance is relative, about a ten-thousandth of the scale's length, so rounding in the
    // hierarchy does not rebuild shapes.
    const bool scaleChanged = lengthSquared(difference) > 1e-8f * lengthSquared(scale);
    // A mesh also depends on its body: it is made convex in a dynamic one, so a switch rebuilds it
    // at the same scale.
    if (!c.shapeDirty && !scaleChanged && (c.geometry.kind != colliderShape::kinds::mesh || c.isInDynamicBody == isInDynamicBody))
        return false;
    // The mark has to follow the removal, because removeFromBullet clears it.
    if (c.attachedBody && !c.actsAsTrigger) removeFromBullet(*c.attachedBody), markDirty(*c.attachedBody);  // nothing may use the old shape
    c.shapeDirty = false;
    c.isInDynamicBody = isInDynamicBody;
    c.geometry = colliderShape(c.owner, scale);
    c.geometry.isConvexMesh = c.geometry.isConvexMesh || isInDynamicBody;  // hollow shapes cannot be simulated
    if (!c.geometry.hasFiniteSize()) logWarning("a collider whose size is boundless or not a number touches nothing", &c.owner);
    // Without a shape, updatePose takes the collider out of the tree.
    c.bulletShape = isBeyondWorldLimit ? nullptr : c.geometry.build();
    if (c.bulletShape) c.bulletShape->setUserPointer(&c);
    return true;
}

/// Whether it is a trigger, and whose part.
bool physicsSystem::updateAttachment(physicsCollider& c, physicsBody* body) {
    const bool isTrigger = c.owner.isTrigger, isNew = !std::exchange(c.wasEverFlushed, true);
    // When its rigid body was removed and none is left above, a solid collider has null before and
    // after, which would pass for no change. This catches it.
    const bool lacksBody = !c.attachedBody && !isTrigger;
    // A body without an owner counts as none, to match what bodyOf returns.
    physicsBody* previousBody = c.attachedBody && c.attachedBody->owner ? c.attachedBody : nullptr;
    if (!isNew && !lacksBody && isTrigger == c.actsAsTrigger && previousBody == body) return false;
    c.navigationObstacleDirty = true;
    detach(c);
    tree_->remove(c);  // its pairs are others now
    // Only after detach, which goes by the old role.
    c.actsAsTrigger = isTrigger;
    c.attachedBody = body;
    // An ownerless body stands exactly where its collider does, so the pose within it is the
    // identity.
    if (!body && !isTrigger) c.attachedBody = new physicsBody(nullptr, c.object.transform), c.poseInBody.setIdentity();
    if (c.attachedBody) c.attachedBody->colliders.push_back(&c);
    return true;
}

void physicsSystem::updatePose(physicsCollider& c, physicsBody* body, bool shapeOrAttachmentChanged) {
    const transform::worldPose& w = c.object.transform.pose();
    // An unrotated object at (10, 0, 0) with its shape's center at (0, 1, 0) gives (10, 1, 0). The
    // geometry was already built with the scale.
    c.pose = btTransform(toBullet(w.orientation), toBullet(w.position))
            * btTransform(toBullet(c.geometry.orientation), toBullet(c.geometry.center));
    c.lastMovedStep = currentStep_;
    queueOverlapCheck(c);
    if (c.bulletShape && c.isConvex()) c.convexShape = c.geometry.convexAt(c.pose);
    if (c.bulletShape) tree_->addOrMove(c);
    else tree_->remove(c);
    if (watchesNavigation_) noteNavigationChange(c);
    if (!c.attachedBody || c.actsAsTrigger) return;
    if (!body) {
        physicsBody& standalone = *c.attachedBody;
        const btTransform before = std::exchange(standalone.currentPose, c.pose);
        // A new shape needs a full rebuild. A mere move only places the Bullet body and passes on
        // the motion since the pose before.
        if (shapeOrAttachmentChanged) markDirty(standalone);
        else if (!(before == standalone.currentPose)) {
            addKinematicMover(standalone);
            standalone.placeBulletBody();
            standalone.addKinematicMotion(before);
        }
        return;
    }
    // A collider on the body's own object cannot shift against it unless its shape changes.
    if (!shapeOrAttachmentChanged && &c.object.transform == &body->objectTransform) return;
    // With the body at x = 10 and the collider at x = 12 this is 2, and stays 2 when both move by
    // 5. So colliders that go along with their body cause no rebuild.
    const btTransform inBody = body->lastKnownPose().inverse() * c.pose;
    // The limits are a shift of 0.001 or a turn of about half a degree. The absolute value is
    // needed because a quaternion and its negative are the same rotation.
    const bool hasMovedInBody = (inBody.getOrigin() - c.poseInBody.getOrigin()).length2() > 1e-6f
            || std::fabs(inBody.getRotation().dot(c.poseInBody.getRotation())) < 0.99999f;
    if (shapeOrAttachmentChanged || hasMovedInBody) c.poseInBody = inBody, markDirty(*body);
}

void physicsSystem::noteNavigationChange(physicsCollider& c) {
    if (std::exchange(c.navigationObstacleDirty, false)) {
        const auto obstacle = c.object.getAbove<navigationObstacle>();
        const physicsBody* obstacleBody = obstacle ? bodyAtOrAbove(&obstacle->object().transform) : nullptr;
        // not who rides on it: he would walk round himself for ever
        c.isNavigationObstacle = obstacle && obstacle->isEnabled() && (!obstacleBody || obstacleBody == c.attachedBody);
    }
    const bool isGround = c.bulletShape && !c.actsAsTrigger && (!c.attachedBody->owner || c.isNavigationObstacle);
    const bounds newBounds = isGround ? c.box() : bounds();
    constexpr float tolerance = 0.1f;
    // Compared with the box reported last, not with the last pose, so that slow moves add up:
    // three steps of 0.04 make 0.12 and are reported at the third.
    if (isGround && c.isNavigationGround && distance(newBounds.low(), c.navigationBounds.low()) < tolerance
            && distance(newBounds.high(), c.navigationBounds.high()) < tolerance)
        return;
    // Both boxes count, the one it left and the one it now fills.
    if (c.isNavigationGround) navigationChanges_.push_back(c.navigationBounds);
    if (isGround) navigationChanges_.push_back(newBounds);
    c.isNavigationGround = isGround;
    c.navigationBounds = newBounds;
}

void physicsSystem::watchNavigationChanges() {
    // Flushed before the watch begins, so that the first call notes each collider once, in its
    // present state.
    flush();
    if (!std::exchange(watchesNavigation_, true))
        for (physicsCollider* c : colliders_)
            if (c) noteNavigationChange(*c);
}

std::vector<bounds> physicsSystem::takeNavigationChanges() {
    flush();
    return std::exchange(navigationChanges_, {});
}

void physicsSystem::markNavigationObstacleDirty(sceneObject& o) {
    // The flag is read only when the pose is updated, hence the dirty mark too.
    for (const auto& c : o.allBelow<collider>())
        if (c->physicsCollider_) c->physicsCollider_->navigationObstacleDirty = true, markDirty(*c->physicsCollider_);
}

void physicsSystem::flushBody(physicsBody& body) {
    // Wakes the neighbours at the old place; the call at the end wakes those at the new one.
    if (body.isInBullet) wakeAround(body), requeueConstraints(body), bullet_->simulation.removeRigidBody(&body.bulletBody);
    body.rebuild();
    const bool hasShape = body.bulletBody.getCollisionShape()->getShapeType() != EMPTY_SHAPE_PROXYTYPE,
               isBeyondWorldLimit = !isWithinWorldLimit(fromBullet(body.currentPose.getOrigin()));
    constexpr int movingGroup = 1, fixedGroup = 2;
    // The flag falls only when the body is back inside, so there is one warning for each time it
    // leaves.
    if (isBeyondWorldLimit && !std::exchange(body.isBeyondWorldLimit, true) && body.owner)
        logWarning("a body that is too far away neither moves nor touches anything", body.owner);
    // A body with an owner goes in even without a shape: it can move, but its mask of 0 lets it
    // touch nothing.
    if (isBeyondWorldLimit || (!body.owner && !hasShape)) {
        body.isInBullet = false;
        return;
    }
    body.isBeyondWorldLimit = false;
    // Bullet pairs two bodies only if each one's mask has the other's group. Moving (group 1, mask
    // 3) meets fixed (group 2, mask 1), while two fixed ones never pair, as 2 & 1 is 0.
    bullet_->simulation.addRigidBody(&body.bulletBody, body.isDynamic() ? movingGroup : fixedGroup,
            !hasShape                  ? 0
                    : body.isDynamic() ? movingGroup | fixedGroup
                                       : movingGroup);
    body.isInBullet = true;
    mayCreateConstraints_ = !pendingJoints_.empty();
    body.bulletBody.activate(true);
    if (!body.owner) body.bulletBody.setActivationState(ISLAND_SLEEPING);
    wakeAround(body);
}

/// Around where Bullet met it last: it may be elsewhere already.
void physicsSystem::wakeAround(physicsBody& body) {
    // The broadphase handle counts only while the body is in Bullet, so callers need not check
    // first.
    if (!body.isInBullet) return;
    const btBroadphaseProxy& proxy = *body.bulletBody.getBroadphaseHandle();
    // Reaches a little past the box, for those that rest against it without overlapping.
    const btVector3 margin(0.05f, 0.05f, 0.05f);
    tree_->eachInBox(layerMask::all, proxy.m_aabbMin - margin, proxy.m_aabbMax + margin, [](physicsCollider& c) {
        if (c.attachedBody && c.attachedBody->isDynamic()) c.attachedBody->bulletBody.activate(true);
    });
}

void physicsSystem::setGravity(vector3 g) {
    if (!isFinite(g)) return;
    gravity_ = g;
    // Sleeping bodies would otherwise hang where they are under the new gravity.
    eachRigidBody([](physicsBody& body) { body.bulletBody.activate(true); });
}
