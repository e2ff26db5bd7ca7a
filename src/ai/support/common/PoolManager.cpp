#include "ai/support/common/PoolManager.h"
#include "ai/support/common/PoolableSceneObject.h"
#include "blocks/reparent.h"

namespace PlixModules::PlixCommonGameLibrary::Pooling {

PoolConfig::PoolConfig(const ref<sceneObject>& original, const ref<transform>& parent, MultiplePoolableHandling handling)
    : PoolConfig(original, "", parent, handling) {}

PoolConfig::PoolConfig(const ref<sceneObject>& original, const std::string& poolName, const ref<transform>& parent,
        MultiplePoolableHandling handling)
    : optionalName(poolName),
      template_(original),
      spawnParent(parent),
      multiplePoolableHandling(handling) {
    if (!original) throw std::invalid_argument("Can't create pool with null template");
}

std::string PoolConfig::PoolName() const { return !optionalName.empty() ? optionalName : template_ ? template_->name : ""; }

void PoolManager::SingletonInitialization() {
    if (std::exchange(initialized, true)) return;
    if (createPoolsOnInitialization) CreatePools();
    // pools made in the previous manager are asked for here now
    if (previousInstance) pools.insert(previousInstance->pools.begin(), previousInstance->pools.end());
}

void PoolManager::created() {
    SceneSingleton::created();
    SingletonInitialization();  // an instance that isn't the manager makes its pools, too
}

// Making pools

static bool isPoolable(const ref<sceneObject>& original) { return bool(original->get<IPoolable>()); }

void PoolManager::CreatePools() {
    if (poolsCreated) return logger.LogWarning("Pools has already been created!", this);
    const PlixUtilities::stopwatch watch;
    for (const auto& config : std::vector(poolsConfig)) {
        if (!config->template_) logger.LogError("pool " + config->optionalName + " template cannot be null!", this);
        else if (!isPoolable(config->template_))
            logger.LogError("template " + config->template_->name + " doesn't have IPoolable component on it!", this);
        else AddNewPool(config);
    }
    logger.LogInfo(object().name + " pool manager initialization: " + toText(watch.milliseconds()) + "ms", this);
    poolsCreated = true;
}

void PoolManager::AddNewPool(const shared<PoolConfig>& config) {
    if (!config || !config->template_) return logger.LogError("Can't add pool with null template!", this);
    if (!isPoolable(config->template_))
        return logger.LogError("Pool template doesn't have IPoolable component on it!", config->template_.get());
    const std::string poolName = config->PoolName();
    if (const entry* const existing = findEntry(poolName);
            existing && contains(poolsConfig, existing->config))  // a pool from the previous manager is replaced
        return logger.LogWarning("Pool with object named " + poolName + " already exist!", this);
    std::erase_if(poolsConfig, [&](const auto& c) { return c != config && !c->template_; });  // gone with their scene
    if (!contains(poolsConfig, config)) poolsConfig.push_back(config);
    pools[poolName] = {
            std::make_shared<ObjectPool<IPoolable>>([config] { return createInstance(*config); },
                    [config](IPoolable& item) {
                        const auto* const poolable = dynamic_cast<PoolableSceneObject*>(&item);
                        auto* const part = dynamic_cast<component*>(&item);
                        if (part && !(poolable && poolable->setParentOnDespawn))
                            reparentKeepingSize(&part->object().transform, config->spawnParent);  // it may have been hung on something
                    }),
            config};
}

void PoolManager::CreatePoolIfDoesntExist(const shared<PoolConfig>& config) {
    const entry* const existing = config ? findEntry(config->PoolName()) : nullptr;
    if (!existing) AddNewPool(config);
    else if (existing->config->template_ != config->template_)
        logger.LogWarning("The pool " + config->PoolName() + " makes copies of another template: give one of them a name of its own",
                config->template_.get());
}

/// A copy of an inactive template is switched on first, so that it is created and hears its events.
ref<IPoolable> PoolManager::createInstance(const PoolConfig& config) {
    const auto copy = world().copy(config.template_, config.spawnParent ? &config.spawnParent->object() : nullptr);
    if (!copy) return {};
    copy->setActive(true);
    const ref<IPoolable> main = copy->get<IPoolable>();
    std::vector<ref<IPoolable>> others;
    if (config.multiplePoolableHandling == MultiplePoolableHandling::GetComponents) others = copy->all<IPoolable>();
    if (config.multiplePoolableHandling == MultiplePoolableHandling::GetComponentsInChildren) others = copy->allBelow<IPoolable>(true);
    for (const auto& other : others) {
        if (other == main) continue;
        main->OnSpawn.add(other->OnSpawn);
        main->OnDespawn.add(other->OnDespawn);
    }
    return main;
}

// Lending

const PoolManager::entry* PoolManager::findEntry(const std::string& poolName) const {
    const auto at = pools.find(poolName);
    return at != pools.end() && at->second.config->template_ ? &at->second : nullptr;
}

PoolManager::pool PoolManager::TryGetPool(const std::string& poolName) const {
    const entry* const found = findEntry(poolName);
    return found ? found->objectPool : nullptr;
}

ref<IPoolable> PoolManager::GetObject(const std::string& poolName) {
    if (const pool from = TryGetPool(poolName)) return from->GetObject();
    throw std::runtime_error("There is no pool " + poolName);
}

ref<IPoolable> PoolManager::TryGetObject(const std::string& poolName) {
    if (const pool from = TryGetPool(poolName)) return from->GetObject();
    logger.LogInfo("There is no pool " + poolName, this);
    return {};
}

bool PoolManager::ReturnObject(const std::string& poolName, const ref<IPoolable>& item) {
    if (!item) throw std::invalid_argument("there is no object to return");
    const pool to = TryGetPool(poolName);
    const objectBase* const part = resolve(item.id);
    if (to) to->PutObject(item);
    else logger.LogWarning("There is no pool for object " + part->label(), part);
    return bool(to);
}

std::map<std::string, PoolManager::pool> PoolManager::GetAllPool() const {
    std::map<std::string, pool> all;
    for (const auto& [poolName, one] : pools) all[poolName] = one.objectPool;
    return all;
}

std::vector<PoolManager::pool> PoolManager::GetAllPoolsAsArray() const {
    std::vector<pool> all;
    for (const auto& [poolName, one] : pools) all.push_back(one.objectPool);
    return all;
}

void PoolSceneObjectExtensions::CreatePoolIfDoesntExist(const ref<sceneObject>& original, shared<PoolConfig> config) {
    if (!config) config = std::make_shared<PoolConfig>(original);
    if (const auto manager = PoolManager::Instance()) manager->CreatePoolIfDoesntExist(config);
}

ref<sceneObject> PoolSceneObjectExtensions::objectOf(objectBase* e) {
    if (const auto* const part = dynamic_cast<component*>(e)) return &part->object();
    logError("IPoolable must be of Component type!", e);
    return {};
}

}
