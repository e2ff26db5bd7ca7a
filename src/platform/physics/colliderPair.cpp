#include "platform/physics/inside/placedCollider.h"

static std::uint64_t key(colliderPair::kinds kind, const placedCollider& a, const placedCollider& b) {
    const auto [low, high] = std::minmax(a.number, b.number);
    return std::uint64_t(high) << 32 | std::uint64_t(low) << 1 | kind;
}
colliderPair* pairList::find(colliderPair::kinds kind, const placedCollider& a, const placedCollider& b) const {
    const auto known = all_.find(key(kind, a, b));
    return known == all_.end() ? nullptr : known->second;
}
colliderPair& pairList::findOrCreate(colliderPair::kinds kind, placedCollider& a, placedCollider& b) {
    colliderPair*& t = all_[key(kind, a, b)];
    if (t) return *t;
    t = new colliderPair(kind, a, b);
    t->indexInA = a.pairs.size(), t->indexInB = b.pairs.size(), t->indexInContacts = contacts_.size();
    for (auto* list : {&a.pairs, &b.pairs}) list->push_back(t);
    if (kind == colliderPair::contact) contacts_.push_back(t);
    return *t;
}
void pairList::drop(colliderPair& t) {
    // The last one of each list takes its place.
    const auto indexIn = [](colliderPair& x, const placedCollider& c) -> std::size_t& { return &x.a == &c ? x.indexInA : x.indexInB; };
    for (placedCollider* c : {&t.a, &t.b}) {
        colliderPair* last = c->pairs[indexIn(t, *c)] = c->pairs.back();
        indexIn(*last, *c) = indexIn(t, *c);
        c->pairs.pop_back();
    }
    if (t.kind == colliderPair::contact) {
        (contacts_[t.indexInContacts] = contacts_.back())->indexInContacts = t.indexInContacts;
        contacts_.pop_back();
    }
    all_.erase(key(t.kind, t.a, t.b));
    delete &t;
}
void pairList::remove(placedCollider& c) { while (!c.pairs.empty()) drop(*c.pairs.back()); }
