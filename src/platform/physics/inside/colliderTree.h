#pragma once
#include "platform/physics/inside/placedCollider.h"
#include "platform/physics/queries.h"

/// All colliders by their place, for queries. It notes whoever comes near another one that may notice it as triggers do.
/// Those that rays see stand in a tree of their own, too: most who look for something look for them alone, and needn't make
/// their way through a crowd.
class colliderTree : btNullPairCache {
public:
    explicit colliderTree(pairList& noted) : pairs_(noted) {}
    void put(placedCollider&);                ///< Where it is now, also when it is in it already.
    void remove(placedCollider&);
    static bool areNear(const placedCollider&, const placedCollider&);  ///< As long as they are, their pair stays.
    void balance() { sort(tree_.m_sets[0]), sort(tree_.m_sets[1]), sort(rayTree_); }  ///< After many have come at once.
    /// Once a step. What came one by one, as the houses of a street do, stands in a chain.
    void tidy() {
        tree_.collide(nullptr);
        if (unsorted_ > 64 + rayTree_.m_leaves / 16) sort(rayTree_);
    }

    /// Calls `visit(collider, maxDistance)` for those that a ray may meet, the near ones first; it answers how far is still of
    /// interest. At least those in the layers are visited. `halfSize`: of something that goes along the ray.
    template <class F> void alongRay(layerMask layers, const btVector3& from, const btVector3& direction, float longest, F&& visit, const btVector3& halfSize = {0, 0, 0}) const {
        const btVector3 inverseDirection(inverse(direction.x()), inverse(direction.y()), inverse(direction.z()));
        const auto entryDistance = [&](const btDbvtNode& n) {          // the slab test: after how far; less than 0 is a miss
            const lanes a = (at(n.volume.Mins()) - at(halfSize) - at(from)) * at(inverseDirection), b = (at(n.volume.Maxs()) + at(halfSize) - at(from)) * at(inverseDirection);
            const lanes in = a < b ? a : b, out = a < b ? b : a;
            const float first = std::max(std::max(in[0], in[1]), std::max(in[2], 0.f));
            return first <= std::min(std::min(out[0], out[1]), out[2]) ? first : -1;
        };
        open_.clear();
        const auto open = [&](const btDbvtNode* n, float after) { if (after >= 0 && after <= longest) open_.push_back({n, after}); };
        for (const btDbvt& set : setsWith(layers)) if (set.m_root) open(set.m_root, entryDistance(*set.m_root));
        while (!open_.empty()) {
            const auto [node, after] = open_.back();
            open_.pop_back();
            if (after > longest) continue;
            if (node->isleaf()) { longest = visit(of(*node), longest); continue; }
            const btDbvtNode *a = node->childs[0], *b = node->childs[1];
            const float toA = entryDistance(*a), toB = entryDistance(*b);
            if (toA < toB) std::swap(a, b);
            open(a, std::max(toA, toB));
            open(b, std::min(toA, toB));
        }
    }
    template <class F> void inBox(layerMask layers, const btVector3& low, const btVector3& high, F&& visit) const {
        const btDbvtVolume box = btDbvtVolume::FromMM(low, high);
        open_.clear();
        for (const btDbvt& set : setsWith(layers)) if (set.m_root) open_.push_back({set.m_root, 0});
        while (!open_.empty()) {
            const btDbvtNode* node = open_.back().node;
            open_.pop_back();
            if (!Intersect(node->volume, box)) continue;
            if (node->isleaf()) visit(of(*node));
            else open_.push_back({node->childs[0], 0}), open_.push_back({node->childs[1], 0});
        }
    }

private:
    void hide(placedCollider&);
    struct open { const btDbvtNode* node; float after; };
    using lanes = float __attribute__((vector_size(16), may_alias));   // four numbers at once: a ray asks for dozens of boxes
    static const lanes& at(const btVector3& v) { return reinterpret_cast<const lanes&>(v); }
    btBroadphasePair* addOverlappingPair(btBroadphaseProxy*, btBroadphaseProxy*) override;
    void sort(btDbvt& set) { set.optimizeTopDown(8), unsorted_ = 0; }  // few leaves a group are a tenth of the work
    static float inverse(float f) { return std::fabs(f) < 1e-18f ? (f < 0 ? -1e18f : 1e18f) : 1 / f; }
    static placedCollider& of(const btDbvtNode& leaf) { return *static_cast<placedCollider*>(static_cast<btDbvtProxy*>(leaf.data)->m_clientObject); }

    std::span<const btDbvt> setsWith(layerMask layers) const { return layers.has(unseenByRays) ? std::span(tree_.m_sets) : std::span(&rayTree_, 1); }

    pairList& pairs_;
    btDbvtBroadphase tree_{this};
    btDbvt rayTree_;
    int unsorted_ = 0;                            // so many came since it was balanced
    mutable std::vector<open> open_;
};
