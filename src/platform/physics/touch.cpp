/*
 * Keeps one touch per kind and pair of colliders, whichever is named first. It also stands in both
 * colliders' touched lists, a contact in contacts_ too. It remembers its places there, so drop
 * needs no search.
 */
#include "platform/physics/inside/placedCollider.h"

static std::uint64_t key(touch::kinds kind, const placedCollider& a, const placedCollider& b) {
    const auto [low, high] = std::minmax(a.number, b.number);
    // Numbers 3 and 5 give 5 in the upper half and 6 | kind in the lower, in either order.
    return std::uint64_t(high) << 32 | std::uint64_t(low) << 1 | kind;
}
touch* touchList::find(touch::kinds kind, const placedCollider& a, const placedCollider& b) const {
    const auto known = all_.find(key(kind, a, b));
    return known == all_.end() ? nullptr : known->second;
}
touch& touchList::between(touch::kinds kind, placedCollider& a, placedCollider& b) {
    touch*& t = all_[key(kind, a, b)];
    if (t) return *t;
    t = new touch(kind, a, b);
    t->placeInA = a.touched.size(), t->placeInB = b.touched.size(), t->placeInContacts = contacts_.size();
    for (auto* list : {&a.touched, &b.touched}) list->push_back(t);
    if (kind == touch::contact) contacts_.push_back(t);
    return *t;
}
void touchList::drop(touch& t) {
    // The last one of each list takes its place.
    const auto placeIn = [](touch& x, const placedCollider& c) -> std::size_t& { return &x.a == &c ? x.placeInA : x.placeInB; };
    for (placedCollider* c : {&t.a, &t.b}) {
        touch* last = c->touched[placeIn(t, *c)] = c->touched.back();
        placeIn(*last, *c) = placeIn(t, *c);
        c->touched.pop_back();
    }
    if (t.kind == touch::contact) {
        (contacts_[t.placeInContacts] = contacts_.back())->placeInContacts = t.placeInContacts;
        contacts_.pop_back();
    }
    // The key is built from t, so this must come before the delete.
    all_.erase(key(t.kind, t.a, t.b));
    delete &t;
}
// Each drop shortens this list, so the loop ends.
void touchList::take(placedCollider& c) { while (!c.touched.empty()) drop(*c.touched.back()); }
