#pragma once
#include "platform/scene/component.h"
#include <unordered_map>

/// Objects that come and go often are taken from here and given back, instead of being made and destroyed.
/// One pool a template, for as long as the program runs.
class MVX_PoolingSystem {
public:
    static constexpr int DEFAULT_POOL_SIZE = 3;

    static ref<sceneObject> Spawn(ref<sceneObject> original, vector3 position, rotation, int qty = DEFAULT_POOL_SIZE);
    static void Despawn(ref<sceneObject> obj);  ///< What came from no pool is destroyed.
    static bool isInPool(const sceneObject&);   ///< Given back, alone or below another object; not merely inactive.
    static void Preload(ref<sceneObject> original, int qty);
    static void Init(ref<sceneObject> original, int qty);  ///< Makes its pool, with room for so many.

    struct Pool {
        int nextId = 1;                          ///< Numbers what it makes: "Bullet (1)".
        std::vector<ref<sceneObject>> inactive;  ///< The last one given back is the next one taken.
        ref<sceneObject> template_;
    };

    /// Marks an object that a pool made.
    class PoolMember : public component {
        friend class MVX_PoolingSystem;
        Pool* myPool = nullptr;  // pools never die; a copy of the object belongs to none
        bool isDespawned = false;
    };

private:
    static Pool* findOrCreatePool(ref<sceneObject> original, int qty);
    static std::unordered_map<ref<sceneObject>, Pool> pools;
};
