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

/// Each contact gets the friction of the two colliders and remembers who they are.
static bool contactAdded(btManifoldPoint& p, const btCollisionObjectWrapper* a, int, int, const btCollisionObjectWrapper* b, int, int) {
    const placedCollider *one = colliderOf(a), *other = colliderOf(b);
    if (!one || !other) return false;
    static const frictionMaterial ordinary;
    const frictionMaterial* m[2] = {one->owner.material().get(), other->owner.material().get()};
    for (auto& x : m) if (!x) x = &ordinary;
    p.m_combinedFriction = std::sqrt(std::max(0.f, m[0]->friction) * std::max(0.f, m[1]->friction));  // none wins over any
    p.m_combinedRestitution = std::max(m[0]->bounciness, m[1]->bounciness);
    p.m_index0 = one->number;
    p.m_index1 = other->number;
    return true;
}

bulletWorld::bulletWorld() {
    gContactAddedCallback = contactAdded;
    gCompoundChildShapePairCallback = gCompoundCompoundChildShapePairCallback = mayCollide;
    simulation.setForceUpdateAllAabbs(false);
    simulation.setGravity({0, 0, 0});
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
