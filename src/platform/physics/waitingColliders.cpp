/*
 * Sorts waiting colliders by who needs them first: a ray, a contact or the step. The old entry
 * goes before a new one is made, so each stands in one list at most. Transforms on the layer
 * unseenByRays are watched by quietMoves, until endQuiet.
 */
#include "platform/physics/inside/waitingColliders.h"
#include "platform/physics/inside/physicsBody.h"
#include "platform/physics/queries.h"

void waitingColliders::watch(transform& t) { if (!t.isWatchedBy(moves)) t.watch(t.object().layer() == unseenByRays ? quietMoves : moves); }
void waitingColliders::endQuiet(transform& t) {
    t.unwatch(quietMoves);
    t.watch(moves);
}
void waitingColliders::forget(transform& t) {
    t.unwatch(moves);
    t.unwatch(quietMoves);
}

neededBy waitingColliders::firstWhoNeeds(const placedCollider& c) {
    if (!c.flushed || !isQuiet(c.object.transform)) return neededBy::ray;
    if (c.isTrigger) return c.owner.isTrigger ? neededBy::contact : neededBy::ray;
    // Quiet and solid, it waits for the step only if its body has an owner.
    return c.attachedBody && c.attachedBody->owner ? neededBy::step : neededBy::ray;
}
void waitingColliders::add(placedCollider& c) {
    const neededBy who = firstWhoNeeds(c);
    // An equal or earlier need stands.
    if (c.listed && c.waitsFor <= who) return;
    remove(c);                                  // it became solid, or rays see it now
    c.listed = true;
    c.waitsFor = who;
    listOf(c).push_back(&c);
}
void waitingColliders::remove(placedCollider& c) { if (std::exchange(c.listed, false)) std::erase(listOf(c), &c); }
void waitingColliders::clear() { for (auto& list : lists_) for (placedCollider* c : std::exchange(list, {})) c->listed = false; }
