/*
 * Sorts colliders by their bounding boxes into two trees: a full one, whose new overlaps come back
 * through addOverlappingPair and become trigger pairs, and one for rays, which leaves out the
 * layer that rays ignore. A leaf of the ray tree carries the full tree's proxy as its data, so the
 * proxy is made before the leaf and destroyed after it.
 */
#include "platform/physics/inside/colliderTree.h"
#include "platform/physics/inside/physicsSystem.h"

void colliderTree::addOrMove(physicsCollider& c) {
    btVector3 low, high;
    c.bulletShape->getAabb(c.pose, low, high);
    expects(isFinite(fromBullet(low + high)), "the box around a collider is finite: else searches miss its neighbours");
    if (c.proxy) fullTree_.setAabb(c.proxy, low, high, nullptr);
    else c.proxy = fullTree_.createProxy(low, high, 0, &c, btBroadphaseProxy::AllFilter, btBroadphaseProxy::AllFilter, nullptr);
    // The layer is asked anew at each call, so a collider put on this layer later loses the leaf
    // it had.
    if (c.object.layer() == ignoreRaycastLayer) return removeFromRayTree(c);
    btDbvtVolume box = btDbvtVolume::FromMM(low, high);
    constexpr float margin = 0.1f;  // in which it moves without being sorted in again
    if (c.rayLeaf) rayTree_.update(c.rayLeaf, box, margin);
    else c.rayLeaf = rayTree_.insert(box, static_cast<btDbvtProxy*>(c.proxy)), ++insertedSinceRebuild_;
}

void colliderTree::removeFromRayTree(physicsCollider& c) {
    if (c.rayLeaf) rayTree_.remove(std::exchange(c.rayLeaf, nullptr));
}

void colliderTree::remove(physicsCollider& c) {
    removeFromRayTree(c);
    if (c.proxy) fullTree_.destroyProxy(std::exchange(c.proxy, nullptr), nullptr);
}

bool colliderTree::boxesOverlap(const physicsCollider& a, const physicsCollider& b) {
    const auto box = [](const physicsCollider& c) -> const btDbvtVolume& { return static_cast<btDbvtProxy*>(c.proxy)->leaf->volume; };
    // Without a proxy there is no leaf to read, so that is asked first.
    return a.proxy && b.proxy && Intersect(box(a), box(b));
}

/// Who was added first is told first, whichever of them moved.
btBroadphasePair* colliderTree::addOverlappingPair(btBroadphaseProxy* one, btBroadphaseProxy* other) {
    if (one->m_uniqueId > other->m_uniqueId) std::swap(one, other);
    auto &a = *static_cast<physicsCollider*>(one->m_clientObject), &b = *static_cast<physicsCollider*>(other->m_clientObject);
    if (physicsSystem::canTrigger(a, b)) pairs_.findOrCreate(colliderPair::trigger, a, b);
    return nullptr;
}
