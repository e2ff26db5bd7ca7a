#include "platform/physics/inside/dirtyColliders.h"
#include "platform/physics/inside/physicsBody.h"
#include "platform/physics/queries.h"

void dirtyColliders::watch(transform& t) {
    if (!t.isWatchedBy(watcherIndex)) t.addWatcher(t.object().layer() == ignoreRaycastLayer ? quietWatcherIndex : watcherIndex);
}

void dirtyColliders::endQuietWatch(transform& t) {
    t.removeWatcher(quietWatcherIndex);
    t.addWatcher(watcherIndex);
}

void dirtyColliders::unwatch(transform& t) {
    t.removeWatcher(watcherIndex);
    t.removeWatcher(quietWatcherIndex);
}

neededBy dirtyColliders::computeNeed(const physicsCollider& c) {
    if (!c.wasEverFlushed || !isWatchedQuietly(c.object.transform)) return neededBy::query;
    if (c.actsAsTrigger) return c.owner.isTrigger ? neededBy::contact : neededBy::query;
    return c.attachedBody && c.attachedBody->owner ? neededBy::step : neededBy::query;
}

void dirtyColliders::add(physicsCollider& c) {
    const neededBy need = computeNeed(c);
    if (c.isDirty && c.neededFirstBy <= need) return;
    remove(c);  // it became solid, or rays see it now
    c.isDirty = true;
    c.neededFirstBy = need;
    listOf(c).push_back(&c);
}

void dirtyColliders::remove(physicsCollider& c) {
    if (std::exchange(c.isDirty, false)) std::erase(listOf(c), &c);
}

void dirtyColliders::clear() {
    for (auto& list : lists_)
        for (physicsCollider* c : std::exchange(list, {})) c->isDirty = false;
}
