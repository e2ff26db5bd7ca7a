#include "core/MVX_PoolingSystem.h"
#include "blocks/launches.h"

std::unordered_map<ref<sceneObject>, MVX_PoolingSystem::Pool> MVX_PoolingSystem::pools;

MVX_PoolingSystem::Pool* MVX_PoolingSystem::poolOf(ref<sceneObject> original, int qty) {
    const auto [at, isNew] = pools.try_emplace(original);
    if (isNew) {
        at->second.template_ = original;
        at->second.inactive.reserve(std::max(qty, 0));
    }
    return &at->second;
}
void MVX_PoolingSystem::Init(ref<sceneObject> original, int qty) { if (original) poolOf(original, qty); }

ref<sceneObject> MVX_PoolingSystem::Spawn(ref<sceneObject> original, vector3 position, rotation turned, int qty) {
    if (!original) return {};
    Pool* pool = poolOf(original, qty);
    ref<sceneObject> taken;
    while (!taken && !pool->inactive.empty()) {  // some are gone with their scene
        taken = pool->inactive.back();
        pool->inactive.pop_back();
    }
    if (taken) taken->get<PoolMember>()->waiting = false;
    else {
        taken = world().copy(original, position, turned);
        if (!taken) return {};                 // the scene is being torn down
        taken->name = original->name + " (" + std::to_string(pool->nextId++) + ")";
        taken->getOrAdd<PoolMember>()->myPool = pool;  // the original may come from a pool itself
    }
    taken->transform.setPose(position, turned);
    taken->transform.setLocalScale(original->transform.localScale());      // whatever it clung to may have stretched it
    beginLaunch(taken);                        // before it hits anybody
    taken->setActive(true);
    return taken;
}
bool MVX_PoolingSystem::isWaiting(const sceneObject& thing) {
    if (thing.isActiveInScene()) return false;
    const auto member = thing.getAbove<PoolMember>();
    return member && member->waiting;
}
void MVX_PoolingSystem::Preload(ref<sceneObject> original, int qty) {
    Init(original, qty);
    std::vector<ref<sceneObject>> made;
    for (int i = 0; i < qty; ++i) made.push_back(Spawn(original, vector3::zero, rotation::identity, qty));
    for (const auto& o : made) Despawn(o);
}
void MVX_PoolingSystem::Despawn(ref<sceneObject> obj) {
    if (!obj) return;
    const auto member = obj->get<PoolMember>();
    if (!member || !member->myPool) {
        logInformation("Object '" + obj->name + "' wasn't spawned from a pool. Destroying it instead.");
        return world().destroy(obj);
    }
    if (member->waiting) return;               // given back already
    member->waiting = true;
    obj->setActive(false);
    if (obj->transform.parent()) obj->transform.setParent({});   // it must not go with whatever it clung to
    member->myPool->inactive.push_back(obj);
}
