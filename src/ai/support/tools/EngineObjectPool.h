#pragma once
#include "ai/support/tools/ObjectPool.h"
#include "ai/support/tools/PlixLogger.h"
#include "platform/scene/component.h"
#include <unordered_map>

namespace PlixModules::PlixUtilities {

struct PoolConfig {
    std::string optionalName;  ///< Of the pool; empty: its template's.
    ref<sceneObject> template_;
    ref<transform> optionalParent;  ///< Below it hangs what nobody uses; none: at the top of the scene.
    int initialSize = 20;           ///< Made at once.
    bool allowExpand = true;        ///< Makes one more when it runs dry; otherwise the one that was handed out first comes back.
};

/// Copies of a template that are made before they are needed, and sleep until then. The last one given back is the next one handed out.
class EngineObjectPool {
public:
    EngineObjectPool(ref<sceneObject> original, int initialSize, bool expands, ref<transform> parent, std::string poolName);

    ref<sceneObject> GetObject();                ///< Throws when there is none at all and none can be made.
    void ReturnObject(const ref<sceneObject>&);  ///< Ignores what it has not handed out.
    void ExpandPool(const ref<sceneObject>& source, int count);

    const ref<sceneObject>& Template() const { return template_; }

private:
    struct pooled {
        ref<sceneObject> object;
        ref<IPoolable> poolable;
    };

    void despawn(const pooled&);
    ref<sceneObject> parentObject;
    bool expandable;
    std::string name;
    ref<sceneObject> template_;
    std::vector<pooled> usedObjects, nonUsedObjects;  // as they were handed out, as they came back
};

class EngineObjectPoolManager : public component {
public:
    PlixLogger logger;
    bool createPoolsOnCreate = true;
    std::vector<PoolConfig> poolsConfig;

    void CreatePools();  ///< Once. Throws at the second pool of a name, and may be called again then.

    bool PoolsCreated() const { return poolsCreated; }

    shared<EngineObjectPool> TryGetPool(const std::string& name) const;                     ///< Null when there is none.
    shared<EngineObjectPool> TryGetPoolByTemplate(const ref<sceneObject>& original) const;  ///< Any object of its name will do.
    ref<sceneObject> TryGetObject(const std::string& name);
    bool ReturnObject(const ref<sceneObject>&);
    using namedPool = std::pair<std::string, shared<EngineObjectPool>>;

    const std::vector<namedPool>& GetAllPool() const { return pools; }

    std::vector<shared<EngineObjectPool>> GetAllPoolsAsArray() const;

private:
    void created() override {
        if (createPoolsOnCreate) CreatePools();
    }

    std::vector<namedPool> pools;  // as they were made
    bool poolsCreated = false;
};

}
