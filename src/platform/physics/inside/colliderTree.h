#pragma once
#include "platform/physics/inside/physicsCollider.h"
#include "platform/physics/queries.h"

/// All colliders by their place, for queries. It also notes pairs with a trigger as soon as they come near each other.
/// Those that rays see stand in a tree of their own, too: most who look for something look for them alone, and needn't make
/// their way through a crowd.
class colliderTree : btNullPairCache {
public:
    explicit colliderTree(pairList& pairs) : pairs_(pairs) {}

    void addOrMove(physicsCollider&);  ///< Where it is now, also when it is in it already.
    void remove(physicsCollider&);
    static bool boxesOverlap(const physicsCollider&, const physicsCollider&);  ///< As long as they do, their pair stays.

    void rebuildAll() { rebuild(fullTree_.m_sets[0]), rebuild(fullTree_.m_sets[1]), rebuild(rayTree_); }  ///< After many have come at once.

    /// Once a step. What comes one by one, as a street's houses do, unbalances the tree.
    void optimize() {
        fullTree_.collide(nullptr);
        if (insertedSinceRebuild_ > 64 + rayTree_.m_leaves / 16) rebuild(rayTree_);
    }

    /// Calls `visit(collider, maxDistance)` for those that a ray may meet, the near ones first; it answers how far is still of
    /// interest. At least those in the layers are visited. `halfSize`: of something that goes along the ray.
    template <class F>
    void eachAlongRay(layerMask layers, const btVector3& from, const btVector3& direction, float maxDistance, F&& visit,
            const btVector3& halfSize = {0, 0, 0}) const {
        const btVector3 inverseDirection(inverse(direction.x()), inverse(direction.y()), inverse(direction.z()));
        const auto entryDistance = [&](const btDbvtNode& n) {  // the slab test: after how far; less than 0 is a miss
            const lanes a = (lanesOf(n.volume.Mins()) - lanesOf(halfSize) - lanesOf(from)) * lanesOf(inverseDirection),
                        b = (lanesOf(n.volume.Maxs()) + lanesOf(halfSize) - lanesOf(from)) * lanesOf(inverseDirection);
            const lanes in = a < b ? a : b, out = a < b ? b : a;
            const float boxEntry = std::max(std::max(in[0], in[1]), std::max(in[2], 0.f));
            return boxEntry <= std::min(std::min(out[0], out[1]), out[2]) ? boxEntry : -1;
        };
        openNodes_.clear();
        const auto push = [&](const btDbvtNode* n, float entry) {
            if (entry >= 0 && entry <= maxDistance) openNodes_.push_back({n, entry});
        };
        for (const btDbvt& tree : treesWith(layers))
            if (tree.m_root) push(tree.m_root, entryDistance(*tree.m_root));
        while (!openNodes_.empty()) {
            const auto [node, entry] = openNodes_.back();
            openNodes_.pop_back();
            if (entry > maxDistance) continue;
            if (node->isleaf()) {
                maxDistance = visit(colliderOf(*node), maxDistance);
                continue;
            }
            const btDbvtNode *a = node->childs[0], *b = node->childs[1];
            const float toA = entryDistance(*a), toB = entryDistance(*b);
            if (toA < toB) std::swap(a, b);
            push(a, std::max(toA, toB));
            push(b, std::min(toA, toB));
        }
    }

    template <class F>
    void eachInBox(layerMask layers, const btVector3& low, const btVector3& high, F&& visit) const {
        const btDbvtVolume box = btDbvtVolume::FromMM(low, high);
        openNodes_.clear();
        for (const btDbvt& tree : treesWith(layers))
            if (tree.m_root) openNodes_.push_back({tree.m_root, 0});
        while (!openNodes_.empty()) {
            const btDbvtNode* node = openNodes_.back().node;
            openNodes_.pop_back();
            if (!Intersect(node->volume, box)) continue;
            if (node->isleaf()) visit(colliderOf(*node));
            else openNodes_.push_back({node->childs[0], 0}), openNodes_.push_back({node->childs[1], 0});
        }
    }

private:
    void removeFromRayTree(physicsCollider&);

    struct openNode {
        const btDbvtNode* node;
        float entryDistance;
    };

    using lanes __attribute__((vector_size(16), may_alias)) = float;  // four numbers at once: a ray asks for dozens of boxes

    static const lanes& lanesOf(const btVector3& v) { return reinterpret_cast<const lanes&>(v); }

    btBroadphasePair* addOverlappingPair(btBroadphaseProxy*, btBroadphaseProxy*) override;

    void rebuild(btDbvt& tree) { tree.optimizeTopDown(8), insertedSinceRebuild_ = 0; }  // 8 in place of 128: a tenth of the work

    static float inverse(float f) { return std::fabs(f) < 1e-18f ? (f < 0 ? -1e18f : 1e18f) : 1 / f; }

    static physicsCollider& colliderOf(const btDbvtNode& leaf) {
        return *static_cast<physicsCollider*>(static_cast<btDbvtProxy*>(leaf.data)->m_clientObject);
    }

    std::span<const btDbvt> treesWith(layerMask layers) const {
        return layers.has(ignoreRaycastLayer) ? std::span(fullTree_.m_sets) : std::span(&rayTree_, 1);
    }

    pairList& pairs_;
    btDbvtBroadphase fullTree_{this};
    btDbvt rayTree_;
    int insertedSinceRebuild_ = 0;  // so many came since it was balanced
    mutable std::vector<openNode> openNodes_;
};
