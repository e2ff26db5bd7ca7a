#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/frictionMaterial.h"
#include "platform/physics/inside/physicsSystem.h"
#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>
#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/CollisionDispatch/btSimulationIslandManager.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <LinearMath/btTransformUtil.h>

static const physicsCollider* colliderOf(const btCollisionShape* s) { return static_cast<const physicsCollider*>(s->getUserPointer()); }

static const physicsCollider* colliderOf(const btCollisionObjectWrapper* w) {
    while (w && !colliderOf(w->getCollisionShape())) w = w->m_parent;  // a triangle knows only its mesh
    return w ? colliderOf(w->getCollisionShape()) : nullptr;
}

/// A body with several colliders may, when one of them may.
static bool canCollide(const btCollisionShape* a, const btCollisionShape* b) {
    if (!a->isCompound()) std::swap(a, b);
    if (a->isCompound()) {
        const auto& parts = static_cast<const btCompoundShape&>(*a);
        for (int i = 0; i < parts.getNumChildShapes(); ++i)
            if (canCollide(b, parts.getChildShape(i))) return true;
        return false;
    }
    const physicsCollider *one = colliderOf(a), *other = colliderOf(b);
    return !one || !other || !physicsSystem::ignores(one->owner, other->owner);
}

static void setContactMaterial(btManifoldPoint& p, const physicsCollider& a, const physicsCollider& b) {
    static const frictionMaterial defaultMaterial;
    const frictionMaterial *one = a.owner.material().get(), *other = b.owner.material().get();
    if (!one) one = &defaultMaterial;
    if (!other) other = &defaultMaterial;
    p.m_combinedFriction = std::sqrt(std::max(0.f, one->friction) * std::max(0.f, other->friction));  // none wins over any
    p.m_combinedRestitution = std::max(one->bounciness, other->bounciness);
}

/// Each contact gets the friction of the two colliders and remembers who they are.
static bool onContactAdded(btManifoldPoint& p, const btCollisionObjectWrapper* a, int, int, const btCollisionObjectWrapper* b, int part,
        int triangle) {
    const physicsCollider *one = colliderOf(a), *other = colliderOf(b);
    if (!one || !other) return false;
    setContactMaterial(p, *one, *other);
    const btManifoldPoint unadjusted = p;
    btAdjustInternalEdgeContacts(p, b, a, part, triangle);
    // If that normal puts the body deep into the surface, it touches the rim from the side.
    const btVector3 up = p.m_normalWorldOnB;
    if (one->isConvex() && up.dot(p.getPositionWorldOnB() - one->convexShape.support(-up)) + one->convexShape.radius > 0.2f) p = unadjusted;
    p.m_index0 = one->colliderIndex;
    p.m_index1 = other->colliderIndex;
    return true;
}

/// Between a triangle and a thing Bullet finds one contact a step, and one corner after the other would sink in. Here each
/// corner touches the triangle through which it went. What is past its edge, or far below it, came another way.
void bulletWorld::polyhedronTriangleAlgorithm::processCollision(const btCollisionObjectWrapper* thing,
        const btCollisionObjectWrapper* ground, const btDispatcherInfo& info, btManifoldResult* result) {
    const auto& shape = *static_cast<const btPolyhedralConvexShape*>(thing->getCollisionShape());
    const btTransform &thingPose = thing->getWorldTransform(), &groundPose = ground->getWorldTransform();
    const btVector3* vertices = static_cast<const btTriangleShape*>(ground->getCollisionShape())->m_vertices1;
    const btVector3 a = groundPose * vertices[0], b = groundPose * vertices[1], c = groundPose * vertices[2],
                    up = (b - a).cross(c - a).safeNormalize(), center = thingPose.getOrigin();
    const float centerHeight = (center - a).dot(up);
    bool hasContact = false;
    if (centerHeight > 0)
        for (int i = 0; i < shape.getNumVertices(); ++i) {
            btVector3 corner;
            shape.getVertex(i, corner);
            corner = thingPose * corner;
            constexpr float maxDepth = 0.5f;  // with less, what lands hard would stay in the ground
            const float height = (corner - a).dot(up), depth = std::max(-height, 0.f);
            const btVector3 entry = corner.lerp(center, depth / (centerHeight + depth));
            const auto isInsideEdge = [&](const btVector3& from, const btVector3& to) {
                return (to - from).cross(entry - from).dot(up) >= 0;
            };
            const bool isNear = height <= shapeMargin && depth <= maxDepth;
            if (!isNear || !isInsideEdge(a, b) || !isInsideEdge(b, c) || !isInsideEdge(c, a)) continue;
            result->addContactPoint(up, corner - up * height, height);
            hasContact = true;
        }
    if (!hasContact) btConvexConvexAlgorithm::processCollision(thing, ground, info, result);
}

/// Room for as many pairs at once as a crowded place has: 1 MB instead of 5, and it is touched at each start. More come from the heap.
static btDefaultCollisionConstructionInfo poolSettings() {
    btDefaultCollisionConstructionInfo info;
    info.m_defaultMaxPersistentManifoldPoolSize = info.m_defaultMaxCollisionAlgorithmPoolSize = 1024;
    return info;
}

bulletWorld::bulletWorld() : configuration_(poolSettings()) {
    gContactAddedCallback = onContactAdded;
    gCompoundChildShapePairCallback = gCompoundCompoundChildShapePairCallback = canCollide;
    simulation.setForceUpdateAllAabbs(false);
    simulation.setGravity({0, 0, 0});
    for (const int kind : {BOX_SHAPE_PROXYTYPE, CONVEX_HULL_SHAPE_PROXYTYPE})
        dispatcher_.registerCollisionCreateFunc(kind, TRIANGLE_SHAPE_PROXYTYPE, &polyhedronTriangleFactory_);
    simulation.getSolverInfo().m_solverMode |= SOLVER_USE_2_FRICTION_DIRECTIONS;  // towers stand straight
}

/// Removes the pairs first: otherwise each body that goes would be searched among all of them.
bulletWorld::~bulletWorld() {
    btOverlappingPairCache& pairs = *broadphase_.getOverlappingPairCache();
    while (const int count = pairs.getNumOverlappingPairs()) {
        const btBroadphasePair& last = pairs.getOverlappingPairArray()[count - 1];
        pairs.removeOverlappingPair(last.m_pProxy0, last.m_pProxy1, &dispatcher_);
    }
}

void bulletWorld::refreshContactMaterials() { simulation.eachContact(true, setContactMaterial); }

constexpr float contactTolerance = 0.001f;

/// Where two plates overlap, the end face of one lies hidden below the top of the other. Whoever sinks in a little would hit
/// that face and stop dead. A wall that stands in a floor goes on above it: that one counts.
static bool isGhostCollision(const btVector3& point, const btVector3& outward, const physicsCollider& hitCollider,
        const physicsCollider& moving) {
    const btVector3 outside = point + outward * contactTolerance, from = moving.pose.getOrigin(), path = outside - from;
    const float length = path.length();
    if (length < contactTolerance) return false;
    bool isHidden = false;
    physicsSystem::get().flushedTree().eachInBox(layerMask::all, outside, outside, [&](const physicsCollider& cover) {
        const bool canCover = !cover.actsAsTrigger && cover.isConvex() && !cover.attachedBody->isDynamic()
                && !physicsSystem::ignores(cover.owner, moving.owner);
        if (isHidden || &cover == &hitCollider || !canCover || !cover.touches(convex::ball(outside, 0))) return;
        btVector3 coverNormal;
        const float entryDistance = cover.castRay(from, path / length, length, coverNormal);
        if (entryDistance < 0) return;
        const float depth = coverNormal.dot(path) * (entryDistance / length - 1);
        const btVector3 alongFace = coverNormal - outward * coverNormal.dot(outward);  // on the end, out of the cover
        constexpr float minAlongSquared = 0.25f;                                       // what is flatter pushes the same way as the cover
        const float alongSquared = alongFace.length2(), probeDistance = depth + contactTolerance;
        btVector3 faceNormal;
        isHidden = alongSquared > minAlongSquared
                && (hitCollider.castRay(point + alongFace * (probeDistance / alongSquared) + outward * probeDistance, -outward,
                            2 * probeDistance, faceNormal)
                                < 0
                        || faceNormal.dot(outward) < 0.7f);
    });
    return isHidden;
}

/// A contact keeps its place on the body. What is round rolls away from it, and would be driven on for ever. On a hillside
/// thin rods stay, barrels and balls do not.
static void moveRollingContact(btManifoldPoint& p, const physicsCollider& contactCollider, const btVector3& normal, btVector3& point,
        btVector3& localPoint) {
    const physicsBody& body = *contactCollider.attachedBody;
    const bool isRound = contactCollider.isConvex() && contactCollider.convexShape.radius > 0;
    if (!isRound || !body.joints.empty() || body.bulletBody.getInvInertiaDiagLocal().isZero()) return;
    point = contactCollider.convexShape.nearest(point) - normal * contactCollider.convexShape.radius;
    localPoint = body.bulletBody.getWorldTransform().invXform(point);
    p.setDistance((p.getPositionWorldOnA() - p.getPositionWorldOnB()).dot(p.m_normalWorldOnB));
    if (!contactCollider.convexShape.isBall()) p.m_combinedRollingFriction = 0.01f;
}

/// A single sword that jerks between limbs would wake the whole heap, for good.
static void shareSleepThresholds(physicsBody& a, physicsBody& b) {
    if (a.isLimb != b.isLimb) a.setLimbSleepingThresholds(), b.setLimbSleepingThresholds();
}

/// Contacts are speculative: what is near is one already, and who approaches it is slowed down so as to arrive just now.
/// That is wrong for who glides over the edge between two tiles of a floor: it never would arrive. So where it would be is looked at.
void bulletWorld::dynamicsWorld::solveConstraints(btContactSolverInfo& info) {
    eachManifold(false,
            [](const btPersistentManifold& m) { shareSleepThresholds(physicsBody::of(m.getBody0()), physicsBody::of(m.getBody1())); });
    eachContact(false, [&](btManifoldPoint& p, const physicsCollider& a, const physicsCollider& b) {
        moveRollingContact(p, a, p.m_normalWorldOnB, p.m_positionWorldOnA, p.m_localPointA);
        moveRollingContact(p, b, -p.m_normalWorldOnB, p.m_positionWorldOnB, p.m_localPointB);
        const btVector3 relativeMotion =
                (a.attachedBody->bulletBody.getLinearVelocity() - b.attachedBody->bulletBody.getLinearVelocity()) * info.m_timeStep;
        if (-p.m_normalWorldOnB.dot(relativeMotion) <= std::max(p.getDistance(), contactTolerance)) return;
        if (!b.attachedBody->isDynamic() && isGhostCollision(p.getPositionWorldOnB(), p.m_normalWorldOnB, b, a)) return p.setDistance(1);
        if (!a.attachedBody->isDynamic() && isGhostCollision(p.getPositionWorldOnA(), -p.m_normalWorldOnB, a, b)) return p.setDistance(1);
        const physicsCollider &moving = a.isConvex() ? a : b, &other = a.isConvex() ? b : a;
        if (p.getDistance() < contactTolerance || !moving.isConvex()) return;
        convex moved = moving.convexShape.movedBy(&moving == &a ? relativeMotion : -relativeMotion);
        moved.radius -= contactTolerance;
        if (!other.touches(moved)) p.setDistance(1);
    });
    btDiscreteDynamicsWorld::solveConstraints(info);
    collectAwake();  // contacts have woken more
}

/// Also those that fell asleep in this step: their forces and velocities end with it.
void bulletWorld::dynamicsWorld::collectAwake() {
    m_nonStaticRigidBodies.resize(0);
    for (int i = 0; i < allNonStatic_.size(); ++i)
        if (physicsBody::of(allNonStatic_[i]).isAwake()) m_nonStaticRigidBodies.push_back(allNonStatic_[i]);
}

void bulletWorld::dynamicsWorld::advance(btScalar step) {
    const auto isBefore = [](const btRigidBody* a, const btRigidBody* b) { return a->getWorldArrayIndex() < b->getWorldArrayIndex(); };
    allNonStatic_.copyFromArray(m_nonStaticRigidBodies);
    allNonStatic_.quickSort(isBefore);
    collectAwake();
    stepSimulation(step, 0);
    m_nonStaticRigidBodies.copyFromArray(allNonStatic_);
}

void bulletWorld::dynamicsWorld::updateAabbs() {
    for (int i = 0; i < allNonStatic_.size(); ++i)
        if (allNonStatic_[i]->isActive()) updateSingleAabb(allNonStatic_[i]);
}

/// What btDiscreteDynamicsWorld does here in Bullet 3.24, its btSimulationIslandManager's updateActivationState and
/// storeIslandActivationState included, but only for what forces may move.
void bulletWorld::dynamicsWorld::calculateSimulationIslands() {
    dynamic_.clear();
    for (int i = 0; i < allNonStatic_.size(); ++i)
        if (!allNonStatic_[i]->isStaticOrKinematicObject()) dynamic_.push_back(allNonStatic_[i]);
    const int count = static_cast<int>(dynamic_.size());
    for (int i = 0; i < count; ++i) dynamic_[i]->setIslandTag(i);
    btUnionFind& islands = m_islandManager->getUnionFind();
    m_islandManager->initUnionFind(count);
    m_islandManager->findUnions(getDispatcher(), this);
    for (int i = 0; i < m_constraints.size(); ++i) {
        const btRigidBody &a = m_constraints[i]->getRigidBodyA(), &b = m_constraints[i]->getRigidBodyB();
        if (m_constraints[i]->isEnabled() && !a.isStaticOrKinematicObject() && !b.isStaticOrKinematicObject())
            islands.unite(a.getIslandTag(), b.getIslandTag());
    }
    for (int i = 0; i < count; ++i) {
        dynamic_[i]->setIslandTag(islands.find(i));
        islands.getElement(i).m_sz = dynamic_[i]->getWorldArrayIndex();
    }
}

/// A kinematic child moves along with its dynamic parent: colliding with it would push that on for ever.
static bool areAttached(const btCollisionObject* a, const btCollisionObject* b) {
    if (a->isKinematicObject() == b->isKinematicObject()) return false;
    const physicsBody* body = &physicsBody::of(a->isKinematicObject() ? a : b);
    while (body && !body->isDynamic()) body = body->parentBody;
    return body == &physicsBody::of(a->isKinematicObject() ? b : a);
}

bool bulletWorld::dispatcher::needsCollision(const btCollisionObject* a, const btCollisionObject* b) {
    return btCollisionDispatcher::needsCollision(a, b) && !areAttached(a, b) && canCollide(a->getCollisionShape(), b->getCollisionShape());
}

/// Contacts feel the velocity of what carries a body, but the body has been moved by that already.
void bulletWorld::dynamicsWorld::integrateTransforms(btScalar step) {
    for (int i = 0; i < m_nonStaticRigidBodies.size(); ++i) {
        btRigidBody& b = *m_nonStaticRigidBodies[i];
        const physicsBody& body = physicsBody::of(&b);
        if (!body.isDynamic() || !body.beganStepAwake) continue;
        b.setLinearVelocity(b.getLinearVelocity() - body.kinematicVelocity.linear);
        b.setAngularVelocity(b.getAngularVelocity() - body.kinematicVelocity.angular);
    }
    btDiscreteDynamicsWorld::integrateTransforms(step);
    rotateCcdStoppedBodies(step);
    preventMeshTunneling();
}

/// What Bullet stops, since it would pass through something in one step, turns nevertheless: a plank that lands flat would
/// stay in the ground.
void bulletWorld::dynamicsWorld::rotateCcdStoppedBodies(btScalar step) {
    for (int i = 0; i < m_nonStaticRigidBodies.size(); ++i) {
        btRigidBody& b = *m_nonStaticRigidBodies[i];
        const physicsBody& body = physicsBody::of(&b);
        if (b.getHitFraction() != 0 || !body.joints.empty()) continue;
        btTransform fullStep;
        btTransformUtil::integrateTransform(body.currentPose * body.centerOfMassFrame, b.getLinearVelocity(), b.getAngularVelocity(), step,
                fullStep);
        b.getWorldTransform().setBasis(fullStep.getBasis());
    }
}

/// The middle of a thing passes through no hollow ground, however slowly it sinks. Its weight may lie below it, as a car's does.
static void preventTunneling(physicsBody& body, const physicsCollider& ground) {
    if (!body.isDynamic() || body.owner->freezeRotation) return;
    btVector3 low, high;
    body.bulletBody.getCollisionShape()->getAabb(btTransform::getIdentity(), low, high);
    btTransform& pose = body.bulletBody.getWorldTransform();
    const btVector3 center = (low + high) * 0.5f, from = body.currentPose * (body.centerOfMassFrame * center),
                    motion = pose * center - from;
    const float length = motion.length();
    if (length == 0) return;
    gap hit;
    bool touchesAtStart;
    const float hitDistance =
            ground.castShape(convex::ball(from, body.bulletBody.getCcdSweptSphereRadius()), motion / length, length, hit, touchesAtStart);
    if (hitDistance >= 0) pose.setOrigin(pose.getOrigin() + motion * (hitDistance / length - 1));
}

void bulletWorld::dynamicsWorld::preventMeshTunneling() {
    eachManifold(false, [](const btPersistentManifold& m) {
        const btCollisionObject* both[] = {m.getBody0(), m.getBody1()};
        for (const int k : {0, 1})
            if (const auto* ground = colliderOf(both[k]->getCollisionShape()); ground && !ground->isConvex())
                preventTunneling(physicsBody::of(both[1 - k]), *ground);
    });
}
