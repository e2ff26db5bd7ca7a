#pragma once
#include "platform/physics/collision.h"
#include "platform/physics/inside/recycled.h"
#include <unordered_map>

class placedCollider;

/// Two colliders that touch, or may begin to. Both remember it, so that what moves or leaves finds its pairs without a search.
class colliderPair : public recycled<colliderPair> {
public:
    enum kinds { overlap, contact };          ///< As a zone notices it, from when they come near each other; or as solid things do.
    colliderPair(kinds k, placedCollider& a, placedCollider& b) : kind(k), a(a), b(b) {}
    const kinds kind;
    placedCollider &a, &b;
    unsigned lastSeenStep = 0, lastToldStep = 0;
    bool isOverlapping = false;
    std::vector<contactPoint> points;         ///< Normals lead to `a`.

private:
    friend class pairList;
    std::size_t indexInA = 0, indexInB = 0, indexInContacts = 0;
};

class pairList {
public:
    colliderPair& findOrCreate(colliderPair::kinds, placedCollider&, placedCollider&);
    colliderPair* find(colliderPair::kinds, const placedCollider&, const placedCollider&) const;
    void remove(placedCollider&);               ///< All its pairs.
    void drop(colliderPair&);
    /// Those for which `isOver(pair)` answers true.
    template <class F> void dropContactsIf(F&& over) { for (std::size_t i = contacts_.size(); i--;) if (over(*contacts_[i])) drop(*contacts_[i]); }

private:
    std::unordered_map<std::uint64_t, colliderPair*> all_;          // by kind and the colliders' numbers
    std::vector<colliderPair*> contacts_;
};
