#pragma once
#include "ai/support/tools/ObjectPool.h"
#include "ai/support/tools/PlixLogger.h"
#include "ai/support/tools/SceneSingleton.h"

namespace PlixModules::PlixCommonGameLibrary::Pooling {

using PlixUtilities::IPoolable;
using PlixUtilities::ObjectPool;

/// Which other parts of a copy hear when it is handed out and comes back.
enum class MultiplePoolableHandling { None, GetComponents, GetComponentsInChildren };

struct PoolConfig {
    std::string optionalName;    ///< Empty: its template's.
    ref<sceneObject> template_;  ///< Has a part that is `IPoolable`; the first one speaks for it.
    ref<transform> spawnParent;  ///< Below it hangs what nobody uses; none: at the top of the scene.
    MultiplePoolableHandling multiplePoolableHandling = MultiplePoolableHandling::None;

    PoolConfig() = default;
    /// Throws without a template.
    explicit PoolConfig(const ref<sceneObject>& original, const ref<transform>& parent = {},
            MultiplePoolableHandling = MultiplePoolableHandling::None);
    PoolConfig(const ref<sceneObject>& original, const std::string& poolName, const ref<transform>& parent, MultiplePoolableHandling);
    std::string PoolName() const;
};

/// Pools of things by name. Pools stay when the scene goes; what goes with it is made anew. A manager that comes later has its
/// own pools, and those of the one before.
class PoolManager : public PlixUtilities::SceneSingleton<PoolManager> {
public:
    PlixUtilities::PlixLogger logger{"PoolManager", PlixUtilities::PlixLoggerLogLevel::Warning};
    bool createPoolsOnInitialization = true;
    std::vector<shared<PoolConfig>> poolsConfig;  ///< Those that were added later, too.

    void AddNewPool(const shared<PoolConfig>&);
    void CreatePoolIfDoesntExist(const shared<PoolConfig>&);
    void CreatePools();  ///< Once.

    bool PoolsCreated() const { return poolsCreated; }

    void PoolsCreated(bool value) { poolsCreated = value; }

    using pool = shared<ObjectPool<IPoolable>>;

    bool HasPool(const std::string& poolName) const { return bool(TryGetPool(poolName)); }

    pool TryGetPool(const std::string& poolName) const;     ///< Null when there is none.
    ref<IPoolable> GetObject(const std::string& poolName);  ///< Throws when there is no such pool.
    ref<IPoolable> TryGetObject(const std::string& poolName);

    /// As a T; throws when it is none.
    template <class T>
    ref<T> GetObject(const std::string& poolName) {
        return castTo<T>(GetObject(poolName));
    }

    template <class T>
    ref<T> TryGetObject(const std::string& poolName) {
        return castTo<T>(TryGetObject(poolName));
    }

    bool ReturnObject(const std::string& poolName, const ref<IPoolable>&);  ///< Without raising its `OnDespawn`.
    std::map<std::string, pool> GetAllPool() const;
    std::vector<pool> GetAllPoolsAsArray() const;

    void SingletonInitialization() override;

protected:
    void created() override;

private:
    struct entry {
        pool objectPool;
        shared<PoolConfig> config;
    };

    template <class T>
    static ref<T> castTo(const ref<IPoolable>& item) {
        if (!item) return {};
        return &dynamic_cast<T&>(*item);
    }

    const entry* findEntry(const std::string& poolName) const;  // none once its template is gone
    static ref<IPoolable> createInstance(const PoolConfig&);
    std::map<std::string, entry> pools;
    bool initialized = false, poolsCreated = false;
};

/// The same by the template itself, or by a part of it.
class PoolSceneObjectExtensions {
public:
    static void CreatePoolIfDoesntExist(const ref<sceneObject>& original, shared<PoolConfig> config = {});

    /// Empty when there is no pool.
    template <class T>
    static ref<T> GetFromPool(const ref<sceneObject>& original) {
        return fromPool<T>(original);
    }

    template <class T>
    static bool TryGetFromPool(const ref<sceneObject>& original, ref<T>& item) {
        return bool(item = fromPool<T>(original));
    }

    template <class T>
    static ref<T> GetFromPool(const ref<T>& poolable) {
        return fromPool<T>(objectOf(resolve(poolable.id)));
    }

private:
    static ref<sceneObject> objectOf(objectBase*);

    template <class T>
    static ref<T> fromPool(const ref<sceneObject>& original) {
        const ref<PoolManager> manager = original ? PoolManager::Instance() : ref<PoolManager>();
        return manager ? manager->TryGetObject<T>(original->name) : ref<T>();
    }
};

}
