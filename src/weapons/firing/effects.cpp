#include "weapons/firing/effects.h"
#include "core/MVX_PoolingSystem.h"
#include "core/behaviours/destroySceneObject.h"

ref<sceneObject> spawnEffect(const ref<sceneObject>& original, vector3 position, rotation orientation, bool usesPool, int poolSize) {
    const ref<sceneObject> effect = usesPool ? MVX_PoolingSystem::Spawn(original, position, orientation, poolSize)
            : original                       ? world().copy(original, position, orientation)
                                             : nullptr;
    if (!effect) return {};
    effect->setActive(true);
    auto timer = effect->get<destroySceneObject>();
    if (!timer) {
        timer = effect->add<destroySceneObject>();
        timer->setTimer(1);
    }
    if (usesPool) timer->setSendObjectToPoolSystemToDisableState(true);
    timer->checkToDestroyObjectInTime(false);
    return effect;
}

void despawnEffect(const ref<sceneObject>& effect) {
    if (!effect) return;
    effect->transform.setParent({});
    MVX_PoolingSystem::Despawn(effect);
}
