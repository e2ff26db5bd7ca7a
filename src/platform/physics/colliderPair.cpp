/*
 * Keeps at most one colliderPair for each kind and two colliders, in either order, and owns it
 * from findOrCreate until erase deletes it. A pair stands in the lists of both its colliders, a
 * contact also in contacts_, and it remembers its place in each, so that erase need not search
 * them.
 */
#include "platform/physics/inside/physicsCollider.h"

// The same for (a, b) and (b, a): numbers 5 and 3 with a kind of value 1 give 5 in the upper half
// and 3 * 2 + 1 = 7 in the lower. A kind must fit into one bit.
static std::uint64_t key(colliderPair::kinds kind, const physicsCollider& a, const physicsCollider& b) {
    const auto [low, high] = std::minmax(a.colliderIndex, b.colliderIndex);
    return std::uint64_t(high) << 32 | std::uint64_t(low) << 1 | kind;
}

colliderPair* pairList::find(colliderPair::kinds kind, const physicsCollider& a, const physicsCollider& b) const {
    const auto found = pairByKey_.find(key(kind, a, b));
    return found == pairByKey_.end() ? nullptr : found->second;
}

colliderPair& pairList::findOrCreate(colliderPair::kinds kind, physicsCollider& a, physicsCollider& b) {
    colliderPair*& pair = pairByKey_[key(kind, a, b)];
    if (pair) return *pair;
    pair = new colliderPair(kind, a, b);
    pair->indexInA = a.pairs.size(), pair->indexInB = b.pairs.size(), pair->indexInContacts = contacts_.size();
    for (auto* list : {&a.pairs, &b.pairs}) list->push_back(pair);
    if (kind == colliderPair::contact) contacts_.push_back(pair);
    return *pair;
}

void pairList::erase(colliderPair& pair) {
    // The last one of each list takes its place.
    const auto indexIn = [](colliderPair& x, const physicsCollider& c) -> std::size_t& { return &x.a == &c ? x.indexInA : x.indexInB; };
    for (physicsCollider* c : {&pair.a, &pair.b}) {
        colliderPair* last = c->pairs[indexIn(pair, *c)] = c->pairs.back();
        // The last pair may have c on its other side, so its place is looked up by address.
        indexIn(*last, *c) = indexIn(pair, *c);
        c->pairs.pop_back();
    }
    if (pair.kind == colliderPair::contact) {
        (contacts_[pair.indexInContacts] = contacts_.back())->indexInContacts = pair.indexInContacts;
        contacts_.pop_back();
    }
    const auto forgottenCount = pairByKey_.erase(key(pair.kind, pair.a, pair.b));
    expects(forgottenCount == 1, "a pair is found by the numbers that its colliders still have");
    delete &pair;
}

void pairList::erasePairsOf(physicsCollider& c) {
    while (!c.pairs.empty()) erase(*c.pairs.back());
}
