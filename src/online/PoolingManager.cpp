#include "online/PoolingManager.h"
#include "platform/scene/rules.h"

static const faults pools[] = {
        {[](const PoolingManager& pool) { return pool.initPool && pool.maxPooledObjs <= 0; }, "it makes nobody: say maxPooledObjs"}};

void PoolingManager::InitPool() {
    if (objsToPool.empty()) return;
    const int templateCount = static_cast<int>(objsToPool.size());
    for (int i = 0; i < maxPooledObjs; ++i) {
        const auto& original =
                objsToPool[static_cast<std::size_t>(useAllPoolableObj && i < templateCount ? i : randomIntBelow(0, templateCount))];
        const auto pooledCopy = original ? world().copy(original, object().transform.position(), {}, &object()) : ref<sceneObject>();
        if (!pooledCopy) continue;
        pooledCopy->send("SetPoolingManagerScript", ref<PoolingManager>(this));
        pooledCopy->setActive(false);
        pooledObjs.push_back(pooledCopy);
    }
}

ref<sceneObject> PoolingManager::TryPoolingObj() {
    for (const auto& o : pooledObjs) {
        if (!o || o->isActive()) continue;
        o->transform.setParent({});
        return o;
    }
    return {};
}

void PoolingManager::DespawnObj(ref<sceneObject> o) {
    if (!o) return;
    o->setActive(false);
    o->transform.setParent(&object().transform);
}
