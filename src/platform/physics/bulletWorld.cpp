#include "platform/physics/inside/bulletWorld.h"
#include "platform/physics/frictionMaterial.h"
#include "platform/physics/inside/physicsSystem.h"
#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>

static const placedCollider* colliderOf(const btCollisionShape* s) { return static_cast<const placedCollider*>(s->getUserPointer()); }
static const placedCollider* colliderOf(const btCollisionObjectWrapper* w) {
    while (w && !colliderOf(w->getCollisionShape())) w = w->m_parent;  // a triangle knows only its mesh
    return w ? colliderOf(w->getCollisionShape()) : nullptr;
}
static bool mayCollide(const btCollisionShape* a, const btCollisionShape* b) {
    const placedCollider *one = colliderOf(a), *other = colliderOf(b);
    return !one || !other || physicsSystem::collide(*one, *other);
}

static void setSurface(btManifoldPoint& p, const placedCollider& a, const placedCollider& b) {
    static const frictionMaterial ordinary;
    const frictionMaterial *one = a.owner.material().get(), *other = b.owner.material().get();
    if (!one) one = &ordinary;
    if (!other) other = &ordinary;
    p.m_combinedFriction = std::sqrt(std::max(0.f, one->friction) * std::max(0.f, other->friction));  // none wins over any
    p.m_combinedRestitution = std::max(one->bounciness, other->bounciness);
}
/// Each contact gets the friction of the two colliders and remembers who they are.
static bool contactAdded(btManifoldPoint& p, const btCollisionObjectWrapper* a, int, int, const btCollisionObjectWrapper* b, int, int) {
    const placedCollider *one = colliderOf(a), *other = colliderOf(b);
    if (!one || !other) return false;
    setSurface(p, *one, *other);
    p.m_index0 = one->number;
    p.m_index1 = other->number;
    return true;
}

bulletWorld::bulletWorld() {
    gContactAddedCallback = contactAdded;
    gCompoundChildShapePairCallback = gCompoundCompoundChildShapePairCallback = mayCollide;
    simulation.setForceUpdateAllAabbs(false);
    simulation.setGravity({0, 0, 0});
    simulation.getSolverInfo().m_solverMode |= SOLVER_USE_2_FRICTION_DIRECTIONS;  // towers stand straight
}

void bulletWorld::refreshSurfaces(const std::vector<placedCollider*>& byNumber) {
    for (int i = 0; i < dispatcher_.getNumManifolds(); ++i) {
        btPersistentManifold& m = *dispatcher_.getManifoldByIndexInternal(i);
        for (int k = 0; k < m.getNumContacts(); ++k) {
            btManifoldPoint& p = m.getContactPoint(k);
            const placedCollider *a = byNumber[p.m_index0], *b = byNumber[p.m_index1];
            if (a && b) setSurface(p, *a, *b);
        }
    }
}

bool bulletWorld::dispatcher::needsCollision(const btCollisionObject* a, const btCollisionObject* b) {
    return btCollisionDispatcher::needsCollision(a, b) && mayCollide(a->getCollisionShape(), b->getCollisionShape());
}

/// What a moving parent has carried already is felt by contacts, but not moved once more.
void bulletWorld::steps::integrateTransforms(btScalar step) {
    for (int i = 0; i < m_nonStaticRigidBodies.size(); ++i) {
        btRigidBody& b = *m_nonStaticRigidBodies[i];
        const solid& s = *static_cast<solid*>(b.getUserPointer());
        if (s.carried.isZero() && s.carriedSpin.isZero()) continue;
        b.setLinearVelocity(b.getLinearVelocity() - s.carried);
        b.setAngularVelocity(b.getAngularVelocity() - s.carriedSpin);
    }
    btDiscreteDynamicsWorld::integrateTransforms(step);
}
