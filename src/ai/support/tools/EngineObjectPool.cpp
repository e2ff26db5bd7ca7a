#include "ai/support/tools/EngineObjectPool.h"
#include "blocks/reparent.h"
#include "blocks/repeatedHits.h"

namespace PlixModules::PlixUtilities {

IPoolable::~IPoolable() = default;

void forgetPastHitsOf(IPoolable& item) {
    if (auto* c = dynamic_cast<component*>(&item)) forgetPastHits(&c->object());
}

EngineObjectPool::EngineObjectPool(ref<sceneObject> original, int initialSize, bool expands, ref<transform> parent, std::string poolName)
    : expandable(expands),
      name(std::move(poolName)),
      template_(original) {
    parentObject = world().create(original->name + "_pool", parent ? &parent->object() : nullptr);
    ExpandPool(original, initialSize);
}

static bool extract(auto& from, const ref<sceneObject>& object, auto& extracted) {
    const auto at = std::find_if(from.begin(), from.end(), [&](const auto& one) { return one.object == object; });
    if (at == from.end()) return false;
    extracted = *at;
    from.erase(at);
    return true;
}

static void notify(const ref<IPoolable>& item, callbackList<> IPoolable::*notice) {
    if (item) ((*item).*notice)();
}

void EngineObjectPool::ExpandPool(const ref<sceneObject>& source, int count) {
    for (int i = 0; i < count; ++i) {
        const auto copy = world().copy(source, vector3::zero);
        if (!copy) return;
        copy->name = source->name;
        despawn({copy, copy->get<IPoolable>()});
    }
}

void EngineObjectPool::despawn(const pooled& one) {
    notify(one.poolable, &IPoolable::OnDespawn);
    if (!one.object) return;
    reparentKeepingSize(&one.object->transform, parentObject ? &parentObject->transform : nullptr);
    one.object->setActive(false);
    nonUsedObjects.push_back(one);
}

ref<sceneObject> EngineObjectPool::GetObject() {
    const auto isGone = [](const pooled& one) { return !one.object; };
    std::erase_if(usedObjects, isGone);
    std::erase_if(nonUsedObjects, isGone);
    if (nonUsedObjects.empty() && expandable) ExpandPool(template_, 1);
    if (nonUsedObjects.empty()) {
        if (usedObjects.empty()) throw std::out_of_range("nothing left in the pool of " + (template_ ? template_->name : name));
        ReturnObject(usedObjects.front().object);
    }
    const pooled next = nonUsedObjects.back();
    nonUsedObjects.pop_back();
    usedObjects.push_back(next);
    forgetPastHits(next.object);
    next.object->setActive(true);
    notify(next.poolable, &IPoolable::OnSpawn);
    return next.object;
}

void EngineObjectPool::ReturnObject(const ref<sceneObject>& object) {
    if (pooled returned; extract(usedObjects, object, returned)) despawn(returned);
}

void EngineObjectPoolManager::CreatePools() {
    if (poolsCreated) return logger.LogWarning("Pools has already been created!", this);
    const stopwatch watch;
    for (const PoolConfig& config : poolsConfig) {
        if (!config.template_) {
            logError("pool " + config.optionalName + " template cannot be null!", this);
            continue;
        }
        const std::string poolName = config.optionalName.empty() ? config.template_->name : config.optionalName;
        if (TryGetPool(poolName)) throw std::invalid_argument("two pools are called " + poolName);
        pools.emplace_back(poolName,
                std::make_shared<EngineObjectPool>(config.template_, config.initialSize, config.allowExpand, config.optionalParent, ""));
    }
    logger.LogInfo(object().name + " pool manager initialization: " + toText(watch.milliseconds()) + "ms", this);
    poolsCreated = true;
}

shared<EngineObjectPool> EngineObjectPoolManager::TryGetPool(const std::string& name) const {
    for (const auto& [poolName, pool] : pools)
        if (poolName == name) return pool;
    return nullptr;
}

shared<EngineObjectPool> EngineObjectPoolManager::TryGetPoolByTemplate(const ref<sceneObject>& original) const {
    if (original)
        for (const auto& [poolName, pool] : pools)
            if (pool->Template() && pool->Template()->name == original->name) return pool;
    return nullptr;
}

ref<sceneObject> EngineObjectPoolManager::TryGetObject(const std::string& name) {
    if (const auto pool = TryGetPool(name)) return pool->GetObject();
    logger.LogWarning("There is no pool named " + name, this);
    return {};
}

bool EngineObjectPoolManager::ReturnObject(const ref<sceneObject>& object) {
    if (!object) throw std::invalid_argument("there is no object to return");
    if (const auto pool = TryGetPoolByTemplate(object)) {
        pool->ReturnObject(object);
        return true;
    }
    logger.LogWarning("There is no pool for object " + object->name, object.get());
    return false;
}

std::vector<shared<EngineObjectPool>> EngineObjectPoolManager::GetAllPoolsAsArray() const {
    std::vector<shared<EngineObjectPool>> all;
    for (const auto& [poolName, pool] : pools) all.push_back(pool);
    return all;
}

}
