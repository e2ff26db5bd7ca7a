#pragma once
#include "platform/physics/collision.h"
#include "platform/physics/inside/recycled.h"
#include <unordered_map>

class placedCollider;

/// Two colliders that touch, or may begin to. Both remember it, so that what moves or leaves finds its touches without a search.
class touch : public recycled<touch> {
public:
    enum kinds { overlap, contact };          ///< As a zone notices it, from when they come near each other; or as solid things do.
    touch(kinds k, placedCollider& a, placedCollider& b) : kind(k), a(a), b(b) {}
    const kinds kind;
    placedCollider &a, &b;
    unsigned seen = 0, told = 0;
    bool isOn = false;
    std::vector<contactPoint> points;         ///< Normals lead to `a`.

private:
    friend class touchList;
    std::size_t placeInA = 0, placeInB = 0, placeInContacts = 0;
};

class touchList {
public:
    touch& between(touch::kinds, placedCollider&, placedCollider&);
    touch* find(touch::kinds, const placedCollider&, const placedCollider&) const;
    void take(placedCollider&);               ///< All of it.
    void drop(touch&);
    /// Drops those contacts for which `over(touch)` answers true.
    template <class F> void dropContactsIf(F&& over) { for (std::size_t i = contacts_.size(); i--;) if (over(*contacts_[i])) drop(*contacts_[i]); }

private:
    std::unordered_map<std::uint64_t, touch*> all_;          // by kind and the colliders' numbers
    std::vector<touch*> contacts_;
};
