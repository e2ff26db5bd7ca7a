#pragma once
#include "platform/scene/component.h"

/// An object pool of pedestrians.
class PoolingManager : public component {
public:
    std::vector<ref<sceneObject>> objsToPool;  ///< Templates.
    std::vector<ref<sceneObject>> pooledObjs;
    bool useAllPoolableObj = false;  ///< Each template at least once, as far as there is room.
    int maxPooledObjs = 0;
    bool initPool = false;  ///< When it is created.

    void InitPool();
    ref<sceneObject> TryPoolingObj();  ///< Still inactive; empty when all are in use.
    void DespawnObj(ref<sceneObject>);

protected:
    void created() override {
        if (initPool) InitPool();
    }
};
