#include "platform/physics/inside/colliderTree.h"
#include "platform/physics/inside/physicsSystem.h"

colliderTree::colliderTree() { tree_.getOverlappingPairCache()->setOverlapFilterCallback(&noticing_); }

void colliderTree::put(placedCollider& c) {
    btVector3 low, high;
    c.shape->getAabb(c.pose, low, high);
    if (c.leaf) tree_.setAabb(c.leaf, low, high, nullptr);
    else c.leaf = tree_.createProxy(low, high, 0, &c, btBroadphaseProxy::AllFilter, btBroadphaseProxy::AllFilter, nullptr);
}
void colliderTree::take(placedCollider& c) {
    if (c.leaf) tree_.destroyProxy(std::exchange(c.leaf, nullptr), nullptr);
}
void colliderTree::clear() { dropAllPairs(tree_, nullptr); }
bool colliderTree::noticing::needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const {
    return physicsSystem::canNotice(*static_cast<placedCollider*>(a->m_clientObject), *static_cast<placedCollider*>(b->m_clientObject));
}
