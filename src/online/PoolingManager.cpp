#include "online/PoolingManager.h"
#include "platform/scene/rules.h"

static const faults pools[] = {{[](const PoolingManager& its) { return its.initPool && its.maxPooledObjs <= 0; }, "it makes nobody: say maxPooledObjs"}};

void PoolingManager::InitPool() {
    if (objsToPool.empty()) return;
    const int kinds = static_cast<int>(objsToPool.size());
    for (int i = 0; i < maxPooledObjs; ++i) {
        const auto& from = objsToPool[static_cast<std::size_t>(useAllPoolableObj && i < kinds ? i : randomInt(0, kinds))];
        const auto made = from ? world().copy(from, object().transform.position(), {}, &object()) : ref<sceneObject>();
        if (!made) continue;
        made->send("SetPoolingManagerScript", ref<PoolingManager>(this));
        made->setActive(false);
        pooledObjs.push_back(made);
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
