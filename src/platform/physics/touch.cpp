#include "platform/physics/inside/placedCollider.h"

touch* touchList::find(touch::kinds kind, const placedCollider& a, const placedCollider& b) const {
    const placedCollider &few = a.touched.size() < b.touched.size() ? a : b, &other = &few == &a ? b : a;
    for (touch* t : few.touched) if (t->kind == kind && (&t->a == &other || &t->b == &other)) return t;
    return nullptr;
}
touch& touchList::between(touch::kinds kind, placedCollider& a, placedCollider& b) {
    if (touch* known = find(kind, a, b)) return *known;
    auto* t = new touch(kind, a, b);
    t->placeInA = a.touched.size(), t->placeInB = b.touched.size(), t->placeInAll = all_.size();
    for (auto* list : {&a.touched, &b.touched, &all_}) list->push_back(t);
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
    (all_[t.placeInAll] = all_.back())->placeInAll = t.placeInAll;
    all_.pop_back();
    delete &t;
}
void touchList::take(placedCollider& c) { while (!c.touched.empty()) drop(*c.touched.back()); }
