#pragma once
#include "platform/physics/collision.h"
#include "platform/physics/inside/recycled.h"

class placedCollider;

/// Two colliders that touch. Both remember it, so that what leaves takes its touches along without a search.
class touch : public recycled<touch> {
public:
    enum class kinds { overlap, contact };    ///< As a zone notices it, or as solid things do.
    touch(kinds k, placedCollider& a, placedCollider& b) : kind(k), a(a), b(b) {}
    const kinds kind;
    placedCollider &a, &b;
    unsigned seen = 0;                        ///< In which step last.
    bool isNew = true;
    std::vector<contactPoint> points;         ///< Normals lead to `a`.

private:
    friend class touchList;
    std::size_t placeInA = 0, placeInB = 0, placeInAll = 0;
};

class touchList {
public:
    touch& between(touch::kinds, placedCollider&, placedCollider&);  ///< A new one, not `seen` yet, when there is none.
    touch* find(touch::kinds, const placedCollider&, const placedCollider&) const;
    void take(placedCollider&);               ///< All of it.
    /// Drops those of a kind for which `over(touch)` answers true.
    template <class F> void dropIf(touch::kinds kind, F&& over) {
        for (std::size_t i = all_.size(); i--;) if (all_[i]->kind == kind && over(*all_[i])) drop(*all_[i]);
    }

private:
    void drop(touch&);
    std::vector<touch*> all_;
};
