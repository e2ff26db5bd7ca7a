#include "core/MVX_PoolingSystem.h"
#include "blocks/repeatedHits.h"

std::unordered_map<ref<sceneObject>, MVX_PoolingSystem::Pool> MVX_PoolingSystem::pools;

MVX_PoolingSystem::Pool* MVX_PoolingSystem::findOrCreatePool(ref<sceneObject> original, int qty) {
    const auto [entry, isNew] = pools.try_emplace(original);
    if (isNew) {
        entry->second.template_ = original;
        entry->second.inactive.reserve(std::max(qty, 0));
    }
    return &entry->second;
}

void MVX_PoolingSystem::Init(ref<sceneObject> original, int qty) {
    if (original) findOrCreatePool(original, qty);
}

ref<sceneObject> MVX_PoolingSystem::Spawn(ref<sceneObject> original, vector3 position, rotation orientation, int qty) {
    if (!original) return {};
    Pool* pool = findOrCreatePool(original, qty);
    ref<sceneObject> spawned;
    while (!spawned && !pool->inactive.empty()) {  // some are gone with their scene
        spawned = pool->inactive.back();
        pool->inactive.pop_back();
    }
    if (spawned) spawned->get<PoolMember>()->isDespawned = false;
    else {
        spawned = world().copy(original, position, orientation);
        if (!spawned) return {};  // the scene is being torn down
        spawned->name = original->name + " (" + std::to_string(pool->nextId++) + ")";
        spawned->getOrAdd<PoolMember>()->myPool = pool;  // the original may come from a pool itself
    }
    spawned->transform.setPose(position, orientation);
    spawned->transform.setLocalScale(original->transform.localScale());  // whatever it clung to may have stretched it
    forgetPastHits(spawned);                                             // before it hits anybody
    spawned->setActive(true);
    return spawned;
}

bool MVX_PoolingSystem::isInPool(const sceneObject& object) {
    if (object.isActiveInScene()) return false;
    const auto member = object.getAbove<PoolMember>();
    return member && member->isDespawned;
}

void MVX_PoolingSystem::Preload(ref<sceneObject> original, int qty) {
    Init(original, qty);
    std::vector<ref<sceneObject>> spawned;
    for (int i = 0; i < qty; ++i) spawned.push_back(Spawn(original, vector3::zero, rotation::identity, qty));
    for (const auto& o : spawned) Despawn(o);
}

void MVX_PoolingSystem::Despawn(ref<sceneObject> obj) {
    if (!obj) return;
    const auto member = obj->get<PoolMember>();
    if (!member || !member->myPool) {
        logInformation("Object '" + obj->name + "' wasn't spawned from a pool. Destroying it instead.");
        return world().destroy(obj);
    }
    if (member->isDespawned) return;  // given back already
    member->isDespawned = true;
    obj->setActive(false);
    if (obj->transform.parent()) obj->transform.setParent({});  // it must not go with whatever it clung to
    member->myPool->inactive.push_back(obj);
}
