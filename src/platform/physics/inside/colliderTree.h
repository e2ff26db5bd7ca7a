#pragma once
#include "platform/physics/inside/placedCollider.h"
#include "platform/physics/queries.h"

/// All colliders by their place, for queries. It notes whoever comes near another one that may notice it as triggers do.
/// Those that rays see stand in a tree of their own, too: most who look for something look for them alone, and needn't make
/// their way through a crowd.
class colliderTree : btNullPairCache {
public:
    explicit colliderTree(touchList& noted) : noted_(noted) {}
    void put(placedCollider&);                ///< Where it is now, also when it is in it already.
    void take(placedCollider&);
    static bool areNear(const placedCollider&, const placedCollider&);  ///< As long as they are, what it noted holds.
    void balance() { sort(tree_.m_sets[0]), sort(tree_.m_sets[1]), sort(seen_); }  ///< After many have come at once.
    /// Once a step. What came one by one, as the houses of a street do, stands in a chain.
    void tidy() {
        tree_.collide(nullptr);
        if (unsorted_ > 64 + seen_.m_leaves / 16) sort(seen_);
    }

    /// Calls `visit(collider, longest)` for those that a ray may meet, the near ones first; it answers how far is still of
    /// interest. At least those in the layers are visited.
    template <class F> void alongRay(layerMask layers, const btVector3& from, const btVector3& way, float longest, F&& visit) const { alongRay(layers, from, way, longest, {0, 0, 0}, visit); }
    /// The same for something around the ray, `halfSize` large.
    template <class F> void alongRay(layerMask layers, const btVector3& from, const btVector3& way, float longest, const btVector3& halfSize, F&& visit) const {
        const btVector3 slope(inverse(way.x()), inverse(way.y()), inverse(way.z()));
        const auto reached = [&](const btDbvtNode& n) {
            const btVector3 a = (n.volume.Mins() - halfSize - from) * slope, b = (n.volume.Maxs() + halfSize - from) * slope;
            const float in = std::max({std::min(a.x(), b.x()), std::min(a.y(), b.y()), std::min(a.z(), b.z()), 0.f});
            return in <= std::min({std::max(a.x(), b.x()), std::max(a.y(), b.y()), std::max(a.z(), b.z())}) ? in : SIMD_INFINITY;
        };
        open_.clear();
        for (const btDbvt& set : setsWith(layers)) if (set.m_root) open_.push_back({set.m_root, reached(*set.m_root)});
        while (!open_.empty()) {
            const auto [node, at] = open_.back();
            open_.pop_back();
            if (at > longest || at == SIMD_INFINITY) continue;
            if (node->isleaf()) { longest = visit(of(*node), longest); continue; }
            const open a{node->childs[0], reached(*node->childs[0])}, b{node->childs[1], reached(*node->childs[1])};
            open_.push_back(a.at < b.at ? b : a);
            open_.push_back(a.at < b.at ? a : b);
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
    void hide(placedCollider&);                   // from rays
    struct open { const btDbvtNode* node; float at; };
    btBroadphasePair* addOverlappingPair(btBroadphaseProxy*, btBroadphaseProxy*) override;
    void sort(btDbvt& set) { set.optimizeTopDown(8), unsorted_ = 0; }  // few leaves a group are a tenth of the work
    static float inverse(float f) { return std::fabs(f) < 1e-18f ? (f < 0 ? -1e18f : 1e18f) : 1 / f; }
    static placedCollider& of(const btDbvtNode& leaf) { return *static_cast<placedCollider*>(static_cast<btDbvtProxy*>(leaf.data)->m_clientObject); }

    std::span<const btDbvt> setsWith(layerMask layers) const { return layers.has(unseenByRays) ? std::span(tree_.m_sets) : std::span(&seen_, 1); }

    touchList& noted_;
    btDbvtBroadphase tree_{this};
    btDbvt seen_;
    int unsorted_ = 0;                            // so many came since it was balanced
    mutable std::vector<open> open_;
};
