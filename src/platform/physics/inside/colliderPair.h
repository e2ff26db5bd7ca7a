#pragma once
#include "platform/physics/collision.h"
#include "platform/physics/inside/pooled.h"
#include <unordered_map>

class physicsCollider;

/// Two colliders that touch, or may begin to. Both remember it, so that what moves or leaves finds its pairs without a search.
class colliderPair : public pooled<colliderPair> {
public:
    enum kinds { trigger, contact };  ///< Of a trigger, from when the boxes around both meet; or of two solid ones.

    colliderPair(kinds k, physicsCollider& a, physicsCollider& b) : kind(k), a(a), b(b) {}

    const kinds kind;
    physicsCollider &a, &b;
    unsigned lastSeenStep = 0, lastNotifiedStep = 0;
    bool isOverlapping = false;
    std::vector<contactPoint> points;  ///< Normals lead to `a`.

private:
    friend class pairList;
    std::size_t indexInA = 0, indexInB = 0, indexInContacts = 0;
};

class pairList {
public:
    colliderPair& findOrCreate(colliderPair::kinds, physicsCollider&, physicsCollider&);
    colliderPair* find(colliderPair::kinds, const physicsCollider&, const physicsCollider&) const;
    void erasePairsOf(physicsCollider&);
    void erase(colliderPair&);

    /// Those for which `isOver(pair)` answers true.
    template <class F>
    void eraseContactsIf(F&& isOver) {
        for (std::size_t i = contacts_.size(); i--;)
            if (isOver(*contacts_[i])) erase(*contacts_[i]);
    }

private:
    std::unordered_map<std::uint64_t, colliderPair*> pairByKey_;  // by kind and the colliders' numbers
    std::vector<colliderPair*> contacts_;
};
